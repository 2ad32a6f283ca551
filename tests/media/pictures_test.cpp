// Two ends see each other: what arrives is compared by its colours and by a mark that moves.

#include "media/picture_test.h"

namespace zan::media {

TEST_F(PictureTest, ReachTheFarEndWithTheirColoursAndMove) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));

    const Shown first = wait_for(shows_ball);
    ASSERT_EQ(first.width, 640);
    EXPECT_EQ(first.height, 360);
    EXPECT_TRUE(wait_for([&](const Shown& later) {
                    const auto [x, y] = later.mark();
                    return x >= 0 && std::hypot(x - first.mark().first, y - first.mark().second) > 30;
                }).width);

    const auto size = notice<VideoFrameSize>();
    ASSERT_TRUE(size);
    EXPECT_EQ(std::tuple(size->session, size->width, size->height), std::tuple(sees, 640, 360));
    ASSERT_TRUE(notice<VideoDecoded>());
}

TEST_F(PictureTest, AreWholeAgainWithinASecondAfterLoss) {
    const uint32_t shows = new_session(), sees = new_session();
    Line line(picture_port(shows), picture_port(sees));
    run(sees, video_to(line.right_door(), media::receive));
    run(shows, video_to(line.left_door(), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);

    for (const bool repeats : {true, false}) {
        SCOPED_TRACE(repeats);
        line.repeats = repeats;
        line.loss = 5;
        const uint32_t before = pictures_shown();
        std::this_thread::sleep_for(2s);
        EXPECT_GT(pictures_shown() - before, 15) << "of 50";
        line.loss = 100;
        std::this_thread::sleep_for(300ms);
        line.loss = 0;
        EXPECT_TRUE(wait_for(shows_ball, 1s).width);
    }
}

TEST_F(PictureTest, SurviveBrokenPackets) {
    const uint32_t shows = new_session(), sees = new_session();
    Line line(picture_port(shows), picture_port(sees));
    run(sees, video_to(line.right_door(), media::receive));
    run(shows, video_to(line.left_door(), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);
    for (int i = 0; i < 4; ++i) {
        line.damage = 20 + 20 * i;
        std::this_thread::sleep_for(500ms);
        line.damage = 0;
        EXPECT_TRUE(wait_for(shows_ball, 3s).width);
    }
}

TEST_F(PictureTest, ChangeTheirFormWhileTheyRun) {
    const uint32_t shows = new_session(), sees = new_session();
    ChannelRecord channel = video_to(picture_port(sees), media::send);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, channel);
    ASSERT_TRUE(wait_for(shows_ball).width);

    VideoParams& video = channel.video_parameters;
    video.frame_width = 320;
    video.frame_height = 240;
    video.frame_rate = 10;
    video.max_data_rate = 100;
    ASSERT_EQ(update_channel(shows, &channel), done);
    const Shown small = wait_for([](const Shown& shown) { return shown.width == 320 && shown.mark().first >= 0; });
    EXPECT_EQ(small.height, 240);

    std::this_thread::sleep_for(2500ms);
    VideoStatistic statistic;
    ASSERT_EQ(get_video_statistic(sees, main_video, &statistic), done);
    EXPECT_NEAR(statistic.receive_frame_rate, 10, 2);
    EXPECT_LT(statistic.receive.bit_rate, 150);
    EXPECT_STREQ(statistic.decode_name.data(), "H264");
    EXPECT_STREQ(statistic.decoder_size.data(), "320x240");
}

TEST_F(PictureTest, AreCoveredReplacedAndFrozen) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);

    constexpr Colour black{16, 128, 128};
    set_video_mute(1);
    EXPECT_TRUE(wait_for([&](const Shown& shown) { return shown.share_of(black) > 0.99; }).width);
    set_video_mute(0);
    EXPECT_TRUE(wait_for(shows_ball).width);

    ASSERT_EQ(freeze_decoder(sees, 1), done);
    std::this_thread::sleep_for(100ms);
    const uint32_t frozen = pictures_shown();
    std::this_thread::sleep_for(400ms);
    EXPECT_EQ(pictures_shown(), frozen);
    ASSERT_EQ(send_key_frame(shows, main_video), done);
    EXPECT_TRUE(wait_for(shows_ball, 1s).width);

    VideoCaps caps{.session = shows, .capture_file = file("green.bmp")};
    write_bmp(*caps.capture_file, 36, 36, 0x00c800, 0x00c800);
    ASSERT_EQ(set_video_capabilities(&caps), done);
    constexpr Colour green{117, 69, 54};
    const Shown image = wait_for([&](const Shown& shown) { return shown.is(320, 180, green); });
    ASSERT_TRUE(image.width);
    EXPECT_TRUE(image.is(40, 180, black)) << "a square in a wide picture has bars: nothing is stretched";
    caps.capture_file = "";
    ASSERT_EQ(set_video_capabilities(&caps), done);
    EXPECT_TRUE(wait_for(shows_ball).width);
}

}  // namespace zan::media
