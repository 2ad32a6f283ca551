// What people see in the windows of a client, on a display of the test's own.

#include <future>

#include "media/picture_test.h"
#include "media/screen.h"
#include "platform/media/picture/shared_screen.h"
#include "support/camera_picture.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

// Green, with a white stripe on its left
void write_image(const std::string& path) { write_bmp(path, 64, 36, 0x00c800, 0xffffff); }

}  // namespace

// The order of the bases matters: the screen is built before PictureTest and outlives it.
class WindowTest : public WithScreen, public PictureTest {
protected:
    WindowTest() {
        // These capabilities name no session. The image stands in for the camera, and it is
        // written before its name is handed over.
        VideoCaps image{.capture_file = file("green.bmp")};
        write_image(*image.capture_file);
        set_video_capabilities(image);
    }

    static constexpr unsigned long green = 0x00c800, white = 0xffffff, black = 0;
};

TEST_F(WindowTest, ShowTheFarEndAndOurselves) {
    const uint32_t remote = screen_.window(400, 400), local = screen_.window(160, 90);
    const uint32_t shows = new_session(), sees = new_session();
    VideoCaps caps{.session = sees,
                   .local_window = VideoWindow{.render = local, .mirror = 1},
                   .remote_window = VideoWindow{.render = remote}};
    ASSERT_EQ(set_video_capabilities(caps), done);
    // The receiver runs before the sender, so it is there when the first picture comes.
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));

    EXPECT_TRUE(screen_.shows(remote, 200, 200, green));
    EXPECT_TRUE(screen_.shows(remote, 10, 200, white));
    EXPECT_TRUE(screen_.shows(remote, 200, 20, black)) << "a wide picture in a square window has bars";
    EXPECT_TRUE(screen_.shows(local, 10, 45, green));
    // The stripe is on the left of the image, so the mirrored view has it at the right edge.
    EXPECT_TRUE(screen_.shows(local, 155, 45, white)) << "people expect themselves as in a mirror";

    // No render is given this time: the session must keep its window and change only the way it is
    // filled.
    caps = {.session = sees, .remote_window = VideoWindow{.display_type = 1}};
    ASSERT_EQ(set_video_capabilities(caps), done);
    EXPECT_TRUE(screen_.shows(remote, 200, 20, green)) << "filled";
    // At a height of 400 the picture is 711 wide and loses about 155 on each side, the stripe with
    // them.
    EXPECT_TRUE(screen_.shows(remote, 5, 200, green)) << "the sides are cut off, not squeezed in";
    screen_.resize(remote, 640, 360);
    EXPECT_TRUE(screen_.shows(remote, 10, 200, white)) << "now everything fits";

    // The client needn't ask before it closes a window.
    screen_.destroy(remote);
    // The sender is still running, so pictures keep coming for a window that is gone. The session
    // must survive that and accept another window.
    std::this_thread::sleep_for(300ms);
    const uint32_t another = screen_.window(320, 180);
    caps = {.session = sees, .remote_window = VideoWindow{.render = another, .display_type = 0}};
    ASSERT_EQ(set_video_capabilities(caps), done);
    EXPECT_TRUE(screen_.shows(another, 200, 90, green));
}

TEST_F(WindowTest, ShowEachOfSeveralPicturesOfOneStream) {
    const uint32_t shows = new_session(), sees = new_session();
    ChannelRecord in = video_to(picture_port(shows), media::receive);
    ChannelRecord out = video_to(picture_port(sees), media::send);
    CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    // Both ends get the same three sources and the same key. The key is set before the channel
    // runs, as the channel asks for encryption.
    for (ChannelRecord* channel : {&in, &out}) {
        channel->srtp_encrypted = true;
        channel->video_parameters.sources = {11, 12, 13};
        channel->video_parameters.source_count = 3;
        const uint32_t session = channel == &in ? sees : shows;
        ASSERT_EQ(set_keys(session, main_video, send_receive, key), done);
        run(session, *channel);
    }
    const uint32_t first = screen_.window(640, 360), last = screen_.window(160, 90);
    ASSERT_EQ(show_source(sees, 11, first), done);
    ASSERT_EQ(show_source(sees, 13, last), done);
    // Source 14 isn't among the channel's sources, so it is refused and the window stays with 13.
    EXPECT_EQ(show_source(sees, 14, last), bad_parameter);
    EXPECT_TRUE(screen_.shows(first, 320, 180, green));
    EXPECT_TRUE(screen_.shows(last, 80, 45, green));
    EXPECT_TRUE(screen_.shows(last, 5, 45, white));

    VideoStatistics pictures;
    ASSERT_EQ(get_video_statistics(sees, &pictures), done);
    // Statistics follow the order of the sources: 11, 12, 13. Each picture is decoded in the size
    // of the window that shows it, and 12, without a window, has no decoder.
    EXPECT_STREQ(pictures[0].decoder_size.data(), "640x360");
    EXPECT_STREQ(pictures[1].decode_name.data(), "") << "nobody looks at it";
    EXPECT_STREQ(pictures[2].decoder_size.data(), "160x90");
    EXPECT_EQ(pictures[2].ssrc, 13u);

    // Window 0 ends the showing of 13. The window is then painted white by hand, and one more
    // picture would turn its middle green again.
    ASSERT_EQ(show_source(sees, 13, 0), done);
    screen_.fill(last, white);
    EXPECT_TRUE(screen_.shows(last, 80, 45, white));
}

TEST_F(WindowTest, ShowPicturesWhereTheDesktopCouldShineThrough) {
    const uint32_t remote = screen_.clear_window(400, 400), shows = new_session(), sees = new_session();
    VideoCaps caps{.session = sees, .remote_window = VideoWindow{.render = remote, .display_type = 1}};
    ASSERT_EQ(set_video_capabilities(caps), done);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    // The colour is looked for on the background and not in the window, since the window is one
    // that could let it through.
    EXPECT_TRUE(screen_.shows(screen_.background(), 200, 20, green));
    screen_.resize(remote, 800, 600);
    // Column 700 lies outside the old width of 400, so this holds only if the picture has grown
    // with the window.
    EXPECT_TRUE(screen_.shows(screen_.background(), 700, 300, green));
    screen_.destroy(remote);
    std::this_thread::sleep_for(500ms);  // the program outlives it
}

TEST_F(WindowTest, HoldUpNobodyWhileTheDisplayIsAnothers) {
    const uint32_t remote = screen_.window(400, 400), shows = new_session(), sees = new_session();
    VideoCaps caps{.session = sees, .remote_window = VideoWindow{.render = remote, .display_type = 1}};
    ASSERT_EQ(set_video_capabilities(caps), done);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    ASSERT_TRUE(screen_.shows(remote, 200, 20, green));

    screen_.grab(true);
    std::this_thread::sleep_for(1s);  // some pictures later
    // Does the work on another thread and gives it five seconds. If it hangs, the display is
    // released, because get() would otherwise wait for ever and the test would never end. The
    // expectation has failed by then. True means that the work also returned done.
    const auto is_quick = [this](const std::function<Result()>& work) {
        auto result = std::async(std::launch::async, work);
        EXPECT_EQ(result.wait_for(5s), std::future_status::ready);
        if (result.wait_for(0s) != std::future_status::ready) screen_.grab(false);
        return result.get() == done;
    };
    VideoCaps turn{.session = sees, .remote_window = VideoWindow{.rotation = 2}};
    EXPECT_TRUE(is_quick([&] { return set_video_capabilities(turn); }));
    screen_.grab(false);
    EXPECT_TRUE(screen_.shows(remote, 200, 20, green));
    // Grabbed a second time, now to see that stopping and deleting don't wait for the display
    // either.
    screen_.grab(true);
    std::this_thread::sleep_for(1s);
    EXPECT_TRUE(is_quick([&] { return stop_channel(sees, main_video, media::receive); }));
    EXPECT_TRUE(is_quick([&] { return delete_session(sees); }));
    screen_.grab(false);
}

TEST_F(WindowTest, HoldUpNeitherCamerasNorFilmsNorTheEndWhileTheDisplayStandsStill) {
    const uint32_t remote = screen_.window(400, 400);
    // Gives back the session that sees. It is used twice with the same window, before and after
    // the engine's restart.
    const auto call = [&] {
        const uint32_t shows = new_session(), sees = new_session();
        VideoCaps caps{.session = sees, .remote_window = VideoWindow{.render = remote}};
        EXPECT_EQ(set_video_capabilities(caps), done);
        run(sees, video_to(picture_port(shows), media::receive));
        run(shows, video_to(picture_port(sees), media::send));
        return sees;
    };
    // This comes before call(), so even setting up the window happens while the display doesn't
    // answer.
    screen_.stand_still(true);
    const RecordRequest film{.session = call(), .kind = record_call_video, .file_name = file("call.avi")};
    // Frames arrive although nothing can be drawn. The three numbers are the image's green as
    // brightness and two colour parts: the first is 16 + 0.504 * 200, about 117.
    EXPECT_TRUE(wait_for([](const Shown& shown) { return shown.is(320, 180, {117, 70, 54}); }).width);
    ASSERT_EQ(start_recording(film), done);
    std::this_thread::sleep_for(1s);
    // stop() runs on its own thread so that a hang is noticed after ten seconds. Only then is the
    // display let go, which gives get() below a chance to return.
    auto end = std::async(std::launch::async, [] { return stop(); });
    EXPECT_EQ(end.wait_for(10s), std::future_status::ready);
    // The film must hold data although the window stood still all the while.
    EXPECT_GT(std::filesystem::file_size(film.file_name), 1000U);

    screen_.stand_still(false);
    EXPECT_EQ(end.get(), done);
    ASSERT_EQ(media::start(), done);
    call();
    EXPECT_TRUE(screen_.shows(remote, 200, 200, green));
    std::this_thread::sleep_for(1s);  // what waited before closes by itself
}

// Who presents hears otherwise that all went well, and the others see nothing.
TEST(SharedScreen, IsThereOnlyWhileItsDisplayAnswers) {
    setenv("ZAN_CALL_VIDEO_IN", "", 1);
    Worker worker;
    // The display is held by a pointer so that it can end and come back while the same
    // SharedScreen lives. Its answer must follow both changes without being built anew.
    auto display = std::make_unique<Screen>();
    const SharedScreen screen(worker);
    EXPECT_TRUE(screen.is_there());
    display.reset();
    EXPECT_FALSE(screen.is_there());
    display = std::make_unique<Screen>();
    EXPECT_TRUE(screen.is_there());
}

TEST_F(WindowTest, ShowAnImageUntilPicturesCome) {
    const std::string waiting = file("waiting.bmp"), no_image = file("missing.bmp");
    write_bmp(waiting, 64, 36, 0x0000ff, 0x0000ff);
    const uint32_t remote = screen_.window(320, 180), local = screen_.window(160, 90);
    const uint32_t shows = new_session(), sees = new_session();
    VideoCaps caps{.session = sees,
                   .local_window = VideoWindow{.render = local, .start_image = no_image},
                   .remote_window = VideoWindow{.render = remote, .start_image = waiting}};
    ASSERT_EQ(set_video_capabilities(caps), done);
    run(sees, video_to(picture_port(shows), media::receive));
    // Nothing is sent yet, so the blue can only come from the start image.
    EXPECT_TRUE(screen_.shows(remote, 160, 90, 0x0000ff));

    run(shows, video_to(picture_port(sees), media::send));
    EXPECT_TRUE(screen_.shows(remote, 160, 90, green));
    EXPECT_TRUE(screen_.shows(local, 80, 45, green));
}

TEST_F(WindowTest, PreviewTheCameraWithoutACall) {
    // Starting fills in preview.session, which is needed to end the preview.
    VideoPreview preview{.window = screen_.window(320, 180)};
    ASSERT_EQ(start_video_preview(&preview), done);
    EXPECT_TRUE(screen_.shows(preview.window, 100, 90, green));
    // The camera's picture keeps its 640 columns although the window has only 320.
    EXPECT_EQ(camera_picture().width, 640);
    EXPECT_EQ(end_video_preview(preview.session), done);
    // Ending it twice is an error that gets reported: the session is gone after the first time.
    EXPECT_EQ(end_video_preview(preview.session), no_session);
    preview.camera = DeviceNumber{5};
    EXPECT_EQ(start_video_preview(&preview), no_device);
}

// The screen itself is presented, and seen by the far end beside the camera's picture.
struct WithoutStandIn {
    WithoutStandIn() { setenv("ZAN_CALL_VIDEO_IN", "", 1); }
};
// The variable is set between the two other bases: after the screen is there, and before
// PictureTest is built.
class PresentationTest : public WithScreen, public WithoutStandIn, public PictureTest {};

TEST_F(PresentationTest, ShowTheScreen) {
    const uint32_t shows = new_session(), sees = new_session();
    const uint32_t remote = screen_.window(320, 200);
    SecondVideoCaps caps{.session = sees, .window = VideoWindow{.render = remote}};
    ASSERT_EQ(set_second_video_capabilities(caps), done);
    // wait_for() below looks at frames from this callback, not at the window.
    set_frame_callbacks(nullptr, nullptr, take_frame);
    run(sees, video_to(picture_port(shows, presentation), media::receive, presentation));
    run(shows, video_to(picture_port(sees, presentation), media::send, presentation));
    // An empty screen is black, and the window shows it smaller.
    EXPECT_TRUE(screen_.shows(remote, 160, 150, 0));
    const uint32_t filled = screen_.window(1280, 800);
    constexpr Colour grey{112, 128, 128};
    // Column 500 lies outside the window of 320, so the picture must have arrived larger than it
    // is shown. Two colour parts of 128 mean no colour at all.
    EXPECT_TRUE(wait_for([&](const Shown& shown) { return shown.is(500, 300, grey); }).width);
    screen_.destroy(filled);
}

}  // namespace zan::media
