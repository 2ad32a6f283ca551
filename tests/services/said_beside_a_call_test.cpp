// That the number is busy, that somebody records the call, that a conference has answered, what the far end looks like.

#include <algorithm>

#include "services/several_calls.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

// Alice's client places one call to the scripted phone others_, and the test checks which events
// come from what the far end adds to its SIP messages: a reason in a 183, a focus mark in the
// contact, pictures, and a record line in the session description. One leg carries the call from
// the first INVITE through the answer to two later changes, so the steps build on each other and
// can't be reordered.
class SaidBesideACall : public SeveralCalls {};

TEST_F(SaidBesideACall, IsToldToTheClient) {
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "900"), 0U);
    SipLeg leg = others_.called_by(others_.expect("INVITE"));
    EXPECT_NE(leg.last_invite.header("Supported").find("record-aware"), std::string::npos);
    SipText progress = others_.answer_to(leg.last_invite, 183);
    // A 183 is provisional and leaves the INVITE open. The client hears that the line is busy, yet
    // the same call can still be answered with 200 below.
    others_.send_back(leg.last_invite, progress.add("Reason", "Q.850;cause=17;text=\"User busy\""));
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_183_BUSY, call));

    // 99 stands for no notice, or one about another call, so it can't be mistaken for the states
    // 0, 1 and 2.
    const auto recorded = [&] {
        const auto told = alice_->next(CALL_E_EVT_CALL_RECORDINFO_NOTIFY);
        return told && told->p1 == call ? told->as<CALL_S_RECORD_INFO>().ulRecordStatus : 99;
    };
    SipText answer = others_.answer_to(leg.last_invite, 200);
    answer.set("Contact", "<sip:900@" + others_.host + ":5060>;isfocus");
    // Of the two pictures offered, the file link stands first. The first picture event must carry
    // the https link nevertheless, so a local path isn't handed on.
    answer.add("Call-Info", "<file:///etc/passwd>;purpose=icon");
    answer.add("Call-Info", "<https://pbx/room.png>;purpose=icon");
    others_.send_back(leg.last_invite, answer.with_body("application/sdp", others_.description() + "a=record:on\r\n"));
    others_.expect("ACK");
    const auto connected = alice_->next(CALL_E_EVT_CALL_CONNECTED);
    ASSERT_TRUE(connected);
    EXPECT_TRUE(connected->as<CALL_S_CALL_INFO>().bIsFocus);
    // The conference and record notices are looked for among all events up to the picture, so
    // their order before it doesn't matter.
    const std::vector<Event> events = alice_->all_until(CALL_E_EVT_CALL_HEAD_IMG_UPDATE);
    ASSERT_FALSE(events.empty());
    EXPECT_STREQ(reinterpret_cast<const char*>(events.back().data.data()), "https://pbx/room.png");
    const auto find = [&](uint32_t id) { return std::ranges::find(events, id, &Event::id); };
    EXPECT_NE(find(CALL_E_EVT_IMS_CONF_JOIN_IND), events.end());
    ASSERT_NE(find(CALL_E_EVT_CALL_RECORDINFO_NOTIFY), events.end());
    EXPECT_EQ(find(CALL_E_EVT_CALL_RECORDINFO_NOTIFY)->as<CALL_S_RECORD_INFO>().ulRecordStatus, 1U);

    leg.asks_for(others_.description() + "a=record:paused\r\n");
    // The answer's record:on gave 1, record:paused gives 2, and after the leg resumes it is 0.
    EXPECT_EQ(recorded(), 2U);
    leg.resumes();
    EXPECT_EQ(recorded(), 0U);
}

}  // namespace
}  // namespace zan::test
