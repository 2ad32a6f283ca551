// A program ends while the service runs: it ends as it wanted to.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "support/client.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/event_ids.h"
#include "zan_call/notifications.h"

namespace {

using namespace std::chrono_literals;

void on_event(uint32_t, uint32_t, uint32_t, void*) {}

void leaves_at_the_start(uint32_t event, uint32_t, uint32_t, void*) {
    if (event == CALL_E_EVT_CALL_INIT_FINISH) std::exit(7);
}

TEST(Exit, IsCleanWhileTheServiceRuns) {
    EXPECT_EXIT(
        {
            zan_call_register_process_notifiy(on_event);
            zan_call_init();
            const uint32_t time = 120;
            zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &time);  // waits for the start
            std::exit(7);
        },
        testing::ExitedWithCode(7), "");
}

TEST(Exit, IsCleanDuringARegistrationAndACall) {
    EXPECT_EXIT(
        {
            auto* client = new zan::test::Client;
            client->set_up_account(0, "1001", "secret", zan::test::own_address(2));
            client->set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
            zan_call_register_for_account(0);
            uint32_t call = 0;
            zan_call_start_call(&call, CALL_E_CALL_TYPE_AUDIO, zan::test::own_address(3).c_str());
            client->next(CALL_E_EVT_CALL_OUTGOING);
            std::exit(7);
        },
        testing::ExitedWithCode(7), "");
}

TEST(Exit, IsCleanWhileTheServiceStarts) {
    for (const auto later : {0ms, 1ms, 5ms, 20ms, 50ms})
        EXPECT_EXIT(
            {
                zan_call_register_process_notifiy(on_event);
                zan_call_init();
                std::this_thread::sleep_for(later);
                std::exit(7);
            },
            testing::ExitedWithCode(7), "");
}

TEST(Exit, IsCleanFromWithinTheCallback) {
    EXPECT_EXIT(
        {
            zan_call_register_process_notifiy(leaves_at_the_start);
            zan_call_init();
            std::this_thread::sleep_for(20s);
        },
        testing::ExitedWithCode(7), "");
}

}  // namespace
