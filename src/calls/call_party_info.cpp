#include "calls/call_party_info.h"

#include "calls/incoming/answer_call.h"
#include "calls/incoming/incoming_admission.h"
#include "calls/outgoing/start_call.h"
#include "common/log.h"
#include "common/quotes.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

constexpr size_t longest_dialled_number = 127, longest_number = 255;
constexpr uint32_t uri_paging = 2;

// Behind some exchanges a call leaves the building only with a prefix.
std::string with_outgoing_code(uint32_t account, uint32_t aim, std::string_view number) {
    const char* code = CallConfigGetOutgoingCode(account);
    const bool needs_code = code && *code && aim != aim_click_to_dial &&
                            CallConfigGetNetworkEnvironment(account) == 8 && CallConfigGetProductType(account) != 0;
    return needs_code ? std::string(code) + "***" + std::string(number) : std::string(number);
}

void save_shared_line(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO& info) {
    const PA_S_SHARED_LINE_STATE& line = info.stSCAInfo;
    if (line.ulAppearanceIndex == 0 || line.ulAppearanceIndex == no_id) {
        if (callbasicSetIncomeCallSCA4OVEX1(info.ulAccountID, call))
            LOG_ERROR("callbasicSetIncomeCallSCA4OVEX1 fail !");
        return;
    }
    call.line.bIsShareLine = true;
    call.line.ulSCALineID = line.ulAppearanceIndex;
    call.line.boss_number = text_of(line.acDisplayNum);
}

void save_caller(RemoteParty& caller, const PA_S_CONNECTION_INFO& info) {
    caller.number = text_of(info.acNumber);
    caller.dialled_number = caller.number.substr(0, longest_dialled_number);
    caller.acPeerName = without_quotes(text_of(info.acDisplayName));
    caller.tel_number = text_of(info.acTelNumber);
    caller.acPeerNameTel = without_quotes(text_of(info.acTelDisplayName));
    caller.domain = text_of(info.acDomain);
    caller.addressed_by_domain = info.bIsDomain;
    caller.address = info.stRemoteAddr;
    caller.display_name = text_of(info.acRemoteAlias);
    caller.product = text_of(info.acRemProductID);
    caller.version = text_of(info.acRemVersionID);
}

}  // namespace

uint32_t CallBasicSetBlockAtt(CALL_S_BASIC_CALL& call, const CallAttributes* attributes) {
    call.enProtocol = protocol_sip;
    if (!attributes) return 0;
    if (attributes->call_type > CALL_E_CALL_TYPE_BUTT) return CALL_E_ERR_PARAM_ERROR;
    call.enCallType = static_cast<CALL_E_CALL_TYPE>(attributes->call_type);
    const bool either = attributes->protocol == CALL_E_PROTOCOL_AUTO;
    if (either ? CallConfigIsPreferH323(call.account) == 1 : attributes->protocol == protocol_h323)
        call.enProtocol = protocol_h323;
    call.auto_re_call = either;
    return 0;
}

uint32_t CallBasicSaveCallOutInfo(CALL_S_BASIC_CALL& call, uint32_t call_type, uint32_t aim, const char* number) {
    if (call.enCallState != CALL_E_CALL_STATE_IDLE) return CALL_E_ERR_CALL_STATE_ERROR;
    if (call_type >= CALL_E_CALL_TYPE_BUTT) return CALL_E_ERR_PARAM_ERROR;
    std::string dialled = with_outgoing_code(call.account, aim, text_or_empty(number));
    if (dialled.size() > longest_number) {
        LOG_ERROR("the number is too long: %zu", dialled.size());
        return 1;
    }
    call.enCallType = call.asked_type = static_cast<CALL_E_CALL_TYPE>(call_type);
    call.enCallAim = aim;
    CallConfigGetAccountTransportMode(call.account, &call.transport);
    call.stCallRecord.dialled_number = dialled.substr(0, longest_dialled_number);
    call.stCallRecord.number = std::move(dialled);
    return 0;
}

uint32_t CallBasicSaveCallAcceptInfo(CALL_S_BASIC_CALL& call, uint32_t line, uint32_t accept_video) {
    if (call.enCallState != CALL_E_CALL_STATE_IN) {
        LOG_ERROR("Current call state not CALL_E_CALL_STATE_IN, callstate:%u", call.enCallState);
        return CALL_E_ERR_CALL_STATE_ERROR;
    }
    if (call.accepted) return 0;
    call.line.use_own(line);
    call.bAcceptVideo = accept_video;
    return 0;
}

uint32_t client_transport(uint32_t transport) {
    constexpr uint32_t unknown = 5;
    constexpr uint32_t client_value[] = {0, 2, unknown, 1};
    return transport < std::size(client_value) ? client_value[transport] : unknown;
}

void save_caller_and_line(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO& info) {
    call.isIn = true;
    call.account = info.ulAccountID;
    call.ulConnectionId = info.ulConnectionId;
    call.enCallType = call.asked_type = info.bIsVideoCall ? CALL_E_CALL_TYPE_VIDEO : CALL_E_CALL_TYPE_AUDIO;
    call.transport = client_transport(info.enTransport);
    call.bandwidth = info.ulBandWidth;
    save_caller(call.stCallRecord, info);

    call.uriType = info.enUriType <= 6 ? info.enUriType : 0;
    call.alertKind = info.enAlertType;
    call.alert_text = text_of(info.acOtherAlertInfo);
    call.paging = info.bIsPaging || call.uriType == uri_paging;
    call.virtual_incoming = info.bIsVirtualIn;
    call.remote_control = info.bRemoteControl;
    call.emergency = info.bIsEmergency;
    call.auto_answer = info.bAutoAnswer;
    call.auto_answer_time = info.ulAutoAnswerTime;
    call.have_sdp = !info.bNoOffer;
    call.bIsReplace = info.bIsReplace;
    call.replaced_call = info.ulReplacedCallId;
    call.media.encrypted = info.ucUseH235;

    call.service.focus = info.stFocus.bIsFocus;
    call.service.server_conference_type = text_of(info.stFocus.acServerConfType);
    call.service.server_conference_id = text_of(info.stFocus.acServerConfID);

    call.line.ulSCALineID = CallConfigGetCallLine(info.ulAccountID);
    save_shared_line(call, info);
    if (info.bIsForwarded)
        call.forwarded = {.bIsFwdCall = true,
                          .kind = info.stForwarded.enReason,
                          .forbidden = true,
                          .acFwdFromNum = std::string(text_of(info.stForwarded.acFromNumber)),
                          .acFwdFromName = without_quotes(text_of(info.stForwarded.acFromName))};
}

}  // namespace zan
