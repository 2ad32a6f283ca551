// Other people's state: contacts, call-back on busy.

#include <algorithm>
#include <vector>

#include "accounts/subscriptions.h"
#include "service/client_work.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_get_contact_status(uint32_t count, call_s_contact_status* contacts) {
    if (count > 0 && !contacts) return CALL_E_ERR_PARAM_ERROR;
    const auto known = std::make_shared<std::vector<call_s_contact_status>>(contacts, contacts + count);
    const auto result = std::make_shared<uint32_t>(0);
    if (const uint32_t failed = do_and_wait([=] { *result = get_contact_states(*known); }))
        return with_call_codes(failed);
    std::ranges::copy(*known, contacts);
    return *result;
}

uint32_t zan_call_subscribe_contact(uint32_t accountid, uint32_t contact_type, const char* contact_number) {
    return run_later<watch_contact>(accountid, contact_type, contact_number);
}

uint32_t zan_call_unsubscribe_contact(uint32_t accountid, const char* contact_number) {
    return run_later<forget_contact>(accountid, contact_number);
}

uint32_t zan_call_contact_removed_indicate(uint32_t accountid, const char* contact_number) {
    return run_later<forget_contact>(accountid, contact_number);
}

uint32_t zan_call_subscriber_RLS(uint32_t accountid) { return run_later<watch_contacts>(accountid); }
uint32_t zan_call_unsubscriber_RLS(uint32_t accountid) { return run_later<forget_contacts>(accountid); }

uint32_t zan_call_subcribe_acbcall(uint32_t first, uint32_t second, const char* number) {
    return run_later<wait_for_callee>(first, second, number);
}

uint32_t zan_call_unsubcribe_acbcall(uint32_t first, const char* number) {
    return run_later<give_callee_up>(first, number);
}

// The next subscription to the whole list is for these.
uint32_t zan_call_set_blflist(uint32_t count, const CALL_S_BLF_ENTRY* entries) {
    return entries ? run<set_contacts>({entries, count}) : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

uint32_t zan_call_progkey_modify_ind(uint32_t, const uint32_t* keys, int32_t count) {
    return keys && count > 0 ? not_built() : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

uint32_t zan_call_publish_setting_status(uint32_t accountid, uint32_t status_type) {
    return run_later<publish_activity>(accountid, status_type);
}
