// Calls with a picture: offered, refused, added and removed by either side.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <set>

#include "callmedia/two_telephones.h"
#include "calls/media/media_notices.h"
#include "platform/media/media_api.h"
#include "support/camera_picture.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"
#include "zan_call/media.h"
#include "zan_call/media_records.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Runs a client's call functions against a simulated telephone and checks what comes out on three
// sides: the offers and answers that Bob receives, the events that the client is told, and the
// packets that reach Bob's picture port. A test usually puts Bob's next answer into bob_.picture,
// asks the client for something, lets leg_ or bob_ take the resulting request and then waits for
// the event. That order matters, because Bob describes himself with whatever bob_.picture holds
// when he replies. The tests of a covered camera also collect the camera's frames and look at
// their colour.
constexpr uint32_t with_sound = 0, with_picture = 1;

// In video range, luma 16 is the darkest value and chroma 128 is neutral, so a covered camera
// gives this colour and not three zeros.
bool is_black(const Shown& shown) { return is_all(shown, {16, 128, 128}); }

// The order of the members counts: bobs_screen_ is built from bob_.host, so bob_ must come first.
// As members are destroyed in reverse, Alice goes away while Bob and his screen still exist.
class CallPictures : public testing::Test {
protected:
    CallPictures() {
        // The environment is filled in before alice_ is made, so that her client finds a tone, no
        // loudspeaker and a test camera from its start. The final 1 replaces values that the shell
        // may have set already.
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        setenv("ZAN_CALL_VIDEO_IN", "test", 1);
        alice_.emplace();
        // An EXPECT, since the fatal ASSERT macros contain a return and can't be used in a
        // constructor.
        EXPECT_TRUE(alice_->registers_at(bob_, "1000"));
    }

    // What Bob says of his picture.
    std::string picture(uint16_t port) const {
        // Bob numbers H264 as 99, although Alice offers it as 106 and 107. A test that sees 99 on
        // the wire thereby knows that Alice follows the numbers of the answer and not her own.
        return "m=video " + std::to_string(port) +
               " RTP/AVP 99\r\na=rtpmap:99 H264/90000\r\na=fmtp:99 profile-level-id=42801f\r\n";
    }
    // Returns with the call connected and Bob's side of it in leg_. For a picture call,
    // bob_.picture must be set beforehand, as Bob answers in here. Failures are only noted,
    // because a function that returns a value can't use ASSERT.
    uint32_t talks_to_bob(uint32_t type) {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, type, "2000"), 0U);
        leg_ = bob_.takes_call();
        const auto connected = alice_->next(CALL_E_EVT_CALL_CONNECTED);
        EXPECT_TRUE(connected);
        return call;
    }
    // Bob, who has pictures in the call so far, is put on hold for it.
    uint32_t calls_another_with_pictures() {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, with_picture, "3000"), 0U);
        // The client holds the first call by itself when the second one starts, so Bob gets a
        // request in the old call before he can take the new one. He answers the first without a
        // picture and the second with one, which is why bob_.picture changes twice.
        bob_.picture = "m=video 0 RTP/AVP 99\r\n";
        leg_.is_asked("recvonly");
        bob_.picture = picture(bobs_screen_.port());
        // The new leg is dropped on purpose: leg_ stays with the first call, and the tests go on
        // to hang up or resume that one through it.
        bob_.takes_call();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
        return call;
    }
    // What the client is told of a change: whether it went well, and whether the call has a picture now.
    struct Change {
        // 99 is neither of the values that the tests expect, so a change that was never told
        // compares unequal to Change{0, 0} as well as to Change{0, 1}.
        uint32_t result = 99, has_picture = 99;
        bool operator==(const Change&) const = default;
    };
    // Takes one result event from the queue with each call, so a test that causes two changes must
    // call it twice, in the order in which they were asked for.
    Change next_change() {
        const auto event = alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT);
        if (!event) return {};
        const auto change = event->as<CALL_S_MODIFY_VIDEO_RESULT>();
        return {change.ulResult, change.bIsVideo};
    }

    SipPhone bob_;
    RtpCounter bobs_screen_{bob_.host};
    // Optional, so that the constructor's body can set the environment before the client comes to
    // life.
    std::optional<Client> alice_;
    SipLeg leg_;
};

TEST_F(CallPictures, AreOfferedInTheWaysThatTelephonesKnow) {
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, with_picture, "2000"), 0U);
    const std::string offer = bob_.expect("INVITE").body;
    // Cuts off the sound's part, so that its lines, such as a=sendrecv, can't satisfy the checks
    // below. Without any picture line, find gives npos and substr throws, which fails the test
    // too.
    const std::string picture = offer.substr(offer.find("m=video"));
    // H264 appears under two numbers because the packetization mode belongs to the format: 106 may
    // split a picture's units over packets, while 107 is for telephones that know only whole
    // units.
    for (const char* line : {"a=rtpmap:106 H264/90000", "a=fmtp:106 profile-level-id=42c01f;packetization-mode=1\r\n",
                             "a=fmtp:107 profile-level-id=42c01f;packetization-mode=0\r\n", "a=rtcp-fb:* ccm fir\r\n",
                             "b=AS:", "b=TIAS:", "a=sendrecv"})
        EXPECT_NE(picture.find(line), std::string::npos) << line << " isn't in\n" << picture;
    // Correction of losses is left out unless the setting in the next test is switched on.
    EXPECT_EQ(picture.find("ulpfec"), std::string::npos) << "not everybody reads long offers";
}

TEST_F(CallPictures, OfferToMakeUpForLostPacketsWhenThatIsSwitchedOn) {
    const uint32_t on = 1;
    ASSERT_EQ(zan_call_set_cfg(CALL_D_CFG_VIDEO_ERRORCORRECTING, &on), 0U);
    // Bob accepts all three formats under numbers of his own: 99 for the plain picture, 100 for
    // the wrapper and 101 for the correction data.
    bob_.picture = "m=video " + std::to_string(bobs_screen_.port()) +
                   " RTP/AVP 99 100 101\r\na=rtpmap:99 H264/90000\r\na=fmtp:99 profile-level-id=42801f\r\n"
                   "a=rtpmap:100 red/90000\r\na=rtpmap:101 ulpfec/90000\r\n";
    const uint32_t call = talks_to_bob(with_picture);
    const std::string& offer = leg_.last_invite.body;
    // The blank before the name makes sure that a whole format name with a number in front of it
    // was found.
    EXPECT_NE(offer.find(" red/90000\r\n"), std::string::npos) << offer;
    EXPECT_NE(offer.find(" ulpfec/90000\r\n"), std::string::npos) << offer;
    constexpr uint32_t media_channels = 2;
    CALL_S_MEDIA_CHAN_INFO channels{};
    ASSERT_EQ(zan_call_get_call_info(call, media_channels, &channels), 0U);
    // Comparing tuples shows both values when one is wrong: correction was agreed, repeating lost
    // packets wasn't.
    EXPECT_EQ(std::tuple(channels.video_nonstandard.fec, channels.video_nonstandard.arq), std::tuple(1U, 0U));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
    // Agreeing on red doesn't mean using it at once: while the line loses nothing, the packets
    // keep the plain 99 instead of 100.
    EXPECT_EQ(bobs_screen_.payload_type(), 99) << "nothing got lost";
}

TEST_F(CallPictures, HaveTheSizeThatAClientMadeUp) {
    uint32_t call = 0;
    // The call gets its number before it is started, because the wish below must be known when the
    // offer is written.
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    constexpr uint32_t picture_setting = 1;
    CALL_S_VIDEO_SETTING wish{};
    wish.stDecoder.ulH263Rfc = 2429;
    wish.stDecoder.ulH263CustomNum = 1;
    // A picture of 640 by 480, 15 times a second. The offer states it as an interval in units of
    // about a thirtieth of a second: 30 / 15 = 2, hence CUSTOM=640,480,2 below.
    wish.stDecoder.astH263Custom[0] = {640, 480, 0, 0, 15};
    wish.stDecoder.ulBandwidth = 768;
    ASSERT_EQ(zan_call_set_call_capability(call, CALL_E_PROTOCOL_SIP, picture_setting, &wish), 0U);
    const CALL_S_OTHER_SETTING unknown{1024, 7, 0, 0};
    constexpr uint32_t other_setting = 7;
    // A kind of setting that the client doesn't know must be turned down, and the wish set before
    // it must survive that.
    EXPECT_NE(zan_call_set_call_capability(call, CALL_E_PROTOCOL_SIP, other_setting, &unknown), 0U);
    ASSERT_EQ(zan_call_start_call_bycallid(call, with_picture, "2000"), 0U);
    // Bob differs in everything that he can: another number (98), another size and a longer
    // interval (3). This shows which side decides what.
    bob_.picture = "m=video " + std::to_string(bobs_screen_.port()) +
                   " RTP/AVP 98\r\na=rtpmap:98 H263-1998/90000\r\na=fmtp:98 CUSTOM=800,600,3;CIF=1\r\n";
    leg_ = bob_.takes_call();
    EXPECT_NE(leg_.last_invite.body.find("a=fmtp:96 CUSTOM=640,480,2;PAR=1:1\r\n"), std::string::npos)
        << leg_.last_invite.body;
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
    EXPECT_EQ(bobs_screen_.payload_type(), 98);
    constexpr uint32_t media_channels = 2, h263_vga = 7;
    CALL_S_MEDIA_CHAN_INFO channels{};
    ASSERT_EQ(zan_call_get_call_info(call, media_channels, &channels), 0U);
    // The size stays Alice's 640 by 480, though Bob named 800 by 600, but the rate follows Bob's
    // slower interval: 30 / 3 = 10 pictures a second instead of 15.
    EXPECT_EQ(std::tuple(channels.video_send.width, channels.video_send.height, channels.video_send.frame_rate),
              std::tuple(640U, 480U, 10U));
    EXPECT_EQ(channels.video_send.protocol, h263_vga);
}

TEST_F(CallPictures, FlowFromTheAnswer) {
    bob_.picture = picture(bobs_screen_.port());
    talks_to_bob(with_picture);
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
    EXPECT_EQ(bobs_screen_.payload_type(), 99);
    EXPECT_TRUE(bob_.media.hears(20));
}

// While it rings a caller sees himself, if his account wants that; nobody's camera runs in a call without pictures.
TEST_F(CallPictures, ShowTheCallerToHimself) {
    // Set before both calls, so that only the type of the call can make the difference in what the
    // camera does.
    alice_->set(CALL_D_CFG_VIDEOSESSION_PREVIEWTYPE, 2U);
    bob_.picture = picture(bobs_screen_.port());
    for (const uint32_t type : {with_sound, with_picture}) {
        uint32_t call = 0;
        ASSERT_EQ(zan_call_start_call(&call, type, "2000"), 0U);
        leg_ = bob_.rings();
        // Waits up to 20 times 50 ms for the camera. In the call with sound alone the full second
        // passes, which gives a camera that starts by mistake time to be noticed.
        for (int tries = 0; tries < 20 && !media::camera_picture(); ++tries) std::this_thread::sleep_for(50ms);
        EXPECT_EQ(bool(media::camera_picture()), type == with_picture);
        bob_.answers(leg_);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
        EXPECT_TRUE(type == with_picture ? bobs_screen_.hears(20, 10s) : bobs_screen_.hears_silence());
        ASSERT_EQ(zan_call_end_call(call), 0U);
        leg_.is_hung_up_on();
        // The next round must not begin while this call exists, or the camera and the events of
        // two calls would mix.
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(CallPictures, TellWhoseCameraIsGone) {
    bob_.picture = picture(bobs_screen_.port());
    const uint32_t call = talks_to_bob(with_picture);
    ASSERT_TRUE(bobs_screen_.hears(20, 10s));
    for (const bool is_lost : {false, true}) {
        // Empties the queue without waiting, so that the event taken below can only come from the
        // notice that follows.
        while (alice_->next(CALL_E_EVT_VIDEO_DEVICE_CHANGED, 0ms)) {
        }
        // Plays the part of the media platform, which has no real camera to lose here. The notice
        // is handed over on the call thread, where the call's state lives.
        on_call_thread([=] { on_media_notice(media::CamerasChanged{{}, is_lost}); });
        const auto told = alice_->next(CALL_E_EVT_VIDEO_DEVICE_CHANGED);
        ASSERT_TRUE(told);
        // A lost camera is told with the call that used it and a 1. One that appears belongs to no
        // call, so both values are 0.
        EXPECT_EQ(std::pair(told->p1, told->p2), is_lost ? std::pair(call, 1U) : std::pair(0U, 0U));
    }
}

TEST_F(CallPictures, MayBeRefusedAndTheSoundStays) {
    // In an answer, port 0 refuses that one medium and leaves the others as they are.
    bob_.picture = "m=video 0 RTP/AVP 99\r\n";
    const uint32_t call = talks_to_bob(with_picture);
    EXPECT_TRUE(bob_.media.hears(20));

    // A second attempt in the running call. Bob still has port 0 in his description, so he answers
    // the request properly and yet refuses the picture: result 1, no picture.
    ASSERT_EQ(zan_call_add_video(call), 0U);
    leg_.is_asked();
    EXPECT_EQ(next_change(), (Change{1, 0}));
    EXPECT_TRUE(bob_.media.hears(20));
}

TEST_F(CallPictures, AreTakenOrNotWhenACallComesIn) {
    bob_.picture = picture(bobs_screen_.port());
    for (const uint32_t type : {with_sound, with_picture}) {
        leg_ = bob_.begins_call("sip:1000@" + alice_->address, alice_->address);
        const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(incoming);
        // The event says what Bob offers, so it is a picture call in both rounds. Only the answer
        // to it, given next, decides what the call becomes.
        EXPECT_EQ(incoming->as<CALL_S_CALL_STATE_INFO>().enCallType, with_picture);
        ASSERT_EQ(zan_call_accept_call(incoming->p1, type), 0U);
        bob_.is_answered(leg_);
        const auto connected = alice_->next(CALL_E_EVT_CALL_CONNECTED);
        ASSERT_TRUE(connected);
        // From here on the call's type is what Alice accepted and no longer what was offered.
        EXPECT_EQ(connected->as<CALL_S_CALL_STATE_INFO>().enCallType, type);
        EXPECT_TRUE(bob_.media.hears(20));
        EXPECT_TRUE(type == with_picture ? bobs_screen_.hears(20, 10s) : bobs_screen_.hears_silence());

        // A caller who holds and resumes offers all that he has.
        EXPECT_EQ(leg_.holds().status(), 200);
        // Resuming brings Bob's picture offer once more. The answer must have port 0 exactly when
        // Alice took the call with sound only, otherwise Bob could switch on her camera by a hold.
        EXPECT_EQ(leg_.resumes().body.find("m=video 0") == std::string::npos, type == with_picture);
        EXPECT_TRUE(type == with_picture ? bobs_screen_.hears(20, 10s) : bobs_screen_.hears_silence());
        leg_.hangs_up();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

// The far end says how narrow its line is: the sound makes room with a codec that both have, or else the picture goes.
TEST_F(CallPictures, ShareANarrowLineWithTheSound) {
    alice_->set(CALL_D_CFG_VIDEO_LOWBANDWIDTH_ABILITY, 1U);
    // Alice knows PCMA (8) and G722 (9). Bob knows both too but names G722 first, so the call
    // begins with it.
    alice_->set(CALL_D_CFG_AUDIO_CODEC, "8,9");
    bob_.formats = "9 8 101";  // he chooses
    for (const bool has_small_codec : {true, false}) {
        // The list beside 256 reads "112,8" in the first round and "112,0" in the second. Both
        // sides have 8, while neither 112 nor 0 is among what they share, so only the first round
        // has a codec to change to.
        const CALL_S_AUDIO_BAND_LIMIT limits{256, {'1', '1', '2', ',', has_small_codec ? '8' : '0'}, 512, "9,112"};
        alice_->set(CALL_D_CFG_AUDIO_BAND_LIMIT, limits);
        uint32_t call = 0;
        ASSERT_EQ(zan_call_start_call(&call, with_picture, "2000"), 0U);
        leg_ = bob_.rings();
        bob_.picture = picture(bobs_screen_.port());
        std::string answer = bob_.description();
        // Bob's limit of 128 is lower than the 256 above. A bandwidth line for the whole session
        // has its place before the time line, hence the insertion there.
        answer.insert(answer.find("t=0 0"), "b=CT:128\r\n");
        // The answer is sent by hand, because the ready-made one has no bandwidth line.
        bob_.send_back(leg_.last_invite, bob_.answer_to(leg_.last_invite, 200).with_body("application/sdp", answer));
        bob_.expect("ACK");

        // The client now asks again of its own accord. In the second round it takes the picture
        // away, so Bob must answer that with port 0.
        if (!has_small_codec) bob_.picture = "m=video 0 RTP/AVP 99\r\n";
        const std::string offer = leg_.is_asked().body;
        // Exactly one of the two gives way: with a common small codec the picture stays and G722
        // leaves the offer, without one the picture gets port 0 and G722 stays.
        EXPECT_EQ(offer.find("m=video 0") == std::string::npos, has_small_codec) << offer;
        EXPECT_EQ(offer.find("G722/8000") == std::string::npos, has_small_codec) << offer;
        const auto told = alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT);
        ASSERT_TRUE(told);
        // 0 when the picture was kept and 1 when it was dropped, so the expected value is the
        // opposite of has_small_codec.
        EXPECT_EQ(told->as<CALL_S_MODIFY_VIDEO_RESULT>().enVideoResult, !has_small_codec);
        EXPECT_TRUE(bob_.media.hears(20));
        ASSERT_EQ(zan_call_end_call(call), 0U);
        leg_.is_hung_up_on();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(CallPictures, ComeBackAfterAHold) {
    bob_.picture = picture(bobs_screen_.port());
    const uint32_t call = talks_to_bob(with_picture);
    ASSERT_TRUE(bobs_screen_.hears(20, 10s));

    ASSERT_EQ(zan_call_hold_call(call), 0U);
    // Must be set before leg_ answers, as the request to hold already carries port 0 for the
    // picture and the answer has to match it.
    bob_.picture = "m=video 0 RTP/AVP 99\r\n";
    EXPECT_NE(leg_.is_asked("recvonly").body.find("m=video 0"), std::string::npos);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_TRUE(bobs_screen_.hears_silence());

    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    // Bob needs his port back before he answers the resumption, or the picture would count as
    // refused.
    bob_.picture = picture(bobs_screen_.port());
    leg_.is_asked();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
}

// Bob holds the call first, and then it has no picture.
TEST_F(CallPictures, StayWhenSomebodyElseTakesBobsPlace) {
    for (const bool carol_calls : {false, true}) {
        bob_.picture = picture(bobs_screen_.port());
        talks_to_bob(with_picture);
        // Bob's hold takes the picture out of the call, and the event confirms that the client has
        // noticed. What follows thus can't simply copy the present state: it must remember that
        // this was a picture call.
        bob_.picture = "m=video 0 RTP/AVP 99\r\n";
        leg_.holds();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DEL_VIDEO));
        bob_.picture = picture(bobs_screen_.port());
        SipText description;
        if (carol_calls) {
            // The tags are named as Alice sees them: her own is the to-tag and Bob's the from-tag.
            // As leg_ is Bob's side, hers is found in remote and his in local.
            const std::string replaces =
                leg_.call_id + ";to-tag=" + value_in(leg_.remote, "tag") + ";from-tag=" + value_in(leg_.local, "tag");
            bob_.begins_call("sip:1000@" + alice_->address, alice_->address, 5060, "offer", replaces);
            // Carol calls Alice, so Alice's description comes in her answer. In the other branch
            // Alice is sent on and calls herself, so it comes in her INVITE.
            description = bob_.expect("200");
        } else {
            leg_.sends_on_to("sip:3000@" + bob_.host);
            description = bob_.expect("INVITE");
        }
        // Two checks, since the one for port 0 alone would also pass if the picture were missing
        // altogether.
        EXPECT_NE(description.body.find("m=video"), std::string::npos);
        EXPECT_EQ(description.body.find("m=video 0"), std::string::npos) << description.body;
        zan_call_end_allcall();
        // There are two calls by now, Bob's and the one that takes its place. Both must be gone
        // before the next round.
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(CallPictures, AreSentWholeWhenTheFarEndAsks) {
    bob_.picture = picture(bobs_screen_.port());
    talks_to_bob(with_picture);
    ASSERT_TRUE(bobs_screen_.hears(20, 10s));
    // Lets the start of the stream pass, so that a whole picture sent for the beginning isn't
    // taken for the reply to the request.
    std::this_thread::sleep_for(500ms);
    const int before = bobs_screen_.whole_pictures();
    leg_.sends("INFO", "application/media_control+xml",
               "<media_control><vc_primitive><to_encoder><picture_fast_update/></to_encoder></vc_primitive>"
               "</media_control>");
    std::this_thread::sleep_for(1s);
    // One more whole picture than before is enough. How many come in that second isn't fixed.
    EXPECT_GT(bobs_screen_.whole_pictures(), before);
}

TEST_F(CallPictures, AreAskedForWhenTheyCantBeRead) {
    bob_.picture = picture(bobs_screen_.port());  // says nothing of requests by RTCP
    talks_to_bob(with_picture);
    const std::string offer = leg_.last_invite.body;
    // "m=video " has 8 characters, so the text starts with the port on which Alice listens, and
    // stoi stops at the blank after it.
    const uint16_t port = static_cast<uint16_t>(std::stoi(offer.substr(offer.find("m=video ") + 8)));
    // A piece without its beginning can't be decoded. As Bob's answer names no feedback by RTCP,
    // the request for a whole picture has to come as an INFO.
    bobs_screen_.talk_to(alice_->address, port, 99, RtpCounter::piece_of_a_picture);
    EXPECT_NE(bob_.expect("INFO").body.find("picture_fast_update"), std::string::npos);
}

// Whoever has covered the camera must be able to rely on it.
TEST_F(CallPictures, StayCoveredWhateverBecomesOfOtherCalls) {
    media::set_frame_callbacks(media::take_frame, nullptr, nullptr);  // what the camera sees
    bob_.picture = picture(bobs_screen_.port());
    const uint32_t call = talks_to_bob(with_picture);
    // Seeing the test picture first proves that the camera runs, so that black afterwards really
    // comes from covering it.
    ASSERT_TRUE(sees(is_test_picture));
    ASSERT_EQ(zan_call_media_mute_video(call, 1), 0U);
    ASSERT_TRUE(sees(is_black));

    // A second call to Alice is turned away as busy. Even its short life must not uncover the
    // camera of the first.
    bob_.begins_call("sip:1000@" + alice_->address, alice_->address);
    bob_.expect("486");
    // Time for a mistake to show itself: the check that follows is about frames taken after the
    // other call, not about black ones from before.
    std::this_thread::sleep_for(300ms);
    sees_nothing();
    EXPECT_TRUE(sees(is_black, 2s));

    // Bob sends Alice on to another number. Bob's telephone plays that one too, so it first takes
    // the new call, which replaces leg_, and then confirms the end of the old one.
    leg_.sends_on_to("sip:3000@" + bob_.host);
    leg_ = bob_.takes_call();
    bob_.reply(bob_.expect("BYE"), 200);
    sees_nothing();
    EXPECT_TRUE(sees(is_black));
    const auto next = alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(next);
    // The call after the transfer has a number of its own, so uncovering must use the one from the
    // event. That it starts out black shows that the cover was carried over.
    ASSERT_EQ(zan_call_media_mute_video(next->p1, 0), 0U);
    EXPECT_TRUE(sees(is_test_picture));
}

TEST_F(CallPictures, StayCoveredInTheNextCallWhenTheFirstOneWaits) {
    media::set_frame_callbacks(media::take_frame, nullptr, nullptr);
    bob_.picture = picture(bobs_screen_.port());
    const uint32_t first = talks_to_bob(with_picture);
    ASSERT_TRUE(sees(is_test_picture));
    ASSERT_EQ(zan_call_media_mute_video(first, 1), 0U);
    const uint32_t next = calls_another_with_pictures();
    // First the covered call waits on hold, then it is gone altogether. The second call has to
    // stay black in both cases, although it was never covered itself.
    for (const bool first_is_over : {false, true}) {
        if (first_is_over) {
            // leg_ is still the first call here, because the helper keeps the new leg to itself.
            leg_.hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
        std::this_thread::sleep_for(300ms);
        sees_nothing();
        EXPECT_TRUE(sees(is_black));
    }
    // The cover was put on through the first call and is taken off through the second, when the
    // first no longer exists.
    ASSERT_EQ(zan_call_media_mute_video(next, 0), 0U);
    EXPECT_TRUE(sees(is_test_picture));
}

// Who covers the camera for a moment uncovers it for those who wait, too.
TEST_F(CallPictures, ComeBackWithACallInWhichTheyWereNeverCovered) {
    media::set_frame_callbacks(media::take_frame, nullptr, nullptr);
    bob_.picture = picture(bobs_screen_.port());
    // The two are initialised from left to right, so the call named first really is the older one,
    // which the second then puts on hold.
    const uint32_t first = talks_to_bob(with_picture), next = calls_another_with_pictures();
    ASSERT_TRUE(sees(is_test_picture));
    // Covers and uncovers through the second call while the first waits. If the cover were noted
    // for the waiting call but not removed from it, the picture would be black after the
    // resumption below.
    ASSERT_EQ(zan_call_media_mute_video(next, 1), 0U);
    ASSERT_TRUE(sees(is_black));
    ASSERT_EQ(zan_call_media_mute_video(next, 0), 0U);
    ASSERT_TRUE(sees(is_test_picture));
    ASSERT_EQ(zan_call_end_call(next), 0U);
    ASSERT_EQ(zan_call_unhold_call(first), 0U);
    leg_.is_asked("sendrecv");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    std::this_thread::sleep_for(300ms);
    sees_nothing();
    EXPECT_TRUE(sees(is_test_picture));
}

// Also while the one who was on hold hasn't answered yet that he is back.
TEST_F(CallPictures, AreCoveredForBothAsSoonAsTheirCallsAreMixed) {
    media::set_frame_callbacks(media::take_frame, nullptr, nullptr);
    bob_.picture = picture(bobs_screen_.port());
    const uint32_t first = talks_to_bob(with_picture), next = calls_another_with_pictures();
    ASSERT_TRUE(sees(is_test_picture));
    ASSERT_EQ(zan_call_localconf_create(first), 0U);
    ASSERT_EQ(zan_call_localconf_join(next), 0U);
    // Bob is asked to come back into the first call but gives no answer, so that call stays
    // halfway between hold and talk while the camera is covered.
    bob_.expect("INVITE");
    // Covered through the call that isn't back yet. The pictures of the other one, which are
    // flowing, must turn black as well.
    ASSERT_EQ(zan_call_media_mute_video(first, 1), 0U);
    EXPECT_TRUE(sees(is_black));
}

TEST_F(CallPictures, AreCoveredFromTheAnswerForWhoOnlyLooks) {
    constexpr uint32_t in_session = 2;
    alice_->set(CALL_D_CFG_VIDEOSESSION_PREVIEWTYPE, in_session);
    media::set_frame_callbacks(media::take_frame, nullptr, nullptr);
    // The line follows the picture's own, so it applies to the picture alone: Bob wants to see but
    // sends nothing, while the sound goes both ways.
    bob_.picture = picture(bobs_screen_.port()) + "a=recvonly\r\n";
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, with_picture, "2000"), 0U);
    leg_ = bob_.rings();
    ASSERT_TRUE(sees(is_test_picture)) << "Alice looks at herself while it rings";
    // The camera runs only for Alice's own view so far. The cover has to outlast the change from
    // that view to the picture that is sent.
    ASSERT_EQ(zan_call_media_mute_video(call, 1), 0U);
    bob_.answers(leg_);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
    EXPECT_TRUE(sees(is_black));
    // Covered means black pictures, not none: packets must still arrive.
    EXPECT_TRUE(bobs_screen_.hears(5));
}

TEST_F(CallPictures, AreNotMoreThanAllowed) {
    const uint32_t call = talks_to_bob(with_sound);
    // Lowered only after the sound call stands, leaving no room for pictures. The running call is
    // not affected, just what is added to it.
    alice_->set(CALL_D_CFG_MAX_CALL_NUM, CALL_S_CFG_MAX_CALL_NUM{0, 12, 12});
    bob_.picture = picture(bobs_screen_.port());
    EXPECT_EQ(leg_.asks_for(bob_.description()).status(), 488);
    // Gathers everything up to the final event, so that the absence of a question to the user can
    // be checked as well: nobody should be asked for what can't be granted.
    const std::vector<Event> told = alice_->all_until(CALL_E_EVT_LOCAL_END_CALL_RESULT);
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.back().as<CALL_S_CALL_INFO>().stCallStateInfo.ulCause, uint32_t{CALL_E_ERR_LOCAL_RESOURCE_SHORT});
    EXPECT_EQ(std::ranges::count(told, uint32_t{CALL_E_EVT_CALL_ADD_VIDEO}, &Event::id), 0);
    // What it returns isn't looked at. It only matters that no request reaches Bob within 200 ms.
    zan_call_add_video(call);
    EXPECT_TRUE(bob_.hears_nothing_of("INVITE", 200ms));
}

TEST_F(CallPictures, CanBeAskedForAgain) {
    const uint32_t call = talks_to_bob(with_sound);
    bob_.picture = "m=video 0 RTP/AVP 99\r\n";
    std::set<std::string> versions;
    // Two rounds end with an answer that has port 0 and two with a 603 to the whole request.
    // Neither way may keep the client from asking again.
    for (const bool bob_answers : {true, true, false, false}) {
        ASSERT_EQ(zan_call_add_video(call), 0U);
        if (bob_answers) {
            leg_.is_asked();
        } else {
            // is_asked would accept the request, so Bob takes it and declines by hand. The offer
            // is still put into last_invite, where the check below reads it.
            leg_.last_invite = bob_.expect("INVITE");
            bob_.reply(leg_.last_invite, 603, "Decline");
        }
        const std::string& offer = leg_.last_invite.body;
        // The part before the "s=" line holds the origin with its version number. insert reports
        // false for a text seen before, so each of the four offers needs a new version.
        EXPECT_TRUE(versions.insert(offer.substr(0, offer.find("\r\ns="))).second)
            << "Bob's telephone takes it for a sign of life";
        EXPECT_EQ(next_change().has_picture, 0U);
    }
}

TEST_F(CallPictures, ThatTheDiskHasNoRoomForAreToldAsNotRecorded) {
    const uint32_t call = talks_to_bob(with_picture);
    for (const char* name : {"call.avi", "call.amr"}) {
        // The process number keeps test runs at the same time apart, as create_symlink fails if
        // the name exists.
        const std::string file = testing::TempDir() + std::to_string(getpid()) + name;
        // /dev/full can be opened like any file, but writing to it fails as on a full disk. So the
        // start succeeds and the trouble shows only later.
        std::filesystem::create_symlink("/dev/full", file);
        ASSERT_EQ(zan_call_media_startrecord(call, file.c_str(), file.ends_with("avi")), 0U);
        std::this_thread::sleep_for(2s);
        // Stopping succeeds all the same. That the recording failed is told by the event alone.
        EXPECT_EQ(zan_call_media_stoprecord(call), 0U);
        const auto told = alice_->next(CALL_E_EVT_CALL_RECORD_FAILED);
        EXPECT_TRUE(told && told->p1 == call) << name;
        // Removes the link and not the device to which it points.
        std::filesystem::remove(file);
    }
}

TEST_F(CallPictures, ComeAndGoAsThisSideWants) {
    const uint32_t call = talks_to_bob(with_sound);
    bob_.picture = picture(bobs_screen_.port());
    ASSERT_EQ(zan_call_add_video(call), 0U);
    EXPECT_NE(leg_.is_asked().body.find("m=video"), std::string::npos);
    // {0, 1} means that it went well and there is a picture. Taking it away ends in {0, 0}, which
    // is a success too.
    EXPECT_EQ(next_change(), (Change{0, 1}));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));

    bob_.picture = "m=video 0 RTP/AVP 99\r\n";
    ASSERT_EQ(zan_call_del_video(call), 0U);
    EXPECT_NE(leg_.is_asked().body.find("m=video 0"), std::string::npos);
    EXPECT_EQ(next_change(), (Change{0, 0}));
    // Packets that were already on their way may still come in, so silence is only expected a
    // moment later.
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(bobs_screen_.hears_silence());
    EXPECT_TRUE(bob_.media.hears(20));
}

TEST_F(CallPictures, AreAskedForAsSoonAsBobHasAnsweredWhatHeWasAskedBefore) {
    const uint32_t call = talks_to_bob(with_sound);
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    leg_.is_asked("recvonly");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    // Asked for while the request to resume is still open. A second one can't overtake it, so the
    // wish has to wait for Bob's answer.
    ASSERT_EQ(zan_call_add_video(call), 0U);
    // The first request only resumes the call. A missing picture line and one with port 0 both
    // pass here, but a port that starts with 4 doesn't.
    EXPECT_EQ(leg_.is_asked().body.find("m=video 4"), std::string::npos);
    // Set between the two requests, so that Bob has a picture only for the second.
    bob_.picture = picture(bobs_screen_.port());
    leg_.is_asked();
    EXPECT_EQ(next_change(), (Change{0, 1}));

    ASSERT_EQ(zan_call_del_video(call), 0U);
    // Both wishes must reach Bob in turn, first the removal and then the addition. They must not
    // cancel each other out, and each gets its own result.
    ASSERT_EQ(zan_call_add_video(call), 0U);  // by mistake
    bob_.picture = "m=video 0 RTP/AVP 99\r\n";
    leg_.is_asked();
    EXPECT_EQ(next_change(), (Change{0, 0}));
    bob_.picture = picture(bobs_screen_.port());
    leg_.is_asked();
    EXPECT_EQ(next_change(), (Change{0, 1}));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
}

// Whatever the far end says to what it was asked before, and however late.
TEST_F(CallPictures, AreNotSeenOnceTheUserHasTakenThemBack) {
    const std::string bobs_picture = picture(bobs_screen_.port());
    // Plays one complete removal and puts Bob's picture back at the end, so that the steps after
    // it start with a Bob who is willing again.
    const auto hears_that_they_are_gone = [&] {
        bob_.picture = "m=video 0 RTP/AVP 99\r\n";
        EXPECT_NE(leg_.is_asked().body.find("m=video 0"), std::string::npos);
        EXPECT_EQ(next_change(), (Change{0, 0}));
        bob_.picture = bobs_picture;
    };
    bob_.picture = bobs_picture;

    // While it rings
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, with_picture, "2000"), 0U);
    leg_ = bob_.rings();
    // The offer with the picture is out already and Bob will accept it. The client can only
    // correct that after the answer, with a new request.
    ASSERT_EQ(zan_call_del_video(call), 0U);
    bob_.answers(leg_);
    hears_that_they_are_gone();

    // While Bob thinks about them
    ASSERT_EQ(zan_call_add_video(call), 0U);
    // Taken but not answered, which leaves the question open while the user changes his mind.
    const SipText wish = bob_.expect("INVITE");
    ASSERT_EQ(zan_call_del_video(call), 0U);
    EXPECT_TRUE(bob_.hears_nothing_of("INVITE", 100ms)) << "he has one question to answer already";
    bob_.send_back(wish, bob_.answer_to(wish, 200).with_body("application/sdp", bob_.description()));
    // Bob has just agreed, yet the addition is told as failed, because it was taken back before
    // his answer. The removal then follows as a request and a result of its own.
    EXPECT_EQ(next_change(), (Change{1, 0}));
    hears_that_they_are_gone();
    // Bob accepted pictures twice up to here, and still no packet may have gone to his port.
    EXPECT_EQ(bobs_screen_.packets(), 0);

    // He doesn't let them go
    ASSERT_EQ(zan_call_add_video(call), 0U);
    leg_.is_asked();
    EXPECT_EQ(next_change(), (Change{0, 1}));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
    ASSERT_EQ(zan_call_del_video(call), 0U);
    const SipText farewell = bob_.expect("INVITE");
    std::this_thread::sleep_for(100ms);
    // Sending stops when the user says so and doesn't wait for Bob's consent.
    EXPECT_TRUE(bobs_screen_.hears_silence()) << "he hasn't answered yet";
    bob_.reply(farewell, 488);
    bob_.expect("ACK");
    // His refusal makes the removal a failure on paper, but the pictures must not start again
    // because of it.
    EXPECT_NE(next_change().result, 0U);
    EXPECT_TRUE(bobs_screen_.hears_silence());

    // A removal that failed must not block a later addition.
    ASSERT_EQ(zan_call_add_video(call), 0U);
    leg_.is_asked();
    EXPECT_EQ(next_change(), (Change{0, 1}));
    EXPECT_TRUE(bobs_screen_.hears(20, 10s));
}

TEST_F(CallPictures, ComeAndGoAsTheFarEndWants) {
    const uint32_t call = talks_to_bob(with_sound);
    const auto bob_offers = [&](const std::string& lines) {
        bob_.picture = lines;
        // Sent without waiting for the answer, as that comes only after Alice's user has been
        // asked.
        leg_.sends(leg_.request("INVITE").with_body("application/sdp", bob_.description()));
    };
    const auto answer = [&] {
        const SipText answer = bob_.expect("200");
        // Bob has to confirm the final answer before either side may send the next request in this
        // call.
        leg_.confirms(answer);
        return answer.body;
    };
    // The refusal comes first: it must not spoil the later acceptance, and the picture that is
    // then running is needed for the removal below.
    for (const bool accepts : {false, true}) {
        bob_offers(picture(bobs_screen_.port()));
        const auto asked = alice_->next(CALL_E_EVT_CALL_ADD_VIDEO);
        ASSERT_TRUE(asked && asked->p1 == call);
        EXPECT_TRUE(bobs_screen_.hears_silence()) << "nobody is seen who hasn't agreed";
        ASSERT_EQ(zan_call_reply_add_video(call, accepts), 0U);
        EXPECT_EQ(answer().find("m=video 0") == std::string::npos, accepts);
        EXPECT_TRUE(accepts ? bobs_screen_.hears(20, 10s) : bobs_screen_.hears_silence());
    }
    // Taking a picture away needs nobody's consent: the user is merely told, and the answer goes
    // out without zan_call_reply_add_video.
    bob_offers("m=video 0 RTP/AVP 99\r\n");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DEL_VIDEO));
    answer();
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(bobs_screen_.hears_silence());
    EXPECT_TRUE(bob_.media.hears(20));
}

}  // namespace
}  // namespace zan::test
