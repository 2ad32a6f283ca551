// Each function for conferences has its effect: what the server is asked, or what a call does.
#include "conferences/conference_test.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan::test {
namespace {

// Drives a client through the public conference functions against a simulated conference server,
// and checks either the request that reaches the server or the event that comes back. One helper
// brings a conference up to the point where it is connected, the other sets up an ordinary call
// with Bob, and the tests build on these. The fixture's server, Alice and Bob are shared by all of
// them, so a step waits for its event or request before the next one relies on it.
class EveryRequest : public ConferenceTest {
protected:
    // Creation takes two steps: the first call only hands out the two ids, so a subject can be set
    // before the second call asks the server. The id is returned once the connect result has named
    // the same conference with p2 at 0.
    uint32_t chairs_one(uint32_t* call = nullptr) {
        uint32_t conference = 0, own_call = 0;
        EXPECT_EQ(zan_call_serverconf_create_confid_ex(0, 0, &conference, &own_call), 0U);
        EXPECT_EQ(zan_call_serverconf_set_confsubject(conference, "Budget"), 0U);
        EXPECT_EQ(zan_call_serverconf_create_by_confid(conference, "sip:team@company"), 0U);
        // The subject travels as Base64, so "Budget" arrives as "QnVkZ2V0".
        EXPECT_EQ(line_in(server_.request("241"), "sbj"), "QnVkZ2V0");
        EXPECT_NE(zan_call_serverconf_set_confsubject(conference, "Plans"), 0U) << "its server can't be told any more";
        const auto connected = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
        EXPECT_TRUE(connected && connected->p1 == conference && connected->p2 == 0);
        if (call) *call = own_call;
        return conference;
    }
    uint32_t talks_to_bob(SipLeg& leg) {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, 0, bob_.address().c_str()), 0U);
        leg = bob_.takes_call();
        EXPECT_TRUE(alice_.next(CALL_E_EVT_CALL_CONNECTED));
        return call;
    }
};

TEST_F(EveryRequest, OfTheChairmanReachesTheServer) {
    const uint32_t conference = chairs_one();
    const char bob[] = "1002";
    // The size counts the closing zero: "1002" takes 5 bytes.
    ASSERT_EQ(zan_call_serverconf_add_attendee(conference, 1, bob, sizeof bob), 0U);
    bob_.takes_call();
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), bob);
    // The order of the rows matters: Bob is removed only after the rows that name him, and "end
    // all" comes last because it ends the conference the others need. The lambdas capture nothing,
    // so they convert to plain function pointers and get the id as an argument.
    const struct {
        const char* name;
        uint32_t (*asks)(uint32_t conference);
        const char *service, *command;
    } cases[] = {
        {"his other telephone", [](uint32_t id) { return zan_call_serverconf_add_extra_num(id, "2002"); }, "1", "202"},
        {"mute one", [](uint32_t id) { return zan_call_serverconf_modify_right(id, "1002", 0); }, "1", "232"},
        {"let him speak", [](uint32_t id) { return zan_call_serverconf_modify_right(id, "1002", 1); }, "1", "231"},
        {"mute all", [](uint32_t id) { return zan_call_serverconf_mute(id, 1); }, "1", "235"},
        {"let all speak", [](uint32_t id) { return zan_call_serverconf_mute(id, 0); }, "1", "236"},
        {"lock", [](uint32_t id) { return zan_call_serverconf_lock(id, 1); }, "1", "237"},
        {"unlock", [](uint32_t id) { return zan_call_serverconf_lock(id, 0); }, "1", "238"},
        {"remove", [](uint32_t id) { return zan_call_serverconf_kick_attendee(id, "1002"); }, "1", "201"},
        {"end all", [](uint32_t) { return zan_call_end_all_server_conf(); }, "1", "240"},
    };
    for (const auto& [name, asks, service, command] : cases) {
        EXPECT_EQ(asks(conference), 0U) << name;
        EXPECT_EQ(line_in(server_.request(command), "service-type"), service) << name;
    }
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
}

TEST_F(EveryRequest, BringsCallsTogether) {
    uint32_t own_call = 0;
    const uint32_t conference = chairs_one(&own_call);
    SipLeg leg;
    const uint32_t call = talks_to_bob(leg);
    EXPECT_EQ(zan_call_serverconf_transferto_conf(conference, call), 0U);
    // Bob's own telephone is asked to move: the REFER it gets points to the conference by the name
    // the server gave it.
    EXPECT_NE(bob_.expect("REFER").header("Refer-To").find(server_.name), std::string::npos);
    EXPECT_EQ(zan_call_leave_all_server_conf(), 0U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
}

TEST_F(EveryRequest, OfAGuestEndsNothingForOthers) {
    server_.kind = "00000100";
    server_.calls("1001");
    const auto invited = alice_.next(CALL_E_EVT_SERVERCONF_INCOMING);
    ASSERT_TRUE(invited);
    const uint32_t conference = invited->p1;
    ASSERT_EQ(zan_call_serverconf_accept_with_lineid(conference, 2), 0U);
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    // Counted after the connection is complete, so that requests made while joining don't blur the
    // comparison below.
    const size_t before = server_.requests().size();
    EXPECT_NE(zan_call_serverconf_end(conference), 0U);
    EXPECT_EQ(server_.requests().size(), before);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED)) << "he has left, and hears it";
    // The id is given up with the ended event, so a late call on it reports that it doesn't exist.
    EXPECT_EQ(zan_call_serverconf_leave(conference), uint32_t{CALL_E_ERR_CONFID_NOEXIST});
}

}  // namespace
}  // namespace zan::test
