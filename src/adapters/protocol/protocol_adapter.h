// Where a call or an account may belong to either signalling stack: the caller names its protocol. What only SIP knows
// stands in platform/sip/sip_api.h.
//
// For the call thread. A result is 0, the stack's own code, or 1 for a protocol or stack that can't do it. What a peer
// or server answers comes later, through platform/signalling/signalling_events.h.
#pragma once

#include "adapters/protocol/h323_records.h"
#include "platform/sip/sip_api.h"

namespace zan {

constexpr uint32_t refused = 1;

// ---- Accounts

// Type, H.323 only: 0 automatic, 1 by the user.
uint32_t PA_Register(uint32_t account, uint32_t protocol, uint32_t type);
uint32_t PA_Unregister(uint32_t account, uint32_t protocol, uint32_t force);

enum LineState : uint32_t {
    line_unregistered = 0,
    line_registering = 1,
    line_registered = 2,
    line_deregistering = 3,
    line_failed = 4,
    line_unknown = 5,
};
// The sub-state is the H.323 stack's; either output may be null.
uint32_t PA_GetLineRegState(uint32_t account, uint32_t protocol, uint32_t* state, uint32_t* sub_state);
// Room for 10 addresses.
uint32_t PA_GetIpAddrsByProtocolType(uint32_t account, uint32_t protocol, PA_S_IP_ADDR* addresses, uint32_t* count);

enum PA_E_EVENT_TYPE : uint32_t {
    PA_E_EVENT_TYPE_IDLE,
    PA_E_EVENT_TYPE_REFER,
    PA_E_EVENT_TYPE_PRESENCE,
    PA_E_EVENT_TYPE_WINFO,
    PA_E_EVENT_TYPE_MESSAGE_SUMMARY,
    PA_E_EVENT_TYPE_REG,
    PA_E_EVENT_TYPE_POC_SETTINGS,
    PA_E_EVENT_TYPE_SERVICERIGHT,
    PA_E_EVENT_TYPE_CALLINFO,   // the states of a shared line
    PA_E_EVENT_TYPE_LINESEIZE,  // `parameter` is the line's id
    PA_E_EVENT_TYPE_DIALOG,
    PA_E_EVENT_TYPE_ONLINE,
    PA_E_EVENT_TYPE_NETADDR,  // the corporate directory
    PA_E_EVENT_TYPE_AUTHTYPE,
    PA_E_EVENT_TYPE_UAPROFILE,
    PA_E_EVENT_TYPE_CHECK_SYNC,
    PA_E_EVENT_TYPE_CALL_COMPLETION,
    PA_E_EVENT_TYPE_GETVMR,
    PA_E_EVENT_TYPE_GET_CONF_LIST,
    PA_E_EVENT_TYPE_BUTT,
};

// By SUBSCRIBE, or once with an INFO.
enum SubscribeMethod : uint32_t { by_subscribe = 1, by_info = 2 };

// ---- A call, from its connection to its end

uint32_t PA_CallCreate(uint32_t call, uint32_t account, uint32_t protocol, uint32_t* connection);
void PA_SynCallId(uint32_t protocol, uint32_t connection, uint32_t call);
// Make a new SRTP key: `new_srtp_key`.
uint32_t PA_SetLocalCaps(uint32_t connection, uint32_t protocol, const MediaOffer& offer, uint32_t new_srtp_key);
uint32_t PA_CallStart(uint32_t connection, uint32_t protocol, const PA_S_DST_INFO* destination);

uint32_t PA_CallAlert(uint32_t connection, uint32_t protocol, uint32_t call, uint32_t queued, const char* text);
uint32_t PA_CallAccept(uint32_t call, uint32_t connection, uint32_t protocol);
uint32_t PA_CallDivert(uint32_t connection, uint32_t protocol, const char* number, uint32_t type);

uint32_t PA_CallModify(uint32_t connection, uint32_t protocol, uint32_t aim);  // SipModifyAim
uint32_t PA_CallModificationAccept(uint32_t connection, uint32_t protocol);
uint32_t PA_CallModificationReject(uint32_t connection, uint32_t protocol, uint32_t reason);
uint32_t PA_CallTransfer(uint32_t connection, uint32_t protocol, uint32_t account, const PA_S_TRANSFER_INFO* transfer);
uint32_t PA_CallTransferAccept(uint32_t connection, uint32_t protocol);
uint32_t PA_CallTransferReject(uint32_t connection, uint32_t protocol);
uint32_t PA_CallRecord(uint32_t connection, uint32_t protocol, uint32_t stop);
// In whatever state the call is. A caller who still waits for an answer gets the status `refusal`.
uint32_t PA_CallEnd(uint32_t connection, uint32_t protocol, uint32_t refusal = 486);

uint32_t PA_OpenLogicChannel(uint32_t connection, uint32_t protocol);
uint32_t PA_CloseLogicChannel(uint32_t connection, uint32_t protocol);
uint32_t PA_SendIdrReqInfo(uint32_t connection, uint32_t protocol, uint32_t media_type);  // 1 video, 2 presentation
uint32_t PA_SendAudioChanActiveInd(uint32_t connection, uint32_t protocol, uint8_t microphone_on);

uint32_t PA_GetCommNonStdCap(uint32_t connection, uint32_t protocol, PA_S_NON_STD_CAP* capabilities);
// Why a call without common media ended.
void PA_GetSipNegoFailedReason(uint32_t error, PA_S_CALL_END_INFO* reason);

// ---- The right to present

uint32_t PA_CloseAuxChan(uint32_t connection, uint32_t protocol);
uint32_t PA_SendAuxVideoTokenReq(uint32_t connection, uint32_t protocol, uint32_t request);  // 0 gives it back

// ---- H.323 only

uint32_t PA_LoadH323Lib();

// Logs that the stack has no such entry, and answers `answer`.
uint32_t h323_missing(const char* entry, uint32_t answer = refused);

#define H323_OPERATION(operation, entry, without_stack, ...) uint32_t operation(__VA_ARGS__);
#include "adapters/protocol/h323_operations.def"
#undef H323_OPERATION

}  // namespace zan
