#include "service_rights/right_store.h"

#include <bitset>
#include <cstring>

#include "common/log.h"
#include "common/protocol.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/service.h"
#include "service_rights/service_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

std::bitset<account_count> being_written;

template <typename T>
bool differs(const T& one, const T& other) {
    return std::memcmp(&one, &other, sizeof(T)) != 0;
}

}  // namespace

Result save_rights(uint32_t account, const call_s_serviceright_cfg& rights) {
    call_s_serviceright_cfg stored{};
    if (const uint32_t result = config::get_service_rights(account, &stored)) return result;

    uint32_t first_failure = 0;
    const auto write = [&](uint32_t id, const void* value) {
        const uint32_t result = config::set(id | account, value);
        if (result == 0) return;
        LOG_ERROR("%s of account %u can't be saved: %#x", setting_name(id), account, result);
        if (first_failure == 0) first_failure = result;
    };
    for (uint32_t right = 0; right < std::size(rights.rights); ++right)
        if (differs(rights.rights[right], stored.rights[right]))
            write(CALL_D_CFG_SERVRIGHT_TYPE(right), &rights.rights[right]);
    const call_s_service_info& waiting = entry_of(ServiceRight::call_waiting, rights);
    if (waiting.registered && !entry_of(ServiceRight::call_waiting, stored).registered) {
        constexpr uint32_t on = 1;
        logged(config::set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, &on));
    }
    if (differs(rights.param, stored.param)) write(CALL_D_CFG_SERVPARAM, &rights.param);
    return first_failure;
}

Result change_rights(uint32_t account, const std::function<void(call_s_serviceright_cfg&)>& change) {
    call_s_serviceright_cfg rights{};
    if (const uint32_t result = config::get_service_rights(account, &rights)) return result;
    change(rights);
    const uint32_t result = save_rights(account, rights);
    explicit_bzero(rights.param.voicemailspin, sizeof(rights.param.voicemailspin));  // may be a new one, in the clear
    return result;
}

void tell_stored_rights(uint32_t account) {
    constexpr uint32_t all_rights = 3;
    call_s_serviceright_cfg rights{};
    if (config::get_service_rights(account, &rights)) return;
    tell(events::new_config, account, all_rights, std::as_bytes(std::span(&rights, 1)));
}

Result update_rights(uint32_t account, const call_s_serviceright_cfg* rights) {
    if (!rights || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    LOG_DEBUG("Web updata new serviceright!");
    const uint32_t result = change_rights(account, [rights](call_s_serviceright_cfg& stored) {
        for (uint32_t right = 0; right < std::size(stored.rights); ++right) {
            const call_s_service_info& from = rights->rights[right];
            call_s_service_info& to = stored.rights[right];
            to.right = from.right;
            copy_text(to.activeaccesscode, text_of(from.activeaccesscode));
            copy_text(to.deactiveaccesscode, text_of(from.deactiveaccesscode));
        }
        stored.param = rights->param;
    });
    if (result != 0) return result;
    tell_stored_rights(account);
    tell_service_rights(account, __func__, __LINE__);
    return 0;
}

WritingRights::WritingRights(uint32_t account) : account_(account) { being_written.set(account); }
WritingRights::~WritingRights() { being_written.reset(account_); }

bool rights_are_being_written(uint32_t account) { return being_written.test(account); }

}  // namespace zan
