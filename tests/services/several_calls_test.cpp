// Who has two calls talks in one of them: the other waits, and comes back.

#include <gtest/gtest.h>

#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/media_notices.h"
#include "common/text.h"
#include "services/several_calls.h"
#include "zan_call/accounts.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"

namespace zan::test {
namespace {

// Alice's client and the scripted phone others_ play through what happens when calls compete:
// holding, taking back, dialling, answering, transferring and calling for help. A typical test
// makes a talk, states a wish through the zan_call functions, catches the INVITE this causes at
// the far end, and then agrees, refuses or leaves it open. The result is read from the client's
// events and from state_of. The order of steps is part of each check, since a wish made while an
// INVITE is still unanswered is treated differently from one made after it.
TEST_F(SeveralCalls, GoOnAsWasAskedLastHoweverOftenTheUserChangesHisMind) {
    const Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    const SipText hold = thinks_about_a_change();
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    agree(hold);
    // SIP allows no second INVITE in a dialog while one is open, so the wish to resume is kept and
    // goes out once the hold is agreed to.
    const SipText resume = thinks_about_a_change();
    // Both wishes fall into the time in which the resume is open. The last one is what that INVITE
    // already asks for, so agreeing to it is enough and no further INVITE may follow.
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    agree(resume);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 300ms));
    EXPECT_EQ(state_of(talk.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(SeveralCalls, TheFirstIsHeldBeforeTheSecondGoesOut) {
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);

    const SipText hold = others_.expect("INVITE");
    EXPECT_EQ(hold.header("Call-ID"), first.leg.call_id);
    EXPECT_NE(hold.body.find("a=sendonly"), std::string::npos);
    // The hold is unanswered, so the call to 3000 must stay back. The 200 ms are well short of the
    // 3 s with which patience_ends lets a new call go out regardless.
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms));

    others_.send_back(hold, others_.answer_to(hold, 200).with_body("application/sdp", others_.description("recvonly")));
    others_.expect("ACK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
    // A Call-ID of its own shows that this INVITE is the new call and not another change to the
    // first.
    EXPECT_NE(others_.takes_call().call_id, first.leg.call_id);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second));
}

TEST_F(SeveralCalls, ARefusedHoldGivesUpTheNewCallOnly) {
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);
    // 488 refuses only the change and leaves the dialog standing. The first talk goes on with
    // sound, and the call that depended on the hold is ended.
    refuse(others_.expect("INVITE"), 488);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_FAILED, first.call));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ENDED, second));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_LIVE});
    EXPECT_TRUE(others_.media.hears(5));
}

// Its far end has forgotten it, or isn't reached any more, which the user's hold brings to light.
TEST_F(SeveralCalls, ADeadOneKeepsTheUserFromNoOther) {
    // 481 says that the far end knows no such call, 408 that no answer came in time. Unlike the
    // 488 above, either one lets the call to 3000 go out, and the first no longer counts as live.
    for (const int status : {481, 408}) {
        SCOPED_TRACE(status);
        const Talk dead = talk_to("2000");
        uint32_t next = 0;
        ASSERT_EQ(zan_call_start_call(&next, 0, "3000"), 0U);
        refuse(others_.expect("INVITE"), status);
        others_.takes_call();
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, next));
        EXPECT_NE(state_of(dead.call), uint32_t{CALL_E_CALL_STATE_LIVE});
        zan_call_end_allcall();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, ACallForHelpWaitsForNobody) {
    enum { refuses, refuses_later, says_nothing };
    // With refuses, the hold goes out beside the call for help and is turned down. With
    // refuses_later, the user's own hold is already open when he calls for help. With
    // says_nothing, the hold stays unanswered to the end of the round.
    for (const int other : {refuses, refuses_later, says_nothing}) {
        SCOPED_TRACE(other);
        Talk first = talk_to("2000"), help;
        SipText hold;
        if (other == refuses_later) {
            ASSERT_EQ(zan_call_hold_call(first.call), 0U);  // and no answer comes
            hold = others_.expect("INVITE");
        }
        ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help.call), 0U);
        ASSERT_EQ(zan_call_emergency_call(help.call, "112"), 0U);
        // The first INVITE to arrive after the emergency call is the one to 112. The hold is read
        // after it, or was already open, and isn't waited for in either case.
        const SipText invite = others_.expect("INVITE");
        EXPECT_EQ(invite.uri(), "sip:112@" + others_.host);
        if (other != refuses_later) hold = others_.expect("INVITE");

        // Nor does it make room for those whom the far end would like to see there.
        first.leg.sends(first.leg.request("REFER").add("Refer-To", "<sip:4000@" + others_.host + '>'));
        // The call for help is still unanswered here, so a CANCEL would mean that it had been
        // dropped in favour of the call to 4000.
        EXPECT_TRUE(others_.hears_nothing_of("CANCEL", 200ms));

        if (other != says_nothing) {
            refuse(hold, 488);
            // A refused hold is told as a success here, unlike in the test with an ordinary second
            // call. The far end hears no voice any more, so the first call counts as held whatever
            // its side says.
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
            EXPECT_FALSE(others_.media.hears_a_voice());
        }
        help.leg = others_.called_by(invite);
        others_.answers(help.leg);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, help.call));
        help.leg.hangs_up();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        // With says_nothing the hold is still open, so there is no settled hold to take back.
        if (other != says_nothing) {
            ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
            EXPECT_TRUE(others_.media.hears_a_voice());
        }
        first.leg.hangs_up();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(SeveralCalls, ACallForHelpIsHeardThoughAnotherProgramHasTheMicrophone) {
    ASSERT_EQ(zan_call_media_enable_audioengine(0), 0U);
    Talk first = talk_to("2000"), help;
    // This shows that the disabled engine really silences an ordinary talk; otherwise the voice
    // heard at the end would prove nothing.
    EXPECT_FALSE(others_.media.hears_a_voice());
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help.call), 0U);
    ASSERT_EQ(zan_call_emergency_call(help.call, "112"), 0U);
    help.leg = others_.called_by(others_.expect("INVITE"));
    // The hold of the first talk arrives after the INVITE for help and is agreed to before help
    // answers.
    agree(others_.expect("INVITE"));
    others_.answers(help.leg);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, help.call));
    // Nobody has enabled the engine again. The emergency call alone brings the voice back.
    EXPECT_TRUE(others_.media.hears_a_voice());
}

// Whoever needs help types the number as any other, whichever function his client has for that.
TEST_F(SeveralCalls, AnEmergencyNumberIsCalledForHelpHoweverItIsDialled) {
    constexpr uint32_t with_sound = 0, with_pictures = 1;
    // Each way returns the error code of the function it tries and writes the new call's id
    // through the pointer, so one loop can check them all. None uses zan_call_emergency_call: the
    // number itself has to be recognised.
    const std::pair<const char*, uint32_t (*)(uint32_t*)> ways[] = {
        {"as any number", [](uint32_t* call) { return zan_call_start_call(call, with_pictures, "112"); }},
        {"without his own number", [](uint32_t* call) { return zan_call_anonymous_call(call, "112"); }},
        {"in a call made before",
         [](uint32_t* call) {
             const uint32_t refused = zan_call_create_callid(0, 0, 0, call);
             return refused ? refused : zan_call_start_call_bycallid(*call, with_sound, "112");
         }},
        {"by a link",
         [](uint32_t* call) { return zan_call_start_call(call, with_sound, "TEL:112;phone-context=+49"); }},
        {"by a link to his server",
         [](uint32_t* call) {
             const std::string link = "sip:112@" + own_address(3);
             return zan_call_start_call(call, with_sound, link.c_str());
         }},
        {"from his desk",
         [](uint32_t* call) {
             call_s_call_params wish{};
             // Only telnum2 is filled in and the rest stays zero. The id of the new call comes
             // back in the same record.
             copy_text(wish.telnum2, "112");
             const uint32_t refused = zan_call_start_call_ex(&wish);
             *call = wish.callid;
             return refused;
         }},
    };
    for (const auto& [name, dial] : ways) {
        SCOPED_TRACE(name);
        Talk first = talk_to("2000"), help;
        ASSERT_EQ(dial(&help.call), 0U);
        const SipText invite = others_.expect("INVITE");
        // Whatever was dialled, be it a plain number, a link in capitals with a parameter or a SIP
        // link, goes out as sip:112 at the server.
        EXPECT_EQ(invite.uri(), "sip:112@" + others_.host) << "the far end of his call isn't waited for";
        EXPECT_TRUE(invite.header("Privacy").empty()) << "who sends help must be able to call back";
        // This second INVITE is the hold of the first talk. Its refusal would end an ordinary new
        // call, but help is connected all the same.
        refuse(others_.expect("INVITE"), 488);
        help.leg = others_.called_by(invite);
        others_.answers(help.leg);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, help.call));
        for (SipLeg* leg : {&help.leg, &first.leg}) {
            leg->hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
    }
}

TEST_F(SeveralCalls, ACallThatEndsWhileItIsBeingHeldMakesRoomToo) {
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);
    others_.expect("INVITE");
    // The hold was read but gets no answer. The end of the first call settles it instead, and the
    // call to 3000 goes out without a HOLD_SUCCESS.
    first.leg.hangs_up();
    others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second));
}

TEST_F(SeveralCalls, GoingBackToTheFirstHoldsTheSecond) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    // The Call-IDs show the order: the live second call is asked to wait first, and only then is
    // the first one taken back.
    EXPECT_EQ(second.leg.is_asked("recvonly").header("Call-ID"), second.leg.call_id);
    EXPECT_EQ(first.leg.is_asked().header("Call-ID"), first.leg.call_id);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, AHeldCallSurvivesWhenTheOtherCantBeHeld) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    // The refused INVITE is the hold of the second call, on which the return to the first depends.
    // The failure is therefore told for the first call, and both stay as they were.
    refuse(others_.expect("INVITE"), 488);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_FAILED, first.call));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(SeveralCalls, AnsweringAnotherHoldsTheFirst) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    Talk first = talk_to("2000");
    SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(incoming);
    ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    // The first talk agrees to wait before the caller gets his answer, the same order as with a
    // call the user dials himself.
    first.leg.is_asked("recvonly");
    others_.is_answered(caller);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, incoming->p1));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, OfTwoThatAreAnsweredAtOnceOneWaits) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    Talk first, second;
    for (Talk* talk : {&first, &second}) {
        talk->leg = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(incoming);
        talk->call = incoming->p1;
    }
    ASSERT_EQ(zan_call_accept_call(first.call, 0), 0U);
    ASSERT_EQ(zan_call_accept_call(second.call, 0), 0U);  // the first caller hasn't heard it yet
    others_.is_answered(first.leg);
    // The first caller can be asked to wait only after his call has been answered. The second
    // one's answer follows that hold, so the two don't talk at once.
    EXPECT_EQ(first.leg.is_asked("recvonly").header("Call-ID"), first.leg.call_id);
    others_.is_answered(second.leg);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, first.call));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, TheOneWhoseAnswerIsPressedLastTalks) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    const Talk first = talk_to("2000");
    SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(incoming);
    ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    const SipText hold = thinks_about_a_change();
    // The hold caused by the first accept is still open. Going back to the first talk and then
    // accepting again leaves the accept as the latest wish, which must win over the unhold.
    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    // The caller is answered although the hold is open. Agreeing to it later brings HOLD_SUCCESS
    // and no new INVITE, because waiting is what the first talk is now meant to do.
    others_.is_answered(caller);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, incoming->p1));
    agree(hold);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms));
    EXPECT_EQ(state_of(incoming->p1), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(SeveralCalls, NeedTheRightWhereAPortalGivesRights) {
    // Call waiting is on, as in the tests where a second caller gets through. The portal's address
    // makes the difference here: without the right from it, the caller gets 486, which is SIP for
    // busy.
    alice_->set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(7));
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    talk_to("2000");
    others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    others_.expect("486");
}

TEST_F(SeveralCalls, AreNotMoreThanAllowed) {
    alice_->set(CALL_D_CFG_MAX_CALL_NUM, CALL_S_CFG_MAX_CALL_NUM{12, 2, 12});
    two_talks();
    uint32_t third = 0;
    // The start itself returns 0. That the third call is one too many is told later, in p2 of its
    // STARTCALL_RESULT.
    ASSERT_EQ(zan_call_start_call(&third, 0, "4000"), 0U);
    // The first two calls may have left results of their own, so events are passed over until one
    // is about the third.
    auto told = alice_->next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    while (told && told->p1 != third) told = alice_->next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p2, uint32_t{CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT});
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms)) << "no other call is held for it";

    // Both talks are still up and the limit is unchanged, yet a call for help is accepted.
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &third), 0U);
    EXPECT_EQ(zan_call_emergency_call(third, "112"), 0U);
}

TEST_F(SeveralCalls, AreNotHungUpForTakingBackOneThatStillRings) {
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
    SipLeg leg = others_.rings();
    // A call that hasn't been answered can't be taken back from hold. The wish is refused at once
    // with an error, and the call keeps ringing and can still be answered.
    EXPECT_EQ(zan_call_unhold_call(call), uint32_t{CALL_E_ERR_CALL_STATE_ERROR});
    others_.answers(leg);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, call));
}

TEST_F(SeveralCalls, ThatOnlyRingGiveWayToTheUsersOwn) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    const uint32_t first = alice_->audio_ports.min_port;
    alice_->set(CALL_D_CFG_AUDIO_PORT_RANGE, CALL_S_CFG_PORT_RANGE{first, first + 3});  // for two calls
    // Four ports serve two calls, and four calls want them here: two that ring, the user's own and
    // one for help. The last two must be accepted all the same.
    for (int i = 0; i < 2; ++i) {
        others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_INCOMING));
    }
    talk_to("2000");
    uint32_t help = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
    EXPECT_EQ(zan_call_emergency_call(help, "112"), 0U);
}

TEST_F(SeveralCalls, GoOnBesideACallForHelpWhenTheyHaveAllPorts) {
    const uint32_t first = alice_->audio_ports.min_port;
    alice_->set(CALL_D_CFG_AUDIO_PORT_RANGE, CALL_S_CFG_PORT_RANGE{first, first + 3});  // for two calls
    const auto [waiting, live] = two_talks();
    uint32_t help = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
    // The two talks need all four ports. The call for help still goes out to the server, and the
    // held talk isn't given up for it.
    EXPECT_EQ(zan_call_emergency_call(help, "112"), 0U);
    EXPECT_EQ(others_.expect("INVITE").uri(), "sip:112@" + others_.host);
    EXPECT_EQ(state_of(waiting.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(SeveralCalls, AreToldAsFailedWhenTheOthersWereHeldForNothing) {
    const uint32_t port = alice_->audio_ports.min_port;
    alice_->set(CALL_D_CFG_AUDIO_PORT_RANGE, CALL_S_CFG_PORT_RANGE{port, port + 1});  // for one call
    Talk first = talk_to("2000");
    uint32_t second = 0;
    ASSERT_EQ(zan_call_start_call(&second, 0, "3000"), 0U);
    // The ports suffice for one call, but this comes to light only after the first talk has agreed
    // to wait. In AreNotMoreThanAllowed, by contrast, the limit is noticed before anybody is asked
    // to hold.
    first.leg.is_asked("recvonly");
    // Results about the first call and a result of 0 for the second are passed over, since only an
    // error for the second call proves the failure.
    auto told = alice_->next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    while (told && (told->p1 != second || told->p2 == 0)) told = alice_->next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    EXPECT_TRUE(told);
}

TEST_F(SeveralCalls, AreListed) {
    uint32_t calls[24], count = 24;
    EXPECT_EQ(zan_call_get_account_callids(0, calls, &count), 0U);
    EXPECT_EQ(count, 0U);
    const Talk talk = talk_to("2000");
    // count goes in as the room in the array and comes out as the number of calls found. The query
    // before has set it to 0, so it must be set to 24 again.
    count = 24;
    EXPECT_EQ(zan_call_get_account_callids(0, calls, &count), 0U);
    ASSERT_EQ(count, 1U);
    EXPECT_EQ(calls[0], talk.call);
}

TEST_F(SeveralCalls, TheLatestWishCountsWhileTheOtherIsSlowToAnswerAHold) {
    enum Wish { hold, resume, transfer };
    // After hold and resume, a 200 means that the call really is held and a second INVITE must
    // bring it back. After a 488 it never was, so UNHOLD_SUCCESS is told without one. With hold,
    // resume, hold the open INVITE already fits the last wish. A resume after a transfer makes the
    // transfer fail and brings the call back.
    const struct {
        std::vector<Wish> wishes;
        int answer;       // to the hold
        bool comes_back;  // and is asked to
        uint32_t told, state;
    } stories[] = {
        {{hold, resume}, 200, true, CALL_E_EVT_CALL_UNHOLD_SUCCESS, CALL_E_CALL_STATE_LIVE},
        {{hold, resume}, 488, false, CALL_E_EVT_CALL_UNHOLD_SUCCESS, CALL_E_CALL_STATE_LIVE},
        {{hold, resume, hold}, 200, false, CALL_E_EVT_CALL_HOLD_SUCCESS, CALL_E_CALL_STATE_HOLD},
        {{transfer, resume}, 200, true, CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, CALL_E_CALL_STATE_LIVE},
    };
    for (const auto& [wishes, answer, comes_back, told, state] : stories) {
        SCOPED_TRACE(testing::PrintToString(wishes) + " " + std::to_string(answer));
        Talk talk = talk_to("2000");
        SipText asked;
        for (const Wish wish : wishes) {
            ASSERT_EQ(wish == hold     ? zan_call_hold_call(talk.call)
                      : wish == resume ? zan_call_unhold_call(talk.call)
                                       : zan_call_blind_transfer(talk.call, "4000"),
                      0U);
            // Only the first wish sends an INVITE. It is caught once and stays open while the
            // remaining wishes are made and 3 s pass after each of them.
            if (asked.start.empty()) asked = thinks_about_a_change();
            patience_ends();
        }
        answer == 200 ? agree(asked) : refuse(asked, answer);
        if (comes_back) {
            // A hold offers a=sendonly, so an INVITE meant to bring the call back must not contain
            // it.
            EXPECT_EQ(talk.leg.is_asked().body.find("a=sendonly"), std::string::npos);
        }
        EXPECT_TRUE(hears(told, talk.call));
        EXPECT_EQ(state_of(talk.call), state);
        EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms));
        talk.leg.hangs_up();
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

// The user doesn't know that somebody hasn't answered a hold yet.
TEST_F(SeveralCalls, WhateverIsAskedForNextIsDoneWhileTheOtherIsSlowToAnswerAHold) {
    enum Wish { hold, hand_on, dial_another, go_back };
    for (const Wish next : {hold, hand_on, dial_another, go_back}) {
        SCOPED_TRACE(next);
        Talk first = talk_to("2000"), second, third;
        ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
        // Dialling 3000 has caused this hold of the first talk. It stays open while the user asks
        // for the next thing.
        const SipText asked = thinks_about_a_change();
        ASSERT_EQ(next == hold           ? zan_call_hold_call(first.call)
                  : next == hand_on      ? zan_call_blind_transfer(first.call, "4000")
                  : next == dial_another ? zan_call_start_call(&third.call, 0, "4000")
                                         : zan_call_unhold_call(first.call),
                  0U);
        // Going back gives up the call to 3000. The resume has to wait until the open hold is
        // answered, so no INVITE may be seen before that.
        if (next == go_back) {
            EXPECT_TRUE(others_.hears_nothing_of("INVITE", 200ms));
            agree(asked);
            EXPECT_EQ(first.leg.is_asked().body.find("a=sendonly"), std::string::npos);
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
        } else {
            // Asking for a hold or a transfer lets the call to 3000 go out at once. Another number
            // dialled instead waits until the patience with the open hold has ended.
            if (next == dial_another) patience_ends();
            const SipLeg called = others_.takes_call();
            // A find that returns 0 means that the address begins with this text. After dialling
            // 4000, that number is called and not 3000.
            EXPECT_EQ(called.last_invite.uri().find(next == dial_another ? "sip:4000@" : "sip:3000@"), 0U);
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, next == dial_another ? third.call : second.call));
            agree(asked);
            // The transfer is sent only after the hold has been agreed to. Its refusal leaves the
            // first call in place, so there are two calls to end below.
            if (next == hand_on) others_.reply(others_.expect("REFER"), 603, "Decline");
            EXPECT_TRUE(hears(next == hand_on ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_HOLD_SUCCESS,
                              first.call));
        }
        ASSERT_EQ(zan_call_end_allcall(), 0U);
        // After go_back only the first talk is left and the loop starts at 1, for one BYE.
        // Otherwise the first talk and the one called are up, which makes two.
        for (int i = next == go_back ? 1 : 0; i < 2; ++i) others_.reply(others_.expect("BYE"), 200);
        // The remaining DESTROY events are used up here, so that the next round doesn't take them
        // for its own.
        while (alice_->next(CALL_E_EVT_CALL_DESTROY, 300ms)) {
        }
    }
}

TEST_F(SeveralCalls, WhoIsSlowToAnswerAHoldKeepsNobodyFromBeingCalledAtOnce) {
    for (const int answer : {200, 488}) {
        SCOPED_TRACE(answer);
        Talk first = talk_to("2000"), second;
        ASSERT_EQ(zan_call_hold_call(first.call), 0U);
        const SipText hold = thinks_about_a_change();
        ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
        // The user's hold was open before he dialled, and the new call goes out once these 3 s are
        // over, with the hold still unanswered.
        patience_ends();
        second.leg = others_.takes_call();
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
        answer == 200 ? agree(hold) : refuse(hold, answer);
        // With the second call live, the first has to wait even if its far end answers 488. Both
        // answers are therefore told as HOLD_SUCCESS.
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
        on_call_thread([] {});
        EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
        EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
        for (SipLeg* leg : {&second.leg, &first.leg}) {
            leg->hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
    }
}

TEST_F(SeveralCalls, WhoIsSlowToComeBackKeepsNobodyWaitingAndWaitsHimselfThen) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    for (const bool comes_back : {true, false}) {
        SCOPED_TRACE(comes_back);
        Talk first = talk_to("2000");
        ASSERT_EQ(zan_call_hold_call(first.call), 0U);
        first.leg.is_asked("recvonly");
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
        ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
        const SipText resume = thinks_about_a_change();

        SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(incoming);
        ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
        // The caller is answered while the resume of the first talk is still open, without any
        // time being advanced.
        others_.is_answered(caller);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, incoming->p1));

        // An agreed resume would make the first talk live beside the caller, so it is asked to
        // wait again, and its 488 to that changes nothing. A refused resume leaves it held, and no
        // further INVITE is needed.
        comes_back ? agree(resume) : refuse(resume, 488);
        if (comes_back) refuse(others_.expect("INVITE"), 488);  // he is asked to wait, and doesn't want to
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, first.call));
        on_call_thread([] {});
        EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
        EXPECT_EQ(state_of(incoming->p1), uint32_t{CALL_E_CALL_STATE_LIVE});
        for (SipLeg* leg : {&caller, &first.leg}) {
            leg->hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
    }
}

TEST_F(SeveralCalls, HoldCanBeTriedAgainAfterBothSidesAskedAtOnceOrAServerHasLostTheAnswer) {
    Talk talk = talk_to("2000");
    // 491 is the SIP answer when both sides have a change under way, 408 when an answer didn't
    // come in time. Each fails only this one hold, and the talk stays usable for the next try.
    for (const int status : {491, 408}) {
        ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
        refuse(others_.expect("INVITE"), status);
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_FAILED, talk.call));
    }
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    talk.leg.is_asked("recvonly");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, talk.call));
}

// A server says that it tries, and dies or loses the answer.
TEST_F(SeveralCalls, StayAsTheyWereWhenAChangeIsNeverAnswered) {
    Talk talk = talk_to("2000");
    const auto waits_in_vain = [&] {
        // The 100 sent here matters, as SIP allows a CANCEL only after the INVITE has had a
        // provisional answer.
        const SipText invite = thinks_about_a_change();
        EXPECT_TRUE(others_.hears_nothing_of("CANCEL", 200ms));
        // No CANCEL comes within the first 200 ms, but one does after 16 s. The INVITE is returned
        // still open, so that the caller decides whether it ends with 487 or with a late 200.
        timers::advance(16s);
        others_.reply(others_.expect("CANCEL"), 200);
        return invite;
    };
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    // 487 confirms that the INVITE was cancelled. The hold has failed, and the talk goes on with
    // its voice.
    refuse(waits_in_vain(), 487);
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_FAILED, talk.call));
    EXPECT_TRUE(others_.media.hears_a_voice());

    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    // A 200 that crosses the CANCEL still counts: the far end has agreed, so the call is held.
    agree(waits_in_vain());  // the two have crossed
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, talk.call));

    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    // A cancelled resume leaves the call held, and taking it back can simply be tried again.
    refuse(waits_in_vain(), 487);
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_FAILED, talk.call));
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    talk.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
    EXPECT_TRUE(others_.media.hears_a_voice());
}

TEST_F(SeveralCalls, TenAreHeldAndEachComesBack) {
    std::vector<Talk> talks;
    for (int i = 0; i < 10; ++i) {
        Talk talk;
        ASSERT_EQ(zan_call_start_call(&talk.call, 0, std::to_string(2000 + i).c_str()), 0U);
        // Each new call makes the one before it wait, so after the loop nine are held and the
        // tenth, 2009, is live.
        if (!talks.empty()) talks.back().leg.is_asked("recvonly");
        talk.leg = others_.takes_call();
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, talk.call));
        talks.push_back(talk);
    }
    // The pointer is taken only when the vector is complete, because push_back could move the
    // talks elsewhere.
    Talk* live = &talks.back();
    for (Talk& talk : talks) {
        if (&talk == live) continue;
        ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
        // 2000 takes over from 2009, then 2001 from 2000, and so on until 2009 takes over from
        // 2008. In this way each of the ten is held once and comes back once.
        live->leg.is_asked("recvonly");
        talk.leg.is_asked();
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
        EXPECT_TRUE(others_.media.hears(5));
        live = &talk;
    }
}

TEST_F(SeveralCalls, TheShownQualityFollowsOneStepATime) {
    alice_->set(CALL_D_CFG_MEDIA_MOS_NTFTYPE, 1U);
    const Talk talk = talk_to("2000");
    // This hands the client a quality value as if the media had measured it, on the call thread,
    // where the session of the call is looked up. It returns the step the client is told, or 0 if
    // nothing is told within 200 ms.
    const auto sounds = [&](float mos) {
        on_call_thread([&] {
            media::MosValue notice;
            notice.session = find_call(talk.call)->media_session;
            notice.mos = mos;
            on_media_notice(notice);
        });
        const auto told = alice_->next(CALL_E_EVT_STATISTIC_MOS, 200ms);
        return told ? told->p2 : 0;
    };
    EXPECT_EQ(sounds(1000), 4U);  // it counts as good until the contrary is heard
    // The same bad value again lowers the shown quality by one more step, from 4 to 3. The 2100
    // after it brings no notice, so 3 stays shown, and the 9000 raises it to 4 and no further.
    EXPECT_EQ(sounds(1000), 3U);
    EXPECT_EQ(sounds(2100), 0U);
    EXPECT_EQ(sounds(9000), 4U);
}

}  // namespace
}  // namespace zan::test
