// The sound of a call: its channel starts to run.

#include "calls/call_record.h"
#include "calls/media/channels.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "events/call_media.h"
#include "zan_call/errors.h"

namespace zan {

Result open_audio_channel(Call& call, const media::ChannelRecord& channel) {
    CallMediaState& media = call.media;
    const media::Direction direction = channel.direction;
    // Checked before it serves as an index: send_receive is the highest direction that the arrays
    // have a place for.
    if (direction > media::send_receive) return CALL_E_ERR_PARAM_ERROR;
    media.last_parameters[media::audio][direction] = channel;
    auto& rates = media.bandwidth.rates[media::audio];
    // A channel that carries both ways passes both tests and sets both rates; one that only sends
    // leaves the receiving rate as it was, and the other way round.
    if (direction != media::send) rates[media::receive] = channel.bandwidth;
    if (direction != media::receive) rates[media::send] = channel.bandwidth;

    ChannelState& state = media.channels[media::audio][direction];
    // Coding stops before the channel is opened anew with other parameters, and starts again only
    // when the media engine has taken them and the state says open.
    stop_coding(call, media::audio, direction);
    if (const uint32_t result = media::open_channel(call.media_session, channel)) {
        LOG_ERROR("MEDIA_OpenChannel fail, ret:0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    state.open = true;

    tell_client(call, media::audio, direction, ChannelEvent::opened);
    if (const Result error = start_coding(call, media::audio, direction)) return error;
    LOG_INFO("Open audio chan success, callID:0x%x, dir:%u", call.id, direction);

    tell(events::srtp_state, call.id, channel.srtp_encrypted);
    tell_media_address(call);
    return 0;
}

}  // namespace zan
