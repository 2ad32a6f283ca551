// The server tells an account where the company's address books lie, and is asked again once a day.

#include "accounts/account_runtime.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"

namespace zan {

static constexpr auto renewal = std::chrono::hours(24);

static void subscribe(uint32_t account) {
    if (config::directory_subscription_enabled(account))
        logged(subscribe(account, signalling::event_net_addresses, signalling::by_subscribe));
    logged(subscribe(account, signalling::event_net_addresses, signalling::by_info));
}

uint32_t subscribe_to_directory(uint32_t account) {
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    subscribe(account);
    call_thread::TimerId& timer = account_runtime(account, Protocol::sip).directory_timer;
    if (!timer) timer = call_thread::every(renewal, [account] { subscribe(account); });
    return 0;
}

uint32_t unsubscribe_from_directory(uint32_t account) {
    return unsubscribe(account, signalling::event_net_addresses, 1);
}

void disable_directory(uint32_t account) {
    unsubscribe_from_directory(account);
    call_thread::stop(account_runtime(account, Protocol::sip).directory_timer);
}

uint32_t on_directory_subscribed(uint32_t account, uint32_t failed) {
    if (failed) return unsubscribe_from_directory(account);
    return check_account(account, Protocol::sip);
}

}  // namespace zan
