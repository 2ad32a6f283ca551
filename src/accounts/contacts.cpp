// The lamps of a telephone show whether a colleague talks; and who is busy now can be called back as soon as he is
// free.

#include <array>
#include <string>

#include "accounts/account_runtime.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/during_run.h"
#include "common/text.h"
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

// The numbers of each account, as "2001,2002".
DuringRun<std::array<std::string, account_count>> colleagues;

}  // namespace

Result set_colleagues(std::span<const CALL_S_BLF_ENTRY> entries) {
    std::array<std::string, account_count> lists;
    for (const CALL_S_BLF_ENTRY& entry : entries) {
        const std::string_view number = text_of(entry.number);
        if (entry.account_id >= lists.size() || number.find(',') != number.npos) return CALL_E_ERR_PARAM_ERROR;
        std::string& list = lists[entry.account_id];
        if (!number.empty()) list.append(list.empty() ? "" : ",").append(number);
    }
    *colleagues = std::move(lists);
    return 0;
}

Result watch_colleagues(uint32_t account) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    return watch(account, signalling::event_colleagues, (*colleagues)[account].c_str());
}

Result forget_colleagues(uint32_t account) { return stop_watching(account, signalling::event_colleagues, nullptr); }

Result publish_activity(uint32_t account, uint32_t activity) {
    if (const uint32_t result = check_account(account, Protocol::sip)) return result;
    return sip::publish_activity(account, activity);
}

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
