// A conference control beside the client steers its calls by messages.
#include <gtest/gtest.h>

#include "calls/conference/conference_control_mode.h"
#include "common/bytes_of.h"
#include "common/text.h"
#include "messages/message_sending.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

constexpr uint32_t control = 10500;

enum Operation : uint32_t { start = 1, end = 4, move = 5, stop = 8 };

// The answer, or why there is none.
uint32_t ask(uint32_t request, Parameters parameters, const char* number = "") {
    CallMessage answer;
    const uint32_t failed = send_and_wait(CallMessage(request, parameters, bytes_of_text(number)), {"confctrl"},
                                          {call_module}, std::chrono::seconds(3), answer);
    if (failed) return failed;
    return answer.result();
}

}  // namespace

TEST(ConferenceControl, IsServedWhileTheClientRuns) {
    {
        Client client;
        EXPECT_EQ(ask(control, {start}), 0u);
        on_call_thread([] { EXPECT_TRUE(conference_control_is_on()); });
        EXPECT_NE(ask(control, {end, 77}), 0u) << "there is no such call";
        EXPECT_EQ(ask(control, {stop}), 0u);
        on_call_thread([] { EXPECT_FALSE(conference_control_is_on()); });
        EXPECT_EQ(ask(control + 1, {}), uint32_t{CALL_E_ERR_OPERATION_ERROR});
    }
    EXPECT_EQ(ask(control, {start}), messaging::no_receiver);
}

TEST(ConferenceControl, LeavesTheClientACallThatItCouldntMove) {
    SipPhone bob;
    Client alice;
    ASSERT_TRUE(alice.registers_at(bob, "1001"));
    ASSERT_EQ(ask(control, {start}), 0U);
    for (const char* conference : {"", "room7"}) {
        uint32_t call = 0;
        ASSERT_EQ(zan_call_start_call(&call, 0, "1002"), 0U);
        SipLeg leg = bob.takes_call();
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
        const bool is_sent = ask(control, {move, call}, conference) == 0;
        EXPECT_EQ(is_sent, *conference != 0);
        if (is_sent) {
            bob.reply(bob.expect("REFER"), 403);
            EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED));
        }
        leg.hangs_up();
        const auto ended = alice.next(CALL_E_EVT_CALL_ENDED);
        EXPECT_TRUE(ended && ended->p1 == call) << '"' << conference << '"';
    }
}

TEST(ConferenceControl, BringsAConferenceThatAPortalHasSetUp) {
    SipPhone room;
    Client alice;
    ASSERT_TRUE(alice.registers_at(room, "1001"));
    CALL_S_VIDEOCONF_PARAM made{};
    ASSERT_EQ(zan_call_start_call(&made.ulCallID, 0, "900"), 0U);
    SipLeg leg = room.takes_call();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    made.ulRole = 1;
    copy_text(made.acConfID, "room7");
    copy_text(made.acChairman, "1001");
    copy_text(made.acSubject, "Budget");
    copy_text(made.acAuthKey, "secret");
    copy_text(made.acCmAddress, "127.0.0.9");
    uint32_t conference = 0;
    EXPECT_EQ(zan_call_serverconf_create_videoconf(&conference, &made), uint32_t{CALL_E_ERR_SERVICE_FULL})
        << "nobody has brought it";

    ASSERT_EQ(ask(control, {start}), 0U);
    ASSERT_EQ(zan_call_serverconf_create_videoconf(&conference, &made), 0U);
    const auto subject = alice.next(CALL_E_EVT_SERVERCONF_SUBJECT);
    EXPECT_TRUE(subject && subject->p1 == conference);
    const auto data = alice.next(CALL_E_EVT_SERVERCONF_DATACONF_PARAM);
    ASSERT_TRUE(data);
    const auto told = data->as<CALL_S_DATACONF_PARAM>();
    EXPECT_STREQ(told.data_conf_id, "room7");
    EXPECT_STREQ(told.auth_key, "secret");
    EXPECT_EQ(std::pair(told.ulCallID, told.role), std::pair(made.ulCallID, 1));

    EXPECT_EQ(zan_call_serverconf_leave(conference), 0U);
    leg.is_hung_up_on();
}

}  // namespace zan::test
