#include "calls/call_info.h"

#include <cstring>

#include "calls/call_party_info.h"
#include "calls/incoming/incoming_admission.h"
#include "calls/media/figures.h"
#include "calls/media/session.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/signalling/signalling_records.h"
#include "platform/sip/sip_api.h"
#include "zan_call/calls.h"

namespace zan {
namespace {

// The client numbers the kinds of ringing with one gap.
uint32_t alert_type_of_client(uint32_t kind) {
    if (kind >= 1 && kind <= 5) return kind;
    return kind == 6 ? 7 : kind == 7 ? 8 : 0;
}
constexpr uint32_t alert_with_text = 8;

// Some exchanges put their own digits in front of the caller's.
std::string_view number_without_exchange(uint32_t account, std::string_view number) {
    const size_t mark = number.find("***");
    return mark != std::string_view::npos && CallConfigGetNetworkEnvironment(account) == 8 ? number.substr(mark + 3)
                                                                                           : number;
}

void fill_address(CALL_S_CALL_STATE_INFO& state, const PA_S_IP_ADDR& address) {
    state.bIsIPv6 = address.enFamily;
    static_assert(sizeof state.aucIpAddr == sizeof address.aucAddr);
    memcpy(state.aucIpAddr, &address.aucAddr, sizeof state.aucIpAddr);
}

void fill_alert(CALL_S_CALL_STATE_INFO& state, uint32_t kind, std::string_view text) {
    state.enAlertType = alert_type_of_client(kind);
    if (state.enAlertType == alert_with_text) copy_text(state.acOtherAlertInfo, text);
}

void fill_state(CALL_S_CALL_STATE_INFO& state, const CALL_S_BASIC_CALL& call) {
    const RemoteParty& peer = call.stCallRecord;
    state.ulSipAccountID = call.account;
    state.ulCallID = call.ulCallID;
    state.enCallType = call.enCallType;
    state.enCallState = call.enCallState;
    state.enAuxTokenState = call.media.token_state;
    state.ucM = call.media.token_m;
    state.ucT = call.media.token_t;
    copy_text(state.acTelNum, number_without_exchange(call.account, peer.number));
    copy_text(state.acDisplayName, peer.acPeerName);
    fill_address(state, peer.address);
    state.bIsDomain = peer.addressed_by_domain;
    copy_text(state.acDomainIp, peer.domain);
    state.ulReasonCode = 0;
    state.ulCause = 0;
    state.bIsIn = call.isIn;
    state.bIsPassiveEnd = call.end.by_peer;
    fill_alert(state, call.alertKind, call.alert_text);
    state.bIsAccept = call.accepted;
    state.bIsTimeout = call.end.timed_out;
    state.bIsInLocalConf = call.bIsInLocalConference;
    state.bIsInBridgeConf = call.line.in_bridge;
    state.bCompletedElsewhere = call.end.completed_elsewhere;
    state.bIsAutoAnswer = call.auto_answer;
    state.ulAutoAnswerTime = call.auto_answer_time;
    state.bIsPaging = call.paging;
    state.bHaveSDP = call.have_sdp;
}

void fill_line(CALL_S_CALL_INFO& info, const SharedLine& line) {
    info.bIsShareLine = line.bIsShareLine;
    if (!line.bIsShareLine) return;
    info.ulSCALineID = line.ulSCALineID;
    info.ulBossLineID = line.ulBossLineID;
    copy_text(info.acBossNum, line.boss_number);
}

void fill_conference(CALL_S_CALL_INFO& info, const CallServiceState& conference) {
    info.bIsFocus = conference.focus;
    if (conference.focus) {
        copy_text(info.acServerConfType, conference.server_conference_type);
        copy_text(info.acServerConfID, conference.server_conference_id);
    }
    info.ulConfMediaType = conference.conference_media;
    info.enConfTopology = conference.conference_topology;
    copy_text(info.acConfText, conference.conference_text);
}

void fill_media(CALL_S_CALL_INFO& info, const CALL_S_BASIC_CALL& call) {
    if (call.is_video()) CallBasicGetVideoOrientType(call, &info.ulOrientType);
    const SoundAddresses addresses = addresses_of(call);
    copy_text(info.acLocalAddr, addresses.local);
    copy_text(info.acRemoteAddr, addresses.remote);
    info.bIsLowBWSwitchToAudio = call.media.turned_to_audio;
    info.bIsProtocolEncrypt = call.media.encrypted;
    info.bIsSvcCall = call.media.uses_svc;
    if (call.media.uses_svc)
        for (size_t i = 0; i < std::size(info.aulSvcLable); ++i)
            if (call.media.svc_labels[i] != no_id) {
                info.aulSvcLable[i] = call.media.svc_labels[i];
                ++info.ucSvcLableCount;
            }
    info.enAudioSendMode = call.media.negotiated.ulAudioSendMode;
    info.enVideoSendMode = call.media.negotiated.ulVideoSendMode;
    info.enDataSendMode = call.media.negotiated.ulAuxSendMode;
}

}  // namespace

CALL_S_CALL_INFO info_of(const CALL_S_BASIC_CALL& call) {
    CALL_S_CALL_INFO info{};
    const RemoteParty& peer = call.stCallRecord;
    fill_state(info.stCallStateInfo, call);
    fill_line(info, call.line);
    fill_conference(info, call.service);

    info.enUriType = call.uriType;
    info.bIsFwdCallForbidden = call.forwarded.forbidden;
    info.bIsFwdCall = call.forwarded.bIsFwdCall;
    if (call.forwarded.bIsFwdCall) {
        copy_text(info.acFwdFromNum, call.forwarded.acFwdFromNum);
        copy_text(info.acFwdFromName, call.forwarded.acFwdFromName);
        info.ulFwdReason = call.forwarded.kind;
    }
    copy_text(info.acTelNumTel, peer.tel_number);
    copy_text(info.acDisplayNameTel, peer.acPeerNameTel);
    info.bIsReplaceCall = call.bIsReplace;
    info.ulReplaceCallID = call.replaced_call;
    info.bRmtCtrl = call.remote_control;
    info.bIsEmergencyCall = call.emergency;
    copy_text(info.acRemProductID, peer.product);
    copy_text(info.acRemVersionID, peer.version);
    copy_text(info.acRemSiteName, peer.display_name);
    info.ulBandWidth = call.bandwidth;
    info.enProtocol = call.enProtocol;
    info.bIsIPCall = call.bIsIPCall;
    info.enTransportType = call.transport;
    fill_media(info, call);
    return info;
}

CALL_S_CALL_INFO info_of(const PA_S_CONNECTION_INFO& connection) {
    CALL_S_CALL_INFO info{};
    CALL_S_CALL_STATE_INFO& state = info.stCallStateInfo;
    state.ulSipAccountID = connection.ulAccountID;
    state.enCallState = CALL_E_CALL_STATE_END;
    state.enCallType = connection.bIsVideoCall ? CALL_E_CALL_TYPE_VIDEO : CALL_E_CALL_TYPE_AUDIO;
    state.bIsIn = 1;
    fill_alert(state, connection.enAlertType, text_of(connection.acOtherAlertInfo));
    state.bIsAutoAnswer = connection.bAutoAnswer;
    state.ulAutoAnswerTime = connection.ulAutoAnswerTime;
    state.bIsPaging = connection.bIsPaging;
    state.bHaveSDP = !connection.bNoOffer;
    copy_text(state.acTelNum, number_without_exchange(connection.ulAccountID, text_of(connection.acNumber)));
    copy_text(state.acDisplayName, text_of(connection.acDisplayName));
    fill_address(state, connection.stRemoteAddr);
    state.bIsDomain = connection.bIsDomain;
    copy_text(state.acDomainIp, text_of(connection.acDomain));

    info.enUriType = connection.enUriType <= 6 ? connection.enUriType : 0;
    info.bIsFwdCallForbidden = info.bIsFwdCall = connection.bIsForwarded;
    if (connection.bIsForwarded) {
        copy_text(info.acFwdFromNum, text_of(connection.stForwarded.acFromNumber));
        copy_text(info.acFwdFromName, text_of(connection.stForwarded.acFromName));
    }
    copy_text(info.acTelNumTel, text_of(connection.acTelNumber));
    copy_text(info.acDisplayNameTel, text_of(connection.acTelDisplayName));
    info.bIsReplaceCall = connection.bIsReplace;
    info.ulReplaceCallID = connection.ulReplacedCallId;
    info.bRmtCtrl = connection.bRemoteControl;
    info.bIsFocus = connection.stFocus.bIsFocus;
    copy_text(info.acServerConfType, text_of(connection.stFocus.acServerConfType));
    copy_text(info.acServerConfID, text_of(connection.stFocus.acServerConfID));
    copy_text(info.acRemProductID, text_of(connection.acRemProductID));
    copy_text(info.acRemVersionID, text_of(connection.acRemVersionID));
    info.ulBandWidth = connection.ulBandWidth;
    info.enProtocol = connection.enProtocol;
    info.bIsIPCall = came_straight(connection);
    info.enTransportType = client_transport(connection.enTransport);
    return info;
}

}  // namespace zan
