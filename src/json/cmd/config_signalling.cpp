// How the service reaches its servers, and as whom.

#include <arpa/inet.h>

#include <cstring>

#include "json/cmd/config_sections.h"

namespace zan {

namespace {

constexpr Member sip_login[] = {
    MEMBER("acaccount", CALL_S_CFG_ACCOUNT_AUTH, number),
    MEMBER("user_name", CALL_S_CFG_ACCOUNT_AUTH, username),
    MEMBER("passwd", CALL_S_CFG_ACCOUNT_AUTH, password),
};

constexpr Member h323_login[] = {
    MEMBER("account", CALL_S_CFG_ACCOUNT_AUTH, number),
    MEMBER("user_name", CALL_S_CFG_ACCOUNT_AUTH, username),
    MEMBER("passwd", CALL_S_CFG_ACCOUNT_AUTH, password),
};

constexpr Member h323_product[] = {
    MEMBER("product_id", CALL_S_CFG_H323_PRODUCT_INFO, product_id),
    MEMBER("version_id", CALL_S_CFG_H323_PRODUCT_INFO, version_id),
    SHORT_MEMBER("terminal_id", CALL_S_CFG_H323_PRODUCT_INFO, endpoint_id, 3),
};

Result local_address(const SectionRow& row, const Json::Value& section) {
    const Json::Value& address = section[row.key];
    if (!address.isString()) return pass_over(row.key, address);
    CALL_S_CFG_NET_ADDRESS value{};
    if (inet_pton(AF_INET, address.asCString(), value.address) != 1) return CALL_E_ERR_PARAM_ERROR;
    return zan_call_set_cfg(row.id, &value);
}

Result trusted_senders(const SectionRow& row, const Json::Value& section) {
    const Json::Value& senders = section[row.key];
    const Json::Value& count = section["white_list_count"];
    if (senders.isObject() || !count.isUInt()) return pass_over(row.key, senders);
    CALL_S_CFG_TRUST_LIST list{};
    list.count = count.asUInt();
    // A list cut short would lock somebody out and still look like success.
    if (list.count > std::size(list.entries)) return CALL_E_ERR_PARAM_ERROR;
    for (uint32_t i = 0; i < list.count; ++i) {
        const Json::Value& sender = senders[i];
        put_text(list.entries[i].address, sizeof list.entries[i].address,
                 member_of(sender, "server_address").asCString());
        list.entries[i].port = static_cast<uint16_t>(member_of(sender, "server_port").asUInt());
    }
    return zan_call_set_cfg(row.id, &list);
}

Result static_nat(const SectionRow& row, const Json::Value& section) {
    const Json::Value& nat = section[row.key];
    if (!nat.isObject()) return pass_over(row.key, nat);
    CALL_S_CFG_H323_STATIC_NAT value{};
    value.enable = member_of(nat, "enable").asUInt();
    value.count = member_of(nat, "ipv4_addr_num").asUInt();
    if (value.count > std::size(value.addresses)) return CALL_E_ERR_PARAM_ERROR;
    const Json::Value& addresses = section["public_ipaddress"];
    for (uint32_t i = 0; i < value.count; ++i) {
        const Json::Value& address = addresses[i];
        value.addresses[i].family = member_of(address, "ip_protocol_type").asUInt();
        if (value.addresses[i].family == 0) {
            const uint32_t word = member_of(address, "ip").asUInt();
            std::memcpy(value.addresses[i].address, &word, sizeof word);
        } else if (value.addresses[i].family == 1 &&
                   inet_pton(AF_INET6, member_of(address, "ip").asCString(), value.addresses[i].address) != 1) {
            return CALL_E_ERR_PARAM_ERROR;
        }
    }
    return zan_call_set_cfg(row.id, &value);
}

constexpr SectionRow network_rows[] = {
    {"sip_svr", CALL_D_CFG_SERVER_REG_PRIMARY, server},
    {"backup1", CALL_D_CFG_SERVER_REG_BACKUP1, server},
    {"backup2", CALL_D_CFG_SERVER_REG_BACKUP2, server},
    {"backup3", CALL_D_CFG_SERVER_REG_BACKUP3, server},
    {"local", CALL_D_CFG_SERVER_REG_LOCAL, server},
    {"proxy", CALL_D_CFG_SERVER_PROXY_PRIMARY, server},
    {"proxy_backup1", CALL_D_CFG_SERVER_PROXY_BACKUP1, server},
    {"proxy_backup2", CALL_D_CFG_SERVER_PROXY_BACKUP2, server},
    {"proxy_backup3", CALL_D_CFG_SERVER_PROXY_BACKUP3, server},
    {"proxy_local", CALL_D_CFG_SERVER_PROXY_LOCAL, server},
    {"drelm_primary", CALL_D_CFG_SERVER_DRELM_PRIMARY, server},
    {"drelm_backup", CALL_D_CFG_SERVER_DRELM_BACKUP, server},
    {"aa_primary", CALL_D_CFG_SERVER_AA_PRIMARY, server},
    {"aa_backup", CALL_D_CFG_SERVER_AA_BACKUP, server},
    {"h323_primary", CALL_D_CFG_SERVER_H323_PRIMARY, server},
    {"keplo_server", CALL_D_CFG_SERVER_KEPLO_SERVER, server},
    {"net_environment", CALL_D_CFG_ENV_SOLUTION, number_below<12>},
    {"disaster_recovery_mode", CALL_D_CFG_ENV_DISASTER_RECOVERY_MODE, number},
    {"product_type", CALL_D_CFG_ENV_PRODUCT_TYPE, number},
    {"user_agent", CALL_D_CFG_ENV_USEAGENT, text},
    {"local_sip_port", CALL_D_CFG_SIP_PORT, number},
    {"keplo", CALL_D_CFG_SERVER_KEPLO_SERVER, server},
    {"local_ipv4", CALL_D_CFG_NET_NETADDRESS, local_address},
    {"audio_addr", CALL_D_CFG_AUDIO_NETADDRESS, text},
    {"video_addr", CALL_D_CFG_VDIEO_NETADDRESS, text},
};

constexpr SectionRow sip_rows[] = {
    {"user_type", CALL_D_CFG_SIP_USER_TYPE, number},
    {"trans_mode", CALL_D_CFG_SIP_TRANS_MODE, readable<number>},
    {"root_cert_path", CALL_D_CFG_SIP_TLS_ROOTCERTPATH, text},
    {"regist_timeout", CALL_D_CFG_SIP_REGIST_TIMEOUT, number},
    {"switchcall_timeout", CALL_D_CFG_SIP_SWITCHCALL_TIMEOUT, number},
    {"sessiontimer_enable", CALL_D_CFG_SIP_SESSIONTIMER_ENABLE, number},
    {"tls_rootcertpath", CALL_D_CFG_SIP_TLS_ROOTCERTPATH, text},
    {"support_100rel", CALL_D_CFG_SIP_SUPPORT_100REL, number},
    {"enable_reg_sub", CALL_D_CFG_SIP_ENABLE_REG_SUB, number},
    {"corporate_directory", CALL_D_CFG_SIP_ENABLE_CORPORATE_DIRECTORY, number},
    {"presence_vantor", CALL_D_CFG_SIP_ENABLE_PRESENCE_Vantor, number},
    {"video_type", CALL_D_CFG_SIP_REJECT_VIDEO_TYPE, number},
    {"vpp_callid", CALL_D_CFG_SIP_USE_VPP_CALLID, number},
    {"all_zero_ip", CALL_D_CFG_SIP_SOCKET_USE_All_ZERO_IP, number},
    {"sip_t1", CALL_D_CFG_SIP_T1, number},
    {"sip_t2", CALL_D_CFG_SIP_T2, number},
    {"require_100rel", CALL_D_CFG_SIP_REQUIRE_100REL, number},
    {"allow_message", CALL_D_CFG_SIP_ALLOWMESSAGE, number},
    {"allow_prack", CALL_D_CFG_SIP_ALLOWPRACK, number},
    {"allow_update", CALL_D_CFG_SIP_ALLOWUPDATE, number},
    {"allow_subscribe", CALL_D_CFG_SIP_ALLOWSUBSCRIBE, number},
    {"allow_info", CALL_D_CFG_SIP_ALLOWINFO, number},
    {"allow_refer", CALL_D_CFG_SIP_ALLOWREFER, number},
    {"allow_notify", CALL_D_CFG_SIP_ALLOWNOTIFY, number},
    {"uri_scheme", CALL_D_CFG_SIP_URI_SCHEME, number},
    {"pai_priority", CALL_D_CFG_SIP_PAI_PRIORITY, number},
    {"user_type", CALL_D_CFG_SIP_USER_TYPE, number},
    {"prevent_attack", CALL_D_CFG_SIP_PREVENT_ATTACK, number},
    {"sessiontimer_lentent", CALL_D_CFG_SIP_SESSIONTIMER_LENIENT, number},
    {"check_cseq", CALL_D_CFG_SIP_STRICT_CHECK_CSEQ, number},
    {"tls_version", CALL_D_CFG_SIP_TLS_VERSION, number},
    {"tls_server_certpath", CALL_D_CFG_SIP_TLS_SERVERCERTPATH, text},
    {"tls_server_keycertpath", CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH, text},
    {"tls_anonymous_enable", CALL_D_CFG_SIP_TLS_ANONYMOUS_ENABLE, number},
    {"tls_port", CALL_D_CFG_SIP_TLS_PORT, number},
    {"tls_server_keyfilepsw", CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, text},
    {"tls_server_version", CALL_D_CFG_SIP_TLS_SERVER_VERSION, text},
    {"session_updatemode", CALL_D_CFG_SIP_SESSION_UPDATEMODE, number},
    {"auth_type", CALL_D_CFG_SIP_SUB_AUTH_TYPE, number},
    {"anonymous_num", CALL_D_CFG_SIP_ANONYMOUSNUM, text},
    {"nostandard", CALL_D_CFG_SIP_TLS_NOSTANDARD, number},
    {"audvie_mode", CALL_D_CFG_SIP_REFER_AUDVIE_MODE, number},
    {"service_right", CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, number},
    {"rtp_redirection", CALL_D_CFG_SIP_RTP_REDIRECTION, number},
    {"auto_bye", CALL_D_CFG_SIP_REFER_AUTO_BYE, number},
    {"compare_mode", CALL_D_CFG_SIP_MEDIA_COMPARE_MODE, number},
    {"port_adaptive", CALL_D_CFG_SIP_LISTEN_PORT_ADAPTIVE, number},
    {"white_list", CALL_D_CFG_SIP_TRUST_IP_LIST, trusted_senders},
};

constexpr SectionRow account_rows[] = {
    {"account_auth_sip", CALL_D_CFG_ACCOUNT_AUTH_SIP, record<CALL_S_CFG_ACCOUNT_AUTH, sip_login>},
    {"account_enable_sip", CALL_D_CFG_ACCOUNT_ENABLE_SIP, number},
    {"account_label_name", CALL_D_CFG_ACCOUNT_LABEL_NAME, text},
    {"account_ucaccount", CALL_D_CFG_ACCOUNT_UCACCOUNT, text},
    {"account_pgmnumber", CALL_D_CFG_ACCOUNT_PGMNUMBER, text},
    {"account_joint_num", CALL_D_CFG_ACCOUNT_JOINT_NUM, text},
    {"account_confpwd", CALL_D_CFG_ACCOUNT_CONFPWD, text},
    {"account_staffid", CALL_D_CFG_ACCOUNT_STAFFID, text},
    {"account_auth_h323", CALL_D_CFG_ACCOUNT_AUTH_H323, record<CALL_S_CFG_ACCOUNT_AUTH, h323_login>},
    {"account_enable_h323", CALL_D_CFG_ACCOUNT_ENABLE_H323, number},
    {"account_pwd_type", CALL_D_CFG_ACCOUNT_PASSWORD_TYPE, number},
};

constexpr SectionRow login_rows[] = {
    {"access_type", CALL_D_CFG_LOGIN_ACCESS_TYPE, number},
    {"enable_logout", CALL_D_CFG_LOGIN_ENABLE_LOGOUT, number},
};

constexpr SectionRow h323_rows[] = {
    {"h235_policy", CALL_D_CFG_H323_H235_POLICY, number},
    {"registe_ytpe", CALL_D_CFG_H323_REGISTE_YTPE, number},
    {"h460_enable", CALL_D_CFG_H323_H460_ENABLE, number},
    {"h323_id", CALL_D_CFG_H323_ID, text},
    {"h323_ca_enable", CALL_D_CFG_H323_CA_ENABLE, number},
    {"h323_mode_enable", CALL_D_CFG_H323_SITE_MODE_ENABLE, number},
    {"h323_stack_ver", CALL_D_CFG_H323_STACK_VER, number},
    {"h323_gk_til", CALL_D_CFG_H323_GK_TTL, number},
    {"h323_language", CALL_D_CFG_H323_LANGUAGE, text},
    {"h323_q931_keepalive_sendenable", CALL_D_CFG_H323_Q931_KEEP_ALIVE_SEND_ENABLE, number},
    {"h323_timeout_hangup", CALL_D_CFG_H323_ROUND_TRIP_DELAY_TIMEOUT_HANGUP, number},
    {"h323_start_enable", CALL_D_CFG_H323_FAST_START_ENABLE, number},
    {"h323_gk_inside", CALL_D_CFG_H323_GK_INSIDE, number},
    {"h323_minimcu_inside", CALL_D_CFG_H323_MINIMCU_INSIDE, number},
    {"h323_tunneling_enable", CALL_D_CFG_H323_TUNNELING_ENABLE, number},
    {"h323_terminal_type", CALL_D_CFG_H323_TERMINAL_TYPE, number},
    {"h323_static_nat", CALL_D_CFG_H323_STATIC_NAT, static_nat},
    {"h323_rrq_interval", CALL_D_CFG_H323_RAS_RRQ_INTERVAL, number},
    {"h323_loop_enable", CALL_D_CFG_H323_MEDIA_LOOP_ENABLE, number},
    {"h323_loop_autorsp", CALL_D_CFG_H323_MEDIA_LOOP_AUTORSP, number},
    {"h323_snp_enable", CALL_D_CFG_H323_SNP_ENABLE, number},
    {"h323_log_enable", CALL_D_CFG_H323_STACK_LOG_ENABLE, number},
    {"h323_video_fast_start", CALL_D_CFG_H323_VIDEO_FAST_START, number},
    {"h323_product_info", CALL_D_CFG_H323_PRODUCT_INFO, record<CALL_S_CFG_H323_PRODUCT_INFO, h323_product>},
    {"h323_rtp_method", CALL_D_CFG_H323_RTP_DELIVER_METHOD, number},
    {"h323_token_mode", CALL_D_CFG_H323_AUX_TOKEN_MODE, number},
    {"h323_keda_switch", CALL_D_CFG_H323_KEDA_SWITCH, number},
    {"h323_site_name", CALL_D_CFG_H323_SITE_NAME, text},
    {"h323_aux_mode", CALL_D_CFG_H323_POLYCOM_AUX_MODE, number},
    {"h323_mbps_add", 0x08081F00, number},
    {"h323_double_token_ind", CALL_D_CFG_H323_DOUBLE_TOKEN_IND, number},
    {"h323_remote_layout", CALL_D_CFG_H323_REMOTE_LAYOUT, number},
    {"h323_dscp", CALL_D_CFG_H323_DSCP, number},
    {"h323_useremote_band_width", CALL_D_CFG_H323_USE_REMOTE_Q931_BAND_WIDTH, number},
};

}  // namespace

constinit const std::span<const SectionRow> network_settings = network_rows;
constinit const std::span<const SectionRow> sip_settings = sip_rows;
constinit const std::span<const SectionRow> account_settings = account_rows;
constinit const std::span<const SectionRow> login_settings = login_rows;
constinit const std::span<const SectionRow> h323_settings = h323_rows;

}  // namespace zan
