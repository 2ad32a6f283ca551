// Everything that this side does to one call.

#include <memory>

#include "adapters/protocol/by_protocol.h"
#include "adapters/protocol/protocol_adapter.h"
#include "adapters/protocol/sip_conversions.h"
#include "common/log.h"

namespace zan {

// ---- From its connection to its end

uint32_t PA_CallCreate(uint32_t call, uint32_t account, uint32_t protocol, uint32_t* connection) {
    // The lambda holds the SIP way of doing it, and the string names the H.323 entry for the same
    // operation. The methods below follow this pattern.
    return by_protocol(protocol, "H323C_CreateCall", [&] { return SIP_SetupCall(call, account, connection); });
}

// Ties a connection to the index that the application uses for the call. It returns nothing, so
// the caller doesn't learn of a failure.
void PA_SynCallId(uint32_t protocol, uint32_t connection, uint32_t call) {
    by_protocol(protocol, "H323C_SyncAppCallIndex", [&] { return SIP_SynAppId(connection, call); });
}

uint32_t PA_SetLocalCaps(uint32_t connection, uint32_t protocol, const PA_S_LOCAL_CAPS* caps, const PA_S_CAP_PRIORITY*,
                         uint32_t new_srtp_key) {
    // Tested before the protocol is looked at, so a null record is refused for H.323 as well.
    if (!caps) return refused;
    return by_protocol(protocol, "H323C_SetLocalCaps", [&] {
        // make_unique starts the record from its default values, so a field that to_sip doesn't
        // set has no stray contents. The record is freed when the lambda returns.
        const auto record = std::make_unique<SIP_S_LOCAL_CAP>();
        to_sip(*caps, *record);
        const uint32_t result = SIP_SetLocalCap(connection, record.get(), new_srtp_key);
        // A failure is logged here and still handed to the caller with the stack's own code.
        if (result != 0) LOG_ERROR("set local caps fail: %#x", result);
        return result;
    });
}

uint32_t PA_CallStart(uint32_t connection, uint32_t protocol, const PA_S_DST_INFO* destination) {
    // The destination is converted by reference below, so null has to be turned away first,
    // whatever the protocol is.
    if (!destination) return refused;
    return by_protocol(protocol, "H323C_StartCall", [&] {
        // A local record, alive only while SIP_StartCall runs.
        const SIP_S_START_INFO start = to_sip(*destination);
        return SIP_StartCall(connection, &start);
    });
}

uint32_t PA_CallEnd(uint32_t connection, uint32_t protocol, uint32_t refusal) {
    return by_protocol(protocol, "H323C_EndCall", [&] { return SIP_HangUp(connection, refusal); });
}

// ---- Answering

uint32_t PA_CallAlert(uint32_t connection, uint32_t protocol, uint32_t call, uint32_t queued, const char* text) {
    // The connection comes before the call here, while PA_CallAccept has them the other way round.
    // Both are plain uint32_t, so the compiler won't notice a swap.
    return sip_only(
        protocol, [&] { return SIP_AlertConnection(connection, call, queued, text); }, 0);
}

uint32_t PA_CallAccept(uint32_t call, uint32_t connection, uint32_t protocol) {
    // Takes the call first and the connection second, in the order of its own parameters.
    return by_protocol(protocol, "H323C_AcceptCall", [&] { return SIP_AccpetConnection(call, connection); });
}

uint32_t PA_CallDivert(uint32_t connection, uint32_t protocol, const char* number, uint32_t type) {
    // Goes through sip_only, so there is no H.323 entry to name. The number is passed on as it
    // came, without a test for null.
    return sip_only(protocol, [&] { return SIP_DivertCall(connection, number, type); });
}

// ---- In the middle

uint32_t PA_CallModify(uint32_t connection, uint32_t protocol, uint32_t aim) {
    // The aim reaches SIP only as a plain number; nothing here checks its range.
    return by_protocol(protocol, "H323C_ReTCS", [&] { return SIP_ModifyConnection(connection, aim); });
}

uint32_t PA_CallModificationAccept(uint32_t connection, uint32_t protocol) {
    // One of two possible answers to a change that the other side asks for;
    // PA_CallModificationReject is the other and also takes a reason.
    return sip_only(protocol, [&] { return SIP_AccpetModification(connection); });
}

uint32_t PA_CallModificationReject(uint32_t connection, uint32_t protocol, uint32_t reason) {
    return sip_only(protocol, [&] { return SIP_RejectModification(connection, reason); });
}

uint32_t PA_CallTransfer(uint32_t connection, uint32_t protocol, uint32_t account, const PA_S_TRANSFER_INFO* transfer) {
    // Refused before the protocol is tested, as in PA_CallStart, because to_sip needs a real
    // record.
    if (!transfer) return refused;
    return sip_only(protocol, [&] {
        // The converted record lives until SIP_TransferConnection returns.
        const SIP_S_TRANSFER_INFO record = to_sip(*transfer);
        return SIP_TransferConnection(connection, account, &record);
    });
}

uint32_t PA_CallTransferAccept(uint32_t connection, uint32_t protocol) {
    return sip_only(protocol, [&] { return SIP_AccpetTransfer(connection); });
}

uint32_t PA_CallTransferReject(uint32_t connection, uint32_t protocol) {
    return sip_only(protocol, [&] { return SIP_RejectTransfer(connection); });
}

uint32_t PA_CallRecord(uint32_t connection, uint32_t protocol, uint32_t stop) {
    // The flag says stop, not start: zero asks for recording and non-zero for its end.
    return sip_only(protocol, [&] { return SIP_Record(connection, stop); });
}

// ---- Media

uint32_t PA_OpenLogicChannel(uint32_t connection, uint32_t protocol) {
    // A protocol number above H.323 counts as done and answers 0 without reaching either stack.
    // PA_SendAudioChanActiveInd does the same, while the other methods leave such numbers to the
    // helper.
    if (protocol > protocol_h323) return 0;
    return by_protocol(protocol, "H323C_OpenChan", [&] { return SIP_OpenLogicChannel(connection); });
}

uint32_t PA_CloseLogicChannel(uint32_t connection, uint32_t protocol) {
    return sip_only(
        protocol, [&] { return SIP_CloseLogicChannel(connection); }, 0);
}

uint32_t PA_SendIdrReqInfo(uint32_t connection, uint32_t protocol, uint32_t media_type) {
    return by_protocol(protocol, "H323C_FastUpdateReq", [&] { return SIP_SendIdrReqInfo(connection, media_type); });
}

uint32_t PA_SendAudioChanActiveInd(uint32_t connection, uint32_t protocol, uint8_t microphone_on) {
    if (protocol > protocol_h323) return 0;
    return by_protocol(protocol, "H323C_SendAudioChanActiveInd",
                       [&] { return SIP_SendMicMuteState(connection, microphone_on); });
}

// ---- The right to present

uint32_t PA_CloseAuxChan(uint32_t connection, uint32_t protocol) {
    return by_protocol(protocol, "H323C_CloseAuxChan", [&] { return SIP_CloseAuxChan(connection); });
}

uint32_t PA_SendAuxVideoTokenReq(uint32_t connection, uint32_t protocol, uint32_t request) {
    // One entry serves both directions: a non-zero request asks for the token, zero gives it back.
    return by_protocol(protocol, "H323C_SendAuxVideoTokenReq",
                       [&] { return request ? SIP_RequsetAuxToken(connection) : SIP_ReleaseAuxToken(connection); });
}

// ---- What is known of it

uint32_t PA_GetCommNonStdCap(uint32_t connection, uint32_t protocol, PA_S_NON_STD_CAP* capabilities) {
    // Null is refused before the record is cleared in the next step. After that the caller finds
    // zeros in it, even if the query fails.
    if (!capabilities) return refused;
    *capabilities = {};
    return by_protocol(protocol, "H323C_GetCommNonStdCap", [&] {
        SIP_S_NOSTD_CAP answer;
        // The stack's own code goes to the log only; the caller gets the general refusal.
        if (const uint32_t result = SIP_GetCommNoStdCap(connection, &answer); result != 0) {
            LOG_ERROR("SIP_GetCommNoStdCap %#x fail: %#x", connection, result);
            return refused;
        }
        // Words 0 to 4 and 5 to 9 are two groups of the same shape.
        auto& word = capabilities->aulWord;
        // The kind says which group an entry belongs to: 0 the first, 1 the second, 2 both. Entry
        // 1 with kind 2 sets words 1 and 6. Entries that don't exist leave their words at 0.
        for (uint32_t i = 0; i < std::size(answer.astEntry); ++i) {
            if (!answer.astEntry[i].bExists) continue;
            const uint32_t kind = answer.astEntry[i].enKind;
            if (kind == 0 || kind == 2) word[i] = 1;
            if (kind == 1 || kind == 2) word[5 + i] = 1;
        }
        if (answer.stStreamType.bExists) {
            // The stream type is spread over three words: type 2 sets words 3 and 8, type 4 sets
            // words 3 and 10, type 3 sets word 10 alone. A type above 4 sets none and is logged,
            // but the query still succeeds.
            const uint32_t type = answer.stStreamType.enKind;
            if (type == 0 || type == 2 || type == 4) word[3] = 1;
            if (type == 1 || type == 2) word[8] = 1;
            if (type == 3 || type == 4) word[10] = 1;
            if (type > 4) LOG_WARNING("invalid StreamType: %u", type);
        }
        if (answer.bHasValues) {
            // The order of the values differs from that of the words: value 1 goes to word 4,
            // value 3 to word 9 and value 0 to word 12. Without bHasValues all three words stay 0.
            word[4] = answer.aucValue[1];
            word[9] = answer.aucValue[3];
            word[12] = answer.aucValue[0];
        }
        // The returns of a lambda must agree in type, and a bare 0 would be an int.
        return uint32_t{0};
    });
}

void PA_GetSipNegoFailedReason(uint32_t error, PA_S_CALL_END_INFO* reason) {
    if (!reason) return;
    // One error gets the pair 823 and 5, and every other value the pair 488 and 0. Only these two
    // fields are written; the rest of the record stays as the caller left it.
    const bool no_common_media = error == sip::no_common_media;
    reason->ulReasonCode = no_common_media ? 823 : 488;
    reason->ulDetailCode = no_common_media ? 5 : 0;
}

}  // namespace zan
