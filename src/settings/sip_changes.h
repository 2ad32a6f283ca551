// What happens when a client moves a port, changes the transport or wants other notices.
#pragma once

#include <cstdint>

#include "settings/rows.h"
#include "zan_call/config_records.h"

namespace zan {

uint32_t move_sip_port(uint32_t account, uint32_t before, uint32_t now);
uint32_t move_tls_port(uint32_t account, uint32_t before, uint32_t now);
uint32_t change_transport(uint32_t account, uint32_t before, uint32_t now);
uint32_t change_tcp_listening(uint32_t account, uint32_t before, uint32_t now);

uint32_t use_root_certificate(const char* path);
uint32_t trust_addresses(const CALL_S_CFG_TRUST_LIST* list);
uint32_t compare_codecs(uint32_t mode);

// Some switches are part of the first account's line, whoever sets them.
uint32_t push_main_account(uint32_t);

uint32_t subscribe_again(uint32_t account);
uint32_t subscribe_presence(uint32_t on, uint32_t account);
uint32_t subscribe_auth_type(uint32_t on, uint32_t account);
uint32_t change_registration_subscription(uint32_t account, uint32_t before, uint32_t now);
uint32_t change_service_right_subscription(uint32_t account, uint32_t before, uint32_t now);
uint32_t change_ua_profile_subscription(uint32_t account, uint32_t before, uint32_t now);

// Both sides' versions go to the stack together. The value is a number, or a text of up to four characters.
uint32_t set_tls_version(uint32_t account, uint32_t SipSettings::* side, const void* value, bool is_text);

template <auto Side>
constexpr SettingRow tls_version(uint32_t id) {
    SettingRow row = setting<Side>(id);
    row.set = id >> 16 == CALL_D_CFG_SIP_TLS_VERSION >> 16
                  ? [](uint32_t account, const void* value) { return set_tls_version(account, Side, value, false); }
                  : [](uint32_t account, const void* value) { return set_tls_version(account, Side, value, true); };
    return row;
}

}  // namespace zan
