// Limits and habits of calls, conferences, and the account's services.

#include "json/cmd/config_sections.h"

namespace zan {

namespace {

constexpr Member call_limits[] = {
    MEMBER("max_video_call_num", CALL_S_CFG_MAX_CALL_NUM, video),
    MEMBER("max_audio_call_num", CALL_S_CFG_MAX_CALL_NUM, audio),
    MEMBER("max_encrypt_call_num", CALL_S_CFG_MAX_CALL_NUM, encrypted),
};

constexpr Member service_numbers[] = {
    MEMBER("call_forward_unconditionnum", call_s_service_param, callforwardunconditionnum),
    MEMBER("call_forward_onbusynum", call_s_service_param, callforwardonbusynum),
    MEMBER("call_forward_noreplynum", call_s_service_param, callforwardnoreplynum),
    MEMBER("call_forward_offlinenum", call_s_service_param, callforwardofflinenum),
    MEMBER("voice_mail_getnum", call_s_service_param, voicemailgetnum),
    MEMBER("turn_phonenum", call_s_service_param, turnphonenum),
    MEMBER("turn_mobilenum", call_s_service_param, turnmobilenum),
    MEMBER("eaddr_search_type", call_s_service_param, eaddrsearchtype),
    MEMBER("abbr_dial", call_s_service_param, abbrdial),
    MEMBER("voice_mail_support_type", call_s_service_param, voicemailsupporttype),
    MEMBER("voice_mail_number", call_s_service_param, voicemailnumber),
    SHORT_MEMBER("voice_mail_spin", call_s_service_param, voicemailspin, 32),
    MEMBER("vvm_https_support", call_s_service_param, vvmhttpssupport),
    MEMBER("call_limit_type", call_s_service_param, calllimittype),
    MEMBER("call_limit_code", call_s_service_param, calllimitcode),
    MEMBER("hot_line_enable", call_s_service_param, hotlineenable),
    MEMBER("hot_line_number", call_s_service_param, hotlinenumber),
    MEMBER("hot_line_delay_time", call_s_service_param, hotlinedelaytime),
    MEMBER("hot_line_type", call_s_service_param, hotlinetype),
    MEMBER("is_change_cfu_num", call_s_service_param, ischangecfunum),
};

constexpr Member right_members[] = {
    MEMBER("right", call_s_service_info, right),
    MEMBER("register", call_s_service_info, registered),
    MEMBER("active_accesscode", call_s_service_info, activeaccesscode),
    MEMBER("deactive_accesscode", call_s_service_info, deactiveaccesscode),
};

constexpr auto right_with_type = [] {
    std::array<Member, std::size(right_members) + 1> members{Member{"type", As::int32, 0, 0}};
    std::ranges::copy(right_members, members.begin() + 1);
    return members;
}();

Result call_policy(const SectionRow& row, const Json::Value& section) {
    const Json::Value& policy = section[row.key];
    if (!policy.isObject()) return pass_over(row.key, policy);
    const CALL_S_CFG_POLICY value{member_of(policy, "policy_state.policy_type").asUInt(), 0,
                                  member_of(policy, "func").asUInt()};
    return zan_call_set_cfg(row.id, &value);
}

Result service_right(const SectionRow& row, const Json::Value& section) {
    const Json::Value& object = section[row.key];
    if (!object.isObject()) return pass_over(row.key, object);
    const uint32_t type = static_cast<uint32_t>(member_of(object, "type").asInt());
    if (type >= CALL_E_SERVICE_RIGHT_TYPE_BUTT) return CALL_E_ERR_PARAM_ERROR;
    call_s_service_info value{};
    read_members(object, right_members, &value);
    return zan_call_set_cfg(row.id | type << 8, &value);
}

constexpr SectionRow call_rows[] = {
    {"call_mobile_right", CALL_D_CFG_CALL_MOBILE_VVM_RIGHT, number},
    {"call_ipcall_enable", CALL_D_CFG_CALL_IPCALL_ENABLE, number},
    {"call_callwait_enable", CALL_D_CFG_CALL_CALLWAIT_ENABLE, number},
    {"call_anonymous_enable", CALL_D_CFG_CALL_ANONYMOUS_ENABLE, number},
    {"call_preset_msg", CALL_D_CFG_CALL_PRESET_MSG, text},
    {"access_domain", CALL_D_CFG_EMERGENCY_ACCESS_DOMAIN, text},
    {"call_precompare_enable", CALL_D_CFG_CALL_PRECOMPARE_ENABLE, number},
    {"call_preopenchan_enable", CALL_D_CFG_CALL_PREOPENCHAN_ENABLE, number},
    {"check_selfnumber_enable", CALL_D_CFG_CHECK_SELFNUMBER_ENABLE, number},
    {"check_existnumber_enable", CALL_D_CFG_CHECK_EXISTNUMBER_ENABLE, number},
    {"call_prefer_protocol", CALL_D_CFG_CALL_PREFER_PROTOCOL, number},
    {"max_call_num", CALL_D_CFG_MAX_CALL_NUM, record<CALL_S_CFG_MAX_CALL_NUM, call_limits>},
    {"call_cfg_policy", CALL_D_CFG_POLICY, call_policy},
    {"max_band_width", CALL_D_CFG_MAX_BAND_WIDTH, number},
    {"param_selfnum", CALL_D_CFG_COMPATIBLE_PARAM_SELFNUM, text},
    {"param_outgoingcode", CALL_D_CFG_COMPATIBLE_PARAM_OUTGOINGCODE, text},
    {"stream_detect_enable", CALL_D_CFG_CALL_NO_STREAM_DETECT_ENABLE, number},
    {"stream_detect_inrval", CALL_D_CFG_CALL_NO_STREAM_DETECT_INTERVAL, number},
    {"call_frame_rate", CALL_D_CFG_CALL_ADAPT_FRAME_RATE, number},
    {"bw_encrypt_call", CALL_D_CFG_REDUCED_BW_IN_ENCRYPT_CALL, number},
    {"cfg_firewall_mode", CALL_D_CFG_FIREWALL_MODE, number},
};

constexpr SectionRow conference_rows[] = {
    {"conf_enable_interconf", CALL_D_CFG_CONF_ENABLE_INTERCONF, number},
    {"cfg_conf_type", CALL_D_CFG_CONF_TYPE, number},
    {"conf_ms_addr", CALL_D_CFG_CONF_MS_ADDR, text},
    {"conf_appagent_addr", CALL_D_CFG_CONF_APPAGENT_ADDR, text},
    {"uc_conf_mode", 0x0C010600, number},
    {"list_http_mode", 0x0C010700, number},
};

constexpr SectionRow service_rows[] = {
    {"lbs_enable", CALL_D_CFG_LBS_ENABLE, number},
    {"lbs_chassisid", CALL_D_CFG_LBS_CHASSISID, text},
    {"lbs_portid", CALL_D_CFG_LBS_PORTID, text},
    {"lbs_system_name", CALL_D_CFG_LBS_SYSTEM_NAME, text},
    {"login_access_type", CALL_D_CFG_LOGIN_ACCESS_TYPE, number},
    {"paging_enable", CALL_D_CFG_PAGING_ENABLE, number},
    {"log_enable", CALL_D_CFG_LOG_ENABLE, number},
    {"log_level", CALL_D_CFG_LOG_LEVEL, number},
    {"out_num_print_rule", CALL_D_CFG_CALLOUT_NUMBER_PRINT_RULE, zero_or_one},
    {"servparam", CALL_D_CFG_SERVPARAM, record<call_s_service_param, service_numbers>},
    {"server_right", CALL_D_CFG_SERVRIGHT_FIRST, {service_right, right_with_type}},
};

}  // namespace

constinit const std::span<const SectionRow> call_settings = call_rows;
constinit const std::span<const SectionRow> conf_settings = conference_rows;
constinit const std::span<const SectionRow> service_settings = service_rows;

}  // namespace zan
