// A colleague is heard without anybody picking up.

#include "services/several_calls.h"

namespace zan::test {
namespace {

// Brings intercom calls up and checks who may hear whom before and after somebody picks up. The
// tests drive both ends: others_ plays the far telephones in SIP, while the user's side is steered
// through the zan_call functions and watched through the events of alice_. colleague_speaks()
// takes an incoming intercom as far as CONNECTED and returns its leg together with its call id.
// Picking up then shows as a further INVITE on that leg, which the tests agree to, delay or
// refuse.
class Intercom : public SeveralCalls {
protected:
    Talk colleague_speaks() {
        others_.headers = {{"Call-Info", "<sip:1000@pbx>;answer-after=0"},
                           {"Alert-Info", "<sip:1000@pbx>;info=intercom"}};
        Talk talk;
        talk.leg = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
        if (const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING)) talk.call = incoming->p1;
        // EXPECT has to do here, since the fatal ASSERT macros of GoogleTest need a function that
        // returns void.
        EXPECT_EQ(zan_call_accept_call(talk.call, 0), 0U);
        others_.is_answered(talk.leg);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, talk.call));
        return talk;
    }
};

TEST_F(Intercom, IsHeardBesideATalkAndHearsTheUserWhenHeWantsIt) {
    Talk talk = talk_to("2000");
    others_.headers = {{"Call-Info", "<sip:1000@pbx>;answer-after=0"}, {"Alert-Info", "<sip:1000@pbx>;info=intercom"}};
    SipLeg intercom = others_.begins_call("sip:1000@" + alice_->address, alice_->address);
    const auto incoming = alice_->next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(incoming);
    EXPECT_TRUE(incoming->as<CALL_S_CALL_INFO>().stCallStateInfo.bIsAutoAnswer);
    ASSERT_EQ(zan_call_accept_call(incoming->p1, 0), 0U);
    const SipText answer = others_.expect("200");
    // The direction is written from the user's side: recvonly lets him hear the colleague and
    // sends nothing back.
    EXPECT_NE(answer.body.find("a=recvonly"), std::string::npos) << "nobody listens into the room";
    confirms(intercom, answer);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, incoming->p1));
    EXPECT_TRUE(others_.hears_nothing_of("INVITE", 300ms)) << "the talk goes on";

    ASSERT_EQ(zan_call_answer_intercom_call(incoming->p1), 0U);
    // The talk is held first and the intercom widened after it; only the Call-ID tells the two
    // INVITEs apart.
    EXPECT_EQ(talk.leg.is_asked("recvonly").header("Call-ID"), talk.leg.call_id) << "it waits now";
    const SipText speaks = others_.expect("INVITE");
    EXPECT_EQ(speaks.header("Call-ID"), intercom.call_id);
    EXPECT_NE(speaks.body.find("a=sendrecv"), std::string::npos);
    agree(speaks);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS, incoming->p1));

    ASSERT_EQ(zan_call_unhold_call(talk.call), 0U);
    // Taking the first talk back now has to hold the intercom, so the next INVITE belongs to its
    // leg.
    EXPECT_EQ(others_.expect("INVITE").header("Call-ID"), intercom.call_id) << "it is a talk like others";
}

TEST_F(Intercom, DoesntHearTheUserAfterAPauseEither) {
    Talk colleague = colleague_speaks();
    ASSERT_EQ(zan_call_hold_call(colleague.call), 0U);
    colleague.leg.is_asked("recvonly");
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_HOLD_SUCCESS, colleague.call));
    ASSERT_EQ(zan_call_unhold_call(colleague.call), 0U);
    // The far end answers sendonly to an offer of recvonly: being taken back from hold must not
    // open the user's microphone.
    EXPECT_NE(colleague.leg.is_asked("sendonly").body.find("a=recvonly"), std::string::npos);
}

TEST_F(Intercom, WaitsWhenTheUserPicksUpAndTurnsToSomebodyElse) {
    Talk colleague = colleague_speaks();
    ASSERT_EQ(zan_call_answer_intercom_call(colleague.call), 0U);
    const SipText speaks = others_.expect("INVITE");
    // The pickup is still unanswered while the call to 3000 is made, so the intercom can be held
    // only after agree(), as a second INVITE.
    talk_to("3000");
    agree(speaks);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS, colleague.call));
    EXPECT_EQ(colleague.leg.is_asked("recvonly").header("Call-ID"), colleague.leg.call_id);
}

TEST_F(Intercom, DoesntHearTheUserLaterWhenItRefusesHim) {
    Talk colleague = colleague_speaks();
    ASSERT_EQ(zan_call_answer_intercom_call(colleague.call), 0U);
    refuse(others_.expect("INVITE"), 488);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_PICKUP_INTERCOM_FAILED, colleague.call));
    EXPECT_NE(colleague.leg.resumes().body.find("a=recvonly"), std::string::npos);
}

TEST_F(Intercom, OfTheUserTellsWhenHeIsAnswered) {
    uint32_t call = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0U);
    ASSERT_EQ(zan_call_intercom_call(call, "2000"), 0U);
    SipLeg leg = others_.rings();
    EXPECT_EQ(leg.last_invite.header("Answer-Mode"), "Auto");
    EXPECT_EQ(value_in(leg.last_invite.header("Alert-Info"), "info"), "intercom");
    const SipText answer = others_.answer_to(leg.last_invite, 200);
    others_.send_back(leg.last_invite, SipText(answer).with_body("application/sdp", others_.description("recvonly")));
    others_.expect("ACK");
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, call));
    // CONNECTED came with a recvonly answer, which is not yet a pickup; that is told only after
    // this change by the far end.
    leg.resumes();
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_INTERCOM_BEPICKUP, call));
}

}  // namespace
}  // namespace zan::test
