// How an account speaks SIP: what it allows, how often it registers, what it subscribes.

#include "platform/sip/sip_api.h"
#include "settings/groups.h"
#include "settings/line_push.h"
#include "settings/rows.h"
#include "settings/sip_changes.h"

namespace zan {

namespace {

using Sip = SipSettings;
using Environment = PhoneEnvironment;

// Part of the line that the stack registers and calls with.
template <auto Member>
constexpr SettingRow line(uint32_t id) {
    // All rows made here share one effect: push_line for the account the id names. It isn't told
    // which field changed, so a new row needs only its field and its id.
    return setting<Member, for_account<push_line>>(id);
}

// For the fields of the session timer, which go to the stack through push_session_timer and not
// with the line. Whichever of them is written, the same function is called with the account alone.
template <auto Member>
constexpr SettingRow session_timer(uint32_t id) {
    return setting<Member, for_account<push_session_timer>>(id);
}

// The helper chosen for a row decides where a value goes. setting, on_change, line and
// session_timer name a field for it. on_change also hands over the old value, which move_sip_port
// needs to put a port back when listening fails. applied_only names no field: the TLS server's
// certificate, key and key password are given to a stack function, with no place in the settings
// named for them. without_effect has an id and nothing else. The port and the transport are the
// two rows with a judge around them, as their values can be refused.
constexpr SettingRow rows[] = {
    judged<judge_sip_port>(on_change<&Sip::port, move_sip_port>(CALL_D_CFG_SIP_PORT)),
    setting<&Sip::register_timeout, between_logins<Protocol::sip, for_account<push_line>>>(
        CALL_D_CFG_SIP_REGIST_TIMEOUT),
    setting<&Sip::subscribe_timeout, for_account<subscribe_again>>(CALL_D_CFG_SIP_SUBSCRIBE_TIMEOUT),
    line<&Sip::reregister_timeout>(CALL_D_CFG_SIP_REREGISTER_TIMEOUT),
    line<&Sip::switch_call_timeout>(CALL_D_CFG_SIP_SWITCHCALL_TIMEOUT),
    session_timer<&Sip::session_timer>(CALL_D_CFG_SIP_SESSIONTIMER_ENABLE),
    session_timer<&Sip::session_time>(CALL_D_CFG_SIP_SESSIONTIME),
    line<&Sip::reject_type>(CALL_D_CFG_SIP_REJECT_TYPE),
    setting<&Environment::tls_root_certificate, use_root_certificate>(CALL_D_CFG_SIP_TLS_ROOTCERTPATH),
    judged<judge_transport>(of_each_line({CALL_D_CFG_SIP_TRANS_MODE, change_transport, get_transport})),
    line<&Sip::support_100rel>(CALL_D_CFG_SIP_SUPPORT_100REL),
    on_change<&Sip::subscribe_reg, change_registration_subscription>(CALL_D_CFG_SIP_ENABLE_REG_SUB),
    setting<&Sip::corporate_directory, push_main_account>(CALL_D_CFG_SIP_ENABLE_CORPORATE_DIRECTORY),
    setting<&Sip::presence, subscribe_presence>(CALL_D_CFG_SIP_ENABLE_PRESENCE_Vantor),
    setting<&Sip::reject_video_type>(CALL_D_CFG_SIP_REJECT_VIDEO_TYPE),
    only_kept(setting<&CallSettings::use_vpp_call_id>(CALL_D_CFG_SIP_USE_VPP_CALLID)),
    on_change<&Environment::socket_uses_all_zero_address, listen_anew>(CALL_D_CFG_SIP_SOCKET_USE_All_ZERO_IP),
    setting<&Sip::t1, for_account<push_repetition>>(CALL_D_CFG_SIP_T1),
    setting<&Sip::t2, for_account<push_repetition>>(CALL_D_CFG_SIP_T2),
    line<&Sip::require_100rel>(CALL_D_CFG_SIP_REQUIRE_100REL),
    line<&Sip::allow_message>(CALL_D_CFG_SIP_ALLOWMESSAGE),
    line<&Sip::allow_prack>(CALL_D_CFG_SIP_ALLOWPRACK),
    line<&Sip::allow_update>(CALL_D_CFG_SIP_ALLOWUPDATE),
    line<&Sip::allow_subscribe>(CALL_D_CFG_SIP_ALLOWSUBSCRIBE),
    line<&Sip::allow_info>(CALL_D_CFG_SIP_ALLOWINFO),
    line<&Sip::allow_refer>(CALL_D_CFG_SIP_ALLOWREFER),
    line<&Sip::allow_notify>(CALL_D_CFG_SIP_ALLOWNOTIFY),
    line<&Sip::uri_scheme>(CALL_D_CFG_SIP_URI_SCHEME),
    line<&Sip::pai_priority>(CALL_D_CFG_SIP_PAI_PRIORITY),
    line<&Sip::user_type>(CALL_D_CFG_SIP_USER_TYPE),
    only_kept(setting<&Environment::prevent_attack>(CALL_D_CFG_SIP_PREVENT_ATTACK)),
    applied_only<bool, sip::set_lenient_session_timer>(CALL_D_CFG_SIP_SESSIONTIMER_LENIENT),
    applied_only<bool, sip::set_strict_cseq>(CALL_D_CFG_SIP_STRICT_CHECK_CSEQ),
    tls_version<&Sip::tls_version>(CALL_D_CFG_SIP_TLS_VERSION),
    applied_only<const char*, sip::set_tls_server_certificate>(CALL_D_CFG_SIP_TLS_SERVERCERTPATH),
    applied_only<const char*, sip::set_tls_server_key>(CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH),
    applied_only<bool, sip::set_tls_anonymous>(CALL_D_CFG_SIP_TLS_ANONYMOUS_ENABLE),
    on_change<&Sip::tls_port, move_tls_port>(CALL_D_CFG_SIP_TLS_PORT),
    applied_only<const char*, sip::set_tls_server_key_password>(CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW),
    tls_version<&Sip::tls_server_version>(CALL_D_CFG_SIP_TLS_SERVER_VERSION),
    unreadable(session_timer<&Sip::session_update_mode>(CALL_D_CFG_SIP_SESSION_UPDATEMODE)),
    setting<&Sip::subscribe_auth_type, subscribe_auth_type>(CALL_D_CFG_SIP_SUB_AUTH_TYPE),
    setting<&CallSettings::anonymous_number>(CALL_D_CFG_SIP_ANONYMOUSNUM),
    setting<&Sip::tls_nonstandard, for_account<push_way_over_tls>>(CALL_D_CFG_SIP_TLS_NOSTANDARD),
    unreadable(without_effect(CALL_D_CFG_SIP_REFER_AUDVIE_MODE)),
    on_change<&Sip::subscribe_service_right, change_service_right_subscription>(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT),
    unreadable(setting<&Sip::rtp_redirection>(CALL_D_CFG_SIP_RTP_REDIRECTION)),
    unreadable(setting<&CallSettings::refer_auto_bye>(CALL_D_CFG_SIP_REFER_AUTO_BYE)),
    unreadable(setting<&CallSettings::media_compare_mode, compare_codecs>(CALL_D_CFG_SIP_MEDIA_COMPARE_MODE)),
    setting<&Sip::listen_port_adaptive>(CALL_D_CFG_SIP_LISTEN_PORT_ADAPTIVE),
    setting<&CallSettings::notify_remote_control>(CALL_D_CFG_SIP_NTF_REMOTECTRL),
    setting<&CallSettings::notify_180_instead, trying<sip::set_notify_180_instead>>(CALL_D_CFG_SIP_NTF_180_INSTEAD),
    line<&Sip::early_media>(CALL_D_CFG_SIP_P_EARLY_MEDIA),
    unreadable(without_effect(CALL_D_CFG_SIP_IPCALL_TRANS_SERVER)),
    only_kept(setting<&CallSettings::domain_disaster_recovery>(CALL_D_CFG_SIP_DOMAIN_DISASTER_RECOVERY)),
    on_change<&Sip::subscribe_ua_profile, change_ua_profile_subscription>(CALL_D_CFG_SIP_SUB_UAPROFILE),
    setting<&CallSettings::strip_hyphens>(CALL_D_CFG_SIP_CALLNUM_FILTER_HYPHEN),
    setting<&CallSettings::ring_queue>(CALL_D_CFG_SIP_SUPPORT_RING_QUEUE),
    only_kept(setting<&Sip::register_call_completion>(CALL_D_CFG_SIP_REG_CALL_COMPLETION)),
    only_kept(setting<&CallSettings::vcom_tick_time>(CALL_D_CFG_SIP_VCOM_TICKTIME)),
    on_change<&Sip::tcp_listen, listen_anew>(CALL_D_CFG_SIP_ENABLE_TCP_LISTEN),
    setting<&Sip::no_auto_deregister>(CALL_D_CFG_SIP_DISABLE_AUTO_DEREGISTER),
    applied_only<CALL_S_CFG_TRUST_LIST, trust_addresses>(CALL_D_CFG_SIP_TRUST_IP_LIST),
    unreadable(setting<&CallSettings::undialog_info_number>(CALL_D_CFG_SIP_OUT_OF_DIALOG_INFO_CODE)),
};

// Built at compile time from the table above, so a row that can't be evaluated then stops the
// build instead of failing in use.
constexpr SettingGroup by_row = group_of_rows<7, rows, CALL_E_ERR_PARAM_ERROR>();

// Some rows stand in shared places, but all of them belong to a SIP account.
Result set_sip(uint32_t id, const void* value) {
    // The lowest byte of the id is the account, so an id ending in 0x03 writes to account 3. The
    // row functions lean on this test: judge_sip_port, move_sip_port and change_transport
    // dereference the account's settings without one of their own. It also covers rows whose field
    // lies in CallSettings or PhoneEnvironment, which is why it stands here and not in single
    // rows.
    if (config::sip_account(id & 0xFF)) return by_row.set(id, value);
    LOG_ERROR("Get sip account config fail, accountID:%u", id & 0xFF);
    return CALL_E_ERR_PARAM_ERROR;
}

}  // namespace

// Only set is replaced; the other members are those of by_row. Reading therefore doesn't pass
// through the account test of set_sip, and a row with its own reader has to make that test itself,
// as get_transport does.
constinit const SettingGroup sip_group = {by_row.number, set_sip,        by_row.get,
                                          by_row.apply,  by_row.is_used, by_row.is_of_account};

}  // namespace zan
