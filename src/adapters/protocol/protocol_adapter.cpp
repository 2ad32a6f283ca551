#include "adapters/protocol/protocol_adapter.h"

namespace zan {

namespace {

template <typename SipOperation, typename... Arguments>
uint32_t by_protocol(uint32_t protocol, const char* h323_entry, SipOperation sip_operation,
                     const Arguments&... arguments) {
    if (protocol == protocol_sip) return sip_operation(arguments...);
    return protocol == protocol_h323 ? h323_missing(h323_entry) : refused;
}

// H.323 has nothing of the kind.
template <typename SipOperation, typename... Arguments>
uint32_t sip_only(uint32_t protocol, SipOperation sip_operation, const Arguments&... arguments) {
    return protocol == protocol_sip ? sip_operation(arguments...) : refused;
}

}  // namespace

uint32_t PA_Register(uint32_t account, uint32_t protocol, uint32_t) {
    return by_protocol(protocol, "H323C_Register", SIP_Register, account);
}

uint32_t PA_Unregister(uint32_t account, uint32_t protocol, uint32_t force) {
    return by_protocol(protocol, "H323C_UnRegister", SIP_Unregister, account, force);
}

uint32_t PA_GetLineRegState(uint32_t account, uint32_t protocol, uint32_t* state, uint32_t*) {
    // The H.323 stack knows a single account.
    if (protocol == protocol_h323 && account != 0) {
        if (state) *state = line_unknown;
        return 0;
    }
    return by_protocol(protocol, "H323C_GetRegState", SIP_GetLineRegState, account, state, nullptr);
}

uint32_t PA_GetIpAddrsByProtocolType(uint32_t account, uint32_t protocol, PA_S_IP_ADDR* addresses, uint32_t* count) {
    if (!addresses || !count) return refused;
    *count = 0;
    return by_protocol(protocol, "H323C_GetRegServerAddress", SIP_GetIpAddrsByLineId, account, addresses, count);
}

uint32_t PA_CallCreate(uint32_t call, uint32_t account, uint32_t protocol, uint32_t* connection) {
    return by_protocol(protocol, "H323C_CreateCall", SIP_SetupCall, call, account, connection);
}

void PA_SynCallId(uint32_t protocol, uint32_t connection, uint32_t call) {
    by_protocol(protocol, "H323C_SyncAppCallIndex", SIP_SynAppId, connection, call);
}

uint32_t PA_SetLocalCaps(uint32_t connection, uint32_t protocol, const MediaOffer& offer, uint32_t new_srtp_key) {
    return by_protocol(protocol, "H323C_SetLocalCaps", SIP_SetLocalCap, connection, offer, new_srtp_key);
}

uint32_t PA_CallStart(uint32_t connection, uint32_t protocol, const PA_S_DST_INFO* destination) {
    return by_protocol(protocol, "H323C_StartCall", SIP_StartCall, connection, destination);
}

uint32_t PA_CallEnd(uint32_t connection, uint32_t protocol, uint32_t refusal) {
    return by_protocol(protocol, "H323C_EndCall", SIP_HangUp, connection, refusal);
}

uint32_t PA_CallAlert(uint32_t connection, uint32_t protocol, uint32_t call, uint32_t queued, const char* text) {
    return protocol == protocol_sip ? SIP_AlertConnection(connection, call, queued, text) : 0;
}

uint32_t PA_CallAccept(uint32_t call, uint32_t connection, uint32_t protocol) {
    return by_protocol(protocol, "H323C_AcceptCall", SIP_AccpetConnection, call, connection);
}

uint32_t PA_CallDivert(uint32_t connection, uint32_t protocol, const char* number, uint32_t type) {
    return sip_only(protocol, SIP_DivertCall, connection, number, type);
}

uint32_t PA_CallModify(uint32_t connection, uint32_t protocol, uint32_t aim) {
    return by_protocol(protocol, "H323C_ReTCS", SIP_ModifyConnection, connection, aim);
}

uint32_t PA_CallModificationAccept(uint32_t connection, uint32_t protocol) {
    return sip_only(protocol, SIP_AccpetModification, connection);
}

uint32_t PA_CallModificationReject(uint32_t connection, uint32_t protocol, uint32_t reason) {
    return sip_only(protocol, SIP_RejectModification, connection, reason);
}

uint32_t PA_CallTransfer(uint32_t connection, uint32_t protocol, uint32_t account, const PA_S_TRANSFER_INFO* transfer) {
    return sip_only(protocol, SIP_TransferConnection, connection, account, transfer);
}

uint32_t PA_CallTransferAccept(uint32_t connection, uint32_t protocol) {
    return sip_only(protocol, SIP_AccpetTransfer, connection);
}

uint32_t PA_CallTransferReject(uint32_t connection, uint32_t protocol) {
    return sip_only(protocol, SIP_RejectTransfer, connection);
}

uint32_t PA_CallRecord(uint32_t connection, uint32_t protocol, uint32_t stop) {
    return sip_only(protocol, SIP_Record, connection, stop);
}

uint32_t PA_OpenLogicChannel(uint32_t connection, uint32_t protocol) {
    if (protocol > protocol_h323) return 0;
    return by_protocol(protocol, "H323C_OpenChan", SIP_OpenLogicChannel, connection);
}

uint32_t PA_CloseLogicChannel(uint32_t connection, uint32_t protocol) {
    return protocol == protocol_sip ? SIP_CloseLogicChannel(connection) : 0;
}

uint32_t PA_SendIdrReqInfo(uint32_t connection, uint32_t protocol, uint32_t media_type) {
    return by_protocol(protocol, "H323C_FastUpdateReq", SIP_SendIdrReqInfo, connection, media_type);
}

uint32_t PA_SendAudioChanActiveInd(uint32_t connection, uint32_t protocol, uint8_t microphone_on) {
    if (protocol > protocol_h323) return 0;
    return by_protocol(protocol, "H323C_SendAudioChanActiveInd", SIP_SendMicMuteState, connection, microphone_on);
}

uint32_t PA_CloseAuxChan(uint32_t connection, uint32_t protocol) {
    return by_protocol(protocol, "H323C_CloseAuxChan", SIP_CloseAuxChan, connection);
}

uint32_t PA_SendAuxVideoTokenReq(uint32_t connection, uint32_t protocol, uint32_t request) {
    return by_protocol(protocol, "H323C_SendAuxVideoTokenReq", request ? SIP_RequsetAuxToken : SIP_ReleaseAuxToken,
                       connection);
}

uint32_t PA_GetCommNonStdCap(uint32_t connection, uint32_t protocol, PA_S_NON_STD_CAP* capabilities) {
    if (!capabilities) return refused;
    *capabilities = {};  // nobody tells of any over SIP
    const auto exists = [](uint32_t connection) { return SIP_ConnectionIsExist(connection) ? 0 : refused; };
    return by_protocol(protocol, "H323C_GetCommNonStdCap", exists, connection);
}

void PA_GetSipNegoFailedReason(uint32_t error, PA_S_CALL_END_INFO* reason) {
    if (!reason) return;
    const bool no_common_media = error == sip::no_common_media;
    reason->ulReasonCode = no_common_media ? 823 : 488;
    reason->ulDetailCode = no_common_media ? 5 : 0;
}

}  // namespace zan
