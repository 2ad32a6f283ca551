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

Result open_audio_channel(Call& call, const media::ChannelRecord& channel) {
    CallMediaState& media = call.media;
    const media::Direction direction = channel.direction;
    if (direction > media::send_receive) return CALL_E_ERR_PARAM_ERROR;
    media.last_parameters[media::audio][direction] = channel;
    auto& rates = media.bandwidth.rates[media::audio];
    if (direction != media::send) rates[media::receive] = channel.bandwidth;
    if (direction != media::receive) rates[media::send] = channel.bandwidth;

    ChannelState& state = media.channels[media::audio][direction];
    stop_coding(call, media::audio, direction);
    if (const uint32_t result = media::open_channel(call.media_session, channel)) {
        LOG_ERROR("MEDIA_OpenChannel fail, ret:0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    state.open = true;
    if (channel.is_virtual_channel) return 0;

    tell_client(call, media::audio, direction, ChannelEvent::opened);
    if (const Result error = start_coding(call, media::audio, direction)) return error;
    LOG_INFO("Open audio chan success, callID:0x%x, dir:%u", call.id, direction);

    if (is_in_local_conference(call)) logged(mix_into_local_conference(call));
    tell(events::srtp_state, call.id, channel.srtp_encrypted);
    tell_media_address(call);
    return 0;
}

Result mix_into_local_conference(Call& call) {
    const bool mixed = config::local_conference_mixes_audio(call.account);
    const uint32_t joined = mixed ? media::set_audio_mixing(call.media_session, true) : 0;
    if (joined)
        LOG_ERROR("Join Local conf Error, lret(0x%x)", joined);
    else
        call.in_local_conference = true;

    constexpr uint32_t receive_only_mode = 2;
    if (call.media.negotiated.ulAudioSendMode == receive_only_mode)
        return media::set_conference_mute(call.media_session, true);
    return call.conference.muted ? mute_local_conferee(call) : unmute_local_conferee(call);
}

}  // namespace zan
