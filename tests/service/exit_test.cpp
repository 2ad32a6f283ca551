// A program ends while the service runs: it ends as it wanted to.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <thread>

#include "support/client.h"
#include "support/foreign_program.h"
#include "support/other_process.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/event_ids.h"
#include "zan_call/notifications.h"
#include "zan_call/video.h"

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

TEST(Exit, IsCleanWhileOtherThreadsCallFunctions) {
    const zan::test::Folder logs;
    for (int time = 0; time < 5; ++time)
        EXPECT_EXIT(
            {
                zan_call_log_start(3, 1000, 1, logs.path("").c_str());
                zan_call_register_process_notifiy(on_event);
                zan_call_init();
                for (int i = 0; i < 4; ++i)
                    std::thread([] {
                        for (uint32_t call = 0, number = 0;; zan_call_get_cfg(CALL_D_CFG_AUDIO_AEC, &number, 4)) {
                            zan_call_start_call(&call, CALL_E_CALL_TYPE_AUDIO, "1002");
                            zan_call_end_call(call);
                        }
                    }).detach();
                std::this_thread::sleep_for(50ms);
                std::exit(7);
            },
            testing::ExitedWithCode(7), "");
}

TEST(Exit, OfAForkedChildLeavesTheServiceToItsParent) {
    // What the parent's threads own looks like a leak in the child.
    static const pid_t parent = getpid();
    std::atexit([] {
        if (getpid() != parent) _exit(7);
    });
    zan::test::Client client;
    const pid_t child = fork();
    if (child == 0) {
        alarm(10);  // it may wait for ever
        std::exit(8);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 7) << status;
    client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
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

// The far end still hears that the call is over.
TEST(Exit, IsCleanFromWithinAFunctionThatCodersOrPicturesCall) {
    using namespace zan::test;
    for (const bool for_pictures : {false, true}) {
        SCOPED_TRACE(for_pictures ? "pictures" : "coders");
        const std::string bobs = own_address(3);
        OtherProcess alice([&] {
            setenv("ZAN_CALL_VIDEO_IN", "test", 1);
            CALL_S_CALL_EVENT_PROC functions{};
            if (for_pictures)
                functions.local_video_frame = [](uint32_t, uint32_t, const uint8_t*, uint32_t) { std::exit(7); };
            else
                functions.coder_action = [](uint32_t, const CALL_S_CODER_ACTION*) -> uint32_t { std::exit(7); };
            zan_call_register_call_event_proc(&functions);
            Client client;
            client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
            uint32_t call = 0;
            zan_call_start_call(&call, CALL_E_CALL_TYPE_AUDIO, bobs.c_str());
            if (for_pictures && client.next(CALL_E_EVT_CALL_CONNECTED)) zan_call_open_preview(0, 0);
            std::this_thread::sleep_for(20s);
            return 0;
        });
        SipPhone bob(bobs);  // is there before she has started
        SipLeg leg = bob.takes_call();
        leg.is_hung_up_on();
        EXPECT_EQ(alice.ends(), 7);
    }
}

}  // namespace
