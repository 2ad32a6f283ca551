// What the rest of the service asks the settings. In multi-user mode each account answers for itself.
// Only the call thread may ask; addresses stay valid until the store or the account's copy is released.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

#include "common/result.h"
#include "common/service_right.h"
#include "config/pairings.h"
#include "config/regions.h"
#include "config/stack_records.h"

namespace zan::config {

// By id. A get fills the buffer with zeroes first.
Result set(uint32_t id, const void* value);
Result get(uint32_t id, void* value, uint32_t size);

template <typename T>
Result get(uint32_t id, T* value) {
    return get(id, value, sizeof(T));
}

// A number or switch; 0 when it can't be read.
inline uint32_t setting_number(uint32_t id) {
    uint32_t value = 0;
    logged(get(id, &value, sizeof(value)));
    return value;
}

// Whole regions; null without a store or for an account of 24 and more.
SipAccountSettings* sip_account(uint32_t account);
H323AccountSettings* h323_account(uint32_t account);
const PhoneEnvironment* environment_of(uint32_t account);
const CallSettings* call_settings_of(uint32_t account);
const MediaSettings* media_settings_of(uint32_t account);
const BfcpSettings* bfcp_settings_of(uint32_t account);
const ConferenceSettings* conferences();

// Several users at once.
bool has_several_users();
Result set_several_users(bool on);
Result release_account(uint32_t account, Protocol protocol);
uint32_t unused_account(Protocol protocol);  // 0xFFFFFFFF: none is free
bool is_account_enabled(uint32_t account, Protocol protocol);
void set_operating_account(uint32_t account);

struct AccountUserName {
    uint32_t account;
    char name[128];
};
Result set_user_names(const AccountUserName* names, uint32_t count);
void forget_user_names();
Result get_sip_account_record(uint32_t account, SipAccountRecord* record);
Result get_h323_account_record(uint32_t account, H323AccountRecord* record);
uint32_t transport_mode(uint32_t account);

// Rights and service numbers of an account.
Result get_service_rights(uint32_t account, call_s_serviceright_cfg* record);

// Environment.
bool is_desk_phone(uint32_t account);
bool deregistering_closes_tls(uint32_t account);
void get_user_agent(uint32_t account, char* text, uint32_t size);
const char* tls_root_certificate(uint32_t account);
const LocationSettings* emergency_location(uint32_t account);
const CALL_S_CFG_H323_PRODUCT_INFO* h323_product(uint32_t account);
const char* h323_site_name(uint32_t account);
bool logout_enabled();
bool hides_numbers_in_log();
bool mobile_voicemail_right(uint32_t account);

bool uses_all_zero_address(uint32_t account);
uint32_t sip_dscp(uint32_t account);
uint32_t sip_reject_type(uint32_t account);
uint32_t sip_reject_video_type(uint32_t account);
bool rtp_redirection();
bool refer_ends_call(uint32_t account);
bool tells_remote_control(uint32_t account);
bool directory_subscription_enabled(uint32_t account);
bool presence_subscription_enabled(uint32_t account);
bool brackets_contact(uint32_t account);
bool content_type_is_registered(uint32_t account, const char* media_type, const char* sub_type);
bool strips_hyphens(uint32_t account);

// Calls.
bool call_waiting_enabled(uint32_t account);
void set_call_waiting(uint32_t account, bool enable);
bool anonymous_calls_enabled(uint32_t account);
bool ip_calls_enabled(uint32_t account);
bool compares_capabilities_early(uint32_t account);
bool opens_channels_early(uint32_t account);
bool refuses_own_number(uint32_t account);
bool refuses_number_in_call(uint32_t account);
Protocol preferred_protocol(uint32_t account);  // where a caller doesn't mind
const CALL_S_CFG_MAX_CALL_NUM* max_calls(uint32_t account);
const char* outgoing_code(uint32_t account);
const char* conference_control_number(uint32_t account);  // that takes requests outside of calls; "": none
const char* compatible_own_number(uint32_t account);
const char* preset_message(uint32_t account);

Result get_local_conference_type(uint32_t* type);
uint32_t max_local_conference_calls(uint32_t account);
bool local_conference_mixes_audio(uint32_t account);
bool uses_kobb_conference_control();

// Media.
uint32_t srtp_mode(uint32_t account);  // 0 never, 1 when the far end can, 2 always
uint32_t video_preview_type(uint32_t account);
bool bfcp_enabled(uint32_t account);
void get_bfcp_tls(uint32_t account, uint32_t* transport, uint32_t* tls_mode);
uint32_t mos_threshold(uint32_t account);
uint32_t mos_notice_type(uint32_t account);
std::optional<std::chrono::seconds> time_to_judge_sound(uint32_t account);

// Devices.
Result take_over_media_abilities(uint32_t account);
ChosenDevices chosen_devices(uint32_t account);
void choose_device(uint32_t account, DeviceNumber ChosenDevices::* kind, DeviceNumber device);
void set_audio_route(uint32_t account, uint32_t route);
CALL_S_CFG_HD_ACCELERATE hd_acceleration(uint32_t account);
void set_camera_orientation(uint32_t account, DeviceNumber camera, const call_s_video_orient* orientation);

// Paging groups.
Result save_paging_groups(uint32_t account, const CALL_S_PAGING_GROUP (*groups)[10]);
void clear_paging_groups(uint32_t account);

}  // namespace zan::config
