// A call goes on with somebody else: transferred, taken over, or sent on by the far end.

#include <gtest/gtest.h>

#include "services/several_calls.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/service_rights.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Moves calls from one far end to another and checks which call survives, what is told of it and
// who gets the BYE. A transfer by the user runs through hold, REFER, the 202 and then NOTIFYs,
// whose last status decides the result; tell_transfer_result() plays those NOTIFYs and
// transfer_results() collects what the user is told. Other tests let a new call take the place of
// a running one, or let the far end send the user on. Most of them depend on two_talks() leaving
// the first call held and the second live.
class MovedCalls : public SeveralCalls {
protected:
    // Sends the status of the new call back on the leg that got the REFER, as a sipfrag with a
    // single status line. The default state ends the subscription, so the status is the last word;
    // for progress such as 180 the caller passes an active state instead.
    void tell_transfer_result(SipLeg& leg, const std::string& status,
                              const std::string& state = "terminated;reason=noresource") {
        SipText notify = leg.request("NOTIFY");
        notify.add("Event", "refer").add("Subscription-State", state);
        leg.sends(notify.with_body("message/sipfrag;version=2.0", "SIP/2.0 " + status + "\r\n"));
    }

    // The first one is asked to take the second one's place, and only says that it tries.
    std::pair<Talk, Talk> transfer_under_way() {
        // Stops after "100 Trying" with the subscription still active: the REFER is accepted and
        // its result is open. Both calls are on hold by then, the first from two_talks() and the
        // second by the transfer itself.
        auto [first, second] = two_talks();
        EXPECT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
        second.leg.is_asked("recvonly");
        others_.reply(others_.expect("REFER"), 202, "Accepted");
        tell_transfer_result(first.leg, "100 Trying", "active;expires=60");
        return {first, second};
    }

    // What is told of transfers until a call is gone.
    std::vector<uint32_t> transfer_results() {
        std::vector<uint32_t> results;
        // Picks by range of ids, from the success of a blind transfer to the failure of an
        // attended one, and adds the two events of parking. Reading goes on until DESTROY, so a
        // test that calls this must have ended a call first.
        for (const Event& event : alice_->all_until(CALL_E_EVT_CALL_DESTROY))
            if ((event.id >= CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS && event.id <= CALL_E_EVT_CALL_ATD_TRANSFER_FAILED) ||
                event.id == CALL_E_EVT_CALL_CALLPARK_SUCCESS || event.id == CALL_E_EVT_CALL_CALLPARK_FAILED)
                results.push_back(event.id);
        return results;
    }
};

TEST_F(MovedCalls, ABlindTransferHoldsSendsOnAndHangsUp) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
    // The order is fixed: the call is held, and the REFER goes out only when the hold has been
    // answered.
    talk.leg.is_asked("recvonly");
    const SipText refer = others_.expect("REFER");
    EXPECT_NE(refer.header("Refer-To").find("4000"), std::string::npos);
    others_.reply(refer, 202, "Accepted");
    tell_transfer_result(talk.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, talk.call));
    // The user's side hangs up by itself once the transfer has succeeded; no zan_call_end_call is
    // needed.
    talk.leg.is_hung_up_on();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_DESTROY, talk.call));
}

TEST_F(MovedCalls, ATransferIsFinishedHoweverLongTheOtherRings) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
    talk.leg.is_asked("recvonly");
    others_.reply(others_.expect("REFER"), 202, "Accepted");
    tell_transfer_result(talk.leg, "180 Ringing", "active;expires=60");
    // The last NOTIFY gave the subscription 60 seconds, and 61 pass without another one. The
    // transfer must still be open, so that the late 200 ends the old call with a BYE.
    timers::advance(61s);
    // Another talk in between shows that the waiting transfer doesn't block the user, and the
    // Call-ID below makes sure that the BYE isn't meant for this one.
    talk_to("5000");
    tell_transfer_result(talk.leg, "200 OK");
    EXPECT_EQ(others_.expect("BYE").header("Call-ID"), talk.leg.call_id);
}

TEST_F(MovedCalls, ATransferWaitsUntilTheOtherHasAnsweredTheHold) {
    // Two of the five endings are not answers one would give to a hold: 0 stands for hanging up
    // and never reaches refuse(), while 408 is sent like 488 and 491.
    const int says_nothing_more = 408, hangs_up = 0;
    for (const int answer : {200, 488, 491, says_nothing_more, hangs_up}) {
        SCOPED_TRACE(answer);
        Talk talk = talk_to("2000");
        ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
        const SipText hold = thinks_about_a_change();
        // The REFER must not be sent merely because patience has ended; the transfer still depends
        // on how the hold is answered.
        patience_ends();
        if (answer == 200) {
            agree(hold);
            // With a 200 the REFER does go out, and only its refusal makes the transfer fail. In
            // the other four rounds the failure comes without a REFER.
            others_.reply(others_.expect("REFER"), 603, "Decline");
        } else {
            answer == hangs_up ? talk.leg.hangs_up() : refuse(hold, answer);
        }
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, talk.call));
        // Clears what the round has left, including the call that was hung up on already, before
        // the next one dials 2000 again.
        ASSERT_EQ(zan_call_end_allcall(), 0U);
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

// He may think about them for a minute.
TEST_F(MovedCalls, WhoStillThinksAboutPicturesIsSentOnAllTheSame) {
    enum { says_nothing, agrees_meanwhile, wants_one_question_at_a_time };
    // Three ways to treat the open question about video, each with a transfer that succeeds and
    // one that fails, make six rounds.
    for (const int other : {says_nothing, agrees_meanwhile, wants_one_question_at_a_time})
        for (const bool is_reached : {true, false}) {
            SCOPED_TRACE(testing::Message() << other << ' ' << is_reached);
            Talk talk = talk_to("2000");
            ASSERT_EQ(zan_call_add_video(talk.call), 0U);
            const SipText question = thinks_about_a_change();
            ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
            // No hold is asked for here: the INVITE about video is still open and SIP allows only
            // one at a time on a leg. The REFER goes out without it.
            SipText refer = others_.expect("REFER");
            // Since the far end could not be asked to hold, the user's side has to fall silent on
            // its own.
            EXPECT_FALSE(others_.media.hears_a_voice());
            // Someone who answers the REFER with 491 wants the open INVITE settled first. It is
            // cancelled, ends with 487, and the same transfer is then asked for again.
            if (other == wants_one_question_at_a_time) {
                others_.reply(refer, 491, "Request Pending");
                others_.reply(others_.expect("CANCEL"), 200);
                refuse(question, 487);
                refer = others_.expect("REFER");
            }
            others_.reply(refer, 202, "Accepted");
            if (other == agrees_meanwhile) agree(question);
            // Agreeing and cancelling both settle the question, so its result is told in both
            // cases; with silence it is still open here.
            if (other != says_nothing) {
                EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
            }
            tell_transfer_result(talk.leg, is_reached ? "200 OK" : "486 Busy Here");
            if (is_reached) {
                EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, talk.call));
                EXPECT_EQ(others_.expect("BYE").header("Call-ID"), talk.leg.call_id);
                ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
                continue;
            }
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, talk.call));
            // After the failure the call is on hold. Where the question is settled, the far end
            // can now be asked for the hold that was left out; where it is open, there is still no
            // INVITE.
            if (other != says_nothing) talk.leg.is_asked("recvonly");
            ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
            if (other != says_nothing) talk.leg.is_asked();
            // Taking the call back works in all three cases. While the question is open it happens
            // without an INVITE, and only the voice that is heard again proves it.
            EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
            EXPECT_TRUE(others_.media.hears_a_voice());
            if (other == says_nothing) {
                // The answer about video may come after the failed transfer and the return to the
                // talk, and its result is still told.
                agree(question);
                EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
            }
            talk.leg.hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
}

TEST_F(MovedCalls, OfTwoWhoAreConnectedEitherMayStillThinkAboutPictures) {
    for (const bool target_thinks : {false, true}) {
        SCOPED_TRACE(target_thinks);
        Talk first = talk_to("2000"), second;
        // With the first one thinking, starting the second call can't ask him to hold, so there is
        // no INVITE to expect for him. With the target thinking, he is held as usual.
        if (!target_thinks) {
            ASSERT_EQ(zan_call_add_video(first.call), 0U);
            thinks_about_a_change();
        }
        ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
        if (target_thinks) first.leg.is_asked("recvonly");
        second.leg = others_.takes_call();
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
        if (target_thinks) {
            ASSERT_EQ(zan_call_add_video(second.call), 0U);
            thinks_about_a_change();
        }
        // The target is held before the REFER only if no question is open on his leg. In the round
        // where he thinks about video, the REFER follows at once.
        ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
        if (!target_thinks) second.leg.is_asked("recvonly");
        const SipText refer = others_.expect("REFER");
        // The REFER goes to the call named first; the second one is the target it points to.
        EXPECT_EQ(refer.header("Call-ID"), first.leg.call_id);
        others_.reply(refer, 202, "Accepted");
        tell_transfer_result(first.leg, "200 OK");
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
        // Success ends both of the user's calls, and the order of the two BYEs is left open.
        for (int i = 0; i < 2; ++i) {
            others_.reply(others_.expect("BYE"), 200);
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
    }
}

TEST_F(MovedCalls, ABlindTransferMayGoToTheAddressOfATelephone) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "127.0.0.43"), 0U);
    talk.leg.is_asked("recvonly");
    EXPECT_EQ(uri_in(others_.expect("REFER").header("Refer-To")), "sip:127.0.0.43");
}

TEST_F(MovedCalls, ABlindTransferToNobodyLeavesTheCall) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(talk.call, "4000"), 0U);
    talk.leg.is_asked("recvonly");
    others_.reply(others_.expect("REFER"), 202, "Accepted");
    tell_transfer_result(talk.leg, "486 Busy Here");
    const auto failed = alice_->next(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED);
    ASSERT_TRUE(failed);
    // The reason is taken from the status line within the NOTIFY, here 486, and not from the 202
    // that answered the REFER.
    EXPECT_EQ(failed->as<CALL_S_CALL_INFO>().stCallStateInfo.ulReasonCode, 486U);
    // After the failure the call is held and not ended, so the user can take it back as after any
    // other hold.
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    talk.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk.call));
}

TEST_F(MovedCalls, AnAttendedTransferConnectsTheOtherTwo) {
    auto [first, second] = two_talks();
    EXPECT_EQ(zan_call_consult_transfer(first.call, first.call), uint32_t{CALL_E_ERR_PARAM_ERROR})
        << "the far end would call itself";
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    second.leg.is_asked("recvonly");
    const SipText refer = others_.expect("REFER");
    EXPECT_EQ(refer.header("Call-ID"), first.leg.call_id);
    // Replaces names the second call, so that the new call takes its place at the target's
    // telephone instead of ringing there as one more.
    EXPECT_NE(refer.header("Refer-To").find("Replaces="), std::string::npos);
    others_.reply(refer, 202, "Accepted");
    tell_transfer_result(first.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
    others_.reply(others_.expect("BYE"), 200);
    others_.reply(others_.expect("BYE"), 200);
}

TEST_F(MovedCalls, ATransferLeadsToWhoHasAnsweredForTheOneWhoWasDialled) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    second.leg.is_asked("recvonly");
    // The first REFER points to the number that was dialled. After a 481, which says that the call
    // to be replaced isn't known there, a second one points to "peer". Only when that has failed
    // as well is the transfer told as failed.
    for (const char* number : {"3000", "peer"}) {
        const SipText refer = others_.expect("REFER");
        // Comparing with 0 asks that the address begins this way; whatever follows the host is
        // left open.
        EXPECT_EQ(uri_in(refer.header("Refer-To")).find("sip:" + std::string(number) + '@' + others_.host), 0U);
        others_.reply(refer, 202, "Accepted");
        tell_transfer_result(first.leg, "481 Call/Transaction Does Not Exist");
    }
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, first.call));
}

TEST_F(MovedCalls, ATransferNeedntWaitUntilTheOtherAnswers) {
    Talk first = talk_to("2000"), second;
    ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
    first.leg.is_asked("recvonly");
    second.leg = others_.rings();
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_RINGBACK, second.call));
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    // The target still rings, so there is no answered call to replace. The user's own attempt is
    // cancelled first.
    others_.reply(others_.expect("CANCEL"), 200);
    EXPECT_TRUE(others_.hears_nothing_of("REFER", 200ms)) << "the new call would meet a telephone that still rings";
    // At this point no REFER has gone out for this transfer, so the 603 must not be taken for its
    // result.
    tell_transfer_result(first.leg, "603 Decline");  // of an earlier one
    // The 487 closes the cancelled INVITE, and only that lets the REFER go.
    refuse(second.leg.last_invite, 487);
    const SipText refer = others_.expect("REFER");
    // The whole header is compared: with the ringing call gone, the target is dialled afresh and
    // no Replaces may be attached.
    EXPECT_EQ(refer.header("Refer-To"), "sip:3000@" + others_.host) << "not everybody reads brackets there";
    others_.reply(refer, 202, "Accepted");
    tell_transfer_result(first.leg, "200 OK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
    // A single BYE is due, for the first call; the second was never answered and has ended with
    // its CANCEL.
    others_.reply(others_.expect("BYE"), 200);
}

TEST_F(MovedCalls, OfACallThatIsBeingTransferredNobodyElseIsDrawnIn) {
    const Talk customer = talk_to("2000");
    ASSERT_EQ(zan_call_blind_transfer(customer.call, "3000"), 0U);
    // The same order given again while it is under way returns 0 and starts nothing new; another
    // number is refused with OPERATION_ERROR. The single REFER below shows that the first order
    // stands.
    EXPECT_EQ(zan_call_blind_transfer(customer.call, "3000"), 0U) << "pressed twice";
    EXPECT_EQ(zan_call_blind_transfer(customer.call, "4000"), uint32_t{CALL_E_ERR_OPERATION_ERROR});
    SipLeg leg = customer.leg;
    leg.is_asked("recvonly");
    others_.reply(others_.expect("REFER"), 603, "Decline");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, customer.call));

    const Talk colleague = talk_to("3000");
    // The failed blind transfer has to leave the call free, or this new one would be refused as
    // well.
    ASSERT_EQ(zan_call_consult_transfer(customer.call, colleague.call), 0U);
    uint32_t other = 0;
    // The id is created only so that the refusal is due to the transfer under way and not to an
    // unknown call.
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &other), 0U);
    EXPECT_EQ(zan_call_consult_transfer(customer.call, other), uint32_t{CALL_E_ERR_OPERATION_ERROR});
}

TEST_F(MovedCalls, ATransferWhoseTargetHangsUpFirstIsToldAndEndsNothingElse) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_consult_transfer(first.call, second.call), 0U);
    const SipText hold = others_.expect("INVITE");
    // The target leaves while the INVITE that holds him is unanswered, before any REFER. The
    // transfer fails, and the first call stays on hold as two_talks() left it.
    second.leg.hangs_up();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, first.call));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(MovedCalls, WhoHangsUpInsteadOfReachingTheOtherLeavesThatCallAlone) {
    auto [first, second] = transfer_under_way();
    first.leg.sends("BYE");
    // After the BYE a last NOTIFY may still arrive, so the result isn't told at once. When 3
    // seconds have passed without one, the transfer counts as failed.
    timers::advance(3s);
    // The whole list is compared: exactly one result may be told.
    EXPECT_EQ(transfer_results(), std::vector<uint32_t>{CALL_E_EVT_CALL_ATD_TRANSFER_FAILED});
    EXPECT_TRUE(others_.hears_nothing_of("BYE", 200ms));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_HOLD});
}

TEST_F(MovedCalls, TheLastWordOnATransferMayComeAfterTheGoodbye) {
    auto [first, second] = transfer_under_way();
    // Two requests overtake each other here. With the counter at n, the BYE is built from n + 1
    // and the NOTIFY from n, so the NOTIFY arrives second but carries the lower number, as if it
    // had been sent first.
    const int last_word = first.leg.sequence;
    ++first.leg.sequence;
    first.leg.sends("BYE");
    first.leg.sequence = last_word;
    tell_transfer_result(first.leg, "200 OK");
    // The late 200 still counts, although the call it belongs to has already been hung up.
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
}

TEST_F(MovedCalls, AfterARefusedTransferBothCallsGoOn) {
    auto [first, second] = transfer_under_way();
    tell_transfer_result(first.leg, "603 Decline");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, first.call));
    EXPECT_TRUE(others_.hears_nothing_of("BYE", 200ms));
    // Both calls are on hold after the failure. Taking back the first needs one INVITE; taking
    // back the second has to hold the first again, which is why that leg is asked before it.
    for (Talk* talk : {&first, &second}) {
        ASSERT_EQ(zan_call_unhold_call(talk->call), 0U);
        if (talk == &second) first.leg.is_asked("recvonly");
        EXPECT_EQ(talk->leg.is_asked().header("Call-ID"), talk->leg.call_id);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, talk->call));
    }
}

TEST_F(MovedCalls, WhenBothHaveLeftTheyHaveFoundEachOther) {
    // No NOTIFY brings a result in either round. That both ends have hung up is taken as success,
    // whichever of them was first.
    for (const bool target_first : {true, false}) {
        auto [first, second] = transfer_under_way();
        (target_first ? second : first).leg.sends("BYE");
        (target_first ? first : second).leg.sends("BYE");
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, first.call));
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(MovedCalls, ABlindTransferIsJudgedByTheLastWordOnIt) {
    alice_->set(CALL_D_CFG_ENV_SOLUTION, 1U);  // where parking has events of its own
    // Parking uses the number set here. It is the same 4000 as in the blind transfer, so both ways
    // run through the same steps and differ only in what is told.
    alice_->set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALLPARK), call_s_service_info{1, 1, "4000", ""});
    using Told = std::vector<uint32_t>;
    const Told transferred{CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS}, parked{CALL_E_EVT_CALL_CALLPARK_SUCCESS};
    const Told not_transferred{CALL_E_EVT_CALL_BLD_TRANSFER_FAILED}, not_parked{CALL_E_EVT_CALL_CALLPARK_FAILED};
    enum Answer { accepts, says_nothing };
    // Each row says how the REFER is answered, which last word follows, and what has to be told
    // for a transfer and for parking. In the third row the two differ: without a last word a
    // transfer tells nothing, while parking tells success.
    struct {
        Answer answer;
        const char* last_word;
        Told of_transfer, of_parking;
    } const endings[] = {{accepts, "200 OK", transferred, parked},
                         {accepts, "486 Busy Here", not_transferred, not_parked},
                         // Some hang up first, and nobody hears whether they reach the other.
                         {accepts, nullptr, {}, parked},
                         {says_nothing, nullptr, not_transferred, not_parked}};
    // Four endings, each once as a transfer and once as parking, make eight rounds with a new talk
    // each.
    for (const auto& [answer, last_word, of_transfer, of_parking] : endings)
        for (const bool parks : {false, true}) {
            Talk talk = talk_to("2000");
            ASSERT_EQ(parks ? zan_call_callpark(talk.call) : zan_call_blind_transfer(talk.call, "4000"), 0U);
            talk.leg.is_asked("recvonly");
            const SipText refer = others_.expect("REFER");
            // In the last row the REFER stays without any answer, and the BYE alone makes the
            // attempt a failure.
            if (answer == accepts) {
                others_.reply(refer, 202, "Accepted");
                tell_transfer_result(talk.leg, "180 Ringing", "active;expires=60");
            }
            talk.leg.sends("BYE");
            // A last word comes after the BYE and must still be heeded. Without one, 3 seconds
            // pass, the same span as for an attended transfer.
            if (last_word)
                tell_transfer_result(talk.leg, last_word);
            else
                timers::advance(3s);
            // Comparing the full list also catches a parking that is told with the events of a
            // transfer, or a result told twice.
            EXPECT_EQ(transfer_results(), parks ? of_parking : of_transfer)
                << (last_word ? last_word : "none") << ' ' << answer;
        }
}

TEST_F(MovedCalls, ACallThatReplacesAnotherIsAnsweredInItsPlace) {
    Talk talk = talk_to("2000");
    SipLeg next = takes_place_of(talk.leg);
    others_.is_answered(next);
    // The new call is answered before the old one ends, and it is the user's side that sends the
    // BYE to the one replaced.
    const SipText bye = others_.expect("BYE");
    EXPECT_EQ(bye.header("Call-ID"), talk.leg.call_id);
    others_.reply(bye, 200);
}

// The telephone takes no calls past its server.
TEST_F(MovedCalls, ACallThatReplacesAnotherMayComeDirectly) {
    const Talk talk = talk_to("2000");
    // A second telephone sends the call, not the one that others_ plays. It names a running call,
    // and that is why it is answered; the BYE still goes to the old leg.
    SipPhone colleague(own_address(7));
    SipLeg next = takes_place_of(talk.leg, colleague);
    colleague.is_answered(next);
    EXPECT_EQ(others_.expect("BYE").header("Call-ID"), talk.leg.call_id);
}

TEST_F(MovedCalls, WhoTakesThePlaceOfAHeldCallWaitsAsItDid) {
    auto [first, second] = two_talks();
    const SipLeg next = takes_place_of(first.leg);
    const SipText answer = others_.expect("200");
    // Direction follows the call that is replaced: it was on hold, so the answer must not open
    // both ways, and the live second call is not disturbed.
    EXPECT_EQ(answer.body.find("a=sendrecv"), answer.body.npos);
    confirms(next, answer);
    const SipText bye = others_.expect("BYE");
    EXPECT_EQ(bye.header("Call-ID"), first.leg.call_id);
    others_.reply(bye, 200);
    const auto held = alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS);
    ASSERT_TRUE(held);
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});

    // held->p1 is the id of the new call, since the hold is told for the one that took over.
    // Taking it back holds the second call first and then asks the new leg.
    ASSERT_EQ(zan_call_unhold_call(held->p1), 0U);
    second.leg.is_asked("recvonly");
    EXPECT_EQ(others_.expect("INVITE").header("Call-ID"), next.call_id);
}

TEST_F(MovedCalls, ACallThatStillRingsIsAnsweredByAColleagueWhoPicksItUp) {
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
    const SipLeg ringing = others_.rings();
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_RINGBACK, call));
    // Here a call that the user dialled is replaced before anybody has answered it. The
    // colleague's call is answered instead, and the ringing attempt gets a CANCEL rather than a
    // BYE.
    SipLeg next = takes_place_of(ringing);
    others_.is_answered(next);
    EXPECT_EQ(others_.expect("CANCEL").header("Call-ID"), ringing.call_id);
    EXPECT_TRUE(others_.media.hears_a_voice());

    // Another one presses the button as well, but the call is answered by now.
    others_.begins_call("sip:1000@" + alice_->address, alice_->address, 5060, "offer",
                        next.call_id + ";to-tag=" + value_in(next.remote, "tag") +
                            ";from-tag=" + value_in(next.local, "tag") + ";early-only");
    // early-only asks for a call that still rings. The one named here is answered, so this caller
    // is turned away with 486 and the talk goes on.
    others_.expect("486");
}

TEST_F(MovedCalls, WhoTakesThePlaceOfACallThatIsBeingTakenBackTalks) {
    Talk talk = talk_to("2000");
    ASSERT_EQ(zan_call_hold_call(talk.call), 0U);
    talk.leg.is_asked("recvonly");
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, talk.call));
    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    // The INVITE that takes the call back is left open, so the far end still has the state of the
    // hold.
    thinks_about_a_change();
    const SipLeg next = takes_place_of(talk.leg);
    const SipText answer = others_.expect("200");
    // What the user wants counts, not what was last agreed: he has already asked to talk, so the
    // new call must not begin as held.
    EXPECT_EQ(answer.body.find("a=sendonly"), answer.body.npos);
    confirms(next, answer);
    EXPECT_EQ(others_.expect("BYE").header("Call-ID"), talk.leg.call_id);
    EXPECT_TRUE(others_.media.hears_a_voice());
}

TEST_F(MovedCalls, WhoWaitsDoesNotEndTheCallThatIsDialled) {
    Talk first = talk_to("2000");
    uint32_t dialled = 0;
    ASSERT_EQ(zan_call_start_call(&dialled, 0, "3000"), 0U);
    first.leg.is_asked("recvonly");
    others_.rings();
    const SipLeg next = takes_place_of(first.leg);
    // The held call is replaced while another one is being dialled. The new one must simply wait;
    // a CANCEL would show that it had pushed the dialled call aside.
    confirms(next, others_.expect("200"));
    EXPECT_TRUE(others_.hears_nothing_of("CANCEL", 300ms));
    EXPECT_EQ(state_of(dialled), uint32_t{CALL_E_CALL_STATE_OUT});
}

TEST_F(MovedCalls, ACallForHelpStaysWhereItIs) {
    Talk help;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help.call), 0U);
    ASSERT_EQ(zan_call_emergency_call(help.call, "112"), 0U);
    help.leg = others_.takes_call();
    takes_place_of(help.leg);
    // An emergency call may not be replaced, and the attempt is answered with 486.
    others_.expect("486");
    // The far end may not send the user elsewhere either: its REFER is declined with 603, and the
    // call stays live.
    help.leg.sends(help.leg.request("REFER").add("Refer-To", "<sip:4000@" + others_.host + '>'));
    others_.expect("603");
    EXPECT_EQ(state_of(help.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(MovedCalls, NobodyIsLetInByReplacingHisOwnCallThatStillRings) {
    const std::string user = "sip:1000@" + alice_->address;
    const SipLeg ringing = others_.begins_call(user, alice_->address);
    const auto told = alice_->next(CALL_E_EVT_CALL_INCOMING);
    // The call has to be told as ringing first, because the 180 brings the tag without which the
    // Replaces below could not name it.
    ASSERT_TRUE(told && zan_call_alerting_call(told->p1) == 0);
    const std::string tags = ";to-tag=" + value_in(others_.expect("180").header("To"), "tag") +
                             ";from-tag=" + value_in(ringing.local, "tag");
    others_.begins_call(user, alice_->address, 5060, "offer", ringing.call_id + tags);
    // Only calls that the user dialled can be taken over while they ring. This one came in, so it
    // counts as not found; otherwise the caller would be connected without the user answering.
    others_.expect("481");
}

TEST_F(MovedCalls, SentOnByTheFarEndACallGoesToTheNewNumber) {
    Talk talk = talk_to("2000");
    talk.leg.sends_on_to("sip:4000@" + others_.host);
    // A REFER from the far end makes the user's side dial the new address itself. The old call
    // ends only when the new one is taken, as the BYE further down shows.
    const SipLeg next = others_.takes_call();
    EXPECT_EQ(next.last_invite.uri(), "sip:4000@" + others_.host);
    for (const uint32_t event : {CALL_E_EVT_CALL_OUTGOING, CALL_E_EVT_CALL_CONNECTED}) {
        const auto told = alice_->next(event);
        // Both events must already show the new number. If an event is missing, the empty text
        // makes the comparison fail instead of reading through an empty optional.
        EXPECT_STREQ(told ? told->as<CALL_S_CALL_INFO>().stCallStateInfo.acTelNum : "", "4000");
    }
    others_.reply(others_.expect("BYE"), 200);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ENDED, talk.call));
}

TEST_F(MovedCalls, WhoHangsUpDoesNotWantToBeSentOnEither) {
    // Who hangs up decides. If the far end leaves, its call is destroyed while the new one goes on
    // ringing and can be answered; if the user ends the old call, the new one is cancelled with
    // it. Two DESTROY events are due in each round.
    for (const bool far_end_hangs_up : {false, true}) {
        Talk talk = talk_to("2000");
        talk.leg.sends_on_to("sip:4000@" + others_.host);
        SipLeg next = others_.rings();
        if (far_end_hangs_up) {
            talk.leg.hangs_up();
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
            others_.answers(next);
            EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED)) << "he has done his part";
            next.hangs_up();
        } else {
            ASSERT_EQ(zan_call_end_call(talk.call), 0U);
            EXPECT_EQ(others_.expect("CANCEL").header("Call-ID"), next.call_id);
            refuse(next.last_invite, 487);
            ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        }
        ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(MovedCalls, WhoHasMutedHimselfStaysSoWhereverTheFarEndSendsHim) {
    Talk talk = talk_to("2000");
    EXPECT_TRUE(others_.media.hears_a_voice());
    // Muted on the first call only. Neither the call dialled for the REFER nor the one that
    // replaces it is muted by the test, so silence there means that the setting was carried along.
    ASSERT_EQ(zan_call_media_mute_mic(talk.call, 1), 0U);
    EXPECT_FALSE(others_.media.hears_a_voice());

    talk.leg.sends_on_to("sip:4000@" + others_.host);
    talk.leg = others_.takes_call();
    others_.reply(others_.expect("BYE"), 200);
    EXPECT_FALSE(others_.media.hears_a_voice());

    SipLeg next = takes_place_of(talk.leg);
    others_.is_answered(next);
    others_.reply(others_.expect("BYE"), 200);
    EXPECT_FALSE(others_.media.hears_a_voice());

    // Both moves have told a CONNECTED by now. Reading up to the first one leaves the second to
    // next(), and its p1 is the id of the call that is live, the one to unmute.
    const auto connected =
        alice_->all_until(CALL_E_EVT_CALL_CONNECTED).empty() ? std::nullopt : alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(connected);
    ASSERT_EQ(zan_call_media_mute_mic(connected->p1, 0), 0U);
    // Without this the silence before would prove little, as a call without any sound would pass
    // as well.
    EXPECT_TRUE(others_.media.hears_a_voice());
}

}  // namespace
}  // namespace zan::test
