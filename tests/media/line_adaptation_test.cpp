// A sender that hears of lost packets.

#include "platform/media/picture/line_adaptation.h"

#include "media/picture_test.h"

namespace zan::media {
namespace {

// The agreed 1000 and 300 are the ceiling and the floor. A report takes away half the loss it
// tells of, so 40 percent turn 1000 into 800 and 50 percent turn it into 750; hear() returns
// whether the rate has changed.
TEST(LineAdaptation, TakesLessFromAFullLineAndComesBack) {
    LineAdaptation line;
    line.agree(1000, 300);
    EXPECT_FALSE(line.hear(5)) << "a few packets are sent again";
    EXPECT_TRUE(line.hear(40));
    EXPECT_EQ(line.rate(), 800U);
    // Total loss would go on halving the rate, 800, 400, 200, but the floor stops it at 300.
    for (int reports = 0; reports < 20; ++reports) line.hear(100);
    EXPECT_EQ(line.rate(), 300U);
    for (int reports = 0; reports < 20; ++reports) line.hear(0);
    EXPECT_EQ(line.rate(), 1000U);

    line.hear(50);
    // Agreeing on the same again must not undo what the line has taught, whereas a lower ceiling
    // holds at once, as the 500 below shows.
    line.agree(1000, 300);
    EXPECT_EQ(line.rate(), 750U) << "nothing new was agreed on";
    line.agree(500, 0);
    EXPECT_EQ(line.rate(), 500U);
}

TEST(LineAdaptation, ObeysWhatTheFarEndSaysOfTheLine) {
    LineAdaptation line;
    line.agree(1000, 300);
    EXPECT_FALSE(line.obey(5000));
    EXPECT_TRUE(line.obey(600));
    EXPECT_FALSE(line.obey(610)) << "nearly the same";
    EXPECT_EQ(line.rate(), 600U);
    // A report without loss lets the rate rise elsewhere, but not above what the far end has
    // allowed.
    line.hear(0);
    EXPECT_EQ(line.rate(), 600U);
    // Estimates are kept within what was agreed on: 10 becomes 300, and 5000 becomes 1000.
    line.obey(10);
    EXPECT_EQ(line.rate(), 300U);
    line.obey(5000);
    EXPECT_EQ(line.rate(), 1000U);
}

TEST(LineAdaptation, ForgetsAnEstimateThatIsntRepeated) {
    // One forget() stands for one second.
    const auto seconds = [](LineAdaptation& line, int count) {
        while (count-- > 0) line.forget();
    };
    const MediaAddress bob = address("127.0.0.3", 4000), carol = address("127.0.0.4", 4000);
    LineAdaptation line;
    line.agree(2000, 64, bob);
    // A minute of estimates, two seconds apart: each repetition has to keep the old one from
    // fading.
    for (int reports = 0; reports < 30; ++reports) {
        line.obey(100);
        seconds(line, 2);
    }
    EXPECT_EQ(line.rate(), 100U) << "the far end goes on saying so";
    seconds(line, 20);
    EXPECT_GT(line.rate(), 150U);
    EXPECT_LT(line.rate(), 500U) << "all at once would be too much if the line is still full";
    seconds(line, 60);
    EXPECT_EQ(line.rate(), 2000U);

    line.obey(100);
    // The ceiling and the floor are the same as before; only the address differs, and that is
    // enough to drop the estimate.
    line.agree(2000, 64, carol);
    EXPECT_EQ(line.rate(), 2000U) << "another far end, another line";
}

TEST(LineAdaptation, ChoosesAPictureForTheRate) {
    VideoParams agreed;
    agreed.max_data_rate = 1000;
    agreed.frame_width = 1280, agreed.frame_height = 720, agreed.frame_rate = 30, agreed.min_frame_rate = 10;
    agreed.adj_number = 3;
    // The steps go from large to small, and adj_number says how many of them are valid.
    agreed.resolution_adj = {{{1280, 720}, {640, 368}, {352, 288}}};
    struct Case {
        const char* name;
        uint32_t kbits;
        Adapts adapts;
        uint32_t width, frame_rate, rate;
    };
    // Each row starts from the same agreement. Size and frame rate give way only when the bits get
    // scarce: 600 kbit/s change neither, 250 change both, and at 20 the smallest size and the
    // lowest frame rate remain. In the last row nothing may adapt, so even the rate stays at 1000.
    for (const Case& one : {Case{"all that was agreed on", 1000, {true, true, true}, 1280, 30, 1000},
                            {"fewer bits are enough", 600, {true, true, true}, 1280, 30, 600},
                            {"a smaller and slower picture", 250, {true, true, true}, 640, 15, 250},
                            {"the last step holds", 20, {true, true, true}, 352, 10, 20},
                            {"only slower", 250, {true, true, false}, 1280, 15, 250},
                            {"the account wants it as it is", 250, {false, true, true}, 1280, 30, 1000}}) {
        const VideoParams sent = at_rate(agreed, one.kbits, one.adapts);
        EXPECT_EQ(sent.frame_width, one.width) << one.name;
        EXPECT_EQ(sent.frame_rate, one.frame_rate) << one.name;
        EXPECT_EQ(sent.max_data_rate, one.rate) << one.name;
    }
}

TEST_F(PictureTest, BecomeSmallerWhenTheFarEndLosesHalfOfThem) {
    Config config;
    config.video.ars = {1, 0, 0, 1, 1, 1};
    ASSERT_EQ(configure(config), done);
    const uint32_t shows = new_session(), sees = new_session();
    // Both channels are addressed to the doors of this line instead of to each other, so that it
    // can drop packets between them.
    Line line(picture_port(shows), picture_port(sees));
    ChannelRecord channel = video_to(line.left_door(), media::send);
    // A reference into the channel: the steps have to be set before run() gets it.
    VideoParams& video = channel.video_parameters;
    video.adj_number = 2;
    video.resolution_adj = {{{640, 360, 25, 10, 0, 700}, {320, 180, 25, 10, 0, 64}}};
    run(sees, video_to(line.right_door(), media::receive));
    run(shows, channel);
    ASSERT_TRUE(wait_for(shows_ball).width);

    // Losing starts only once a picture has been seen, so a failure later is due to the loss and
    // not to the start.
    line.loss = 50;
    EXPECT_TRUE(wait_for([](const Shown& shown) { return shown.width == 320; }, 15s).width);
    std::this_thread::sleep_for(3s);  // people are told every five seconds
    EXPECT_TRUE(notice<VideoNetwork>(shows));
    const auto quality = notice<VideoQuality>(shows);
    ASSERT_TRUE(quality);
    EXPECT_EQ(std::tuple(quality->level, quality->error), std::tuple(1U, 1U));
}

}  // namespace
}  // namespace zan::media
