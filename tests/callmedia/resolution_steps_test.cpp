// A client's own table says which sizes a sender steps through while the network is bad.

#include "calls/policy/resolution_steps.h"

#include <gtest/gtest.h>

namespace zan {
namespace {

// Runs one small table through both ways of choosing steps, by bandwidth and by picture size, and
// compares the result as text. The rows fall from the highest bandwidth to the lowest, and two of
// them share the width 1280. Each test fills a VideoParams, has the chooser change it, and lets
// shown() write it out.
const ResolutionRows table = {
    {2048, 1920, 1080, 30, 10, 4000, 1500}, {1024, 1280, 720, 30, 10, 2000, 800}, {900, 1280, 720, 25, 10, 1500, 700},
    {512, 640, 368, 25, 8, 900, 300},       {128, 352, 288, 15, 5, 400, 64},
};

std::string shown(const media::VideoParams& video) {
    std::string text = std::to_string(video.frame_width) + "@" + std::to_string(video.frame_rate) + ":";
    for (uint32_t i = 0; i < video.adj_number; ++i)
        text += " " + std::to_string(video.resolution_adj[i].frame_width) + "/" +
                std::to_string(video.resolution_adj[i].min_bit_rate);
    return text;
}

TEST(ResolutionSteps, FollowTheBandwidth) {
    struct Case {
        const char* name;
        uint32_t bandwidth;
        size_t count;
        uint16_t level, max_fs;
        const char* steps;
    };
    // At 3000 the first row applies. Four steps skip the second 1280 row, and the last step goes
    // down to 64 whatever its own row says. Level 31 rules out 1920. With max_fs 1000, 1280x720 is
    // too large at 3600 macroblocks, while 640x368 has 920.
    for (const Case& one :
         {Case{"as many sizes as asked for", 3000, 2, 40, 0, "1920@30: 1920/1500 1280/64"},
          {"each size once, down to the last row", 3000, 4, 40, 0, "1920@30: 1920/1500 1280/800 640/300 352/64"},
          {"what the far end decodes", 3000, 1, 31, 0, "1280@30: 1280/64"},
          {"what it says that it decodes", 3000, 1, 31, 1000, "640@25: 640/64"},
          {"below the table the last row holds", 100, 3, 31, 0, "352@15:"},
          {"no steps are wanted", 3000, 0, 31, 0, "100@7:"}}) {
        media::VideoParams video;
        // Odd values on purpose: with no steps wanted they must come back untouched.
        video.frame_width = 100;
        video.frame_rate = 7;
        video.h264level = one.level;
        video.max_fs = one.max_fs;
        choose_steps_by_bandwidth(table, one.bandwidth, one.count, video);
        EXPECT_EQ(shown(video), one.steps) << one.name;
    }
}

TEST(ResolutionSteps, BeginWithThePictureThatWasChosen) {
    struct Case {
        uint32_t width, height;
        size_t count;
        const char* steps;
    };
    // Both 1280 rows count here, and 1024x576 leads although no row has it. Below the smallest row
    // there are no steps.
    for (const Case& one : {Case{1280, 720, 3, "1280@30: 1280/0 1280/0 640/0"},
                            {1024, 576, 3, "1024@30: 1024/0 640/0"},
                            {352, 288, 4, "352@30: 352/0"},
                            {176, 144, 4, "176@30:"}}) {
        media::VideoParams video;
        video.frame_width = one.width;
        video.frame_height = one.height;
        video.frame_rate = 30;
        choose_steps_by_size(table, one.count, video);
        EXPECT_EQ(shown(video), one.steps) << one.width;
    }
}

}  // namespace
}  // namespace zan
