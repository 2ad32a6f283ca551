// A device in the room presents over the air: it is seen here, and by the far end of a call that presents it.

#include "calls/call_table.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/media_notices.h"
#include "calls/presentation/presentation.h"
#include "calls/presentation/wireless.h"
#include "calls/windows/windows.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "media/picture_test.h"
#include "media/screen.h"
#include "platform/call_thread/call_queue.h"
#include "zan_call/config_ids.h"
#include "zan_call/config_records.h"
#include "zan_call/video.h"

namespace zan::media {
namespace {

class WirelessPresentation : public PictureTest {
protected:
    WirelessPresentation() {
        // Settings come first and the table of calls second; open_call below needs the table.
        EXPECT_EQ(start_settings(), 0U);
        EXPECT_EQ(start_call_table(), 0U);
        set_frame_callbacks(nullptr, nullptr, take_frame);
        call_ = &*open_call(0);
        // The call is put together by hand, with no signalling behind it: a live state, a media
        // session and the values a negotiation would have left.
        call_->state = CallState::live;
        call_->media_session = new_session();
        call_->media.negotiated.ulAuxSendMode = 4;
        call_->media.negotiated.totalbandwidth = 2000;
    }
    ~WirelessPresentation() override {
        stop_call_table();
        call_queue::clear();  // a timer must not find it gone when the process ends
    }

    // The device's pictures arrive here.
    uint16_t takes_device() {
        // Foretells the number of the session that enable_wireless_presentation opens, since it
        // isn't handed out. This works only as long as no other session is opened between the two
        // lines.
        const uint32_t next = new_session() + 1;
        EXPECT_EQ(enable_wireless_presentation(true), 0U);
        constexpr call_s_codec_info codec{0, 31, 66, 640, 360, 25, 800, 0};
        EXPECT_EQ(set_wireless_codec(1, &codec), 0U);
        return picture_port(next, presentation);
    }
    // Plays the device: a session of its own that sends its picture to the given port, as main
    // video and not as a presentation.
    uint32_t device_presents_to(uint16_t port) {
        const uint32_t device = new_session();
        run(device, video_to(port, media::send));
        return device;
    }

    // The presentation channel of the call in one direction. The tests open and close it by hand,
    // in place of the far end.
    ChannelRecord slides(Direction direction, uint16_t port) const {
        ChannelRecord channel = video_to(port, direction, presentation);
        channel.bandwidth = 800;
        channel.video_parameters.h264level = 21;
        return channel;
    }

    Call* call_ = nullptr;
};

TEST_F(WirelessPresentation, IsSeenHereAndHandedOnInACall) {
    const uint16_t port = takes_device();
    device_presents_to(port);
    ASSERT_EQ(start_wireless_presentation(), 0U);
    ASSERT_TRUE(wait_for(shows_ball).width);

    const uint32_t far_end = new_session();
    // The far end is a second session in this process that receives what the call sends.
    run(far_end, video_to(picture_port(call_->media_session, presentation), media::receive, presentation));
    const ChannelRecord channel = slides(media::send, picture_port(far_end, presentation));
    on_channel_opened(*call_, &channel);
    // Pictures of the local view and of the far end are both awaited through wait_for, so the size
    // has to tell them apart: the device was announced as 640 wide, and only a narrower picture
    // with the ball counts as handed on.
    const auto is_handed_on = [](const Shown& shown) { return shown.width < 640 && shows_ball(shown); };
    EXPECT_TRUE(wait_for(is_handed_on).width) << "the device's picture, not the screen";

    on_channel_closed(*call_, presentation, media::send, false);
    // The very same channel is opened again, but this time more than half of the picture must have
    // the ball's colour, which marks the screen. What was handed on before doesn't carry over to
    // the new channel.
    on_channel_opened(*call_, &channel);
    EXPECT_TRUE(wait_for([](const Shown& shown) { return shown.share_of(ball) > 0.5; }).width)
        << "the device is gone: the screen is shown";
}

// Bases are built in the order written, so the screen is there before the settings and calls
// start, and goes away after they have stopped.
class WirelessPresentationInWindow : public WithScreen, public WirelessPresentation {};

TEST_F(WirelessPresentationInWindow, IsDrawnWhereOthersPresent) {
    call_s_videownd_info window{};
    window.videowndtype = CALL_E_VIDEOWND_AUXDATA;
    window.render = screen_.window(320, 180);
    // The window is made known before the presentation starts, with the type used for
    // presentations, so the device's picture needs no window of its own kind.
    ASSERT_EQ(keep_windows({{window}}), 0U);
    device_presents_to(takes_device());
    ASSERT_EQ(start_wireless_presentation(), 0U);
    constexpr unsigned long around_the_ball = 0x2040c0;
    // The point lies close to the corner, where the background around the ball is seen.
    EXPECT_TRUE(screen_.shows(window.render, 5, 5, around_the_ball));
}

TEST_F(WirelessPresentation, ArrivesAtThePortThatTheClientHasFixed) {
    // The first range holds a single pair of ports, so the device must get 28556, and nothing is
    // left for a call. The second contains that pair and others.
    constexpr CALL_S_CFG_PORT_RANGE one_pair{28556, 28557}, many{28540, 28559};
    ASSERT_EQ(config::set(CALL_D_CFG_DATA_PORT_RANGE, &one_pair), 0U);
    EXPECT_EQ(takes_device(), one_pair.min_port);
    device_presents_to(one_pair.min_port);
    ASSERT_EQ(start_wireless_presentation(), 0U);
    ASSERT_TRUE(wait_for(shows_ball).width);

    // The range changes while the device is presenting. Calls must get ports from the new one
    // without the running picture losing its own.
    ASSERT_EQ(config::set(CALL_D_CFG_DATA_PORT_RANGE, &many), 0U);
    EXPECT_NE(picture_port(call_->media_session, presentation), 0U) << "calls have ports again";
    EXPECT_TRUE(wait_for(shows_ball).width) << "the picture goes on";
}

TEST_F(WirelessPresentation, MakesWayForWhatACallShows) {
    EXPECT_NE(start_wireless_presentation(), 0U) << "nobody has switched it on";
    const uint16_t port = takes_device();
    // Switching on twice is refused, while switching off twice succeeds, as the end of this test
    // shows.
    EXPECT_NE(enable_wireless_presentation(true), 0U);
    const ChannelRecord channel = slides(media::receive, 4000);
    on_channel_opened(*call_, &channel);
    const uint32_t device = new_session();
    Line air(picture_port(device), port);
    // Everything the device sends is lost at first, including the picture that a decoder needs to
    // begin with. That is what makes a request for a key frame necessary later.
    air.loss = 100;
    run(device, video_to(air.left_door(), media::send));
    EXPECT_EQ(start_wireless_presentation(), 0U);
    EXPECT_FALSE(wait_for(shows_ball, 1s).width);
    air.loss = 0;
    on_channel_closed(*call_, presentation, media::receive, false);
    // Starting had succeeded before too, but the call's slides were open then. Once they are
    // closed it is started anew, and now the client is told to ask for a key frame.
    EXPECT_EQ(start_wireless_presentation(), 0U);
    EXPECT_TRUE(notice<KeyFrameRequest>()) << "only the client can ask the device";
    // The client's part is played here: it makes the device send a full picture, from which the
    // decoder can begin.
    send_key_frame(device, main_video);
    EXPECT_TRUE(wait_for(shows_ball).width);
    EXPECT_EQ(enable_wireless_presentation(0), 0U);
    EXPECT_EQ(enable_wireless_presentation(0), 0U);
}

// Where nobody says who presents, the far end's slides have their place all the time.
TEST_F(WirelessPresentation, StaysUntilACallShowsSomething) {
    const uint16_t port = takes_device();
    device_presents_to(port);
    ChannelRecord place = slides(media::receive, 4000);
    // This flag is what keeps the open channel from pushing the device's picture aside; closing
    // and reopening such a channel changes nothing either.
    place.is_unannounced = true;
    on_channel_opened(*call_, &place);
    ASSERT_EQ(start_wireless_presentation(), 0U);
    EXPECT_TRUE(wait_for(shows_ball).width);
    on_channel_closed(*call_, presentation, media::receive, false);
    on_channel_opened(*call_, &place);
    EXPECT_TRUE(wait_for(shows_ball).width);

    // The first decoded picture of the call's own session is the sign that the far end really
    // shows something, and only then does the device give way.
    on_media_notice(DataDecoded{call_->media_session, 640, 360});
    settle();
    EXPECT_FALSE(wait_for(shows_ball, 1s).width);
}

TEST_F(WirelessPresentation, OfTheFarEndCanBeHidden) {
    const ChannelRecord channel = slides(media::receive, 4000);
    // Asks whether the channel is running rather than looking at pictures, so no far end has to
    // send any.
    const auto is_shown = [&] { return call_->media.is_started(presentation, media::receive); };
    const auto control = [&](uint32_t operation) {
        const CALL_S_VIDEO_CONTROL wish{call_->id, operation, 0, 0};
        return control_presentation(&wish).code();
    };
    constexpr uint32_t pause = 16, resume = 32;
    on_channel_opened(*call_, &channel);
    EXPECT_EQ(control(pause), 0U);
    EXPECT_FALSE(is_shown());
    EXPECT_EQ(control(resume), 0U);
    EXPECT_TRUE(is_shown());

    EXPECT_EQ(control(pause), 0U);
    on_channel_closed(*call_, presentation, media::receive, false);
    // Resuming succeeds even though there is nothing to resume; it must not bring back a channel
    // that was closed during the pause.
    EXPECT_EQ(control(resume), 0U);
    EXPECT_FALSE(is_shown()) << "the far end has stopped meanwhile";

    // The pause is remembered by the call and not by the channel: asked for while none is open, it
    // still keeps the next one hidden until the client resumes.
    EXPECT_EQ(control(pause), 0U);
    on_channel_opened(*call_, &channel);
    EXPECT_FALSE(is_shown());
    EXPECT_EQ(control(resume), 0U);
    EXPECT_TRUE(is_shown());
}

}  // namespace
}  // namespace zan::media
