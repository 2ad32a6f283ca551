#include "service/callback_registration.h"

#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/local_network.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "calls/feature_codes/ipt_call_reactions.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/engine.h"
#include "calls/media/negotiation.h"
#include "calls/media/picture_requests.h"
#include "calls/media/session.h"
#include "calls/notices/system_notices.h"
#include "calls/pickup_and_park/ring_tips.h"
#include "common/calls_of_account.h"
#include "config/config_readers.h"
#include "config/joint_info.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sip_api.h"
#include "service_rights/server_notices.h"
#include "settings/network_changes.h"

namespace zan {

namespace {

uint32_t apply_user_agent(uint32_t account) {
    char text[sizeof(PhoneEnvironment::user_agent)] = {};
    CallConfigGetUserAgent(account, text, sizeof(text));
    return SIP_SetUserAgent(text);
}

// What has no row concerns conferences on a server, paired telephones or H.323: it is lost.
constexpr SignallingEvents listeners = {
    .registered = CallAccountOnRegisterResult,
    .deregistered = CallAccountOnDeregisterResult,
    .server_changed = CallAccountOnRegSerChanged,
    .server_answers = CallServiceOnServerLinkOk,
    .must_register_again = CallAccountOnReLoginMessage,
    .may_return_to_first_server = CallAccountIMSDisasterRecovryReReg,
    .logged_out = CallAccountLogOutNotify,
    .logged_in_elsewhere = CallInfoForceUnregNotify,
    .authentication_type = CallAccountOnNotifyAuthType,
    .convening_unsupported = CallAccountOnRegConevne,
    .port_changed = CallMainOnSipPortChange,
    .sockets_failed = CallMainOnSocketRecvFail,
    .other_gatekeepers = CallAccountOnAltGKNotify,
    .gatekeeper_found = CallAccountOnAutoGkNotify,
    .incoming_call = CallBasicOnIncommingCall,
    .ringing = for_call<CallBasicOnRingbackCall>,
    .redirected = [](uint32_t call, const char* target) { return for_call<CallBasicOnRedirectCall>(call, target); },
    .connected = for_call<CallBasicOnConnectedCall>,
    .ended = CallBasicCallEndedInd,
    .answered_elsewhere = for_call<CallBasicSetCancelNoLog>,
    .other_party = for_call<CallBasicOnUpdateRemoteInfo>,
    .forwarded_before = CallBasicOnBeForwarded,
    .replaced = for_call<CallBasicOnBeReplacedCall>,
    .has_replaced = for_call<CallBasicOnReplacedCall>,
    .network_result = for_call<CallBasicOnSaveImsResult>,
    .service_succeeded = for_call<CallServiceSpecialCallSucc>,
    .busy_announced = CallServiceOn183Busy,
    .picked_up_from = for_call<CallServiceOnPickUpRemoteInfo>,
    .remote_control = for_call<CallBasicOnConnectedRmtCtrl>,
    .pin_wanted = CallBasicOnPinCodeCall,
    .pin_result = CallBasicOnPinCodeResult,
    .call_type_result = for_call<CallBasicNotifyUIModifyCallType>,
    .record_result = for_call<CallBasicOnRecordResult>,
    .record_info = CallServiceRecordInfoNotification,
    .parking_failed = CallBasicOnCallParkInvalid,
    .call_back_request = CallBasicOnACBCallRequest,
    .call_back_timeout = CallBasicOnACBCallTimeout,
    .call_back_number = CallAccountACBFullNumberNotify,
    .dialog_info = for_call<CallBasicOnDialogInfo>,
    .portrait_changed = CallBasicOnHeadImgUpdateNotify,
    .key_pressed = CallBasicOnDtmfNotify,
    .change_request = for_call<CallBasicOnModifyCallReq>,
    .change_withdrawn = for_call<CallBasicOnModifyCancel>,
    .change_result = for_call<CallBasicOnModifyCallResult>,
    .transfer_request = for_call<CallBasicOnTransferCallRequest>,
    .transfer_accepted = for_call<CallBasicOnTransferRecvSucRsp>,
    .transfer_result = for_call<CallBasicOnTransferCallResult>,
    .presence = CallPresenceOnlineStatusNotify,
    .messages_waiting = CallServiceOnWMINotify,
    .service_rights = on_feature_event,
    .service_rights_message = on_rights_message,
    .user_agent_profile = on_user_profile,
    .settings_changed = CallBasicNotifyCheckSync,
    .callee_is_free = CallAccountCallCompletionNotify,
    .directory_addresses = CallSubNetAddressNotify,
    .access_numbers = CallSubAccessNumNotify,
    .meeting_room = CallSubVmrInfoNotify,
    .conference_list = CallSubConfListInfoNotify,
    .directory_gone = CallUnsubCorpDir,
    .directory_there = CallSubCorpDir,
    .group_rings = CallBasicOnGroupRing,
    .calls_turned_here = CallBasicOnTurnCallNotify,
    .text_message = CallServiceUMMsgNotify,
    .shared_lines = CallAccoutOnSCAStateNotify,
    .line_seized = CallAccoutOnLineSeizeNotify,
    .shared_lines_subscribed = CallAccountOnSCAStateSubResult,
    .shared_lines_unsubscribed = CallAccountOnSCAStateUnSubResult,
    .line_seize_subscribed = CallAccoutOnLineSeizeSubResult,
    .line_seize_unsubscribed = CallAccoutOnLineSeizeUnSubResult,
    .messages_subscribed = CallAccountOnVoiceMailSubResult,
    .service_rights_subscribed = on_feature_events_subscribed,
    .user_agent_profile_subscribed = on_user_profile_subscribed,
    .busy_lamp_subscribed = CallAccountOnBlfSubResult,
    .busy_lamps_subscribed = CallAccountOnRlsSubResult,
    .presence_subscribed = CallAccountOnOnlineSubResult,
    .directory_subscribed = CallAccountOnCorpDirSubResult,
    .call_completion_subscribed = CallAccountOnCallCompletionSubResult,
    .may_open_channels = for_call<CallBasicOnOpenChannel>,
    .must_close_channels = for_call<CallBasicOnCloseChannel>,
    .channel_opened = for_call<CallBasicOnLogicChanOpened>,
    .channel_closed = for_call<CallBasicOnLogicChanClosed>,
    .channel_changed = for_call<CallBasicOnLogicChanUpdated>,
    .keys_changed = for_call<CallBasicOnCryptoUpdated>,
    .channel_would_change = for_call<CallBasicCheckMediaChanParamsChange>,
    .capabilities_agreed = for_call<CallBasicOnCapCmpResult>,
    .loss_protection_agreed = for_call<CallBasicOnAntilossCapNotify>,
    .whole_picture_request = for_call<CallBasicOnRecvIdrReq>,
    .receiving_parameters = for_call<CallBasicOnChanRxParamInd>,
    .channel_active = CallBasicOnChanActive,
    .bandwidth_request = CallBasicOnFlowCtrlReqNotify,
    .bandwidth_told = CallBasicOnFlowCtrlIndNotify,
    .freeze_picture_request = for_call<CallBasicOnVideoFreezeReqNotify>,
    .several_pictures = CallBasicOnH263MultiPicNotify,
    .capabilities_withdrawn = CallBasicOnNullTcsNotify,
    .multiplexing_agreed = CallBasicOnSetMultiplexMode,
    .keep_alive_agreed = CallBasicSetKeepAliveParamOfH460Client,
    .receive_multiplexing_agreed = CallBasicSetReceiveMultiplexModeOfSendRtpEntry,
    .firewall_traversal_agreed = CallBasicSetH460Type,
    .conference_password_wanted = CallBasicOnConfctrlPwdNodity,
    .own_label = for_call<CallBasicOnLocMTNotify>,
    .remote_address = CallBasicOnRemIpNotify,
    .credit_left = CallBasicOnAccountInfo,
    .site_calls = CallBasicOnSiteCallInd,
    .follows_refreshes = CallBasicOnFollowRefreshInd,
    .refresh_request = CallBasicOnFollowRefreshReq,
    .backup_server = CallBasicOnBackupInd,
    .remote_product = for_call<CallBasicOnRemProductInfo>,
    .remote_master_value = CallBasicOnRemMSDStatusValue,
    .joined_multipoint = for_call<CallServiceOnReportMultiPoint>,
    .password = CallAccountGetPasswordInfo,
    .password_type = CallAccountGetPaswdType,
    .media_line_settings = CallConfigGetSipMediaCapCfg,
    .receive_ports = for_call<CallBasicGetRTPRecvPort>,
    .send_port = for_call<CallBasicGetRTCPSendPort>,
    .is_account_idle = CallBaiscAccountIsIdle,
    .is_phone_paired = CallConfigIsPCJoint,
    .wants_call_completion = CallAccountGetRegCallCompletion,
    .log_mode = CallConfigGetLogPrintMode,
    .disconnects_after_deregistration = CallConfigGetDeRegDisconnectTLS,
    .brackets_contact = CallConfigGetContactWithBrimletSymbol,
    .has_several_users = CallConfigIsMutiUsed,
    .set_user_agent = apply_user_agent,
};

}  // namespace

void listen_to_signalling() { call_control = listeners; }

}  // namespace zan
