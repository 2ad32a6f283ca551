// The service is stopped at the worst moments.
#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/notifications.h"

namespace {

// Drives the start and stop calls of the service from one or several threads and checks that each
// returns and leaves a state from which a fresh start succeeds. The calls take no handle, so the
// tests share the one service of their process, and each leaves it stopped for the next. A wait
// that never ended would show as a hanging join rather than as a failed check.
TEST(Life, AStopDuringTheStartWaitsForItAndThenStops) {
    for (int round = 0; round < 5; ++round) {
        ASSERT_EQ(zan_call_init(), 0u);
        EXPECT_EQ(zan_call_uninit(), 0u);
    }
    const uint32_t value = 120;
    ASSERT_EQ(zan_call_init(), 0u);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &value), 0u);
    EXPECT_EQ(zan_call_uninit(), 0u);
}

TEST(Life, ClientsThatAskDuringAStopAreToldSo) {
    for (int round = 0; round < 5; ++round) {
        ASSERT_EQ(zan_call_init(), 0u);
        const uint32_t value = 120;
        ASSERT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &value), 0u);

        std::atomic<bool> stopped = false;
        std::atomic<int> refused = 0;
        std::vector<std::thread> clients;
        for (int i = 0; i < 4; ++i)
            clients.emplace_back([&] {
                uint32_t read = 0;
                // A client leaves only when the stop has returned and some client has been
                // refused; the counter is shared by all four. Reads count as refusals, while the
                // result of ending all calls is ignored.
                while (!stopped || refused == 0) {
                    if (zan_call_get_cfg(CALL_D_CFG_SIP_SESSIONTIME, &read, sizeof read) != 0) ++refused;
                    zan_call_end_allcall();
                }
            });
        // Lets the clients get requests under way before the stop begins.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(zan_call_uninit(), 0u);
        stopped = true;
        for (std::thread& client : clients) client.join();
        EXPECT_GT(refused, 0);
    }
}

TEST(Life, StartsAndStopsFromTwoThreadsEndInOneState) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([i] {
            // Threads 1 and 3 start the service, 0 and 2 stop it. Their results depend on the
            // interleaving, so nothing checks them here.
            for (int round = 0; round < 10; ++round) i % 2 ? zan_call_init() : zan_call_uninit();
        });
    for (std::thread& thread : threads) thread.join();
    // The service may be running or stopped by now, and the stop must answer 0 in both cases.
    EXPECT_EQ(zan_call_uninit(), 0u);
    ASSERT_EQ(zan_call_init(), 0u);
    EXPECT_EQ(zan_call_uninit(), 0u);
}

TEST(Life, TwoStopsEndThoughTheServiceStartsAgainBetweenThem) {
    for (int round = 0; round < 30; ++round) {
        ASSERT_EQ(zan_call_init(), 0u);
        std::thread stops[] = {std::thread(zan_call_uninit), std::thread(zan_call_uninit)};
        std::thread starts(zan_call_init);
        for (std::thread& thread : stops) thread.join();
        starts.join();
    }
    EXPECT_EQ(zan_call_uninit(), 0u);
}

// The callback of the old run is slow, and the thread that has stopped it waits for that.
TEST(Life, AClientThatRegistersAfterARestartHearsOfItWhoeverStoppedTheOldRun) {
    // Lambdas that capture nothing convert to plain function pointers, so their flags have to be
    // static.
    static std::atomic<bool> has_heard = false, is_slow = false;
    zan_call_register_process_notifiy([](uint32_t, uint32_t, uint32_t, void*) {
        is_slow = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(400));
    });
    ASSERT_EQ(zan_call_init(), 0u);
    while (!is_slow) std::this_thread::yield();
    std::thread stop(zan_call_uninit);
    // Half of the callback's 400 ms: the next start arrives while the old run's callback is still
    // asleep.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    ASSERT_EQ(zan_call_init(), 0u);
    stop.join();
    // Gives the new run time to finish starting before the second callback is registered, which
    // must be told of it all the same.
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    zan_call_register_process_notifiy([](uint32_t event, uint32_t result, uint32_t, void*) {
        has_heard = has_heard || (event == CALL_E_EVT_CALL_INIT_FINISH && result == 0);
    });
    for (int i = 0; i < 200 && !has_heard; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(has_heard);
    EXPECT_EQ(zan_call_uninit(), 0u);
}

TEST(Life, NobodyWaitsForAServiceThatHasNotBeenStarted) {
    const uint32_t value = 120;
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &value), uint32_t{CALL_E_ERR_SYSTEM_ERROR});
    ASSERT_EQ(zan_call_init(), 0u);
    EXPECT_EQ(zan_call_uninit(), 0u);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &value), uint32_t{CALL_E_ERR_SYSTEM_ERROR});
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));
}

}  // namespace
