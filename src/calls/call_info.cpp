/*
 * Turns what is known of a call into the flat record that clients get, and sends it. A Call is
 * taken apart by the fill functions, a ConnectionInfo directly in its own info_of; both share the
 * helpers for address, alert and number so that clients see the same form. Each record starts as
 * all zeros, so a field that is skipped reads as 0 or as empty text. tell_state builds a fresh
 * record for each event and adds the reason last.
 */
#include "calls/call_info.h"

#include <cstring>

#include "calls/call_party_info.h"
#include "calls/media/figures.h"
#include "calls/media/session.h"
#include "calls/steps/tell_operations.h"
#include "common/text.h"
#include "config/telephone_system.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/calls.h"

namespace zan {
namespace {

// The client numbers the kinds of ringing with one gap.
uint32_t alert_type_of_client(uint32_t kind) {
    // 1 to 5 stay as they are, 6 becomes 7 and 7 becomes 8, so clients don't get a 6 from here.
    // Anything else, 0 or 9 for instance, becomes 0.
    if (kind >= 1 && kind <= 5) return kind;
    return kind == 6 ? 7 : kind == 7 ? 8 : 0;
}
// Must match what kind 7 is turned into above, or the text of an alert would no longer reach the
// client.
constexpr uint32_t alert_with_text = 8;

std::string_view without_outgoing_prefix(uint32_t account, std::string_view number) {
    // The first mark counts: 12***3456 becomes 3456 if the account has an outgoing prefix and
    // stays whole if not. The configuration is read only when there is a mark. The result is a
    // view into `number`, so it must be copied before that text goes away.
    const size_t mark = number.find("***");
    const bool has_prefix = mark != number.npos && config::telephone_system(account).has_outgoing_prefix;
    return has_prefix ? number.substr(mark + 3) : number;
}

void fill_address(CALL_S_CALL_STATE_INFO& state, const IpAddress& address) {
    // The family is copied as a number: 0 reads as not IPv6, anything else as IPv6.
    state.bIsIPv6 = address.family;
    // The copy below takes as many bytes as the client's field has; with unequal sizes it would
    // read past the address or cut it short.
    static_assert(sizeof state.aucIpAddr == sizeof address.address);
    memcpy(state.aucIpAddr, &address.address, sizeof state.aucIpAddr);
}

void fill_alert(CALL_S_CALL_STATE_INFO& state, uint32_t kind, std::string_view text) {
    state.enAlertType = alert_type_of_client(kind);
    if (state.enAlertType == alert_with_text) copy_text(state.acOtherAlertInfo, text);
}

void fill_state(CALL_S_CALL_STATE_INFO& state, const Call& call) {
    const RemoteParty& peer = call.remote;
    state.ulSipAccountID = call.account;
    state.ulCallID = call.id;
    state.enCallType = as_number(call.type);
    state.enCallState = as_number(call.state);
    const PresentationState& presentation = call.media.presentation;
    state.enAuxTokenState = as_number(presentation.token);
    state.ucM = presentation.own_label.m;
    state.ucT = presentation.own_label.t;
    copy_text(state.acTelNum, without_outgoing_prefix(call.account, peer.number));
    copy_text(state.acDisplayName, peer.name);
    fill_address(state, peer.address);
    state.bIsDomain = peer.addressed_by_domain;
    copy_text(state.acDomainIp, peer.domain);
    // No reason is known here; tell_state writes its own over this once the record is built.
    state.ulReasonCode = 0;
    state.ulCause = 0;
    state.bIsIn = call.is_incoming;
    // Compares by order, so the states from `ended` onwards must stay last in CallState. Before
    // that, the flag remains 0 even if by_peer is already set.
    state.bIsPassiveEnd = call.end.by_peer && call.state >= CallState::ended;
    fill_alert(state, call.alert_kind, call.alert_text);
    state.bIsAccept = call.answered;
    state.bIsTimeout = call.end.timed_out;
    state.bIsInLocalConf = call.in_local_conference;
    state.bIsInBridgeConf = call.line.in_bridge;
    state.bCompletedElsewhere = call.end.completed_elsewhere;
    state.bIsAutoAnswer = call.auto_answer;
    state.ulAutoAnswerTime = call.auto_answer_time;
    state.bIsPaging = call.paging;
    state.bHaveSDP = call.have_sdp;
}

void fill_line(CALL_S_CALL_INFO& info, const SharedLine& line) {
    info.bIsShareLine = line.is_shared;
    // The ids and the boss number stay 0 and empty for a line that isn't shared; 0 there doesn't
    // name a line.
    if (!line.is_shared) return;
    info.ulSCALineID = line.id;
    info.ulBossLineID = line.boss_line;
    copy_text(info.acBossNum, line.boss_number);
}

void fill_conference(CALL_S_CALL_INFO& info, const CallConferenceState& conference) {
    info.bIsFocus = conference.focus;
    // Type and id describe the far end's conference server and are left empty without one. Media,
    // topology and text are passed on either way.
    if (conference.focus) {
        copy_text(info.acServerConfType, conference.type);
        copy_text(info.acServerConfID, conference.server_id);
    }
    info.ulConfMediaType = conference.media;
    info.enConfTopology = conference.topology;
    copy_text(info.acConfText, conference.text);
}

void fill_media(CALL_S_CALL_INFO& info, const Call& call) {
    // Sound calls aren't asked and keep 0. A failed query is set back to 0, in case it left
    // something in the field.
    if (call.is_video() && get_video_orientation(call, &info.ulOrientType) != 0) info.ulOrientType = 0;
    const SoundAddresses addresses = addresses_of(call);
    copy_text(info.acLocalAddr, addresses.local);
    copy_text(info.acRemoteAddr, addresses.remote);
    info.bIsLowBWSwitchToAudio = call.media.turned_to_audio;
    info.bIsProtocolEncrypt = call.media.encrypted;
    info.bIsSvcCall = call.media.uses_svc;
    if (call.media.uses_svc)
        for (size_t i = 0; i < std::size(info.aulSvcLable); ++i)
            if (call.media.svc_labels[i] != no_id) {
                // Each label keeps its own place, and places without one stay 0. Labels 5, none, 7
                // give 5, 0, 7 with a count of 2, so the count isn't the index of the last label.
                info.aulSvcLable[i] = call.media.svc_labels[i];
                ++info.ucSvcLableCount;
            }
    info.enAudioSendMode = call.media.negotiated.ulAudioSendMode;
    info.enVideoSendMode = call.media.negotiated.ulVideoSendMode;
    info.enDataSendMode = call.media.negotiated.ulAuxSendMode;
}

}  // namespace

CALL_S_CALL_INFO info_of(const Call& call) {
    // The braces zero the record; the label count in fill_media and all skipped fields rely on
    // that.
    CALL_S_CALL_INFO info{};
    const RemoteParty& peer = call.remote;
    fill_state(info.stCallStateInfo, call);
    fill_line(info, call.line);
    fill_conference(info, call.conference);

    info.enUriType = as_number(call.uri_type);
    info.bIsFwdCallForbidden = call.forwarded.forbidden;
    info.bIsFwdCall = call.forwarded.is_forwarded;
    if (call.forwarded.is_forwarded) {
        copy_text(info.acFwdFromNum, call.forwarded.number);
        copy_text(info.acFwdFromName, call.forwarded.name);
        info.ulFwdReason = call.forwarded.kind;
    }
    copy_text(info.acTelNumTel, peer.tel_number);
    copy_text(info.acDisplayNameTel, peer.tel_name);
    info.bIsReplaceCall = call.is_replacing;
    info.ulReplaceCallID = call.replaced_call;
    info.bRmtCtrl = call.remote_control;
    info.bIsEmergencyCall = call.emergency;
    copy_text(info.acRemProductID, peer.product);
    copy_text(info.acRemVersionID, peer.version);
    copy_text(info.acRemSiteName, peer.display_name);
    info.ulBandWidth = call.bandwidth;
    info.enProtocol = as_number(call.protocol);
    info.bIsIPCall = call.from_stranger;
    // Copied unchanged, so the call must already hold the client's number for it; the connection's
    // own value goes through client_transport first.
    info.enTransportType = call.transport;
    fill_media(info, call);
    return info;
}

CALL_S_CALL_INFO info_of(const ConnectionInfo& connection) {
    CALL_S_CALL_INFO info{};
    CALL_S_CALL_STATE_INFO& state = info.stCallStateInfo;
    state.ulSipAccountID = connection.account;
    // There is no call behind this record, so the state is fixed and ulCallID stays 0.
    state.enCallState = CALL_E_CALL_STATE_END;
    state.enCallType = as_number(call_type(connection.is_video));
    state.bIsIn = 1;
    fill_alert(state, connection.alert_type, text_of(connection.other_alert));
    state.bIsAutoAnswer = connection.auto_answer;
    state.ulAutoAnswerTime = connection.auto_answer_time;
    state.bIsPaging = connection.is_paging;
    // Turned round: the connection notes that an offer is missing, the client is told that there
    // is one.
    state.bHaveSDP = !connection.without_offer;
    copy_text(state.acTelNum, without_outgoing_prefix(connection.account, text_of(connection.number)));
    copy_text(state.acDisplayName, text_of(connection.display_name));
    fill_address(state, connection.remote_address);
    state.bIsDomain = connection.addressed_by_domain;
    copy_text(state.acDomainIp, text_of(connection.domain));

    info.enUriType = as_number(connection.uri_type);
    info.bIsFwdCall = connection.is_forwarded;
    if (connection.is_forwarded) {
        // Filled only for a forwarded connection, whereas a Call passes on its forbidden flag in
        // either case.
        info.bIsFwdCallForbidden = connection.forwarder.was_last;
        info.ulFwdReason = connection.forwarder.reason;
        copy_text(info.acFwdFromNum, text_of(connection.forwarder.from_number));
        copy_text(info.acFwdFromName, text_of(connection.forwarder.from_name));
    }
    copy_text(info.acTelNumTel, text_of(connection.tel_number));
    copy_text(info.acDisplayNameTel, text_of(connection.tel_display_name));
    info.bIsReplaceCall = connection.is_replacing;
    info.ulReplaceCallID = connection.replaced_call;
    info.bRmtCtrl = connection.remote_control;
    info.bIsFocus = connection.focus.is_focus;
    // Copied whether or not the far end is a focus, unlike in fill_conference; bIsFocus tells
    // which it is.
    copy_text(info.acServerConfType, text_of(connection.focus.conference_type));
    copy_text(info.acServerConfID, text_of(connection.focus.conference_id));
    copy_text(info.acRemProductID, text_of(connection.remote_product));
    copy_text(info.acRemVersionID, text_of(connection.remote_version));
    info.ulBandWidth = connection.bandwidth;
    info.enProtocol = as_number(connection.protocol);
    // Also turned round: what didn't come through a server counts as an IP call, as from_stranger
    // does for a Call.
    info.bIsIPCall = !connection.through_server;
    info.enTransportType = client_transport(connection.transport);
    return info;
}

void tell_state(const Call& call, StateOfCall event, uint32_t reason) {
    CALL_S_CALL_INFO info = info_of(call);
    // Must follow info_of, which sets the reason to 0.
    info.stCallStateInfo.ulReasonCode = reason;
    tell(event, call.id, info);
}

void tell_state_to_all(const Call& call, StateOfCall event, uint32_t reason) {
    // The state goes out first, then the operations, which get just the two ids. tell_state alone
    // leaves the operations out.
    tell_state(call, event, reason);
    tell_operations(event.id, call.id);
}

}  // namespace zan
