// real calls with real sound, between the service and somebody else's telephone.

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/media/picture_formats.h"
#include "calls/media/session.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/media.h"
#include "zan_call/notifications.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Sets up calls between a client and a simulated telephone and follows the sound: when it flows,
// in which codec, whether encrypted, and what the client is told of it. Alice plays a steady tone,
// and Bob counts the packets and notes their payload types. Most tests change settings first, as
// an offer is written when the call starts, then connect through the fixture and change the call
// through the client or through leg_. The last test leaves the telephone aside and works on the
// call table directly.
constexpr int pcmu = 0;
constexpr int pcma = 8;

class CallSound : public testing::Test {
protected:
    CallSound() {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        // Made only now, after the environment is set, which is why alice_ is optional.
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(bob_, "1000"));
    }

    // Returns while Bob hasn't reacted yet. Tests that write his answer themselves start from here
    // and not from talks_to_bob.
    uint32_t calls_bob() {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
        return call;
    }
    uint32_t talks_to_bob() {
        const uint32_t call = calls_bob();
        leg_ = bob_.takes_call();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
        return call;
    }
    // Needs an INVITE in leg_, from which it reads the port where Alice listens. "m=audio " has 8
    // characters, and stoi stops at the blank after the number.
    void bob_talks() {
        const std::string& offer = leg_.last_invite.body;
        const auto port = static_cast<uint16_t>(std::stoi(offer.substr(offer.find("m=audio ") + 8)));
        bob_.media.talk_to(alice_->address, port);
    }

    SipPhone bob_;
    std::optional<Client> alice_;
    SipLeg leg_;
};

TEST_F(CallSound, FlowsFromTheAnswerToTheEnd) {
    const uint32_t call = talks_to_bob();
    EXPECT_TRUE(bob_.media.hears(20));
    EXPECT_EQ(zan_call_end_call(call), 0U);
    leg_.is_hung_up_on();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    EXPECT_TRUE(bob_.media.hears_silence());
}

TEST_F(CallSound, StopsWhileTheCallIsHeld) {
    const uint32_t call = talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(5));

    EXPECT_EQ(zan_call_hold_call(call), 0U);
    leg_.is_asked("recvonly");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    // Lets packets that are still under way arrive before silence is demanded.
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(bob_.media.hears_silence());

    EXPECT_EQ(zan_call_unhold_call(call), 0U);
    leg_.is_asked("sendrecv");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bob_.media.hears(5));
}

TEST_F(CallSound, StopsWhileTheFarEndHolds) {
    talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(5));
    EXPECT_EQ(leg_.holds().status(), 200);
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(bob_.media.hears_silence());
    EXPECT_EQ(leg_.resumes().status(), 200);
    EXPECT_TRUE(bob_.media.hears(5));
}

// His telephone can't be asked whether it is still there, or a server between them is away.
TEST_F(CallSound, KeepsTheCallOfWhoAnswersNoQuestions) {
    alice_->set(CALL_D_CFG_SIP_SESSIONTIMER_ENABLE, 1u);
    const uint32_t call = talks_to_bob();
    bob_talks();
    // Real time, in which Bob's sound reaches Alice. The timers below are merely pushed forward
    // and bring no packets with them.
    std::this_thread::sleep_for(2s);
    // Moves the timers 5 seconds at a time, 40 steps for 200 seconds, and after each step answers
    // every waiting INVITE with a timeout. One big jump would give Bob no chance to answer in
    // between.
    const auto ends_within = [&](std::chrono::seconds time) {
        for (auto passed = 0s; passed < time; passed += 5s) {
            timers::advance(5s);
            while (const auto question = bob_.next(20ms))
                if (question->method() == "INVITE") bob_.reply(*question, 408, "Request Timeout");
        }
        return alice_->next(CALL_E_EVT_CALL_ENDED, 300ms).has_value();
    };
    ASSERT_FALSE(ends_within(200s)) << "though they hear each other";
    // Holding takes away the sound that proved Bob's presence, so the same unanswered questions
    // now end the call.
    EXPECT_EQ(zan_call_hold_call(call), 0U);
    leg_.is_asked("recvonly");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_TRUE(ends_within(200s)) << "nobody is heard on hold";
}

TEST_F(CallSound, FlowsBeforeTheAnswer) {
    calls_bob();
    const SipText invite = bob_.expect("INVITE");
    const SipText progress = bob_.answer_to(invite, 183, "Session Progress");
    // The description comes with the 183, and Bob never sends a final answer. The sound therefore
    // has to start from a provisional one.
    bob_.send_back(invite, SipText(progress).with_body("application/sdp", bob_.description()));
    EXPECT_TRUE(bob_.media.hears(5));
}

TEST_F(CallSound, IsEncryptedWhenItMustBe) {
    constexpr uint32_t always = 2;
    alice_->set(CALL_D_CFG_MEDIA_SRTP_MODE, always);
    alice_->set(CALL_D_CFG_MEDIA_ENABLE_SRTP_KEY_CHANGED, 1u);
    const auto secured = [&](const char* key) {
        std::string text = bob_.description();
        // Replaces the 7 characters of the profile, as a key on a line marked RTP/AVP would
        // contradict itself.
        text.replace(text.find("RTP/AVP"), 7, "RTP/SAVP");
        return text + "a=crypto:1 AES_CM_128_HMAC_SHA1_80 inline:" + key + "\r\n";
    };
    calls_bob();
    leg_ = bob_.rings();
    const std::string offer = leg_.last_invite.body;
    EXPECT_NE(offer.find("RTP/SAVP"), std::string::npos);
    const SipText answer = bob_.answer_to(leg_.last_invite, 200);
    // The key is 40 characters of base64, which makes 30 bytes: 16 for the AES key and 14 for the
    // salt.
    bob_.send_back(leg_.last_invite,
                   SipText(answer).with_body("application/sdp", secured("MTIzNDU2Nzg5MDEyMzQ1Njc4OTAxMjM0NTY3ODkw")));
    bob_.expect("ACK");
    const auto encrypted = alice_->next(CALL_E_EVT_CALL_SRTP_STATE);
    ASSERT_TRUE(encrypted);
    EXPECT_EQ(encrypted->p2, 1U);
    EXPECT_TRUE(bob_.media.hears(5));

    // A far end that renews its key gets a new one in return.
    EXPECT_EQ(leg_.asks_for(secured("MDk4NzY1NDMyMTA5ODc2NTQzMjEwOTg3NjU0MzIx")).status(), 200);
    // Bob's new key is accepted first, and then Alice sends a request of her own with hers.
    const std::string renewed = bob_.expect("INVITE").body;
    // "inline:" has 7 characters and the key 40, so 47 cover exactly the key and nothing that
    // follows it.
    const auto key_in = [](const std::string& text) { return text.substr(text.find("inline:"), 47); };
    EXPECT_NE(key_in(renewed), key_in(offer));
}

TEST_F(CallSound, StaysAwayWhereItWouldTravelInTheClear) {
    constexpr uint32_t always = 2;
    alice_->set(CALL_D_CFG_MEDIA_SRTP_MODE, always);
    calls_bob();
    // The call itself is connected. Only the sound is held back, since Bob's answer gives no key.
    leg_ = bob_.takes_call();  // without a key
    EXPECT_TRUE(bob_.media.hears_silence(500ms));
}

TEST_F(CallSound, IsOfferedAsTheSettingsSay) {
    alice_->set(CALL_D_CFG_AUDIO_DTMF_MODE, 1u);
    calls_bob();
    const std::string offer = bob_.expect("INVITE").body;
    const auto says = [&](const char* line) { return offer.find(line) != std::string::npos; };
    // The first call gets the lowest port of the client's range.
    EXPECT_TRUE(says(("m=audio " + std::to_string(alice_->audio_ports.min_port)).c_str()));
    EXPECT_TRUE(says("a=rtpmap:97 telephone-event/8000"));
    EXPECT_FALSE(says("iLBC")) << "nobody here can run it";
    EXPECT_FALSE(says("m=video"));
}

TEST_F(CallSound, CarriesThePressedKeys) {
    constexpr int keys = 101;  // as Bob wants them
    alice_->set(CALL_D_CFG_AUDIO_DTMF_MODE, 1u);
    const uint32_t call = talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(5));
    EXPECT_EQ(zan_call_send_DTMF(call, 5), 0U);
    // Alice offers key events as 97 but must send them with the number from Bob's answer, 101.
    EXPECT_TRUE(bob_.media.hears_type(keys));
    EXPECT_TRUE(bob_.media.hears_type(pcma)) << "and then Alice again";
}

TEST_F(CallSound, PausesAndRepeatsWhereBothSidesKnowHow) {
    alice_->set(CALL_D_CFG_AUDIO_VADFLAG, 1u);
    alice_->set(CALL_D_CFG_AUDIO_RFC2198, CALL_S_CFG_REDUNDANCY{1, 120, 1, 0});
    bob_.formats = "8 13 120";
    // Bob takes the doubled sound as 120, and 8/8 says that both the present and the repeated
    // block are PCMA.
    bob_.codecs = "a=rtpmap:120 red/8000\r\na=fmtp:120 8/8\r\n";
    const uint32_t call = talks_to_bob();
    EXPECT_NE(leg_.last_invite.body.find("a=rtpmap:13 CN/8000"), std::string::npos);
    EXPECT_NE(leg_.last_invite.body.find("a=fmtp:120 8/8\r\n"), std::string::npos);
    EXPECT_TRUE(bob_.media.hears_type(120));
    // A muted microphone gives nothing but silence: one comfort noise packet (13) announces the
    // pause, and then the packets stop.
    EXPECT_EQ(zan_call_media_mute_mic(call, 1), 0U);
    EXPECT_TRUE(bob_.media.hears_type(13));
    EXPECT_TRUE(bob_.media.hears_silence());
}

TEST_F(CallSound, IsCountedForTheClient) {
    const uint32_t call = talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(50));
    CALL_S_STREAM_INFO info{};
    EXPECT_EQ(zan_call_get_channelinfo(0, &info), 0U);
    EXPECT_EQ(info.bIsCalling, 1U);
    EXPECT_STREQ(info.acRemoteNum, "2000");
    EXPECT_STREQ(info.acLocalNum, "1000");
    // PCMA makes 64 kbit/s. The lower bound leaves room for a measurement over a short time.
    EXPECT_GT(info.stAudioStreamInfo.ulSendBitRate, 50U);
    EXPECT_STREQ(info.stAudioStreamInfo.acEncodeProtocol, "PCMA");

    enum Question : uint32_t { session = 1, channels = 2, quality = 4, state = 5 };
    CALL_S_SESSION_CAP_INFO codecs{};
    EXPECT_EQ(zan_call_get_call_info(call, session, &codecs), 0U);
    EXPECT_STREQ(codecs.audio_decodec, "PCMA");
    CALL_S_MEDIA_CHAN_INFO media{};
    EXPECT_EQ(zan_call_get_call_info(call, channels, &media), 0U);
    EXPECT_EQ(media.audio_send.protocol, codec_named("G711A").number);
    EXPECT_EQ(media.audio_recv.bit_rate, 64U);
    EXPECT_EQ(media.video_send.protocol, uint32_t(PictureFormat::none));
    CALL_S_MEDIA_QOS_INFO qos{};
    EXPECT_EQ(zan_call_get_call_info(call, quality, &qos), 0U);
    // Without a picture the total must equal the sound's share.
    EXPECT_EQ(qos.send_rate, qos.audio_send.bit_rate);
    EXPECT_GT(qos.send_rate, 50U);
    CALL_S_CURRENT_STATE_INFO now{};
    EXPECT_EQ(zan_call_get_call_info(call, state, &now), 0U);
    EXPECT_EQ(now.call_state, CALL_E_CALL_STATE_LIVE);
    zan_call_end_call(call);
}

TEST_F(CallSound, IsJudgedAtTheEndHoweverSoonThatComes) {
    const uint32_t call = talks_to_bob();
    bob_talks();
    // Shorter than the second between two judgements, so the report at the end can't rely on an
    // earlier one.
    std::this_thread::sleep_for(200ms);
    EXPECT_EQ(zan_call_end_call(call), 0U);
    const auto told = alice_->next(CALL_E_EVT_STATISTIC_QOS);
    ASSERT_TRUE(told);
    const auto report = told->as<CALL_S_STATISTIC_QOS>();
    EXPECT_EQ(report.ulCallId, call);
    EXPECT_EQ(report.bIsCallEnd, 1U);
    EXPECT_GT(report.fMos, 4);
    EXPECT_STREQ(report.acCodec, "PCMA");
}

TEST_F(CallSound, IsJudgedWithItsCodecAlsoWhenItEndsOnHold) {
    const uint32_t call = talks_to_bob();
    bob_talks();
    // Long enough for one judgement while the sound still flows. On hold there is no stream to ask
    // for its codec, so the report must remember it.
    std::this_thread::sleep_for(1500ms);  // it is judged every second
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    leg_.is_asked();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_EQ(zan_call_end_call(call), 0U);
    const auto told = alice_->next(CALL_E_EVT_STATISTIC_QOS);
    ASSERT_TRUE(told);
    EXPECT_STREQ(told->as<CALL_S_STATISTIC_QOS>().acCodec, "PCMA");
}

TEST_F(CallSound, FollowsTheFarEndToAnotherCodec) {
    talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(5));
    EXPECT_EQ(bob_.media.payload_type(), pcma);

    // Bob drops PCMA in the middle of the call, which leaves PCMU as the only common codec.
    bob_.formats = "0 101";
    EXPECT_EQ(leg_.asks_for(bob_.description()).status(), 200);
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(bob_.media.hears(5));
    EXPECT_EQ(bob_.media.payload_type(), pcmu);
}

TEST_F(CallSound, LeavesOutWhatTheClientTakesOut) {
    CALL_S_CALL_EVENT_PROC callbacks{};
    // Called with the codecs that both sides have, before one is chosen. Clearing an entry removes
    // it from the choice, so PCMU is used although PCMA would have won.
    callbacks.cap_compare_result = [](uint32_t, CALL_S_USER_CAP_SET* common) {
        constexpr size_t g711a = 6;
        EXPECT_TRUE(common->abAudio[g711a]);
        common->abAudio[g711a] = 0;
        return 0U;
    };
    zan_call_register_call_event_proc(&callbacks);
    talks_to_bob();
    EXPECT_TRUE(bob_.media.hears(5));
    EXPECT_EQ(bob_.media.payload_type(), pcmu);
}

TEST_F(CallSound, KeepsItsCodecsWhenSettingsChangeMeanwhile) {
    const uint32_t call = talks_to_bob();
    // The new list has no PCMA, but the running call must go on offering what it was agreed with.
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_AUDIO_CODEC, "112"), 0U);
    EXPECT_EQ(zan_call_hold_call(call), 0U);
    EXPECT_NE(leg_.is_asked("recvonly").body.find("PCMA"), std::string::npos);
}

TEST_F(CallSound, NeverSharesItsPorts) {
    on_call_thread([] {
        constexpr size_t calls_with_sound = 10;
        // One more than can have sound at a time, to run into the limit.
        std::vector<Call*> calls(calls_with_sound + 1);
        std::set<uint16_t> ports;
        for (Call*& call : calls) ASSERT_TRUE(call = open_call(0).call);
        for (size_t i = 0; i < calls_with_sound; ++i) {
            IpAddress address;
            uint16_t rtp = 0;
            uint16_t rtcp = 0;
            EXPECT_EQ(create_media_session(*calls[i]), 0U);
            EXPECT_EQ(get_rtp_receive_port(*calls[i], media::audio, &address, &rtp, &rtcp), 0U);
            // The receiving ports for sound and its reports go into one set, so 10 calls must give
            // 20 different numbers.
            EXPECT_TRUE(ports.insert(rtp).second && ports.insert(rtcp).second);
        }
        // The eleventh session fails, and its call stays usable: once another session gives its
        // ports back, the same call gets one.
        EXPECT_EQ(create_media_session(*calls.back()), CALL_E_ERR_MEDIA_ERROR);
        delete_media_session(*calls.front());
        EXPECT_EQ(create_media_session(*calls.back()), 0U);
        for (Call* call : calls) destroy_call(*call);
    });
}

}  // namespace
}  // namespace zan::test
