// What the media adapter decides by itself.

#include "adapters/media/media_adapter.h"

#include <gtest/gtest.h>

namespace zan {
namespace {

TEST(VideoFormats, NeedAnH264Level) {
    struct Case {
        uint32_t format, frame_rate;
        uint16_t level;
    };
    // A level is written as ten times its usual number: 31 is level 3.1. The frame rate counts
    // too: format 9 needs 31 at 30 frames a second and 32 at 60.
    for (const Case& one : {Case{9, 30, 31}, {9, 60, 32}, {2, 15, 10}, {0, 30, 31}, {25, 30, 31}, {12, 60, 31}}) {
        uint32_t frame_size = 0;
        EXPECT_EQ(engine::h264_level_of_format(one.format, one.frame_rate, &frame_size), one.level) << one.format;
    }
}

TEST(VideoFormats, FitIntoWhatTheFarEndTakes) {
    struct Case {
        uint16_t limit;
        uint32_t width, height;
    };
    // The limit counts macroblocks of 16 x 16 pixels: 1920 x 1088 is 120 x 68 = 8160 and just
    // fits, while 8159 leaves 1920 x 1080, by area 8100. A limit of 40 still gives 128 x 96,
    // though that is 48.
    for (const Case& one : {Case{1200, 640, 480}, {8160, 1920, 1088}, {8159, 1920, 1080}, {40, 128, 96}}) {
        media::VideoParams video;
        video.custom_max_fs = 1;
        video.max_fs = one.limit;
        engine::fit_picture_to_far_end(&video);
        EXPECT_EQ(video.frame_width, one.width) << one.limit;
        EXPECT_EQ(video.frame_height, one.height) << one.limit;
    }
}

TEST(VolumeMap, IsATextOfItsSteps) {
    char text[256];
    EXPECT_EQ(engine::set_volume_map_text(3, "0,10,20"), 0U);
    EXPECT_EQ(engine::get_volume_map_text(3, text), 0U);
    EXPECT_TRUE(std::string(text).starts_with("0,10,20,0,0,"));

    // Steps of five digits don't all fit: the text ends with a whole one.
    std::string wide = "12345";
    // These 101 steps make 101 * 6 - 1 = 605 characters, more than the 256 of text.
    for (int i = 1; i < 101; ++i) wide += ",12345";
    EXPECT_EQ(engine::set_volume_map_text(3, wide.c_str()), 0U);
    EXPECT_EQ(engine::get_volume_map_text(3, text), 0U);
    EXPECT_TRUE(std::string(text).ends_with(",12345"));

    EXPECT_EQ(engine::set_volume_map_text(10, "0"), 1U);
    // A number too large for a step is accepted but reads as 0. The second 0 shows that a step
    // left out doesn't keep its old 12345.
    EXPECT_EQ(engine::set_volume_map_text(3, "99999999999999"), 0U);
    EXPECT_EQ(engine::get_volume_map_text(3, text), 0U);
    EXPECT_TRUE(std::string(text).starts_with("0,0,"));
}

}  // namespace
}  // namespace zan
