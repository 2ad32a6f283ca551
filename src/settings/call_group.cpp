// How calls are placed, taken and limited.

#include "adapters/protocol/h323_operations.h"
#include "adapters/protocol/local_network.h"
#include "platform/http/http.h"
#include "platform/sip/sip_api.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Media = MediaSettings;

// Connects the ids for placing, taking and limiting calls with fields of CallSettings and
// MediaSettings. Most rows just store; the functions before the table limit or check a value, or
// pass it on to SIP, the portal's http client or the H.323 stack. limit_calls does its own
// storing, while pass_firewall and use_ciphers only apply what their rows give them.
Result limit_calls(uint32_t account, const void* value) {
    CallSettings* call = region<CallSettings>(account);
    if (!call) return CALL_E_ERR_PARAM_ERROR;
    constexpr uint32_t most = 12;
    put(call->max_calls, value);
    // Too high a number is lowered, not refused, so the caller gets 0 and may read back less than
    // he set: 20 becomes 12, while 5 stays.
    for (uint32_t* limit : {&call->max_calls.video, &call->max_calls.audio, &call->max_calls.encrypted})
        *limit = std::min(*limit, most);
    return 0;
}

// Types 0 to 9 pass and 10 is the first one refused. The row behind this check has no effect, so
// an accepted policy changes nothing.
Result refuse_unknown_policy(uint32_t, const void* value) {
    CALL_S_CFG_POLICY policy;
    put(policy, value);
    constexpr uint32_t policies = 10;
    if (policy.type < policies) return 0;
    LOG_ERROR("Invalid param, ePolicyType:%u", policy.type);
    return CALL_E_ERR_PARAM_ERROR;
}

Result pass_firewall(uint32_t account, Firewall before, Firewall now) {
    LocalAddress address;
    get_local_address(account, &address);
    // SIP is given its address again only when the mode really changed and an IPv4 or IPv6 address
    // is known. A failure is logged, and the caller still gets 0.
    if (before != now && (address.has_ipv4 || address.has_ipv6)) logged(sip::set_local_address(&address, false));
    return 0;
}

// For the portal's https and for SIP over TLS.
Result use_ciphers(const CALL_S_CFG_CIPHER_LIST* list) {
    const bool replace = list->mode == 0;
    // Mode 0 replaces the lists, another mode adds to them. Both sides are called before either
    // result is looked at, so SIP gets the ciphers even when the portal's side fails.
    const uint32_t portal =
        replace ? http::use_ciphers(list->ids, list->count) : http::add_ciphers(list->ids, list->count);
    const uint32_t sip =
        replace ? sip::set_cipher_list(list->ids, list->count) : sip::add_cipher_list(list->ids, list->count);
    // If both fail, the portal's error is the one reported.
    return portal ? portal : sip;
}

// The row for the largest number of calls has its own setter but borrows the getter of an ordinary
// row. That row is built with id 0, because nothing but its getter is used. Fields of
// MediaSettings stand here too: the id decides the group, not the structure that holds the value.
constexpr SettingRow rows[] = {
    setting<&CallSettings::mobile_vvm_right>(CALL_D_CFG_CALL_MOBILE_VVM_RIGHT),
    setting<&CallSettings::ip_calls>(CALL_D_CFG_CALL_IPCALL_ENABLE),
    setting<&CallSettings::call_waiting>(CALL_D_CFG_CALL_CALLWAIT_ENABLE),
    setting<&CallSettings::anonymous>(CALL_D_CFG_CALL_ANONYMOUS_ENABLE),
    setting<&CallSettings::preset_message>(CALL_D_CFG_CALL_PRESET_MSG),
    only_kept(setting<&CallSettings::emergency_access_domain>(CALL_D_CFG_EMERGENCY_ACCESS_DOMAIN)),
    setting<&CallSettings::pre_compare>(CALL_D_CFG_CALL_PRECOMPARE_ENABLE),
    setting<&CallSettings::pre_open_channels, trying<sip::set_early_channels>>(CALL_D_CFG_CALL_PREOPENCHAN_ENABLE),
    setting<&CallSettings::refuse_own_number>(CALL_D_CFG_CHECK_SELFNUMBER_ENABLE),
    setting<&CallSettings::refuse_number_in_call>(CALL_D_CFG_CHECK_EXISTNUMBER_ENABLE),
    setting<&CallSettings::preferred_protocol>(CALL_D_CFG_CALL_PREFER_PROTOCOL),
    {CALL_D_CFG_MAX_CALL_NUM, limit_calls, setting<&CallSettings::max_calls>(0).get},
    judged<refuse_unknown_policy>(without_effect(CALL_D_CFG_POLICY)),
    setting<&CallSettings::max_bandwidth, trying<signalling::set_max_bandwidth>>(CALL_D_CFG_MAX_BAND_WIDTH),
    setting<&CallSettings::outgoing_code>(CALL_D_CFG_COMPATIBLE_PARAM_OUTGOINGCODE),
    setting<&CallSettings::own_number>(CALL_D_CFG_COMPATIBLE_PARAM_SELFNUM),
    setting<&Media::no_stream_detection>(CALL_D_CFG_CALL_NO_STREAM_DETECT_ENABLE),
    setting<&Media::no_stream_interval>(CALL_D_CFG_CALL_NO_STREAM_DETECT_INTERVAL),
    setting<&Media::adapt_frame_rate>(CALL_D_CFG_CALL_ADAPT_FRAME_RATE),
    setting<&Media::reduced_bandwidth_when_encrypted>(CALL_D_CFG_REDUCED_BW_IN_ENCRYPT_CALL),
    without_effect(CALL_D_CFG_DND_MODE),
    setting<&CallSettings::refer_extension_prefix>(CALL_D_CFG_REFERTO_EXTENSION_PREFX),
    setting<&CallSettings::video_flow_control>(CALL_D_CFG_CALL_VIDEO_FLOWCTRL_ENABLE),
    on_change<&CallSettings::firewall, pass_firewall>(CALL_D_CFG_FIREWALL_MODE),
    setting<&CallSettings::max_local_conference_calls>(CALL_D_CFG_MAX_LOCALCONF_CALL_NUM),
    applied_only<CALL_S_CFG_CIPHER_LIST, use_ciphers>(CALL_D_CFG_CALLCTRL_CIPHERLIST),
    setting<&CallSettings::emergency_number>(CALL_D_CFG_EMERGENCY_NUMBER),
    setting<&CallSettings::local_forwarding>(CALL_D_CFG_CALL_LOCAL_FORWARD_ENABLE),
    setting<&CallSettings::no_local_conference_mix>(CALL_D_CFG_DISABLE_LOCALCONF_AUDIO_MIX),
    setting<&CallSettings::brackets_contact>(CALL_D_CFG_CONTACT_WITH_BRIMLET_SYMBOL),
    setting<&CallSettings::adjusts_bandwidth>(CALL_D_CFG_AUTO_ADJUST_BANDWIDTH_ENABLE),
    setting<&CallSettings::rtcp_idr_priority>(CALL_D_CFG_CALL_RTCP_IDRREQ_PRIORITY),
    setting<&CallSettings::held_resumes_receive_only>(CALL_D_CFG_RESUME_RECVONLY_IF_BEHELD),
    setting<&CallSettings::empty_reinvite_reply_mode>(CALL_D_CFG_REINVITE_NOSDP_REPLY_MODE),
};

}  // namespace

// 11 is the first byte of this group's ids, 0x0B.
constinit const SettingGroup call_group = group_of_rows<11, rows, CALL_E_ERR_PARAM_ERROR>();

}  // namespace zan
