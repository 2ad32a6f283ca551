// The call information object: most call events, and some replies, describe the call with it.
#pragma once

#include "json/base/record_members.h"
#include "zan_call/calls.h"

namespace zan {

inline constexpr Member call_info_members[] = {
    MEMBER("call_id", CALL_S_CALL_INFO, stCallStateInfo.ulCallID),
    MEMBER("sip_account_id", CALL_S_CALL_INFO, stCallStateInfo.ulSipAccountID),
    SIGNED_MEMBER("call_type", CALL_S_CALL_INFO, stCallStateInfo.enCallType),
    SIGNED_MEMBER("call_state", CALL_S_CALL_INFO, stCallStateInfo.enCallState),
    MEMBER("tel_num", CALL_S_CALL_INFO, stCallStateInfo.acTelNum),
    MEMBER("display_name", CALL_S_CALL_INFO, stCallStateInfo.acDisplayName),
    MEMBER("domain_ip", CALL_S_CALL_INFO, stCallStateInfo.acDomainIp),
    MEMBER("reason_code", CALL_S_CALL_INFO, stCallStateInfo.ulReasonCode),
    MEMBER("is_in", CALL_S_CALL_INFO, stCallStateInfo.bIsIn),
    MEMBER("is_passive_end", CALL_S_CALL_INFO, stCallStateInfo.bIsPassiveEnd),
    SIGNED_MEMBER("alert_type", CALL_S_CALL_INFO, stCallStateInfo.enAlertType),
    MEMBER("is_accept", CALL_S_CALL_INFO, stCallStateInfo.bIsAccept),
    MEMBER("is_timeout", CALL_S_CALL_INFO, stCallStateInfo.bIsTimeout),
    MEMBER("is_in_localconf", CALL_S_CALL_INFO, stCallStateInfo.bIsInLocalConf),
    MEMBER("is_in_bridgeconf", CALL_S_CALL_INFO, stCallStateInfo.bIsInBridgeConf),
    MEMBER("complete_else_where", CALL_S_CALL_INFO, stCallStateInfo.bCompletedElsewhere),
    MEMBER("is_auto_answer", CALL_S_CALL_INFO, stCallStateInfo.bIsAutoAnswer),
    MEMBER("auto_answer_time", CALL_S_CALL_INFO, stCallStateInfo.ulAutoAnswerTime),
    MEMBER("cause", CALL_S_CALL_INFO, stCallStateInfo.ulCause),
    MEMBER("preset_msg", CALL_S_CALL_INFO, stCallStateInfo.acPresetMsg),
    MEMBER("is_paging", CALL_S_CALL_INFO, stCallStateInfo.bIsPaging),
    MEMBER("have_sdp", CALL_S_CALL_INFO, stCallStateInfo.bHaveSDP),
    SIGNED_MEMBER("uri_type", CALL_S_CALL_INFO, enUriType),
    MEMBER("is_fwdcall_forbidden", CALL_S_CALL_INFO, bIsFwdCallForbidden),
    MEMBER("is_fwdcall", CALL_S_CALL_INFO, bIsFwdCall),
    MEMBER("fwd_from_num", CALL_S_CALL_INFO, acFwdFromNum),
    MEMBER("fwd_from_name", CALL_S_CALL_INFO, acFwdFromName),
    MEMBER("tel_num_tel", CALL_S_CALL_INFO, acTelNumTel),
    MEMBER("display_name_tel", CALL_S_CALL_INFO, acDisplayNameTel),
    MEMBER("is_share_line", CALL_S_CALL_INFO, bIsShareLine),
    MEMBER("share_line_id", CALL_S_CALL_INFO, ulSCALineID),
    MEMBER("boss_line_id", CALL_S_CALL_INFO, ulBossLineID),
    MEMBER("is_replace", CALL_S_CALL_INFO, bIsReplaceCall),
    MEMBER("replace_id", CALL_S_CALL_INFO, ulReplaceCallID),
    MEMBER("boss_num", CALL_S_CALL_INFO, acBossNum),
    MEMBER("rmt_ctrl", CALL_S_CALL_INFO, bRmtCtrl),
    MEMBER("switch_id", CALL_S_CALL_INFO, ulSwitchId),
    MEMBER("is_focus", CALL_S_CALL_INFO, bIsFocus),
    MEMBER("server_conf_type", CALL_S_CALL_INFO, acServerConfType),
    MEMBER("server_conf_id", CALL_S_CALL_INFO, acServerConfID),
    MEMBER("orient_type", CALL_S_CALL_INFO, ulOrientType),
    MEMBER("local_addr", CALL_S_CALL_INFO, acLocalAddr),
    MEMBER("remote_addr", CALL_S_CALL_INFO, acRemoteAddr),
    MEMBER("user_agent", CALL_S_CALL_INFO, acUserAgent),
    SIGNED_MEMBER("audio_send_mode", CALL_S_CALL_INFO, enAudioSendMode),
    SIGNED_MEMBER("video_send_mode", CALL_S_CALL_INFO, enVideoSendMode),
    SIGNED_MEMBER("data_send_mode", CALL_S_CALL_INFO, enDataSendMode),
    MEMBER("bIsEmergencyCall", CALL_S_CALL_INFO, bIsEmergencyCall),
    MEMBER("bIsSvcCall", CALL_S_CALL_INFO, bIsSvcCall),
    {"iSvcLablecount", As::int8, offsetof(CALL_S_CALL_INFO, ucSvcLableCount), 1},
    MEMBER("aulSvcLable", CALL_S_CALL_INFO, aulSvcLable),
};

}  // namespace zan
