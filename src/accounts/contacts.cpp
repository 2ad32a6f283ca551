// The lamps of a telephone show whether a colleague talks; and who is busy now can be called back as soon as he is
// free.

#include "accounts/account_runtime.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

uint32_t watch(uint32_t account, uint32_t event, const char* number) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    return sip::subscribe(account, event, number) ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

uint32_t stop_watching(uint32_t account, uint32_t event, const char* number) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    constexpr uint32_t politely = 0;
    return sip::unsubscribe(account, event, politely, number) ? CALL_E_ERR_UNSUBSCRIBE_FAILED : 0;
}

}  // namespace

uint32_t watch_contact(uint32_t account, uint32_t, const char* number) {
    return watch(account, signalling::event_dialog, number);
}
uint32_t forget_contact(uint32_t account, const char* number) {
    return stop_watching(account, signalling::event_dialog, number);
}

uint32_t wait_for_callee(uint32_t account, uint32_t, const char* number) {
    return watch(account, signalling::event_call_completion, number);
}
uint32_t give_callee_up(uint32_t account, const char* number) {
    return stop_watching(account, signalling::event_call_completion, number);
}

}  // namespace zan
