// What a call sends of its picture follows the line: what the far end asks for, and what the account allows.

#include "calls/call_record_test.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/devices.h"
#include "calls/media/flow_control.h"
#include "calls/media/media_notices.h"
#include "config/config_readers.h"
#include "events/client_callbacks.h"
#include "events/client_names.h"
#include "messages/message_sending.h"
#include "platform/media/engine.h"
#include "support/call_thread_pump.h"
#include "support/simulated_cameras.h"
#include "zan_call/config_ids.h"
#include "zan_call/event_ids.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Feeds channel events and bandwidth requests to a single call and checks which rates, sizes and
// client notices come out. SetUp makes the call and its media session, and TearDown takes them
// down in reverse. A test usually writes its settings first, then lets open() report a channel as
// the signalling would, and reads the outcome back through sent() and received(). These return
// copies, so a record kept from before a request can be compared with one from after it. The tests
// work through the shared call pointer, and is_announced colours the next open().
class PictureRates : public CallRecords {
protected:
    void SetUp() override {
        // The last argument 0 keeps a value that is already set, so what ChosenCamera's
        // constructor puts there outlives SetUp.
        setenv("ZAN_CALL_VIDEO_IN", "test", 0);
        CallRecords::SetUp();
        ASSERT_EQ(media::start(), 0U);
        call = find_call(new_call());
        ASSERT_TRUE(call);
        ASSERT_EQ(media::create_session(call->id, 0, 0, &call->media_session), 0U);
        ASSERT_EQ(media::let_pass(call->media_session, media::everything), 0U);
        // Each rate opened in these tests is at most 1800, so no single channel goes beyond the
        // call's total by itself.
        call->media.negotiated.totalbandwidth = 2000;
    }
    void TearDown() override {
        media::delete_session(call->media_session);
        media::stop();
        CallRecords::TearDown();
    }

    // Returns whether the call counts the channel as open afterwards, not merely that the event
    // was delivered. It may be called again for a channel that is still open, and far_limit 0
    // stands for a far end that names no limit.
    bool open(uint32_t rate, media::Direction direction = media::send, media::MediaType stream = media::main_video,
              uint32_t far_limit = 0) const {
        media::ChannelRecord channel;
        channel.media_type = stream;
        channel.direction = direction;
        channel.bandwidth = rate;
        channel.as_bandwidth = far_limit;
        media::VideoParams& video = channel.video_parameters;
        video.payload_type = 106;
        video.h264profile = 66;
        video.h264level = 31;
        video.frame_rate = 30;
        video.max_data_rate = rate;
        channel.is_unannounced = !is_announced;
        on_channel_opened(*call, &channel);
        return call->media.is_open(stream, direction);
    }

    // The wait after the request belongs to it: callers read sent() straight afterwards and expect
    // the new rate to be in force.
    void far_end_wants(uint32_t rate) const {
        on_flow_control_request(call->id, media::main_video, rate);
        pass(100ms);
    }

    media::ChannelInfo channels() const {
        media::ChannelInfo channels;
        EXPECT_EQ(media::get_channel_info(call->media_session, &channels), 0U);
        return channels;
    }
    media::ChannelRecord sent() const { return channels().video_send; }
    media::ChannelRecord received() const { return channels().video_receive; }

    Call* call = nullptr;
    bool is_announced = true;
};

// The setting is handed over as a pointer to a 32-bit number, here the parameter itself. Passing 0
// for it switches the setting off.
void switch_on(uint32_t setting, uint32_t on = 1) { EXPECT_EQ(config::set(setting, &on), 0U); }

TEST_F(PictureRates, StayWithinWhatEitherSideAllows) {
    constexpr CALL_S_CFG_FRAME_RATE few{10, 5};
    ASSERT_EQ(config::set(CALL_D_CFG_VIDEO_FRAMERATE, &few), 0U);
    // The lower side wins: 256 against 2000 stays 256, and against 128 becomes 128. A limit of 0
    // must not be taken as a rate, so 256 stays. The channel offers 30 frames each time and has to
    // come down to 10 or fewer.
    for (const auto& [far_limit, rate] : {std::pair{2000U, 256U}, {128U, 128U}, {0U, 256U}}) {
        ASSERT_TRUE(open(256, media::send, media::main_video, far_limit));
        EXPECT_EQ(sent().bandwidth, rate) << "the far end takes " << far_limit;
        EXPECT_LE(sent().video_parameters.frame_rate, few.frame_rate);
    }
}

TEST_F(PictureRates, AFarEndWithABadLineGetsASmallerPictureUntilItIsBetter) {
    ASSERT_TRUE(open(1500));
    const media::ChannelRecord whole = sent();
    EXPECT_EQ(whole.bandwidth, 1500U);
    EXPECT_GE(whole.video_parameters.frame_width, 1024U);

    far_end_wants(200);
    EXPECT_EQ(sent().bandwidth, 200U);
    EXPECT_LT(sent().video_parameters.frame_width, whole.video_parameters.frame_width);

    // Asking for 9000 lifts the restriction but gives no more than the channel was opened with, so
    // the rate returns to 1500 and the width to its first value.
    far_end_wants(9000);
    EXPECT_EQ(sent().bandwidth, 1500U);
    EXPECT_EQ(sent().video_parameters.frame_width, whole.video_parameters.frame_width);
}

// No table of sizes is set here, yet the width has to shrink at 200 and come back at 1500.
TEST_F(PictureRates, FollowTheLineWithoutTablesForIt) {
    switch_on(CALL_D_CFG_AUTO_ADJUST_BANDWIDTH_ENABLE);
    switch_on(CALL_D_CFG_VIDEO_CLARITY_FLUENCY_ENABLE);
    ASSERT_TRUE(open(1500));
    const uint32_t usual = sent().video_parameters.frame_width;
    EXPECT_GE(usual, 1024U);
    far_end_wants(200);
    EXPECT_LT(sent().video_parameters.frame_width, usual);
    far_end_wants(1500);
    EXPECT_EQ(sent().video_parameters.frame_width, usual);
}

TEST_F(PictureRates, AnAccountMayNotWantToFollowRequests) {
    switch_on(CALL_D_CFG_CALL_VIDEO_FLOWCTRL_ENABLE, 0);
    ASSERT_TRUE(open(1500));
    far_end_wants(200);
    EXPECT_EQ(sent().bandwidth, 1500U);
}

TEST_F(PictureRates, ARequestMayComeBeforeThePicture) {
    constexpr CALL_S_CFG_BANDWIDTH_POLICY shared{0, 1, 0, 0};
    ASSERT_EQ(config::set(CALL_D_CFG_MEDIA_BW_CALC_POLICY, &shared), 0U);
    // No channel is open at this moment, so the request has to be remembered by the call. The
    // picture opened at 1500 then starts at 200.
    far_end_wants(200);
    ASSERT_TRUE(open(1500));
    EXPECT_EQ(sent().bandwidth, 200U);
}

// Some far ends go on asking for less while they hold the call.
TEST_F(PictureRates, ARequestForAPictureThatIsGoneLeavesTheSoundAlone) {
    ASSERT_TRUE(open(64, media::receive, media::audio));
    ASSERT_TRUE(open(1500));
    const media::ChannelRecord sound = channels().audio_receive;
    // With the sending channel closed, the request for 200 finds no picture to slow down.
    // Comparing the whole audio record shows a change in any compared field, not just in the rate.
    on_channel_closed(*call, media::main_video, media::send, false);
    far_end_wants(200);
    EXPECT_EQ(channels().audio_receive, sound);
}

TEST_F(PictureRates, APartCanBeKeptBack) {
    switch_on(CALL_D_CFG_VIDEO_BITRATE_LIMITED_SET);
    ASSERT_TRUE(open(1000));
    // Of 1000, 15 percent is held back, which leaves 850. The channel's rate and the coder's
    // maximum must agree.
    EXPECT_EQ(sent().bandwidth, 850U);
    EXPECT_EQ(sent().video_parameters.max_data_rate, 850U);
}

TEST_F(PictureRates, APresentationThatIsReceivedTakesItsPartOfThePicture) {
    constexpr CALL_S_CFG_BANDWIDTH_POLICY both_ways{0, 1, 0, 1};
    ASSERT_EQ(config::set(CALL_D_CFG_MEDIA_BW_CALC_POLICY, &both_ways), 0U);
    call->media.negotiated.ulAuxSendMode = 4;
    ASSERT_TRUE(open(1200));
    ASSERT_TRUE(open(1800, media::receive));

    // The received picture was opened at 1800 and drops to 1200 once the presentation comes in.
    // Its sender_presentation flag lasts only as long as that channel, so closing it must bring
    // the flag back to 0.
    ASSERT_TRUE(open(900, media::receive, media::presentation));
    EXPECT_EQ(received().bandwidth, 1200U);
    EXPECT_EQ(received().video_parameters.sender_presentation, 1U);

    on_channel_closed(*call, media::presentation, media::receive, false);
    EXPECT_EQ(received().video_parameters.sender_presentation, 0U);
}

TEST_F(PictureRates, APresentationMayRestAndGoOn) {
    call->media.negotiated.ulAuxSendMode = 4;
    ASSERT_TRUE(open(900, media::receive, media::presentation));
    // The channel stays open throughout; only its started state follows the notices, first to rest
    // and then to go on.
    for (const bool goes_on : {false, true}) {
        on_channel_active(*call, media::presentation, goes_on);
        EXPECT_EQ(call->media.is_started(media::presentation, media::receive), goes_on);
    }
}

// Where nobody says who presents, there is a place for slides all the time.
TEST_F(PictureRates, APresentationIsToldWhenThereIsOne) {
    std::vector<uint32_t> told;
    messaging::open("P1", [&](const CallMessage& event) {
        if (event.id() == CALL_E_EVT_DATA_RECVING || event.id() == CALL_E_EVT_DATA_STOPPED) told.push_back(event.id());
        return true;
    });
    set_client_name("P1", true, true);
    using Told = std::vector<uint32_t>;
    call->media.negotiated.ulAuxSendMode = 4;
    // An announced presentation is told at opening, and its slides add no second notice. An
    // unannounced one is told at the first decoded slide. The stop is told only if a start was, so
    // without word and slides the client hears nothing. Each exchange empties the list, so a check
    // sees just the events of its own step.
    for (const bool with_word : {true, false})
        for (const bool has_slides : {true, false}) {
            is_announced = with_word;
            ASSERT_TRUE(open(900, media::receive, media::presentation));
            EXPECT_EQ(std::exchange(told, {}), with_word ? Told{CALL_E_EVT_DATA_RECVING} : Told{});
            if (has_slides) on_media_notice(media::DataDecoded{call->media_session, 640, 360});
            EXPECT_EQ(std::exchange(told, {}), has_slides && !with_word ? Told{CALL_E_EVT_DATA_RECVING} : Told{});
            on_channel_closed(*call, media::presentation, media::receive, false);
            EXPECT_EQ(std::exchange(told, {}), has_slides || with_word ? Told{CALL_E_EVT_DATA_STOPPED} : Told{});
        }
    // The handler refers to the local list, so it has to go before the test returns.
    messaging::close("P1");
}

// The base class starts the media engine in SetUp, so the cameras must be plugged in and the
// variable set earlier, in the constructor.
class ChosenCamera : public PictureRates {
protected:
    ChosenCamera() {
        setenv("ZAN_CALL_VIDEO_IN", "", 1);
        media::simulated_cameras::plug_in({"red", "green"});
    }
};

TEST_F(ChosenCamera, ServesTheNextCallToo) {
    call->state = CallState::live;
    EXPECT_EQ(choose_camera(DeviceNumber{1}), 0U);
    // The choice has to live in the engine's settings and not in the session, or it would vanish
    // here with the call.
    EXPECT_EQ(media::delete_session(call->media_session), 0U);
    EXPECT_EQ(media::Access().settings.camera_choice().device, DeviceNumber{1});
}

// What a client saw of the coders: begun, ended, and the first picture that was decoded.
std::vector<CALL_S_CODER_ACTION> actions;
// The callbacks below capture nothing, so what they receive is copied to variables outside the
// test.
CALL_S_DECODER_SUCCESS success;

TEST_F(PictureRates, AClientMayWatchTheCoders) {
    CALL_S_CALL_EVENT_PROC client{};
    client.coder_action = [](uint32_t, const CALL_S_CODER_ACTION* action) {
        actions.push_back(*action);
        return 0U;
    };
    client.decoder_success = [](uint32_t, const CALL_S_DECODER_SUCCESS* decoder) {
        success = *decoder;
        return 0U;
    };
    set_client_callbacks(client);
    ASSERT_TRUE(open(1500));
    ASSERT_TRUE(open(1500, media::receive));
    on_media_notice(media::VideoDecoded{call->media_session, 640, 360});
    on_channel_closed(*call, media::main_video, media::receive, false);

    // Sending begins, receiving begins, receiving ends: three actions. The decoded picture goes to
    // the other callback and isn't counted. The size is asserted first because the next line
    // indexes the list.
    ASSERT_EQ(actions.size(), 3U);
    const auto& [sends, receives, ends] = std::tie(actions[0], actions[1], actions[2]);
    constexpr uint32_t encoder = 0, decoder = 1, begun = 0, ended = 1;
    EXPECT_EQ(std::tie(sends.media_type, sends.coder_type, sends.action), std::tuple(1U, encoder, begun));
    EXPECT_EQ(std::tie(receives.media_type, receives.coder_type, receives.action), std::tuple(1U, decoder, begun));
    EXPECT_NE(sends.handle, receives.handle);
    // The handle ties the notices together: the end and the first decoded picture must both carry
    // the one given when the decoder began.
    EXPECT_EQ(std::tie(ends.handle, ends.action), std::tuple(receives.handle, ended));
    EXPECT_EQ(std::tie(success.handle, success.width, success.height), std::tuple(receives.handle, 640U, 360U));
    set_client_callbacks({});
}

}  // namespace
}  // namespace zan::test
