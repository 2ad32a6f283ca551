// The lamps of a telephone show whether a colleague talks; and who is busy now can be called back as soon as he is
// free.

#include "accounts/account_runtime.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

Result watch(uint32_t account, uint32_t event, const char* number) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    return sip::subscribe(account, event, number) ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

Result stop_watching(uint32_t account, uint32_t event, const char* number) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    constexpr uint32_t politely = 0;
    return sip::unsubscribe(account, event, politely, number) ? CALL_E_ERR_UNSUBSCRIBE_FAILED : 0;
}

}  // namespace

Result watch_contact(uint32_t account, uint32_t, const char* number) {
    return watch(account, signalling::event_dialog, number);
}
Result forget_contact(uint32_t account, const char* number) {
    return stop_watching(account, signalling::event_dialog, number);
}

Result wait_for_callee(uint32_t account, uint32_t, const char* number) {
    return watch(account, signalling::event_call_completion, number);
}
Result give_callee_up(uint32_t account, const char* number) {
    return stop_watching(account, signalling::event_call_completion, number);
}

}  // namespace zan
