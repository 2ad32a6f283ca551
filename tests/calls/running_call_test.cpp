// What Alice and Bob do to a call while they talk.
#include <set>

#include "calls/exchange_test.h"
#include "calls/find_call.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

// Starts each test with Alice and Bob talking, and then lets either change the call: hold,
// pictures, transfers, or the microphone. Bob's side is written out message by message through
// leg, while Alice acts through the zan_call functions, and both her messages and the events her
// client gets are checked. The order of the steps is mostly the point, since many tests have one
// side act while the other's request is still unanswered. Long waits are skipped by moving the
// timers. Tests that need another call hang up first, then replace call and leg together.
class RunningCall : public Exchange {
protected:
    void SetUp() override {
        Exchange::SetUp();
        call = alice_reaches(leg);
    }

    CALL_S_CALL_STATE_INFO state() {
        CALL_S_CALL_INFO info{};
        EXPECT_EQ(zan_call_get_call_info(call, 0, &info), 0u);
        return info.stCallStateInfo;
    }
    // Both ask at once, and refuse each other.
    void cross(const SipText& her_wish, const std::string& his_wish) {
        // Her INVITE must have been received and left unanswered, for that is why she refuses his
        // with 491. Only then does he refuse hers, and her ACK closes it.
        EXPECT_EQ(leg.asks_for(his_wish).status(), 491);
        bob.reply(her_wish, 491, "Request Pending");
        bob.expect("ACK");
        leg.sends("UPDATE");  // when she answers that she has heard it, and goes on waiting
    }

    // Searches the whole body, not one stream: a line that belongs to the picture is found as well
    // as one of the sound.
    static bool has(const SipText& message, const char* line) { return message.body.find(line) != std::string::npos; }

    SipLeg leg;
    uint32_t call = CALL_D_INVALID_ID;
};

TEST_F(RunningCall, AliceHoldsBobAndTakesHimBack) {
    EXPECT_EQ(zan_call_hold_call(call), 0u);
    // Bob answers with the counterpart of her direction: she only sends, so he only receives.
    EXPECT_TRUE(has(leg.is_asked("recvonly"), "a=sendonly"));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_EQ(state().enCallState, uint32_t{CALL_E_CALL_STATE_HOLD});

    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    EXPECT_FALSE(has(leg.is_asked(), "a=sendonly"));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_EQ(state().enCallState, uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(RunningCall, ARefusedHoldDoesNotSilenceTheNextOffer) {
    zan_call_hold_call(call);
    bob.reply(bob.expect("INVITE"), 488, "Not Acceptable Here");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_FAILED));
    EXPECT_EQ(state().enCallState, uint32_t{CALL_E_CALL_STATE_LIVE});
    // Makes her send an offer that has nothing to do with holding. Were the direction of the
    // refused hold kept, it would show here.
    zan_call_reinvite(call);
    EXPECT_FALSE(has(leg.is_asked(), "a=sendonly"));
}

TEST_F(RunningCall, AChangeWantedWhileBobIsHeldWaitsForHisReturn) {
    zan_call_hold_call(call);
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    zan_call_reinvite(call);
    EXPECT_TRUE(bob.hears_nothing_of("INVITE", 100ms));
    zan_call_unhold_call(call);
    // One unhold brings two INVITEs: one for his return and one for the change that was put off.
    leg.is_asked();
    leg.is_asked();
}

TEST_F(RunningCall, AChangeWantedWhileItRingsGivesWayToAHold) {
    alice.set(CALL_D_CFG_ENV_SOLUTION, 8u);  // such a system loses changes that come too early
    leg.hangs_up();
    alice.next(CALL_E_EVT_CALL_DESTROY);
    // The call of SetUp was already answered, so a new one is needed to be caught while it rings.
    call = alice_calls();
    leg = bob.rings();
    zan_call_reinvite(call);
    bob.answers(leg);
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    // Comes before the change remembered from the ringing has gone out, and goes ahead of it. The
    // change isn't lost: after the unhold Bob is asked twice.
    EXPECT_EQ(zan_call_hold_call(call), 0u);
    EXPECT_FALSE(alice.next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, 700ms)) << "nobody has asked for a picture";
    leg.is_asked("inactive");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    zan_call_unhold_call(call);
    leg.is_asked();
    leg.is_asked();
}

// Two changes can't be under way at once. What Bob says next may overtake his ACK.
TEST_F(RunningCall, AHoldFollowsBobsChange) {
    for (const char* next : {"ACK", "UPDATE", "UPDATE with what he has said before"}) {
        SCOPED_TRACE(next);
        const std::string wish = bob.description();
        leg.sends(leg.request("INVITE").with_body("application/sdp", wish));
        const SipText answer = bob.expect("200");
        // Bob has his 200 but hasn't confirmed it, so his change is still open and her INVITE has
        // to wait.
        EXPECT_EQ(zan_call_hold_call(call), 0u);
        EXPECT_TRUE(bob.hears_nothing_of("INVITE", 100ms));
        // Compared as std::string, because two const char* would be compared by address.
        if (next == std::string("ACK"))
            leg.confirms(answer);
        else if (next == std::string("UPDATE"))
            leg.sends("UPDATE");
        else
            leg.sends("UPDATE", "application/sdp", wish);
        EXPECT_TRUE(has(leg.is_asked("recvonly"), "a=sendonly"));
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
        // Back to a live call, from which the next round has to start.
        zan_call_unhold_call(call);
        leg.is_asked();
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    }
}

// The far end's hold has taken them away, and isn't confirmed yet when the user holds, too.
TEST_F(RunningCall, PicturesComeBackAfterBothHaveHeld) {
    leg.hangs_up();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_DESTROY));
    bob.picture = "m=video 5002 RTP/AVP 106\r\na=rtpmap:106 H264/90000\r\na=fmtp:106 profile-level-id=42c01f\r\n";
    call = alice_calls("2001", CALL_E_CALL_TYPE_VIDEO);
    leg = bob.takes_call();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));

    // Port 0 takes the picture out of the call, as some telephones do when they hold.
    bob.picture = "m=video 0 RTP/AVP 106\r\n";
    leg.sends(leg.request("INVITE").with_body("application/sdp", bob.description("sendonly")));
    const SipText answer = bob.expect("200");
    // Sent between his 200 and his ACK, so her hold is only offered after the confirmation below.
    EXPECT_EQ(zan_call_hold_call(call), 0u);
    leg.confirms(answer);
    EXPECT_FALSE(has(leg.is_asked("inactive"), "H264"));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    // Neither his last description nor her hold had a picture in it. That she wants one must
    // therefore be remembered apart from what was agreed last.
    EXPECT_TRUE(has(leg.is_asked("sendonly"), "H264"));
}

// The first one who asks again is heard, and the other's wish follows at once.
TEST_F(RunningCall, WhatBothWantAtTheSameMomentComesTrueForBoth) {
    for (const char* direction : {"sendonly", "sendrecv", "sendonly"}) {
        SCOPED_TRACE(direction);
        const std::string his_wish = bob.description(direction);
        zan_call_hold_call(call);
        cross(bob.expect("INVITE"), his_wish);
        // This time her own INVITE is no longer open, so he is accepted although her hold is still
        // to come. It follows without the clock being moved.
        EXPECT_EQ(leg.asks_for(his_wish).status(), 200);
        EXPECT_TRUE(has(leg.is_asked("inactive"), "a=sendonly"));
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));

        zan_call_unhold_call(call);
        cross(bob.expect("INVITE"), his_wish);
        // RFC 3261 lets a side wait for up to 4 s after a 491 before it asks again, so this brings
        // her second try in any case.
        timers::advance(4s);  // this time he leaves it at that
        EXPECT_TRUE(has(leg.is_asked(direction), "a=sendrecv"));
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    }

    // Nobody is asked about pictures in a call that he has just put on hold.
    leg.resumes();
    const std::string pictures = bob.description() + "m=video 4002 RTP/AVP 34\r\n";
    zan_call_hold_call(call);
    cross(bob.expect("INVITE"), pictures);
    // A plain change was accepted at this point in the loop above. One with a picture would have
    // to wait for the user's answer and keep her hold back meanwhile, so it is refused once more.
    EXPECT_EQ(leg.asks_for(pictures).status(), 491);
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));

    // Nor is she who has just said that she wants none: she couldn't take him back until she has answered.
    zan_call_del_video(call);
    cross(bob.expect("INVITE"), pictures);
    EXPECT_EQ(leg.asks_for(pictures).status(), 491);
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    EXPECT_TRUE(has(leg.is_asked(), "a=sendrecv"));
}

TEST_F(RunningCall, WhoeverCrossesEachWishIsntAskedWithoutEnd) {
    zan_call_hold_call(call);
    int times = 0;
    // Ends when nothing has come for 500 ms, which is when she has stopped trying. What isn't an
    // INVITE, such as her answers to his UPDATE, is passed over.
    while (const auto message = bob.next(500ms)) {
        if (!message->is_request() || message->method() != "INVITE") continue;
        ++times;
        cross(*message, bob.description());
        timers::advance(4s);
    }
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_FAILED));
    // One INVITE would mean that she gave up at the first crossing; two to four are allowed.
    EXPECT_TRUE(times > 1 && times < 5) << times;
}

TEST_F(RunningCall, WhileBobWaitsHeHearsNothingWhateverHeOffers) {
    zan_call_hold_call(call);
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    for (const int status : {491, 500, 503}) {  // all say: not now
        zan_call_unhold_call(call);
        const SipText invite = bob.expect("INVITE");
        bob.send_back(invite, bob.answer_to(invite, status, "Later").add("Retry-After", "3"));
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_FAILED));
        // He offers to talk both ways, but her return has failed, so she must still answer as the
        // one who holds. As the hold lasts, the next status can be tried on the same call.
        EXPECT_TRUE(has(leg.resumes(), "a=sendonly"));
    }
}

TEST_F(RunningCall, BobHoldsAliceWhoCanStillHangUp) {
    EXPECT_TRUE(has(leg.holds(), "a=recvonly"));
    EXPECT_FALSE(has(leg.resumes(), "a=recvonly"));
    // Held once more, so that she hangs up in that state and not in a live call.
    leg.holds();
    zan_call_end_call(call);
    leg.is_hung_up_on();
    EXPECT_EQ(rest_of(call), (std::vector<uint32_t>{CALL_E_EVT_CALL_ENDED, CALL_E_EVT_CALL_DESTROY}));
}

// Alice comes back first, and is set to only listen until Bob does.
TEST_F(RunningCall, WhenBothHaveHeldAndComeBackTheyHearEachOther) {
    alice.set(CALL_D_CFG_RESUME_RECVONLY_IF_BEHELD, 1u);
    for (const bool bob_offers : {true, false}) {
        leg.holds();
        EXPECT_EQ(zan_call_hold_call(call), 0u);
        leg.is_asked("inactive");
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
        EXPECT_EQ(zan_call_unhold_call(call), 0u);
        // He still holds her, so with this setting she offers only to listen, and he answers that
        // he only sends.
        EXPECT_TRUE(has(leg.is_asked("sendonly"), "a=recvonly"));
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
        if (bob_offers) {
            EXPECT_TRUE(has(leg.resumes(), "a=sendrecv"));
        } else {
            // An INVITE without a description leaves the offer to her: it comes in her 200, and
            // his answer goes into the ACK. Had she repeated recvonly there, he wouldn't hear her.
            leg.sends(leg.request("INVITE"));
            const SipText offer = bob.expect("200");
            EXPECT_TRUE(has(offer, "a=sendrecv"));
            leg.confirms(offer, bob.description());
        }
    }
}

// Some exchanges leave the offer to Alice when they take her back, and some when they only see whether she is there.
TEST_F(RunningCall, WhetherBobTakesAliceBackHisAnswerTells) {
    // Passes over modifications that say nothing about holding, and returns the first type that
    // isn't 0. A result of 0 means that no news came within 300 ms.
    const auto next_hold = [&] {
        while (const auto event = alice.next(CALL_E_EVT_SESSION_MODIFIED, 300ms))
            if (const uint32_t type = event->as<CALL_S_SESSION_MODIFIED>().enHoldType) return type;
        return 0u;
    };
    constexpr uint32_t held = 1, taken_back = 2;
    leg.holds();
    EXPECT_EQ(next_hold(), held);
    // What is told is the change, not the direction. He holds her already, so the first sendonly
    // is no news; sendrecv then takes her back, and a second sendrecv is no news again.
    const std::pair<const char*, uint32_t> answers[] = {
        {"sendonly", 0}, {"sendrecv", taken_back}, {"sendrecv", 0}, {"sendonly", held}, {"sendrecv", taken_back}};
    for (const auto& [direction, told] : answers) {
        leg.sends(leg.request("INVITE"));
        leg.confirms(bob.expect("200"), bob.description(direction));
        EXPECT_EQ(next_hold(), told);
    }

    // Others don't say anything while she holds him, too. Then his answer to her return does.
    for (int twice = 0; twice < 2; ++twice) {
        leg.holds();
        EXPECT_EQ(next_hold(), held);
        zan_call_hold_call(call);
        leg.is_asked("inactive");
        // His inactive only answers her hold. He had held her before, so there is nothing new to
        // tell.
        EXPECT_EQ(next_hold(), 0u);
        zan_call_unhold_call(call);
        leg.is_asked();
        EXPECT_EQ(next_hold(), taken_back);
    }
}

// Some telephones offer a picture whenever they say something.
TEST_F(RunningCall, AHoldIsNoWishForAPicture) {
    // The second port makes his offer differ from the one before, so that a changed picture is
    // tried as well as a new one.
    for (const char* port : {"5002", "5004"}) {
        bob.picture = std::string("m=video ") + port + " RTP/AVP 96\r\na=rtpmap:96 H264/90000\r\n";
        EXPECT_EQ(leg.holds().status(), 200);
    }
    EXPECT_FALSE(alice.next(CALL_E_EVT_CALL_ADD_VIDEO, 100ms));
}

TEST_F(RunningCall, AHoldThatCannotBeAcceptedIsNotTold) {
    // Judges only the next modification that comes. One left over from before would be taken for
    // the answer, which is why the queue is emptied below.
    const auto told_held = [&] {
        for (const Event& event : alice.all_until(CALL_E_EVT_SESSION_MODIFIED, 300ms))
            if (event.id == CALL_E_EVT_SESSION_MODIFIED && event.as<CALL_S_SESSION_MODIFIED>().enHoldType == 1)
                return true;
        return false;
    };
    while (alice.next(CALL_E_EVT_SESSION_MODIFIED, 300ms)) {
    }
    bob.formats = "3";  // nothing that Alice can do
    EXPECT_EQ(leg.holds().status(), 488);
    EXPECT_FALSE(told_held());
    bob.formats = "8 0 101";
    // The same hold with formats she knows is told, which shows that the silence before was due to
    // the refusal.
    EXPECT_EQ(leg.holds().status(), 200);
    EXPECT_TRUE(told_held());
}

TEST_F(RunningCall, AnOfferedPictureThatNobodyAcceptsIsRefusedInTime) {
    const std::string with_video = bob.description() + "m=video 5002 RTP/AVP 96\r\na=rtpmap:96 H264/90000\r\n";
    // The second round has Bob on hold, where a picture offered is still put to the user and must
    // run out in the same way.
    for (const bool is_held : {false, true}) {
        if (is_held) {
            EXPECT_EQ(zan_call_hold_call(call), 0u);
            leg.is_asked("recvonly");
            ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
        }
        leg.sends(leg.request("INVITE").with_body("application/sdp", with_video));
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_ADD_VIDEO));
        // His INVITE stays open while the user is asked.
        EXPECT_TRUE(bob.hears_nothing_of("200", 100ms));
        timers::advance(26s);
        const SipText refusal = bob.expect("200");
        // Only the picture is turned down, by port 0. The answer is still a 200, so the sound goes
        // on.
        EXPECT_TRUE(has(refusal, "m=video 0"));
        leg.confirms(refusal);
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_DEL_VIDEO));
    }
}

TEST_F(RunningCall, WhoHoldsBobDoesntWantToSeeHim) {
    const std::string with_video = bob.description() + "m=video 5002 RTP/AVP 96\r\na=rtpmap:96 H264/90000\r\n";
    leg.sends(leg.request("INVITE").with_body("application/sdp", with_video));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_ADD_VIDEO));
    // Her hold can't go out while his INVITE is open. It therefore answers him first, without the
    // picture, and is offered after his ACK.
    EXPECT_EQ(zan_call_hold_call(call), 0u);
    const SipText answer = bob.expect("200");
    EXPECT_TRUE(has(answer, "m=video 0"));
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_DEL_VIDEO));
    leg.confirms(answer);
    leg.is_asked("recvonly");
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
}

TEST_F(RunningCall, WhoIsAskedForPicturesMayAnswerByWhatSheDoes) {
    const std::string with_video = bob.description() + "m=video 5002 RTP/AVP 96\r\na=rtpmap:96 H264/90000\r\n";
    // Bob asks for a picture, and she does something else than reply to the question. Whatever she
    // does must bring his 200 without the clock being moved.
    const auto answer_when = [&](uint32_t (*acts)(uint32_t call)) {
        leg.sends(leg.request("INVITE").with_body("application/sdp", with_video));
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_ADD_VIDEO));
        EXPECT_EQ(acts(call), 0u);
        const SipText answer = bob.expect("200");
        leg.confirms(answer);
        return answer;
    };
    zan_call_hold_call(call);
    leg.is_asked("recvonly");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_TRUE(has(answer_when(zan_call_unhold_call), "m=video 0"));
    // Her return only served to answer him above; it still needs an INVITE of its own.
    leg.is_asked();
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));

    // Asking for a picture herself is a yes to his.
    EXPECT_FALSE(has(answer_when(zan_call_add_video), "m=video 0"));
}

TEST_F(RunningCall, TheServerHearsHowThisCallSoundsAndNotAnother) {
    const auto sounds = [](uint32_t call, float mos) {
        // find_call's result is used unchecked, so the call must still exist. The value is written
        // on the call thread.
        on_call_thread([=] { find_call(call)->media.mos.fRecvCurMosQ = mos; });
    };
    alice.set(CALL_D_CFG_MEDIA_MOS_SENDINFOSWITCH, 1u);
    leg.hangs_up();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_DESTROY));
    call = alice_reaches(leg);
    // The second call puts the first on hold, which is the INVITE that leg answers next.
    const uint32_t other = alice_calls("2002");
    leg.is_asked("recvonly");
    bob.takes_call();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    // The two values lie far apart, so that a report which mixed the calls up would show 4.4 and
    // not 2.
    sounds(call, 2);
    sounds(other, 4.4F);
    timers::advance(11s);
    const SipText report = bob.expect("INFO");
    EXPECT_EQ(report.header("Call-ID"), leg.call_id);
    EXPECT_TRUE(has(report, "<MOS>2.000</MOS>"));
    EXPECT_TRUE(has(report, "<Codec>G711A</Codec>")) << report.body;
}

// The switchboard puts her through; behind a proxy only the networks before it know to whom.
TEST_F(RunningCall, WhoIsThereNowIsToldByTheNetworksWhenAliceReliesOnThem) {
    for (const bool relies : {false, true}) {
        alice.set(CALL_D_CFG_SIP_PAI_PRIORITY, uint32_t{relies});
        SipText update = leg.request("UPDATE").add("P-Asserted-Identity", "\"Boss\" <sip:3003@example.org>");
        // A second Via makes the request look as if it had come through a proxy.
        leg.sends(update.add("Via", "SIP/2.0/UDP 127.0.0.99:5060;branch=z9hG4bKswitchboard"));
        bob.expect("200");
        // The UPDATE is accepted in both rounds; only whether the new identity is told depends on
        // the setting.
        EXPECT_EQ(alice.next(CALL_E_EVT_CALL_UPATE_REMOTEINFO, 500ms).has_value(), relies);
    }
}

TEST_F(RunningCall, BothHearWhoHasTurnedTheMicrophoneOff) {
    ASSERT_EQ(zan_call_mic_mute_indicate(call, 1), 0U);
    const SipText state = bob.expect("INFO");
    bob.reply(state, 200);
    // A telephone of the same kind says it in the same words.
    leg.sends("INFO", state.header("Content-Type"), state.body);
    const auto told = alice.next(CALL_E_EVT_MIC_MUTE_STATE_IND);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, call);
    EXPECT_EQ(told->p2, 1U);
    // The body names the state of the microphone and not that of the muting: "on" is told as 0,
    // not muted.
    leg.sends("INFO", state.header("Content-Type"), "on");
    EXPECT_EQ(alice.next(CALL_E_EVT_MIC_MUTE_STATE_IND)->p2, 0U);
}

TEST_F(RunningCall, AliceSendsBobToSomebodyElse) {
    zan_call_blind_transfer(call, "2002");
    // A transfer begins with a hold, so this INVITE has to be answered before the REFER comes.
    leg.is_asked("recvonly");
    const SipText refer = bob.expect("REFER");
    EXPECT_NE(refer.header("Refer-To").find("2002"), std::string::npos);
    bob.reply(refer, 202, "Accepted");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP));
    // The 202 only said that he would try. The outcome is the status line in the body of this
    // NOTIFY.
    leg.sends(leg.request("NOTIFY")
                  .set("Event", "refer")
                  .set("Subscription-State", "terminated;reason=noresource")
                  .with_body("message/sipfrag", "SIP/2.0 200 OK"));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS));
}

TEST_F(RunningCall, AliceTakesBobBackWhoNeverSaysWhereHeGotTo) {
    zan_call_blind_transfer(call, "2002");
    leg.is_asked("recvonly");
    bob.reply(bob.expect("REFER"), 202, "Accepted");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP));
    // No NOTIFY ever comes, so only the time limit can end the transfer. Bob is still on hold
    // then, and has to be taken back.
    timers::advance(181s);
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED));
    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    leg.is_asked();
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
}

TEST_F(RunningCall, BobComesBackWithoutAWordOfWhereHeWas) {
    zan_call_blind_transfer(call, "2002");
    leg.is_asked("recvonly");
    bob.reply(bob.expect("REFER"), 202, "Accepted");
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP));
    leg.holds();
    // While he holds her he may still be busy with the transfer, so this time alone must not make
    // it fail. The same 11 s after his return do.
    timers::advance(11s);
    EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, 100ms));
    leg.resumes();
    // Waits until no more news of his return comes, so that it has been dealt with before the
    // clock moves.
    while (alice.next(CALL_E_EVT_SESSION_MODIFIED, 100ms)) {
    }
    timers::advance(11s);
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED));
    leg.hangs_up();
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_ENDED, 1s));  // nothing more is expected of him
}

TEST_F(RunningCall, AliceTakesBobBackWhoStillRingsSomebodyElseAndSendsHimOnAgain) {
    const auto sends_on = [this](const char* number) {
        zan_call_blind_transfer(call, number);
        leg.is_asked("recvonly");
        const SipText refer = bob.expect("REFER");
        bob.reply(refer, 202, "Accepted");
        // EXPECT and not ASSERT, because GoogleTest's ASSERT macros can't be used in a function
        // that returns a value.
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP));
        return refer;
    };
    const auto says = [this](const SipText& refer, const char* status) {
        // The number in the REFER's CSeq tells two transfers in one call apart: "102 REFER" gives
        // "102", and the NOTIFY then carries "refer;id=102".
        const std::string number = refer.header("CSeq").substr(0, refer.header("CSeq").find(' '));
        leg.sends(leg.request("NOTIFY")
                      .set("Event", "refer;id=" + number)
                      .set("Subscription-State", "terminated;reason=noresource")
                      .with_body("message/sipfrag", status));
    };
    const SipText first = sends_on("2002");
    // Taking him back gives the transfer up: its failure is told without a word from Bob.
    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED));
    leg.is_asked();
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));

    const SipText second = sends_on("2003");
    // Without the id this would be taken for the outcome of the second transfer, which is still
    // under way.
    says(first, "SIP/2.0 486 Busy Here");  // too late to matter
    says(second, "SIP/2.0 200 OK");
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS));
}

TEST_F(RunningCall, BobSendsAliceToSomebodyElse) {
    leg.sends_on_to("sip:2002@" + bob.host);
    // Bob's host also plays the number he sends her to, so the new call arrives at the same place.
    const SipText invite = bob.expect("INVITE");
    EXPECT_NE(invite.uri().find("2002"), std::string::npos);
    const auto outgoing = alice.next(CALL_E_EVT_CALL_OUTGOING);
    ASSERT_TRUE(outgoing);
    EXPECT_NE(outgoing->p1, call);
}

// Nobody has answered there. Bob talks with her when somebody does after all.
TEST_F(RunningCall, WhomBobTakesBackIsNotTornAwayByWhomHeSentHerTo) {
    leg.holds();
    leg.sends_on_to("sip:2002@" + bob.host);
    const SipLeg other = bob.rings();
    leg.resumes();
    bob.expect("CANCEL");
    // The 200 crosses her CANCEL, so the other call is up after all, and she has to end it with a
    // BYE of its own. Her talk with Bob mustn't be touched by that.
    bob.send_back(other.last_invite,
                  bob.answer_to(other.last_invite, 200).with_body("application/sdp", bob.description()));
    EXPECT_EQ(bob.expect("BYE").header("Call-ID"), other.call_id);
    EXPECT_TRUE(bob.hears_nothing_of("BYE", 200ms));
    EXPECT_EQ(state().enCallState, uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(RunningCall, BobHearsThatAliceGaveUpWhomHeSentHerTo) {
    // Kept outside last_word() so that it covers both transfers: a final notice of the first that
    // is repeated later isn't taken for the second's.
    std::set<std::string> heard;
    const auto last_word = [&] {
        for (;;) {
            const SipText notice = bob.expect("NOTIFY");
            if (!notice.start.empty() && !heard.insert(notice.header("CSeq")).second) continue;  // it was sent twice
            // An empty start means that nothing came, and the result is then empty as well.
            // Notices before the last one are passed over.
            if (notice.start.empty() || notice.header("Subscription-State").starts_with("terminated"))
                return notice.body.substr(0, notice.body.find(" Ended"));
        }
    };
    const auto new_call = [this] {
        const auto outgoing = alice.next(CALL_E_EVT_CALL_OUTGOING);
        return outgoing ? outgoing->p1 : CALL_D_INVALID_ID;
    };
    const std::string other = "sip:2002@" + bob.host;
    // Takes away what is left of earlier calls, as new_call() would otherwise return the one with
    // Bob, and the test would end that.
    while (alice.next(CALL_E_EVT_CALL_OUTGOING, 10ms)) {
    }

    leg.sends_on_to(other);
    bob.rings();
    EXPECT_EQ(zan_call_end_call(new_call()), 0u);
    EXPECT_EQ(last_word(), "SIP/2.0 487");

    leg.sends_on_to(other);
    bob.rings();
    new_call();
    // The clock may only move once it rings there, since it is the unanswered ringing that has to
    // run out.
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_RINGBACK));
    timers::advance(91s);
    EXPECT_EQ(last_word(), "SIP/2.0 408");
}

}  // namespace
}  // namespace zan::test
