// The signalling has compared what both sides can do; the client may have a say before the call goes on with it.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_media.h"
#include "calls/find_call.h"
#include "calls/media/codec_catalogue.h"
#include "calls/media/user_caps.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/client_callbacks.h"
#include "platform/timers/timers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using std::chrono::milliseconds;
using namespace std::chrono_literals;

constexpr uint32_t token_owned = 3;

// With H.235 a digit sent as an event would travel in the clear.
bool hides_digits(const CALL_S_BASIC_CALL& call) {
    const MediaSettings* settings = CallConfigGetMediaCfg(call.account);
    return call.enProtocol == protocol_h323 && call.media.encrypted && settings && settings->no_dtmf_events_with_h235;
}

CALL_S_USER_CAP_SET common_set(const CALL_S_BASIC_CALL& call, const PA_S_CAP_RESULT& result) {
    CALL_S_USER_CAP_SET common = user_caps_from(call.enProtocol, result.stCommon, result);
    common.totalbandwidth = result.ulBandWidth ? result.ulBandWidth : common.video_comm;
    common.ulAudioSendMode = client_send_mode(result.enDir[stream_audio]);
    common.ulVideoSendMode = client_send_mode(result.enDir[stream_video]);
    common.ulAuxSendMode = client_send_mode(result.enDir[stream_aux]);
    if (common.rfc2833 && hides_digits(call)) common.rfc2833 = common.rfc2833pt = 0;
    return common;
}

uint32_t ask_client(uint32_t call_id, const PA_S_CAP_RESULT& result, uint32_t protocol, CALL_S_USER_CAP_SET& common) {
    const CALL_S_CALL_EVENT_PROC& client = client_callbacks();
    if (client.remote_cap_result) {
        CALL_S_USER_CAP_SET remote = user_caps_from(protocol, result.stRemote, result);
        client.remote_cap_result(call_id, &remote);
    }
    if (!client.cap_compare_result) return 0;
    CALL_S_USER_CAP_SET changed = common;
    const uint32_t refused = client.cap_compare_result(call_id, &changed);
    if (refused)
        LOG_ERROR("Notify common cap set fail, callID:0x%x, ret:0x%x", call_id, refused);
    else
        common = changed;
    return refused;
}

void follow_call_type(CALL_S_BASIC_CALL& call) {
    const bool has_video =
        std::ranges::any_of(call.media.negotiated.abVideo, [](uint8_t is_there) { return is_there; });
    call.enCallType = has_video ? CALL_E_CALL_TYPE_VIDEO : CALL_E_CALL_TYPE_AUDIO;
    if (!has_video && call.media.token_state == token_owned) {
        call.media.token_state = 0;
        PA_SendAuxVideoTokenReq(call.ulConnectionId, call.enProtocol, 0);
    }
}

void follow_new_key(CALL_S_BASIC_CALL& call, const PA_S_CAP_RESULT& result) {
    const MediaSettings* settings = CallConfigGetMediaCfg(call.account);
    if (!result.bSrtp || !result.bRemoteKeyChanged || call.media.key_update_running) return;
    if (!settings || !settings->srtp_key_changes) return;

    // Two sides that each renew their key whenever the other does would never stop.
    std::optional<milliseconds>& last = call.media.key_renewed_at;
    if (last && timers::now() - *last < 10s) return;
    last = timers::now();
    // The far end's own change has to be confirmed first.
    call_thread::after(500ms, [id = call.ulCallID] { for_call<CallBasicUpdateLocalSrtpKey>(id); });
}

}  // namespace

uint32_t CallBasicOnCapCmpResult(CALL_S_BASIC_CALL& call, PA_S_CAP_RESULT* result) {
    const uint32_t call_id = call.ulCallID;
    if (!result) {
        LOG_ERROR("Get Call ID(0x%x) Error", call_id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    CALL_S_USER_CAP_SET common = common_set(call, *result);
    const uint32_t refused = ask_client(call_id, *result, call.enProtocol, common);
    if (refused == 0) take_user_caps(common, result->stCommon);
    LOG_DEBUG("common capset of call 0x%x: %s; %s; %u kbit/s", call_id,
              codec::names_of<codec::Audio>(common.abAudio).c_str(),
              codec::names_of<codec::Video>(common.abVideo).c_str(), common.totalbandwidth);

    CallMediaState& media = call.media;
    media.negotiated = common;
    media.capabilities_compared = true;
    media.capabilities.bfcp = {result->stBfcp.ulTransType, result->stBfcp.ulRole, result->stBfcp.ulSetup};
    media.peer_bfcp = result->bRemoteBfcp;
    follow_call_type(call);
    follow_new_key(call, *result);
    return refused;
}

}  // namespace zan
