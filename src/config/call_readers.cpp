// How calls are placed and taken.

#include <strings.h>

#include <algorithm>
#include <cstring>

#include "common/text.h"
#include "config/config_readers.h"
#include "config/read.h"
#include "zan_call/calls.h"

namespace zan::config {

namespace {

constexpr bool without_store = true;

}  // namespace

const CallSettings* call_settings_of(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->call : nullptr;
}

bool call_waiting_enabled(uint32_t account) { return call_setting<&CallSettings::call_waiting>(account); }

void set_call_waiting(uint32_t account, bool enable) {
    if (UserSettings* own = user_settings(account)) own->call.call_waiting = enable;
    if (UserSettings* shared = shared_settings()) shared->call.call_waiting = enable;
}

bool anonymous_calls_enabled(uint32_t account) { return call_setting<&CallSettings::anonymous>(account); }
bool ip_calls_enabled(uint32_t account) { return call_setting<&CallSettings::ip_calls>(account); }

bool mobile_voicemail_right(uint32_t account) { return call_setting<&CallSettings::mobile_vvm_right>(account); }

bool compares_capabilities_early(uint32_t account) {
    return call_setting<&CallSettings::pre_compare>(account, without_store);
}

bool opens_channels_early(uint32_t account) {
    return call_setting<&CallSettings::pre_open_channels>(account, without_store);
}

bool refuses_own_number(uint32_t account) {
    return call_setting<&CallSettings::refuse_own_number>(account, without_store);
}

bool refuses_number_in_call(uint32_t account) {
    return call_setting<&CallSettings::refuse_number_in_call>(account, without_store);
}

Protocol preferred_protocol(uint32_t account) {
    const CallSettings* call = call_settings_of(account);
    const bool is_h323 = call && call->preferred_protocol == CALL_E_PROTOCOL_H323;
    return is_h323 ? Protocol::h323 : Protocol::sip;
}

const CALL_S_CFG_MAX_CALL_NUM* max_calls(uint32_t account) { return call_place<&CallSettings::max_calls>(account); }

const char* outgoing_code(uint32_t account) {
    const CallSettings* call = call_settings_of(account);
    return call ? call->outgoing_code : nullptr;
}

const char* conference_control_number(uint32_t account) {
    const CallSettings* call = call_settings_of(account);
    if (!call) return "";
    return call->undialog_info_number[0] ? call->undialog_info_number : call->outgoing_code;
}

const char* compatible_own_number(uint32_t account) {
    const CallSettings* call = call_settings_of(account);
    return call ? call->own_number : nullptr;
}

const char* h323_site_name(uint32_t account) {
    const CallSettings* call = call_settings_of(account);
    return call ? call->h323_site_name : nullptr;
}

const LocationSettings* emergency_location(uint32_t account) { return call_place<&CallSettings::location>(account); }

const char* preset_message(uint32_t account) {
    const CallSettings* call = call_settings_of(account);
    return call ? call->preset_message : "";
}

uint32_t max_local_conference_calls(uint32_t account) {
    return call_setting<&CallSettings::max_local_conference_calls>(account);
}

bool local_conference_mixes_audio(uint32_t account) {
    return !call_setting<&CallSettings::no_local_conference_mix>(account);
}

bool tells_remote_control(uint32_t account) { return call_setting<&CallSettings::notify_remote_control>(account); }

bool refer_ends_call(uint32_t account) {
    return account < account_count && call_setting<&CallSettings::refer_auto_bye>(account);
}

bool strips_hyphens(uint32_t account) { return call_setting<&CallSettings::strip_hyphens>(account); }

bool brackets_contact(uint32_t account) {
    return has_several_users() && call_setting<&CallSettings::brackets_contact>(account);
}

// Content types are written either way.
static bool same(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

bool content_type_is_registered(uint32_t account, const char* media_type, const char* sub_type) {
    const CallSettings* call = call_settings_of(account);
    if (!call || !media_type || !sub_type) return false;
    return std::ranges::any_of(call->content_types, [&](const CALL_S_CFG_CONTENT_TYPE& known) {
        return same(text_of(known.media_type), media_type) && same(text_of(known.sub_type), sub_type);
    });
}

}  // namespace zan::config
