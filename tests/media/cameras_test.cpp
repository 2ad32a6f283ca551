// The far end sees through the camera that the user chose, or through none.

#include <fcntl.h>
#include <sys/stat.h>

#include <future>

#include "media/picture_test.h"
#include "platform/media/plugged_devices.h"
#include "support/simulated_cameras.h"

namespace zan::media {

class Cameras : public PictureTest {
protected:
    // The commas make setenv and plug_in run first, and the base class gets the 0 at the end. This
    // way the cameras are there before PictureTest is built; in the constructor's body it would be
    // too late.
    Cameras()
        : PictureTest((setenv("ZAN_CALL_VIDEO_IN", "", 1), simulated_cameras::plug_in({"red", "green", "blue"}), 0)) {}

    static constexpr Colour red{81, 90, 240}, green{145, 54, 34}, blue{41, 240, 110};
};

TEST_F(Cameras, AreNeverExchangedBehindTheUsersBack) {
    // Numbers count from 0 in the order of plugging in: red is 0, green 1 and blue 2.
    VideoCaps second{.camera = DeviceNumber{1}}, third{.camera = DeviceNumber{2}};
    ASSERT_EQ(set_video_capabilities(second), done);
    const uint32_t shows = new_session(), sees = new_session();
    // The receiving session runs before the sending one, so that the first pictures find somebody
    // who takes them.
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    const auto shows_green = [](const Shown& shown) { return shown.is(320, 180, green); };
    const auto shows_another = [](const Shown& shown) { return !shown.is(320, 180, green); };
    // wait_for gives a picture of width 0 when none fits in time. So a true width means "seen",
    // and a false one below means "not seen for a whole second".
    ASSERT_TRUE(wait_for(shows_green).width);

    VideoPreview preview{.camera = DeviceNumber{2}};
    ASSERT_EQ(start_video_preview(&preview), done);
    EXPECT_FALSE(wait_for(shows_another, 1s).width) << "the user looks into another one";
    ASSERT_EQ(end_video_preview(preview.session), done);

    // Now green is the first in the list. The call has to follow the camera itself and not its
    // place, or blue would be seen.
    simulated_cameras::pull_out("red");
    EXPECT_FALSE(wait_for(shows_another, 1s).width) << "the first one is gone";
    VideoAbilities abilities;
    ASSERT_EQ(get_video_capabilities(&abilities), done);
    // Who is left keeps his number: green is still 1 and blue 2, though they are first and second
    // now.
    EXPECT_EQ(abilities.cameras, (std::vector<Device>{{DeviceNumber{1}, 0, "green"}, {DeviceNumber{2}, 0, "blue"}}));

    simulated_cameras::pull_out("green");
    EXPECT_FALSE(wait_for(shows_another, 1s).width) << "the chosen one is gone";
    // Blue has been there all the time, but may be shown from here on, when the user asks for it.
    ASSERT_EQ(set_video_capabilities(third), done);
    EXPECT_TRUE(wait_for([](const Shown& shown) { return shown.is(320, 180, blue); }).width);
}

// He has chosen none: that's the first one, which stands behind the others when it is back.
TEST_F(Cameras, ShowTheUserAgainWhenHisIsBack) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    const auto shows_red = [](const Shown& shown) { return shown.is(320, 180, red); };
    ASSERT_TRUE(wait_for(shows_red).width);
    simulated_cameras::pull_out("red");
    EXPECT_FALSE(wait_for([&](const Shown& shown) { return !shows_red(shown); }, 1s).width) << "that's another one";
    // Red is now the last of the three, so it has to be recognised by what it is. Its old place
    // belongs to green.
    simulated_cameras::plug_in_again("red");
    EXPECT_TRUE(wait_for(shows_red).width);
}

TEST_F(Cameras, MayComeAndGoWhileTheEngineStarts) {
    // The jthread asks its loop to stop and waits for it when the test ends, also when an ASSERT
    // leaves early. A round is always finished, so blue is plugged in at the end.
    std::jthread user([](const std::stop_token& ends) {
        while (!ends.stop_requested()) {
            simulated_cameras::pull_out("blue");
            simulated_cameras::plug_in_again("blue");
        }
    });
    for (int i = 0; i < 100; ++i) {
        // The engine runs already when the test begins, so each round stops it first and leaves it
        // running again.
        ASSERT_EQ(stop(), done);
        ASSERT_EQ(media::start(), done);
    }
}

// Its picture is narrower than the call's, and has bars in many colours.
class CameraPicture : public PictureTest {
protected:
    CameraPicture() : PictureTest((setenv("ZAN_CALL_VIDEO_IN", "", 1), simulated_cameras::plug_in({"smpte"}), 0)) {}
    // The tuning belongs to no session, so it is set back here and doesn't reach the tests that
    // follow.
    ~CameraPicture() override { set_camera_tuning({}); }
};

TEST_F(CameraPicture, IsShownAsItsUserWants) {
    // dark_cyan differs from cyan in its first value alone, 82 instead of 170: less brightness
    // must not change the hue.
    constexpr Colour black{16, 128, 128}, white{235, 128, 128}, cyan{170, 166, 16}, dark_cyan{82, 166, 16};
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    // A spot near the left edge tells the cases apart: a black border beside the narrow picture,
    // the white bar when the picture fills the width, the cyan one when zooming has pushed white
    // out.
    const auto has_at_the_left = [&](Colour colour) {
        return wait_for([=](const Shown& shown) { return shown.is(20, 180, colour); }).width != 0;
    };
    EXPECT_TRUE(has_at_the_left(black));
    ASSERT_EQ(fill_sent_pictures(shows, true), done);
    EXPECT_TRUE(has_at_the_left(white));
    ASSERT_EQ(set_camera_tuning({.zoom = 400}), done);
    EXPECT_TRUE(has_at_the_left(cyan));
    // Each call hands over a whole set of values, so the zoom is repeated. Left out, it would go
    // back to its default and white would return to this spot.
    ASSERT_EQ(set_camera_tuning({.brightness = 10, .zoom = 400}), done);
    EXPECT_TRUE(has_at_the_left(dark_cyan));
    ASSERT_EQ(set_camera_tuning({.brightness = 100}), done);
    ASSERT_EQ(show_user({.is_covered = true}), done);
    // The picture still fills the width, so this black is no border as in the first check.
    EXPECT_TRUE(has_at_the_left(black)) << "nobody who hides is seen";
}

TEST_F(PictureTest, InPlaceOfTheCameraThatStandsStillHoldsUpNeitherCallsNorTheEnd) {
    const std::string image = file("user.bmp");
    ASSERT_EQ(mkfifo(image.c_str(), 0600), 0);  // whoever opens it waits until somebody writes there
    ASSERT_EQ(set_video_capabilities({.capture_file = image}), done);
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    // Gives the engine time to open the pipe and get stuck there, before the calls below try to
    // end it.
    std::this_thread::sleep_for(500ms);
    // Runs on a thread of its own, so that a stop() which hangs shows as a timeout below instead
    // of blocking the test.
    auto end = std::async(std::launch::async, [=] {
        EXPECT_EQ(set_video_capabilities({.capture_file = ""}), done);
        EXPECT_EQ(delete_session(shows), done);
        return stop();
    });
    // Not an ASSERT: leaving here would wait in the future's destructor for a thread that may hang
    // until the pipe is opened further down.
    EXPECT_EQ(end.wait_for(15s), std::future_status::ready);

    // What waited ends by itself, and the next start has a camera again.
    close(open(image.c_str(), O_WRONLY | O_NONBLOCK));
    EXPECT_EQ(end.get(), done);
    ASSERT_EQ(media::start(), done);
    // The engine was stopped and started, so take_frame is handed over again before the new
    // sessions run.
    set_frame_callbacks(nullptr, take_frame, nullptr);
    const uint32_t shows_again = new_session(), sees_again = new_session();
    run(sees_again, video_to(picture_port(shows_again), media::receive));
    run(shows_again, video_to(picture_port(sees_again), media::send));
    EXPECT_TRUE(wait_for(shows_ball).width);
}

// Three devices share a name, and the numbers alone tell the user's choice. One DeviceNumbers
// object has to see all the lists in turn, since it remembers who had which number.
TEST(Devices, OfOneNameCanBeToldApart) {
    simulated_cameras::plug_in({"red", "red", "red"});
    const PluggedDevices plugged({"Video/Source"}, [] {});
    auto devices = plugged.now();
    ASSERT_EQ(devices.size(), 3U);
    DeviceNumbers numbers;
    const auto before = numbers.number(devices);
    EXPECT_EQ(find_device(before, DeviceNumber{2})->device, devices[2]);
    // Asking the system afresh must give devices that compare equal to the old ones, or no choice
    // would outlast a new list.
    PluggedDevices::ask_anew();
    EXPECT_EQ(plugged.now(), devices);
    const auto first = devices.front();
    devices.erase(devices.begin());
    const auto without_first = numbers.number(devices);
    // The third device now stands at index 1, and 2 still means it.
    EXPECT_EQ(find_device(without_first, DeviceNumber{2})->device, devices[1]);
    EXPECT_EQ(find_device(without_first, DeviceNumber::usual)->device, devices[0])
        << "0 is the usual one, whichever that is";
    devices.push_back(first);
    // The list is now second, third, first. Who went away and comes back is found under 3, as 1
    // and 2 are taken.
    EXPECT_EQ(find_device(numbers.number(devices), DeviceNumber{3})->device, first);
    // The system prefers it, and then another one again: who chose it stays with it.
    for (int i = 0; i < 4; ++i) {
        // Each round swaps the two ends, so the device stands in front and at the back by turns.
        std::swap(devices.front(), devices.back());
        EXPECT_EQ(find_device(numbers.number(devices), DeviceNumber{3})->device, first);
    }
}

}  // namespace zan::media
