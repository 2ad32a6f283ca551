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
    for (const Case& one : {Case{9, 30, 31}, {9, 60, 32}, {2, 15, 10}, {0, 30, 31}, {25, 30, 31}, {12, 60, 31}}) {
        uint32_t frame_size = 0;
        EXPECT_EQ(mprocGetH264LevelByFormat(one.format, one.frame_rate, &frame_size), one.level) << one.format;
    }
}

TEST(VideoFormats, FitIntoWhatTheFarEndTakes) {
    struct Case {
        uint16_t limit;
        uint32_t width, height;
    };
    for (const Case& one : {Case{1200, 640, 480}, {8160, 1920, 1088}, {8159, 1920, 1080}, {40, 128, 96}}) {
        media::VideoParams video;
        video.bCustomMaxFs = 1;
        video.usMaxFs = one.limit;
        MprocModifyTxVideoPixSizeByFS(&video);
        EXPECT_EQ(video.uiFrameWidth, one.width) << one.limit;
        EXPECT_EQ(video.uiFrameHeight, one.height) << one.limit;
    }
}

TEST(VolumeMap, IsATextOfItsSteps) {
    char text[256];
    EXPECT_EQ(MprocSetVolumeMapStr(3, "0,10,20"), 0U);
    EXPECT_EQ(MprocGetVolumeMapStr(3, text), 0U);
    EXPECT_TRUE(std::string(text).starts_with("0,10,20,0,0,"));

    // Steps of five digits don't all fit: the text ends with a whole one.
    VolumeMap wide;
    wide.fill(12345);
    EXPECT_EQ(MprocSetVolumeMap(3, &wide, 1), 0U);
    EXPECT_EQ(MprocGetVolumeMapStr(3, text), 0U);
    EXPECT_TRUE(std::string(text).ends_with(",12345"));

    EXPECT_EQ(MprocSetVolumeMapStr(10, "0"), 1U);
    EXPECT_EQ(MprocSetVolumeMapStr(3, "99999999999999"), 0U);
    EXPECT_EQ(MprocSetVolumeMap(3, &wide, 0), 0U);
    EXPECT_EQ(wide, VolumeMap{});
}

}  // namespace
}  // namespace zan
