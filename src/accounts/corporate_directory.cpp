// The server tells an account where the company's address books lie, and is asked again once a day.

#include "accounts/account_runtime.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"

namespace zan {

static constexpr auto renewal = std::chrono::hours(24);

static void subscribe(uint32_t account) {
    if (CallConfigGetCorpDirSubState(account)) CallAccountSubscribe(account, PA_E_EVENT_TYPE_NETADDR, by_subscribe);
    CallAccountSubscribe(account, PA_E_EVENT_TYPE_NETADDR, by_info);
}

uint32_t CallSubCorpDir(uint32_t account) {
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    subscribe(account);
    call_thread::TimerId& timer = account_runtime(account, protocol_sip).directory_timer;
    if (!timer) timer = call_thread::every(renewal, [account] { subscribe(account); });
    return 0;
}

uint32_t CallUnsubCorpDir(uint32_t account) { return CallAccountUnSubscribe(account, PA_E_EVENT_TYPE_NETADDR, 1); }

void CallAccountDisableCorpDirSub(uint32_t account) {
    CallUnsubCorpDir(account);
    call_thread::stop(account_runtime(account, protocol_sip).directory_timer);
}

uint32_t CallAccountOnCorpDirSubResult(uint32_t account, uint32_t failed) {
    return failed ? CallUnsubCorpDir(account) : check_account(account, protocol_sip);
}

}  // namespace zan
