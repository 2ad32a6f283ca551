// Which picture a stream gets.

#include "calls/policy/video_policy.h"

#include <gtest/gtest.h>

namespace zan {

// GoogleTest finds this function by argument-dependent lookup, so it has to stay outside the
// unnamed namespace below. A failed comparison then reads 1280x720@30 instead of a dump of bytes.
void PrintTo(const Picture& picture, std::ostream* out) {
    *out << picture.width << 'x' << picture.height << '@' << picture.frame_rate;
}

namespace {

TEST(H264Level, HasItsPicture) {
    struct Case {
        uint32_t level, width, height;
    };
    // The number of a level doesn't order the pictures: 51 gives 1920x1080, but 60 only 352x288
    // and 200 gives 640x360. Whoever compares levels by size must go through the format. A format
    // has no speed of its own, so the expected frame rate is 0.
    for (const Case& one : {Case{10, 176, 144},
                            {20, 352, 288},
                            {21, 704, 288},
                            {30, 704, 576},
                            {31, 1280, 720},
                            {42, 1920, 1080},
                            {51, 1920, 1080},
                            {60, 352, 288},
                            {200, 640, 360},
                            {301, 1024, 576}})
        EXPECT_EQ(size_of_format(h264_format_of_level(one.level)), (Picture{one.width, one.height, 0})) << one.level;
}

TEST(FrameRate, IsRoundedToWhatCamerasHave) {
    // Rounding goes both ways and only near certain rates: 23 rises to 25 and 38 to 40, 31 falls
    // to 30 and 61 to 60, while 22, 35 and 53 stay as they are. The element type is deduced from
    // the first pair, which is why only that one is spelled out.
    for (const auto& [given, used] : {std::pair{22, 22}, {23, 25}, {31, 30}, {35, 35}, {38, 40}, {53, 53}, {61, 60}})
        EXPECT_EQ(camera_frame_rate(given), static_cast<uint32_t>(used));
}

ClarityFluencyTables tables() {
    ClarityFluencyTables all;
    // Rows rise by their first number, the channel rate from which a row can be had: 600 lies
    // between 512 and 1024 and so pays for 768x432 at 25. Only the first table is filled.
    all[0] = {{128, 640, 368, 15, 256}, {512, 768, 432, 25, 1280}, {1024, 1280, 720, 30, 2048}};
    return all;
}

TEST(Bandwidth, BuysAPictureThatTheFarEndTakes) {
    const ClarityFluencyTables all = tables();
    struct Case {
        const char* name;
        uint32_t rate, level, frame_rate;
        bool clarity_fluency, adapt, policy_of_20;
        uint16_t max_frame_size;
        Picture picture;
    };
    // Two limits meet here, the row that the rate pays for and the picture of the level. A rate of
    // 1500 pays for 1280x720, but level 20 holds it to 352x288 unless max_frame_size allows more:
    // 3600 is 80 times 45 blocks of 16x16 pixels, exactly 1280x720. With adapt, level 30 at 7
    // frames gives up 704x576 for a quarter of the pixels and four times the speed, 352x288 at 28.
    const Case cases[] = {
        {"enough for the level", 1500, 31, 30, true, false, true, 0, {1280, 720, 30}},
        {"less bandwidth, smaller picture", 600, 31, 30, true, false, true, 0, {768, 432, 25}},
        {"below the table", 100, 31, 30, true, false, true, 0, {352, 288, 15}},
        {"below the table, stepping down", 100, 31, 15, true, false, true, 0, {352, 288, 30}},
        {"never above the level", 1500, 20, 30, true, false, true, 0, {352, 288, 30}},
        {"slower rather than smaller", 1500, 32, 19, true, false, true, 0, {1280, 720, 20}},
        {"a big slow picture becomes a fast one", 1500, 30, 7, true, true, true, 0, {352, 288, 28}},
        {"more than the level: the far end says so", 1500, 20, 30, true, false, false, 3600, {1280, 720, 30}},
        {"a level of small pictures", 1500, 10, 30, true, false, false, 0, {176, 144, 30}},
        {"no larger than the level, however slow", 600, 13, 60, true, false, false, 0, {352, 288, 30}},
        {"no choice: what the rate pays for within the level", 600, 31, 30, false, false, false, 0, {768, 432, 25}},
    };
    for (const Case& one : cases) {
        BandwidthPolicy info;
        info.channel_rate = one.rate;
        info.policy_of_20_frames = one.policy_of_20;
        // The channel points to info and info points to the tables, so both must outlive the call
        // of choose_h264_picture.
        info.tables = &all;
        // The two flags stand here in the opposite order to Case, adapt first. Both are bool, so
        // the compiler wouldn't notice if they were swapped.
        const VideoChannelPolicy channel{one.level,           one.frame_rate, one.adapt,
                                         one.clarity_fluency, &info,          one.max_frame_size};
        uint32_t max_bit_rate = 0;
        EXPECT_EQ(choose_h264_picture(channel, &max_bit_rate), one.picture) << one.name;
    }
}

TEST(Bandwidth, EndsAtARowThatCostsNothing) {
    ClarityFluencyTables all;
    // A rate of 500 is more than the 0 that this row asks, and still nothing of its 1920x1080 at
    // 60 comes through: the result is the picture of level 20 at the 30 frames asked for.
    all[0] = {{0, 1920, 1080, 60, 4000}};  // a client's own table
    BandwidthPolicy info;
    info.channel_rate = 500;
    info.tables = &all;
    uint32_t max_bit_rate = 0;
    const VideoChannelPolicy channel{20, 30, false, true, &info, 0};
    EXPECT_EQ(choose_h264_picture(channel, &max_bit_rate), (Picture{352, 288, 30}));
}

TEST(SpeedStep, LeavesSmallPicturesAlone) {
    SpeedTables speeds;
    speeds[0] = {{128, 640, 368, 15, 256}, {1024, 1280, 720, 30, 2048}};
    // No table holds these values, so finding them again after the first call proves that success
    // at level 30 leaves the picture untouched.
    Picture picture{1, 2, 3};
    EXPECT_TRUE(next_speed_step(30, 66, 30, 500, speeds, &picture));
    EXPECT_EQ(picture, (Picture{1, 2, 3}));
    EXPECT_TRUE(next_speed_step(31, 66, 30, 500, speeds, &picture));
    EXPECT_EQ(picture, (Picture{640, 368, 15}));
    // The rate of 2000 reaches the second row, whose 30 frames are cut to the channel's 15.
    EXPECT_TRUE(next_speed_step(31, 66, 15, 2000, speeds, &picture));
    EXPECT_EQ(picture, (Picture{1280, 720, 15})) << "no faster than the channel";
    // Level and rate are those that succeeded above; 77 in place of 66 alone turns the answer into
    // a refusal.
    EXPECT_FALSE(next_speed_step(31, 77, 30, 500, speeds, &picture));
}

TEST(Presentation, IsSentInSizesThatTheFarEndShows) {
    using Formats = PresentationFormats;
    // Each position stands for one format, 1 if it may be sent. The next two lines show what
    // widens the choice: going from 30 to 31 adds position 6, and the third argument opens
    // positions 1 to 10 even at 10.
    EXPECT_EQ(presentation_formats("other", false, false, 0, 30, false), (Formats{0, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(presentation_formats("other", false, false, 0, 31, false), (Formats{0, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0}));
    EXPECT_EQ(presentation_formats("other", false, true, 0, 10, false), (Formats{0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0}));
    EXPECT_EQ(presentation_formats("Norlay Video 3", true, false, 0, 39, false),
              (Formats{0, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0}));
    // The last argument leaves nothing but the format at position 0; the initializer fills the
    // other positions with zeros.
    EXPECT_EQ(presentation_formats("other", false, false, 0, 20, true), (Formats{1}));

    CALL_S_USER_CAP_SET negotiated{};
    // Only the third custom size is filled in, the others stay zero. It has to bring out position
    // 5 beside position 3.
    negotiated.astAuxH263Custom[2].maxCustomPictureWidth = 1024;
    negotiated.astAuxH263Custom[2].maxCustomPictureHeight = 768;
    EXPECT_EQ(h263_presentation_formats(negotiated, false), (Formats{0, 0, 0, 1, 0, 1}));
}

}  // namespace
}  // namespace zan
