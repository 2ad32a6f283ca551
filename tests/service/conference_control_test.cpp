// A conference control beside the client steers its calls by messages.
#include <gtest/gtest.h>

#include "calls/conference/conference_control_mode.h"
#include "messages/message_sending.h"
#include "support/client.h"
#include "zan_call/errors.h"

namespace zan::test {
namespace {

constexpr uint32_t control = 10500;

// The answer, or why there is none.
uint32_t ask(uint32_t request, Parameters parameters) {
    CallMessage answer;
    const uint32_t failed =
        send_and_wait(CallMessage(request, parameters), {"confctrl"}, {call_module}, std::chrono::seconds(3), answer);
    if (failed) return failed;
    return answer.result();
}

}  // namespace

TEST(ConferenceControl, IsServedWhileTheClientRuns) {
    enum Operation : uint32_t { start = 1, end = 4, stop = 8 };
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

}  // namespace zan::test
