/*
 * Follows events from tell to the callback that a client has registered, and checks how that path
 * begins and ends. Events wait in a queue under the client's name, and one thread hands them to
 * the callback; on_event notes them in heard, where wait_for picks them up. Registration is shared
 * by the whole process, so a test closes with end_notify_callback before another can begin afresh.
 * Nothing empties heard, so the exact counts need a process of its own for each test.
 */
#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>
#include <thread>

#include "api/notification_thread.h"
#include "events/accounts.h"
#include "events/calls.h"
#include "events/client_names.h"
#include "events/start_event.h"
#include "messages/message_sending.h"
#include "zan_call/errors.h"

using namespace zan;
using namespace std::chrono_literals;

namespace {

struct Heard {
    uint32_t event, p1, p2, p3;
    size_t length;
    std::thread::id thread;
};

// This guards heard while the notification thread may still write to it. Once end_notify_callback
// has returned, the tests read heard without it.
std::mutex lock;
std::condition_variable arrived;
std::vector<Heard> heard;

void on_event(uint32_t event, uint32_t p1, uint32_t p2, void* data) {
    // The callback gets only two parameters and the data. The third is read from the whole message
    // around the data, at byte 88, which is word 22.
    const auto* message = static_cast<const uint32_t*>(zan_call_get_notifiy_msg_by_msgbody(data));
    std::lock_guard guard(lock);
    heard.push_back({event, p1, p2, message[88 / 4], event_data_length(), std::this_thread::get_id()});
    arrived.notify_all();
}

void on_other_event(uint32_t, uint32_t, uint32_t, void*) {}

// The result is a copy, so it stays steady while more events arrive. After five seconds it holds
// whatever has come, perhaps too little, so callers check its size before they index it.
std::vector<Heard> wait_for(size_t count) {
    std::unique_lock guard(lock);
    arrived.wait_for(guard, 5s, [&] { return heard.size() >= count; });
    return heard;
}

}  // namespace

TEST(Notifications, ReachTheFirstCallbackOneByOneWithTheirWholeMessage) {
    ASSERT_EQ(zan_call_register_process_notifiy(on_event), 0u);
    // A second callback is answered with success but doesn't replace the first: the events below
    // still reach on_event.
    EXPECT_EQ(zan_call_register_process_notifiy(on_other_event), 0u);
    EXPECT_EQ(zan_call_register_process_notifiy(nullptr), uint32_t{CALL_E_ERR_PARAM_ERROR});

    CALL_S_CALL_INFO info{};
    tell(events::call_ringback, 7, 1, 3, info);
    tell(events::logout);
    const auto events = wait_for(2);
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].event, uint32_t{CALL_E_EVT_CALL_RINGBACK});
    EXPECT_EQ(events[0].p1, 7u);
    EXPECT_EQ(events[0].p3, 3u);
    EXPECT_EQ(events[0].length, sizeof info);
    EXPECT_EQ(events[1].length, 0u);
    EXPECT_EQ(events[0].thread, events[1].thread);

    end_notify_callback();
    // The end is itself an event, the last one that the callback gets. After it nothing can be
    // told, and ending once more does no harm.
    EXPECT_EQ(heard.back().event, uint32_t{CALL_E_EVT_EXIT_UI_MSGQUEUE});
    EXPECT_NE(try_to_tell(events::logout), 0u);
    end_notify_callback();
}

TEST(Notifications, TheStartIsToldOnceToAClientThatRegistersLate) {
    // Nobody is registered yet, so the result has to be kept until somebody is, and must then come
    // before the logout told later.
    tell_start_result(0);
    ASSERT_EQ(zan_call_register_process_notifiy(on_event), 0u);
    tell(events::logout);
    const auto events = wait_for(2);
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].event, uint32_t{CALL_E_EVT_CALL_INIT_FINISH});
    EXPECT_EQ(events[1].event, uint32_t{CALL_E_EVT_CALL_LOGOUT_NOTIFY});
    end_notify_callback();
    EXPECT_EQ(heard.size(), 3u);  // the third is the end
}

// The object behind it may be gone as soon as that is done.
TEST(Notifications, CanBeEndedFromWithinTheCallbackWhichIsNeverCalledAgain) {
    // The lambda can't capture, as it becomes a plain function pointer, so its state is static.
    // ended begins at 1 and turns 0 only when the deregistration inside the callback succeeds.
    static std::atomic<uint32_t> ended, called_after_end;
    ended = 1;
    zan_call_register_process_notifiy(on_event);
    zan_call_register_process_notifiy_ex([](uint32_t event, uint32_t, uint32_t, void*) {
        if (ended == 0) ++called_after_end;
        if (event == CALL_E_EVT_CALL_LOGOUT_NOTIFY) ended = zan_call_deregister_process_notifiy_ex();
    });
    // The first event ends the notifications; the other two are there to be delivered wrongly.
    for (int i = 0; i < 3; ++i) tell(events::logout);
    for (int i = 0; i < 500 && ended != 0; ++i) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(ended, 0u);
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(called_after_end, 0u);
    EXPECT_EQ(zan_call_register_process_notifiy(on_event), 0u);
    end_notify_callback();
}

TEST(Notifications, AreOverForEverybodyWhoEndsThemAtOnce) {
    static std::atomic<bool> is_told;
    zan_call_register_process_notifiy([](uint32_t, uint32_t, uint32_t, void*) {
        is_told = true;
        std::this_thread::sleep_for(200ms);
        is_told = false;
    });
    tell(events::logout);
    std::thread other([] { end_notify_callback(); });
    while (messaging::is_open(client_name())) std::this_thread::sleep_for(1ms);
    // The other thread has closed the queue by now, while the callback may still be in its 200 ms.
    // This second call must wait for it as well, or is_told would still be true.
    end_notify_callback();
    EXPECT_FALSE(is_told);
    other.join();
}

TEST(Notifications, FiveClientsFitAndRemovingAStrangerChangesNothing) {
    for (const char* name : {"P1", "P2", "P3", "P4", "P5"}) EXPECT_TRUE(add_client(name));
    EXPECT_FALSE(add_client("P6"));
    EXPECT_NE(zan_call_register_process_notifiy(on_event), 0u);

    // P7 was never added, so it frees no place. P2 was, and with four left the registration below
    // gets the fifth.
    set_client_name("P7", true, false);
    set_client_name("P2", true, false);
    EXPECT_EQ(zan_call_register_process_notifiy(on_event), 0u);
    // Events of accounts reach every client, this one among them.
    CALL_S_SIPACCOUNT_INFO info{};
    tell_everybody(events::sip_account_info, info);
    EXPECT_EQ(wait_for(1).size(), 1u);
    end_notify_callback();
}

TEST(Notifications, ASlowCallbackDoesntHoldUpTheEnd) {
    static std::vector<uint32_t> told;
    zan_call_register_process_notifiy([](uint32_t event, uint32_t, uint32_t, void*) {
        told.push_back(event);
        std::this_thread::sleep_for(100ms);
    });
    // At 100 ms each, these hundred would take ten seconds. To end within four, those still
    // waiting are dropped, but the result of the start, told after them, must get through.
    for (int i = 0; i < 100; ++i) tell(events::logout);
    tell_start_result(1);
    const auto begin = std::chrono::steady_clock::now();
    end_notify_callback();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 4s);
    ASSERT_GT(told.size(), 2u);
    EXPECT_EQ(told[told.size() - 2], uint32_t{CALL_E_EVT_CALL_INIT_FINISH});
    EXPECT_EQ(told.back(), uint32_t{CALL_E_EVT_EXIT_UI_MSGQUEUE});
}

// A window's thread that handles the events itself, and closes the telephone.
TEST(Notifications, ACallbackThatWaitsForWhoEndsThemIsLeftBehind) {
    static std::mutex window;
    static std::atomic<bool> is_waiting, has_returned;
    static std::atomic<int> told;
    // The test holds the window while the callback waits for it, so an end that waited for the
    // callback without limit would never return.
    std::unique_lock closing(window);
    zan_call_register_process_notifiy([](uint32_t, uint32_t, uint32_t, void*) {
        ++told;
        is_waiting = true;
        const std::lock_guard shown(window);
        has_returned = true;
    });
    tell(events::logout);
    tell(events::logout);
    while (!is_waiting) std::this_thread::sleep_for(1ms);
    end_notify_callback();
    EXPECT_FALSE(has_returned);

    closing.unlock();
    while (!has_returned) std::this_thread::sleep_for(1ms);
    std::this_thread::sleep_for(100ms);
    // The second logout was still queued when the notifications ended. It must not be delivered
    // once the callback is free again.
    EXPECT_EQ(told, 1);
}
