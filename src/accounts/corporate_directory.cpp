// The server tells an account where the company's address books lie, and is asked again once a day.

#include "accounts/line_record.h"
#include "accounts/subscriptions.h"
#include "config/config_readers.h"

namespace zan {

static constexpr auto renewal = std::chrono::hours(24);

// Asks in up to two ways: by subscription where the settings allow it, and by info in either case.
static void subscribe(uint32_t account) {
    if (config::directory_subscription_enabled(account)) logged(subscribe(account, event_directory, by_subscribe));
    logged(subscribe(account, event_directory, by_info));
}

void subscribe_to_directory(uint32_t account) {
    if (check_account(account, Protocol::sip)) return;
    subscribe(account);
    call_thread::TimerId& timer = line_record(account, Protocol::sip).directory_timer;
    // Calling this again asks at once but keeps the timer that runs, so renewals don't pile up.
    if (!timer) timer = call_thread::every(renewal, [account] { subscribe(account); });
}

static void unsubscribe_from_directory(uint32_t account) { logged(unsubscribe(account, event_directory, true)); }

void disable_directory(uint32_t account) {
    unsubscribe_from_directory(account);
    call_thread::stop(line_record(account, Protocol::sip).directory_timer);
}

void on_directory_subscribed(uint32_t account, uint32_t failed) {
    // The daily timer goes on, so the next renewal tries again after a failure.
    if (failed) unsubscribe_from_directory(account);
}

}  // namespace zan
