// One face for both signalling stacks. The caller names the protocol of a call or an account; what only one of the
// stacks can do takes no protocol.
//
// For the call thread. A result is 0, the stack's own code, or 1 for a protocol or stack that can't do it. What a peer
// or server answers comes later, through the table in callback_table.h.
#pragma once

#include "adapters/protocol/adapter_records.h"
#include "adapters/protocol/capability_records.h"
#include "adapters/protocol/h323_records.h"
#include "platform/sip/sip_api.h"

namespace zan {

struct PaCallbackTable;

// ---- Start and stop

uint32_t PA_LoadH323Lib();
uint32_t PA_RegCallbacks(const PaCallbackTable* table);
uint32_t PA_Init(const PA_S_CONFIG* config);
uint32_t PA_DeInit();
bool PA_WaitsForAnswers();  // of others to our requests
uint32_t PA_ReConfigSipCfg(const PA_S_CONFIG* config);

// ---- Registration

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
uint32_t PA_GetSipLineRegingState(uint32_t account, uint32_t* server_index);  // 0 to 4: the server in use
// Room for 10 addresses.
uint32_t PA_GetIpAddrsByProtocolType(uint32_t account, uint32_t protocol, PA_S_IP_ADDR* addresses, uint32_t* count);

// ---- Subscriptions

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
uint32_t PA_Subscribe(uint32_t account, uint32_t event, const void* parameter, uint32_t method);

// ---- A call, from its connection to its end

uint32_t PA_CallCreate(uint32_t call, uint32_t account, uint32_t protocol, uint32_t* connection);
void PA_SynCallId(uint32_t protocol, uint32_t connection, uint32_t call);
// Make a new SRTP key: `new_srtp_key`.
uint32_t PA_SetLocalCaps(uint32_t connection, uint32_t protocol, const PA_S_LOCAL_CAPS* caps,
                         const PA_S_CAP_PRIORITY* priority, uint32_t new_srtp_key);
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

// ---- Settings

// Binds the ports again; an empty record gives them up. `rebind`: also when nothing changed.
uint32_t PA_SetSipLocalAddr(uint32_t account, const LocalAddress* address, uint32_t rebind);
uint32_t PA_SetBFCPLocalAddr(uint32_t account, const LocalAddress* address);

// ---- H.323 only

#define H323_OPERATION(operation, entry, without_stack, ...) uint32_t operation(__VA_ARGS__);
#include "adapters/protocol/h323_operations.def"
#undef H323_OPERATION

}  // namespace zan
