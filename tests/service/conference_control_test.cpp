// A conference control beside the client steers its calls by messages.
#include <gtest/gtest.h>

#include "calls/conference/conference_control_mode.h"
#include "common/bytes_of.h"
#include "messages/message_sending.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/errors.h"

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

}  // namespace zan::test
