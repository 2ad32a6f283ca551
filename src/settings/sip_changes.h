// What happens when a client moves a port, changes the transport or wants other notices.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "settings/rows.h"
#include "zan_call/config_records.h"

namespace zan {

Result move_sip_port(uint32_t account, uint32_t before, uint32_t now);
Result move_tls_port(uint32_t account, uint32_t before, uint32_t now);
Result change_transport(uint32_t account, const void* value);
Result get_transport(uint32_t account, Buffer out);
Result push_way_over_tls(uint32_t account);
Result judge_sip_port(uint32_t account, const void* value);
Result judge_transport(uint32_t account, const void* value);
Result listen_anew(uint32_t account, bool before, bool now);

Result use_root_certificate(const char* path);
Result trust_addresses(const CALL_S_CFG_TRUST_LIST* list);
Result compare_codecs(uint32_t mode);

// Some switches are part of the first account's line, whoever sets them.
Result push_main_account(uint32_t);

Result subscribe_again(uint32_t account);
Result subscribe_presence(bool on, uint32_t account);
Result subscribe_auth_type(bool on, uint32_t account);
Result change_registration_subscription(uint32_t account, bool before, bool now);
Result change_service_right_subscription(uint32_t account, bool before, bool now);
Result change_ua_profile_subscription(uint32_t account, bool before, bool now);

// Both sides' versions go to the stack together. The value is a number, or a text of up to four characters.
Result set_tls_version(uint32_t account, uint32_t SipSettings::* side, const void* value, bool is_text);

template <auto Side>
constexpr SettingRow tls_version(uint32_t id) {
    SettingRow row = setting<Side>(id);
    row.set = id >> 16 == CALL_D_CFG_SIP_TLS_VERSION >> 16
                  ? [](uint32_t account, const void* value) { return set_tls_version(account, Side, value, false); }
                  : [](uint32_t account, const void* value) { return set_tls_version(account, Side, value, true); };
    return row;
}

}  // namespace zan
