// A client says where pictures are shown, and people see them there.

#include "calls/call_table.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/devices.h"
#include "calls/windows/windows.h"
#include "config/store.h"
#include "media/picture_test.h"
#include "media/screen.h"

namespace zan::media {
namespace {

// Checks which call's picture lands in which client window, and what becomes of it when calls
// wait, close or begin to present. No signalling takes part: the fixture opens calls in the call
// table, writes their channel state by hand and lets a second media session play the far end.
// Results are read in two ways, as pixels of simulated windows and as frames that the client's
// callbacks get. Pictures of different widths tell the calls apart.
constexpr unsigned long green = 0x00c800, red = 0xc80000, black = 0, slide_colour = 0xffe000;

class ClientWindows : public WithScreen, public PictureTest {
protected:
    ClientWindows() {
        EXPECT_EQ(start_settings(), 0U);
        EXPECT_EQ(start_call_table(), 0U);
        VideoCaps image{.capture_file = file("green.bmp")};
        // 64 by 36 is 16:9, the shape of the 320 by 180 and 160 by 90 windows, so the picture
        // fills those without bars.
        write_bmp(*image.capture_file, 64, 36, green, green);
        set_video_capabilities(image);
    }
    ~ClientWindows() override { stop_call_table(); }

    // A call whose far end shows us the picture of our own camera.
    static constexpr uint32_t large = 640, small = 320;
    // Joins two sessions crosswise: the call's own receives, and the other, as the far end, sends
    // to its port. The receiver runs before the sender does. The width is what tests recognise a
    // call by; the height follows from it, 640 giving 360 and 320 giving 180.
    Call& call_with_picture(uint32_t width = large) {
        Call& call = *open_call(0);
        const uint32_t shows = new_session();
        call.media_session = new_session();
        run(call.media_session, video_to(picture_port(shows), media::receive));
        call.media.channels[main_video][media::receive] = {true, true};
        call.media.passage = everything;
        ChannelRecord sent = video_to(picture_port(call.media_session), media::send);
        sent.video_parameters.frame_width = width;
        sent.video_parameters.frame_height = width * 9 / 16;
        run(shows, sent);
        return call;
    }

    // Its far end begins to present.
    void shows_slides(Call& call, uint32_t width) {
        const uint32_t shows = new_session();
        run(call.media_session, video_to(picture_port(shows, presentation), media::receive, presentation));
        call.media.channels[presentation][media::receive] = {true, true};
        call.media.presentation.is_told = true;
        look_at_presentation(call);
        ChannelRecord sent = video_to(picture_port(call.media_session, presentation), media::send, presentation);
        sent.video_parameters.frame_width = width;
        sent.video_parameters.frame_height = width * 9 / 16;
        run(shows, sent);
    }

    // Whether the client gets these pictures, and no others between them.
    bool gets_only(uint32_t width) {
        const auto fits = [=](const Shown& shown) { return shown.width == width; };
        if (!wait_for(fits).width) return false;
        return !wait_for([&](const Shown& shown) { return !fits(shown); }, 500ms).width;
    }

    static call_s_videownd_info window(uint32_t type, uint32_t handle) {
        call_s_videownd_info info{};
        info.videowndtype = type;
        info.render = handle;
        return info;
    }
};

TEST_F(ClientWindows, ShowOneCallAfterTheOther) {
    const uint32_t remote = screen_.window(320, 180), local = screen_.window(160, 90);
    // The entry of type 7 goes along with the other two, and the list is still accepted.
    const call_s_videownd_info both[] = {window(7, 1), window(CALL_E_VIDEOWND_CALLREMOTE, remote),
                                         window(CALL_E_VIDEOWND_CALLLOCAL, local)};
    ASSERT_EQ(keep_windows(both), 0U);
    EXPECT_EQ(window_renderer(CALL_E_VIDEOWND_CALLREMOTE), remote);

    const Call& first = call_with_picture();
    EXPECT_EQ(show_in_windows(first), 0U);
    // The points looked at are the middles of the two windows: 160, 90 in the large one and 80, 45
    // in the small one.
    EXPECT_TRUE(screen_.shows(remote, 160, 90, green));
    EXPECT_TRUE(screen_.shows(local, 80, 45, green));

    const Call& second = call_with_picture();
    EXPECT_EQ(show_in_windows(second), 0U);
    // Going back to a call that was shown before has to work as well as going on to a new one.
    EXPECT_EQ(show_in_windows(first), 0U);
    EXPECT_TRUE(screen_.shows(remote, 160, 90, green));
    EXPECT_TRUE(screen_.shows(local, 80, 45, green));

    // What the client draws into a window that it took back stays, as soon as the last black has come.
    EXPECT_EQ(forget_window(CALL_E_VIDEOWND_CALLREMOTE), 0U);
    EXPECT_TRUE(screen_.shows(remote, 160, 90, black));
    // Paints the window red and looks again half a second later. A black that still comes in
    // between covers the red, which calls for another try.
    const auto red_stays = [&] {
        screen_.fill(remote, red);
        std::this_thread::sleep_for(500ms);
        return screen_.is(remote, 160, 90, red);
    };
    // Twenty tries of half a second give it about ten seconds. Nothing is left of them only if the
    // red never stayed.
    int tries = 20;
    while (tries && !red_stays()) --tries;
    EXPECT_GT(tries, 0);
}

// The first call sends pictures 640 wide and the second 320 wide, so the width alone says whose
// picture is shown after each change.
TEST_F(ClientWindows, AreLeftToTheCallThatRemains) {
    const uint32_t remote = screen_.window(320, 180);
    ASSERT_EQ(keep_windows({{window(CALL_E_VIDEOWND_CALLREMOTE, remote)}}), 0U);
    const Call& first = call_with_picture();
    EXPECT_EQ(show_in_windows(first), 0U);
    EXPECT_TRUE(gets_only(large));
    Call& second = call_with_picture(small);
    EXPECT_EQ(show_in_windows(second), 0U);
    EXPECT_TRUE(gets_only(small));

    second.media.passage = {};  // it waits
    // With nothing passing in the second call, looking again has to fall back to the first, though
    // nobody asked for that one.
    keep_looking();
    EXPECT_TRUE(gets_only(large));
    second.media.passage = everything;
    // Once its media pass again, the second call is looked at expressly and takes the window back.
    look_at(second);
    EXPECT_TRUE(gets_only(small));

    on_channel_closed(second, main_video, media::receive, false);
    keep_looking();
    EXPECT_TRUE(gets_only(large));
    // Red is painted over what the window held, so green seen afterwards must have been drawn anew
    // by the remaining call.
    screen_.fill(remote, red);
    EXPECT_TRUE(screen_.shows(remote, 160, 90, green));
}

// Bob's call is the one looked at, but slides follow another rule: whoever began last is shown,
// and when he stops, the one who still presents comes back. Cleo's slides are 320 wide and Bob's
// 640.
TEST_F(ClientWindows, ShowWhoPresentsWhoeverIsLookedAt) {
    const uint32_t slides = screen_.window(320, 180);
    ASSERT_EQ(keep_windows({{window(CALL_E_VIDEOWND_AUXDATA, slides)}}), 0U);
    Call &bob = call_with_picture(), &cleo = call_with_picture();
    EXPECT_EQ(show_in_windows(bob), 0U);
    // The collector sits in the third place alone, so camera pictures that go to the other
    // callbacks can't be mistaken for slides.
    set_frame_callbacks(nullptr, nullptr, take_frame);

    shows_slides(cleo, small);
    EXPECT_TRUE(gets_only(small));
    EXPECT_TRUE(screen_.shows(slides, 5, 90, slide_colour));
    shows_slides(bob, large);
    EXPECT_TRUE(gets_only(large)) << "who has begun last";
    on_channel_closed(bob, presentation, media::receive, false);
    keep_looking();
    EXPECT_TRUE(gets_only(small));
}

TEST_F(ClientWindows, AreFilledInEveryCallOrInOne) {
    // A square window makes the fit visible: a 16:9 picture is 320 by 180 in it and leaves bars of
    // (320 - 180) / 2 = 70 lines above and below. The point 160, 10 lies in the upper bar, black
    // when the picture is shown whole and green when it fills the window.
    const uint32_t remote = screen_.window(320, 320);
    ASSERT_EQ(keep_windows({{window(CALL_E_VIDEOWND_CALLREMOTE, remote)}}), 0U);
    Call& call = call_with_picture();
    EXPECT_EQ(show_in_windows(call), 0U);
    EXPECT_TRUE(screen_.shows(remote, 160, 160, green));
    EXPECT_TRUE(screen_.shows(remote, 160, 10, black));
    // 0 addresses the calls in general, the id just this one; both have to reach the same window.
    for (const uint32_t which : {0U, call.id}) {
        call_s_video_render_info rendering{CALL_E_VIDEOWND_CALLREMOTE, 1, 0};
        EXPECT_EQ(set_rendering(which, &rendering), 0U);
        EXPECT_TRUE(screen_.shows(remote, 160, 10, green));
        rendering.displaytype = 0;
        EXPECT_EQ(set_rendering(which, &rendering), 0U);
        EXPECT_TRUE(screen_.shows(remote, 160, 10, black));
    }
    call.in_local_conference = true;
    EXPECT_EQ(fit_into_window(CALL_E_VIDEOWND_CALLREMOTE, 1), 0U);
    EXPECT_TRUE(screen_.shows(remote, 160, 10, green));
}

TEST_F(ClientWindows, LieWhereTheClientPutsThem) {
    const uint32_t remote = screen_.window(320, 180), mirror = screen_.window(160, 90);
    screen_.fill(remote, green);
    screen_.fill(mirror, red);
    ASSERT_EQ(keep_windows({{window(CALL_E_VIDEOWND_CALLREMOTE, remote), window(CALL_E_VIDEOWND_CALLLOCAL, mirror)}}),
              0U);
    const auto put = [](uint32_t type, const std::array<uint32_t, 5>& place) { return move_window(type, place); };
    // The numbers are left, top, width, height and layer. The window now covers 100 to 739 across
    // and 50 to 409 down, so the point 735, 405 is inside it only because it grew from 320 by 180.
    EXPECT_EQ(put(CALL_E_VIDEOWND_CALLREMOTE, {100, 50, 640, 360, 2}), 0U);
    // Width and height of 0 don't make the mirror vanish: in layer 3 it is seen at 310, 210, ten
    // pixels inside its corner. In layer 1 it is hidden by the other window in layer 2.
    EXPECT_EQ(put(CALL_E_VIDEOWND_CALLLOCAL, {300, 200, 0, 0, 1}), 0U);
    EXPECT_TRUE(screen_.shows(screen_.background(), 105, 55, green));
    EXPECT_TRUE(screen_.shows(screen_.background(), 735, 405, green)) << "it has grown";
    EXPECT_TRUE(screen_.shows(screen_.background(), 310, 210, green)) << "the mirror lies behind it";
    EXPECT_EQ(put(CALL_E_VIDEOWND_CALLLOCAL, {300, 200, 0, 0, 3}), 0U);
    EXPECT_TRUE(screen_.shows(screen_.background(), 310, 210, red));
    EXPECT_EQ(put(CALL_E_VIDEOWND_AUXDATA, {0, 0, 10, 10, 9}), 0U) << "there is none";
    // A known type without a window is no error, but a type outside the range is refused, here
    // with five zeros as its place.
    EXPECT_EQ(put(CALL_E_VIDEOWND_BUTT, {}), uint32_t{CALL_E_ERR_PARAM_ERROR});
}

TEST_F(ClientWindows, TurnWithADeviceThatIsHeldAsWhenTheCallBegan) {
    constexpr uint32_t portrait = 1;
    // The first field says how the device is held, 1 being portrait. The second order leaves it 0
    // and gives 90 degrees, which still turn the picture, since the way set before the call goes
    // on counting.
    const call_s_video_orient upright{portrait, 0, 0, 0}, turned{0, 90, 0, 0};
    EXPECT_EQ(set_camera_orientation(0, DeviceNumber::usual, 0, &upright), 0U);
    const Call& call = call_with_picture();
    EXPECT_TRUE(gets_only(large));
    EXPECT_EQ(set_camera_orientation(call.id, DeviceNumber::usual, 0, &turned), 0U);
    EXPECT_TRUE(wait_for([](const Shown& shown) { return shown.width < shown.height; }).width);
}

TEST_F(ClientWindows, HaveOnePreview) {
    const uint32_t one = screen_.window(320, 180);
    EXPECT_EQ(close_preview(), 1U) << "there is none";
    EXPECT_EQ(open_preview(0, one, DeviceNumber::usual), 0U);
    EXPECT_TRUE(screen_.shows(one, 160, 90, green));
    const uint32_t other = screen_.window(320, 180);
    // Opened without closing the first one. It takes its place, so a single close is enough and
    // the next one answers 1.
    EXPECT_EQ(open_preview(0, other, DeviceNumber::usual), 0U);
    EXPECT_TRUE(screen_.shows(other, 160, 90, green));
    EXPECT_EQ(close_preview(), 0U);
    EXPECT_EQ(close_preview(), 1U);
    EXPECT_EQ(open_preview(0, one, DeviceNumber::usual), 0U);
    EXPECT_EQ(forget_window(CALL_E_VIDEOWND_PREVIEW), 0U);
    EXPECT_EQ(close_preview(), 1U) << "it went with its window";
    EXPECT_NE(open_preview(0, one, DeviceNumber{9}), 0U) << "there is no such camera";
    // An attempt that failed must leave no preview behind.
    EXPECT_EQ(close_preview(), 1U);
}

}  // namespace
}  // namespace zan::media
