// The sound of a call: its channel starts to run, alone or as a voice of the local conference.

#include "calls/call_record.h"
#include "calls/conference/local_conference.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/channels.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t open_audio_channel(CALL_S_BASIC_CALL& call, const media::ChannelRecord& channel) {
    CallMediaState& media = call.media;
    const uint32_t direction = channel.enDir;
    if (direction > media::send_receive) return CALL_E_ERR_PARAM_ERROR;
    media.last_parameters[media::audio][direction] = channel;
    if (direction != media::send) media.rates.audio_receive = channel.uiBandwidth;
    if (direction != media::receive) media.rates.audio_send = channel.uiBandwidth;

    ChannelState& state = media.channels[media::audio][direction];
    if (state.started) MEDIA_StopChannel(call.ulMediassd, media::audio, direction);
    state.started = 0;
    if (const uint32_t result = MEDIA_OpenChannel(call.ulMediassd, &channel)) {
        LOG_ERROR("MEDIA_OpenChannel fail, ret:0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    state.open = 1;
    if (channel.bIsVirtualChan) return 0;

    tell_client(call, channel, ChannelEvent::opened);
    if (const uint32_t result = MEDIA_StartChannel(call.ulMediassd, media::audio, direction)) {
        LOG_ERROR("MEDIA_StartChannel fail, ret:0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    state.started = 1;
    LOG_INFO("Open audio chan success, callID:0x%x, dir:%u", call.ulCallID, direction);

    if (CallBasicCallIsInLConf(call)) CallBasicSetAudioChanMix(call);
    tell(events::srtp_state, call.ulCallID, channel.bSrtpEncrypted);
    tell_media_address(call);
    return 0;
}

uint32_t CallBasicSetAudioChanMix(CALL_S_BASIC_CALL& call) {
    const bool mixed = CallConfigIsLocalConfAudioMixOn(call.account);
    const uint32_t joined = mixed ? MEDIA_SetMixAudio(call.ulMediassd, 1) : 0;
    if (joined)
        LOG_ERROR("Join Local conf Error, lret(0x%x)", joined);
    else
        call.bIsInLocalConference = true;

    constexpr uint32_t receive_only_mode = 2;
    if (call.media.negotiated.ulAudioSendMode == receive_only_mode) return MEDIA_SetConfMute(call.ulMediassd, 1);
    return call.service.muted_by_conference ? CallBasicMuteLocalConferee(call) : CallBasicUnMuteLocalConferee(call);
}

}  // namespace zan
