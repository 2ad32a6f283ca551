// Before every offer and answer the signalling hears what this side of the call can send and receive.

#include <algorithm>

#include "adapters/protocol/capability_records.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_media.h"
#include "calls/media/caps_from_config.h"
#include "calls/media/caps_to_adapter.h"
#include "calls/media/codec_catalogue.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

enum BfcpTransport : uint32_t { bfcp_udp = 1, bfcp_tcp = 2, bfcp_tls = 4 };

// Where little bandwidth is left the sound takes less of it; when no picture is offered it has room enough.
void order_audio(const MediaSettings& settings, const CALL_S_CAP_CONTROL& control, CallMediaState& media) {
    uint32_t bandwidth = settings.lower_bandwidth + 1;
    if (control.bSetVideo) {
        // What was chosen with the far end stays, until there is a picture more to carry.
        if (media.capabilities_compared && !control.bVideoAdded) return;
        bandwidth = media.local_bandwidth;
        if (media.peer_bandwidth && (!bandwidth || media.peer_bandwidth < bandwidth)) bandwidth = media.peer_bandwidth;
        // The picture will give way first.
        if (bandwidth && bandwidth <= settings.lowest_bandwidth) bandwidth = settings.lowest_bandwidth + 1;
    }
    order_audio_for_bandwidth(settings, bandwidth, media.capabilities);
}

void offer_user_input(const CALL_S_AUDIO_SETTING& audio, bool is_h323, PA_S_LOCAL_CAPS& caps) {
    caps.UserInputCaps.bDtmf = audio.bDtmf != 0;
    caps.UserInputCaps.bRFC2833 = is_h323 || audio.bTelephoneEvent;
    caps.UserInputCaps.bBasicString = audio.bDtmfFurther != 0;
    caps.UserInputCaps.ucRfc2833PT = static_cast<uint8_t>(audio.ulTelephoneEventPt);
}

}  // namespace

uint32_t CallBasicSetLocalCaps(CALL_S_BASIC_CALL& call, const CALL_S_CAP_CONTROL* control) {
    if (!control) return CALL_E_ERR_PARAM_ERROR;
    const MediaSettings* settings = CallConfigGetMediaCfg(call.account);
    const CallSettings* call_settings = CallConfigGetCallRegion(call.account);
    if (!settings || !call_settings) {
        LOG_ERROR("account %u has no media settings", call.account);
        return CALL_E_ERR_CONFIG_ERROR;
    }
    const bool is_h323 = call.enProtocol == protocol_h323;
    const H323AccountSettings* h323 = is_h323 ? CallConfigGetH323Account(call.account) : nullptr;
    if (is_h323 && !h323) {
        LOG_ERROR("Get Call ID(0x%x) get account Error", call.ulCallID);
        return CALL_E_ERR_ERROR;
    }

    CallMediaState& media = call.media;
    media.local_bandwidth = media.capabilities.total_bandwidth;
    if (settings->low_bandwidth_ability) order_audio(*settings, *control, media);
    if (call_settings->firewall_mode == 1) media.capabilities.bfcp.ulTransport = bfcp_udp;

    PA_S_LOCAL_CAPS caps;
    caps.ulTotalBandWidth = media.local_bandwidth;
    copy_text(caps.acSessionInfo, text_of(settings->sdp_origin.user_name));
    caps.AudioCaps = audio_offer(media.capabilities, *settings);
    caps.enDir = {call.hold.directions.audio, dir_inactive, dir_inactive, dir_inactive};
    caps.stFecSet.bFecSupportAudio = settings->audio_fec;
    caps.stBfcp = {media.capabilities.bfcp.ulTransport, media.capabilities.bfcp.ulRole,
                   media.capabilities.bfcp.ulSetup};
    offer_user_input(media.capabilities.audio, is_h323, caps);
    if (h323) caps.enH235Policy = h323->h235_policy;

    PA_S_CAP_PRIORITY priority;
    std::ranges::transform(codec::ranked_audio, priority.aAudioCapOrder.begin(),
                           [&](codec::Audio codec) { return media.capabilities.audio_priority[codec]; });
    priorities_to_ranks(priority.aAudioCapOrder);

    const uint32_t result =
        PA_SetLocalCaps(call.ulConnectionId, call.enProtocol, &caps, &priority, control->bUpdateSrtp);
    if (result) LOG_WARNING("PA_SetLocalCaps failed[%u]", result);
    return result;
}

uint32_t callBasicResetBfcpCapByConfig(CALL_S_BASIC_CALL* call) {
    const CallSettings* settings = CallConfigGetCallRegion(call->account);
    if (!settings) return CALL_E_ERR_CONFIG_ERROR;
    if (!CallConfigGetBfcpEnable(call->account)) return 0;

    uint32_t transport = 0;
    uint32_t tls_mode = 0;
    CallConfigGetBfcpTlsCfg(call->account, &transport, &tls_mode);
    if (tls_mode != 0) return 0;
    const bool through_firewall = settings->firewall_mode == 1 || settings->firewall_mode == 2;
    call->media.capabilities.bfcp.ulTransport = through_firewall ? uint32_t{bfcp_udp} : transport;
    return 0;
}

}  // namespace zan
