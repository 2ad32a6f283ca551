// The SIP stack: registers lines, places and takes calls, subscribes and sends messages, over UDP, TCP and TLS.
//
// For the call thread; only SIP_Random and the text helpers may be called from anywhere. A result is 0 or one of
// sip::Error. What a peer or server answers arrives later as one of the SignallingEvents, on the call thread too and
// never from inside the operation that caused it; only questions, and events of channels, come at once. Whoever hears
// one may call any operation.
#pragma once

#include "platform/media/channel_record.h"
#include "platform/sip/sip_records.h"

namespace zan {

namespace sip {

enum Error : uint32_t {
    done = 0,
    no_record = 0x8002301,
    bad_text = 0x8002302,  // can't be called, or stand in a header
    no_connection = 0x8002305,
    not_built = 0x8002307,
    wrong_state = 0x8002308,  // the connection has no such thing to answer, or is busy with another
    no_line = 0x8002309,
    no_server = 0x800230A,
    no_subscription = 0x800230C,
    port_in_use = 0x8002317,
    bad_certificate = 0x8002318,
    no_address = 0x8002319,  // the stack listens nowhere
    not_running = 0x800231A,
    too_many = 0x8002322,
    no_common_media = 0x8002327,
};

}  // namespace sip

// ---- Start and stop
uint32_t SIP_Init(const SIP_S_CONFIG* config);
uint32_t SIP_DeInit();
uint32_t SIP_ReConfigSipCfg(const SIP_S_CONFIG* config);
bool SIP_WaitsForAnswers();  // of others to our requests
// Binds the ports of the stack again; a record without an address gives them up. `rebind`: also when nothing changed.
uint32_t SIP_SetLocalAddr(uint32_t account, const LocalAddress* address, uint32_t rebind);

// ---- Lines
uint32_t SIP_SetAccount(uint32_t account, const SIP_S_ACCOUNT* record, uint32_t rebuild);
uint32_t SIP_SetSGNINFO(uint32_t account, const SIP_S_SGNINFO* record);
uint32_t SIP_SetSGNMNR(uint32_t account, const SIP_S_SGNMNR* record);
uint32_t SIP_SetSRVMNR(uint32_t account, const SIP_S_SRVMNR* record);
uint32_t SIP_RegCfgUpdate(uint32_t account);
uint32_t SIP_Register(uint32_t account);
uint32_t SIP_Unregister(uint32_t account, uint32_t force);
uint32_t SIP_Shutdown(uint32_t account);
// State: 0 and 4 not registered, 1 registering, 2 registered, 3 deregistering. Either may be null.
uint32_t SIP_GetLineRegState(uint32_t account, uint32_t* state, uint32_t* server_index);
uint32_t SIP_SetRegRefreshFlag(uint32_t account);
uint32_t SIP_GetRegRefreshFlag(uint32_t account, uint8_t* flag);
uint32_t SIP_StartRefreshRegister(uint32_t account);
uint32_t SIP_StopRefreshRegister(uint32_t account);
uint32_t SIP_SendRegisterForSipServerLinkState(uint32_t server_index);
uint32_t SIP_GetLineCurrentServer(uint32_t account, SIP_S_CURRENT_SERVER* server);
uint32_t SIP_GetIpAddrsByLineId(uint32_t account, PA_S_IP_ADDR* addresses, uint32_t* count);  // room for 10
uint32_t SIP_DelUnEstablishedLink();
uint32_t SIP_Clear3263Cache();

// ---- Subscriptions: `parameter` is the line for event 9, a text for events 1, 10 and 16, else unused
uint32_t SIP_Subscribe(uint32_t account, uint32_t event, const void* parameter);
uint32_t SIP_SendINFOEvent(uint32_t account, uint32_t event, const void* parameter);
uint32_t SIP_UnSubscribe(uint32_t account, uint32_t event, uint32_t force, const void* parameter);
uint32_t SIP_PauseRefSubscribe(uint32_t account, uint32_t event, const void* parameter);
uint32_t SIP_ReSubscribe(uint32_t account);
uint32_t SIP_FreeAllSubManager(uint32_t account);
uint32_t SIP_DelSubList(uint32_t account);
uint32_t SIP_GetSubState(uint32_t account, uint32_t event, uint32_t* state);
uint32_t SIP_GetLineSeizeSubState(uint32_t account, uint32_t event, uint32_t line, uint32_t* state);

// ---- Calls out
uint32_t SIP_SetupCall(uint32_t call, uint32_t account, uint32_t* connection);
uint32_t SIP_SynAppId(uint32_t connection, uint32_t call);
uint32_t SIP_SetLocalCap(uint32_t connection, const MediaOffer& offer, uint32_t new_srtp_key);
uint32_t SIP_SetExtendBody(uint32_t connection, const PA_S_EXTEND_BODY* body);
uint32_t SIP_StartCall(uint32_t connection, const PA_S_DST_INFO* start);

// ---- Calls in
uint32_t SIP_AlertConnection(uint32_t connection, uint32_t call, uint32_t queued, const char* text);
uint32_t SIP_AccpetConnection(uint32_t call, uint32_t connection);
uint32_t SIP_DivertCall(uint32_t connection, const char* number, uint32_t type);

// This side has had enough, whatever state the call is in: call control hears no more of it. A caller who still waits
// for an answer gets `refusal`.
uint32_t SIP_HangUp(uint32_t connection, uint32_t refusal);

// ---- In a call
uint32_t SIP_ModifyConnection(uint32_t connection, uint32_t aim);
uint32_t SIP_AccpetModification(uint32_t connection);
uint32_t SIP_RejectModification(uint32_t connection, uint32_t reason);
uint32_t SIP_TransferConnection(uint32_t connection, uint32_t account, const PA_S_TRANSFER_INFO* transfer);
uint32_t SIP_AccpetTransfer(uint32_t connection);
uint32_t SIP_RejectTransfer(uint32_t connection);
uint32_t SIP_OpenLogicChannel(uint32_t connection);
uint32_t SIP_CloseLogicChannel(uint32_t connection);
uint32_t SIP_Record(uint32_t connection, uint32_t stop);
uint32_t SIP_SendIdrReqInfo(uint32_t connection, uint32_t media_type);
uint32_t SIP_SendQosInfo(uint32_t connection, const char* xml);
uint32_t SIP_SendMicMuteState(uint32_t connection, uint32_t state);
uint32_t SIP_ReportTermConfCap(uint32_t connection, uint32_t value);

// ---- What is known of a call
uint32_t SIP_ConnectionIsExist(uint32_t connection);
uint32_t SIP_GetConnLocalIPStr(uint32_t connection, char* text, uint32_t size);
uint32_t SIP_GetVideoOrientType(uint32_t connection, uint32_t* orientation);

// ---- The right to present
uint32_t SIP_CloseAuxChan(uint32_t connection);
uint32_t SIP_RequsetAuxToken(uint32_t connection);
uint32_t SIP_ReleaseAuxToken(uint32_t connection);

// ---- Settings of the stack
uint32_t SIP_SetSipStackCfg(const SIP_S_STACK_CFG* settings);
uint32_t SIP_SetUserAgent(const char* text);
uint32_t SIP_CfgTptDSetDSCPValue(uint32_t dscp);
uint32_t SIP_SetPreventAttackEnable(uint32_t on);
uint32_t SIP_SetIPWhiteList(const PA_S_IP_ADDR* addresses, uint32_t count);
uint32_t SIP_SetPreOpenChanEnable(uint32_t on);
uint32_t SIP_SetCompareMode(uint32_t mode);  // 0: the far end's order of codecs wins
uint32_t SIP_DropUnusedMediaLines(uint32_t on);
uint32_t SIP_SessionTimerLenient(uint32_t on);
uint32_t SIP_SetStrictCheckCSEQ(uint32_t on);
uint32_t SIP_SetNetworkingEnvironment(uint32_t environment);
uint32_t SIP_SetUseTunl(uint32_t on);
uint32_t SIP_SetStgMode(uint32_t mode);
uint32_t SIP_SetNotify180Instead(uint32_t on);
uint32_t SIP_SetVCOMTICKTIME(uint32_t time);

// TLS. Certificates are files; a password is copied.
uint32_t SIP_SetTlsRootCert(const char* path);
uint32_t SIP_SetTlsServerCert(const char* path);
uint32_t SIP_SetTlsServerKeyCert(const char* path);
uint32_t SIP_SetTlsServerKeyPsw(const char* password);
uint32_t SIP_SetTlsVersion(uint32_t client_mask, uint32_t server_mask);  // 1 TLS 1.0, 2 TLS 1.1, 4 TLS 1.2 and later
uint32_t SIP_SetTlsAnonymous(uint32_t on);                               // 1: any certificate will do
uint32_t SIP_setSipCipherList(const uint32_t* ciphers, uint32_t count);
uint32_t SIP_addSipCipherList(const uint32_t* ciphers, uint32_t count);

// Encrypted media.
uint32_t SIP_SetSrtpEncryptType(uint32_t type);  // 0 none, 1 required, 2 optional
uint32_t SIP_SetSrtpEncryptSuite(uint32_t suite, uint32_t on);
uint32_t SIP_ChanResetAllEncrptSuite();
uint32_t SIP_SetSrtpMkiEnable(uint32_t on);
uint32_t SIP_EnableSecureSrtp(uint32_t on);  // keys only over TLS

// Media lines.
uint32_t SIP_SetAudioFec(uint32_t on);
uint32_t SIP_SetVideoFec(uint32_t fec, uint32_t is_presentation);
uint32_t SIP_SetVideoArqEnable(uint32_t on, uint32_t svc);
uint32_t SIP_SetAuxArqEnable(uint32_t on);
uint32_t SIP_SetVideoSecVersion(uint32_t v1, uint32_t v2, uint32_t v3);
uint32_t SIP_SetAuxSecVersion(uint32_t v1, uint32_t v2, uint32_t v3);
uint32_t SIP_SetVideoBwIncludeAudio(uint32_t on);

// The channel of the right to present.
uint32_t SIP_SetBfcpCfg(uint32_t account, const SIP_S_BFCP_CFG* settings);
uint32_t SIP_SetBfcpTlsParams(const void* parameters);
uint32_t SIP_SetBfcpLocalAddr(uint32_t account, const LocalAddress* address);
uint32_t SIP_CfgBfcpSetDSCPValue(uint32_t dscp);

// ---- Numbers and addresses
uint32_t SIP_Random();
uint32_t SIP_ParseHostPort(const char* text, SIP_S_HOST_PORT* parts);
uint32_t SIP_GetAccountFormUri(const char* uri, char* user, uint32_t size);
const char* SIP_LogCallOutNumberPrint(const char* number, char* buffer, uint32_t size);  // the middle masked

}  // namespace zan
