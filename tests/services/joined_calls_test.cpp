// Several calls become one conference, whoever is slow, refuses or leaves meanwhile.

#include <gtest/gtest.h>

#include <tuple>

#include "services/several_calls.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan::test {
namespace {

using JoinedCalls = SeveralCalls;

// After two_talks() the first call is on hold and the second is live, so joining them needs an
// INVITE to the first. A 491 to it fails that attempt only: the call stays held, and a later
// unhold of the conference asks him again.
TEST_F(JoinedCalls, WhoCannotComeBackToTheConferenceAtOnceIsCalledBackLater) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(second.call), 0U);
    refuse(others_.expect("INVITE"), 491);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_FAILED));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_HOLD});
    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    for (int i = 0; i < 2; ++i) agree(others_.expect("INVITE"));
    ASSERT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    // Of the two INVITEs one is refused and one agreed to. Both results are told: the failure for
    // the one who stays away, and the success because the conference talks again with the other.
    refuse(others_.expect("INVITE"), 491);
    agree(others_.expect("INVITE"));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_FAILED));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS)) << "the other one hears the user already";
}

// Runs once with both members present and once after the live one has been ended. Two BYEs and two
// DESTROY events are due either way: in the second round one BYE comes from zan_call_end_call and
// the other from the end of the conference.
TEST_F(JoinedCalls, AConferenceThatIsEndedWhileItBeginsIsOverForAll) {
    for (const bool one_has_left : {false, true}) {
        SCOPED_TRACE(one_has_left);
        auto [first, second] = two_talks();
        ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
        ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
        // Left without an answer on purpose, so that the conference is ended while this INVITE is
        // still open.
        others_.expect("INVITE");  // he is slow to come back
        if (one_has_left) {
            ASSERT_EQ(zan_call_end_call(second.call), 0U);
        }
        ASSERT_EQ(zan_call_localconf_end(), 0U);
        for (int i = 0; i < 2; ++i) others_.reply(others_.expect("BYE"), 200);
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(JoinedCalls, AConferenceIsHeldWhileAMemberIsSlowToComeBackToIt) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    // A conference that was created but not joined has nothing to hold, and the call must say so
    // instead of returning 0.
    EXPECT_EQ(zan_call_localconf_hold(), uint32_t{CALL_E_ERR_CONF_STATE_ERROR}) << "nobody has joined";
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    const SipText call_back = thinks_about_a_change();

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    second.leg.is_asked("recvonly");
    // The first one agrees to come back only after the hold was ordered. His leg can't carry a
    // second INVITE while one is open, so his hold follows this answer, and HOLD_SUCESS has to
    // wait for it.
    agree(call_back);
    first.leg.is_asked("recvonly");
    // Reads all events up to the success, so that a failure told in between for the slow member is
    // noticed too.
    for (const Event& event : alice_->all_until(CALL_E_EVT_LCONF_HOLD_SUCESS))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_LCONF_HOLD_FAILED});
    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    for (int i = 0; i < 2; ++i) agree(others_.expect("INVITE"));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));
}

// One who is slow to agree to a codec for the conference.
class SlowlyJoinedCalls : public JoinedCalls {
protected:
    // Both calls speak Opus at 48000 before they are joined, and the conference asks for a
    // narrower rate, so the live call gets an INVITE of its own. codec_ keeps that INVITE
    // unanswered, and each test starts in this state: second_ is live with an open question,
    // first_ is still on hold. EXPECT is used because ASSERT can't return out of a constructor.
    SlowlyJoinedCalls() {
        alice_->set(CALL_D_CFG_AUDIO_OPUS_SAMPLE, 48U);
        others_.formats = "96 101";
        others_.codecs = "a=rtpmap:96 opus/48000/2\r\n";
        std::tie(first_, second_) = two_talks();
        EXPECT_EQ(zan_call_localconf_create(second_.call), 0U);
        EXPECT_EQ(zan_call_localconf_join(first_.call), 0U);
        codec_ = thinks_about_a_change();
    }

    Talk first_, second_;
    // The open INVITE on the leg of second_; until a test passes it to agree(), no other INVITE
    // can go out on that leg.
    SipText codec_;
};

TEST_F(SlowlyJoinedCalls, AreHeldTogether) {
    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    // The hold is told before the far end hears of it: the INVITE with the codec is still open,
    // and the one that holds comes only after agree(codec_).
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, second_.call));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
    agree(codec_);
    second_.leg.is_asked("recvonly");
    // first_ was never fetched from hold, so holding the conference needs no INVITE to him.
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 300ms)) << "nobody is called back";
}

TEST_F(SlowlyJoinedCalls, DontKeepTheUserFromCallingSomebodyElse) {
    uint32_t third = 0;
    ASSERT_EQ(zan_call_start_call(&third, 0, "4000"), 0U);
    // The new call doesn't wait for the answer about the codec. second_ counts as held at once,
    // and his leg is asked at the very end, when codec_ has been answered.
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, second_.call));
    first_.leg.is_asked();  // he was to come back, and waits again
    first_.leg.is_asked("recvonly");
    others_.rings();
    agree(codec_);
    second_.leg.is_asked("recvonly");
}

TEST_F(SlowlyJoinedCalls, AreNotFetchedWhileHelpIsCalled) {
    uint32_t help = 0;
    // zan_call_emergency_call takes an id that exists already, whereas zan_call_start_call hands
    // one out itself.
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
    ASSERT_EQ(zan_call_emergency_call(help, "112"), 0U);
    // The call for help gives up the joining instead of waiting for it. From here on first_ must
    // get no INVITE, which the last line of the test checks.
    EXPECT_TRUE(hears(CALL_E_EVT_LCONF_JOIN_FAILED, first_.call));
    others_.takes_call();
    agree(codec_);
    // Answering the codec must not bring the conference back: the next INVITE puts second_ on hold
    // beside the call for help.
    EXPECT_EQ(second_.leg.is_asked("recvonly").header("Call-ID"), second_.leg.call_id);
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 300ms));
}

TEST_F(JoinedCalls, JoinAConferenceAndAllAreHeard) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(second.call), 0U);
    EXPECT_TRUE(hears(CALL_E_EVT_LCONF_JOIN_SUCCESS, second.call));
    // Only the first one is asked, as he alone was on hold; the live call joins without an INVITE
    // of its own here, since no codec has to change.
    EXPECT_EQ(first.leg.is_asked().header("Call-ID"), first.leg.call_id);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, first.call));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));
    EXPECT_TRUE(others_.media.hears(20));

    first.leg.hangs_up();
    EXPECT_TRUE(hears(CALL_E_EVT_LCONF_CONFEREE_DROPED, first.call));
    // A conference with one member left goes on as it is. CONFER_ENDED is told only when that one
    // has hung up as well.
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
    second.leg.hangs_up();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_CONFER_ENDED));
}

TEST_F(JoinedCalls, WhoAnswersTheHoldLateJoinsTheConferenceAllTheSame) {
    Talk first = talk_to("2000"), second;
    ASSERT_EQ(zan_call_start_call(&second.call, 0, "3000"), 0U);
    // The INVITE that holds the first call stays open. patience_ends() lets the second call be
    // dialled without that answer.
    const SipText hold = thinks_about_a_change();
    patience_ends();
    second.leg = others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, second.call));
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    // The late answer to the hold arrives when the call already belongs to the conference. It must
    // lead straight to a second INVITE that takes him back.
    agree(hold);
    EXPECT_EQ(first.leg.is_asked().header("Call-ID"), first.leg.call_id);
    // Between the late answer and his return nothing may tell the conference as held, because the
    // second member is talking in it all the time.
    for (const Event& event : alice_->all_until(CALL_E_EVT_CALL_UNHOLD_SUCCESS))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_LCONF_HOLD_SUCESS});
    EXPECT_TRUE(others_.media.hears(20));
}

TEST_F(JoinedCalls, AMemberWhoIsSlowToAnswerTheHoldOfHisConferenceKeepsNobodyFromBeingCalled) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));
    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    // One member agrees to the hold and the other keeps his INVITE open, so the hold of the
    // conference is only half done when the third call is started.
    agree(others_.expect("INVITE"));
    const SipText hold = thinks_about_a_change();

    uint32_t third = 0;
    ASSERT_EQ(zan_call_start_call(&third, 0, "4000"), 0U);
    patience_ends();
    others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, third));
    agree(hold);
    // The success is told after the last member has answered, even though another call is
    // connected by then.
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
}

// Who believes his screen then speaks in front of all the others.
TEST_F(JoinedCalls, AConferenceThatTalksIsNotToldAsHeldWhenSomebodyElseAnswersLate) {
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));
    uint32_t outsider = 0;
    ASSERT_EQ(zan_call_start_call(&outsider, 0, "4000"), 0U);
    // Calling somebody outside holds both members first, hence two INVITEs before the new call is
    // taken.
    for (int i = 0; i < 2; ++i) agree(others_.expect("INVITE"));
    others_.takes_call();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, outsider));

    ASSERT_EQ(zan_call_localconf_unhold(), 0U);
    // This INVITE holds the outsider, who keeps it open. Once patience has ended, the two members
    // are fetched back without his answer.
    const SipText hold = thinks_about_a_change();
    patience_ends();
    for (int i = 0; i < 2; ++i) agree(others_.expect("INVITE"));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));
    // His late answer finishes the hold of his own call only. Were it counted for the conference,
    // the user would be told that it is held while both members hear him.
    agree(hold);
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_LCONF_HOLD_SUCESS, 300ms));
}

TEST_F(JoinedCalls, AreAskedToSpeakNoWiderThanTheyAreMixed) {
    alice_->set(CALL_D_CFG_AUDIO_OPUS_SAMPLE, 48U);
    others_.formats = "96 101";
    others_.codecs = "a=rtpmap:96 opus/48000/2\r\n";
    auto [first, second] = two_talks();
    // Without a conference the offer names the full rate; the same leg has to come down to 16000
    // once it is joined.
    EXPECT_NE(second.leg.last_invite.body.find("maxplaybackrate=48000"), std::string::npos);
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    for (int i = 0; i < 2; ++i) {
        const SipText offer = others_.expect("INVITE");
        // Both directions are limited, what the far end sends and what it may expect. Each of the
        // two members gets such an offer, in whichever order.
        EXPECT_NE(offer.body.find("maxplaybackrate=16000;sprop-maxcapturerate=16000"), std::string::npos) << offer.body;
        agree(offer);
    }
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_JOIN_CONF));
}

TEST_F(JoinedCalls, WhoTakesAMembersPlaceAndCannotBeMixedDoesNotTalkBesideTheConference) {
    alice_->set(CALL_D_CFG_AUDIO_OPUS_SAMPLE, 48U);
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));

    // Changed only now, so that the first two joined with their usual codec, and the one who takes
    // over brings Opus and needs a further INVITE to be mixed.
    others_.formats = "96 101";
    others_.codecs = "a=rtpmap:96 opus/48000/2\r\n";
    SipLeg next = takes_place_of(first.leg);
    others_.is_answered(next);
    const auto joining = alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(joining);
    others_.reply(others_.expect("BYE"), 200);
    // He refuses the change that would let him be mixed. The call that replaced the member is then
    // held rather than left talking, and the second member stays live.
    refuse(others_.expect("INVITE"), 491);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_JOIN_FAILED));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, joining->p1));
    EXPECT_EQ(state_of(second.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(JoinedCalls, WhoJoinsAConferenceWhileHeRingsIsAnsweredIntoIt) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    const Talk first = talk_to("2000");
    SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto ringing = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(ringing);
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    // The ringing call is joined before it is answered. Accepting it would otherwise hold the talk
    // that is live; as a member he is let in beside it, without an INVITE to anybody.
    ASSERT_EQ(zan_call_localconf_join(ringing->p1), 0U);
    ASSERT_EQ(zan_call_accept_call(ringing->p1, 0), 0U);
    others_.is_answered(caller);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, ringing->p1));
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 300ms)) << "nobody is held";
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(JoinedCalls, TheFirstGoesOnWhenTheThirdIsBusyAndTheConferenceIsGivenUp) {
    Talk first = talk_to("2000");
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U);
    uint32_t third = 0;
    ASSERT_EQ(zan_call_start_call(&third, 0, "3000"), 0U);
    first.leg.is_asked("recvonly");
    refuse(others_.expect("INVITE"), 486);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_DESTROY, third));
    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    first.leg.is_asked();

    // The conference from before the busy call must not stand in the way of a new one with the
    // same call.
    ASSERT_EQ(zan_call_localconf_create(first.call), 0U) << "with somebody else";
    ASSERT_EQ(zan_call_localconf_end(), 0U);
    // Nobody had joined, so ending the conference drops only the conference; the call itself gets
    // no BYE and stays live.
    EXPECT_TRUE(others_.hears_nothing_of("BYE", 300ms));
    EXPECT_EQ(state_of(first.call), uint32_t{CALL_E_CALL_STATE_LIVE});
}

TEST_F(JoinedCalls, AreToldAsHeldWhileTheUserTalksWithACallerAndAsBackWithTheLast) {
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
    auto [first, second] = two_talks();
    ASSERT_EQ(zan_call_localconf_create(second.call), 0U);
    ASSERT_EQ(zan_call_localconf_join(first.call), 0U);
    first.leg.is_asked();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_JOIN_CONF, first.call));

    SipLeg caller = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto ringing = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(ringing);
    ASSERT_EQ(zan_call_accept_call(ringing->p1, 0), 0U);
    // Accepting a caller from outside holds both members, and the conference is told as held
    // although zan_call_localconf_hold was not called.
    for (int i = 0; i < 2; ++i) agree(others_.expect("INVITE"));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
    others_.is_answered(caller);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, ringing->p1));
    caller.hangs_up();

    ASSERT_EQ(zan_call_unhold_call(first.call), 0U);
    first.leg.is_asked();
    // Members can be taken back one by one. The conference counts as back with the last of them:
    // nothing after the first, the event after the second.
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_LCONF_UNHOLD_SUCESS, 200ms)) << "one still waits";
    ASSERT_EQ(zan_call_unhold_call(second.call), 0U);
    second.leg.is_asked();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_UNHOLD_SUCESS));

    ASSERT_EQ(zan_call_localconf_hold(), 0U);
    for (int i = 0; i < 2; ++i) agree(others_.expect("INVITE"));
    EXPECT_TRUE(alice_->next(CALL_E_EVT_LCONF_HOLD_SUCESS));
    // Two members answer the hold, yet the event belongs to the conference and may come only once.
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_LCONF_HOLD_SUCESS, 200ms)) << "once is enough";
}

}  // namespace
}  // namespace zan::test
