/*
 * Opens agreed picture streams on the media engine, changes their rate while they run, and pauses
 * them. run_picture comes first: it marks the stream as open in call.media, and the other two
 * leave a stream alone that isn't open. change_rate takes a snapshot of the engine's records,
 * changes the one it needs and hands it back only if it differs from before. What was agreed on
 * stays untouched in last_parameters and is the base of each later change.
 */
#include "calls/media/picture_channel.h"

#include <algorithm>

#include "calls/call_refusals.h"
#include "calls/media/channels.h"
#include "calls/media/devices.h"
#include "calls/media/picture_fitting.h"
#include "calls/presentation/wireless.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The result points into `channels`, so writing to it changes the caller's snapshot, which has to
// outlive it. Whatever isn't main video counts as the presentation.
media::ChannelRecord& in(media::ChannelInfo& channels, media::MediaType stream, media::Direction direction) {
    if (stream == media::main_video) return direction == media::receive ? channels.video_receive : channels.video_send;
    return direction == media::receive ? channels.presentation_receive : channels.presentation_send;
}

bool follows_line(const Call& call) {
    const CallSettings* settings = config::call_settings_of(call.account);
    return settings && settings->adjusts_bandwidth;
}

// Expects a channel that is open already. If coding can't start, the channel is closed again, so
// that none stays open without coding.
Result start(Call& call, const media::ChannelRecord& channel) {
    const auto [stream, direction] = std::pair(channel.media_type, channel.direction);
    if (const Result error = start_coding(call, stream, direction)) {
        close_channel(call, stream, direction);
        return error;
    }
    LOG_INFO("picture of call 0x%x: %s, %ux%u@%u, %u kbit/s", call.id, direction == media::receive ? "in" : "out",
             channel.video_parameters.frame_width, channel.video_parameters.frame_height,
             channel.video_parameters.frame_rate, channel.bandwidth);
    return 0;
}

}  // namespace

// The two picture limits are the fields that show_pictures raises to the largest rate among a
// stream's formats.
BandwidthLimits bandwidth_limits(const Call& call) {
    const CALL_S_USER_CAP_SET& agreed = call.media.negotiated;
    return {agreed.totalbandwidth, agreed.video_comm, agreed.aux_comm_bandwidth};
}

bool sound_shares_bandwidth(const Call& call) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    return settings && settings->bandwidth_policy.is_video_bw_include_audio;
}

Result run_picture(Call& call, const media::ChannelRecord& channel) {
    const auto [stream, direction] = std::pair(channel.media_type, channel.direction);
    tell_client(call, stream, direction, ChannelEvent::opened);

    // Coding that still runs ends before the channel is opened with the new record; start() begins
    // it anew.
    stop_coding(call, stream, direction);
    if (const uint32_t result = media::open_channel(call.media_session, channel)) {
        LOG_ERROR("MEDIA_OpenChannel fail, ret:0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    // Set before coding starts, so that a failing start() closes a stream that is already marked
    // as open.
    call.media.channels[stream][direction].open = true;
    return start(call, channel);
}

Result change_rate(Call& call, media::MediaType stream, media::Direction direction, uint32_t rate,
                   bool beside_presentation) {
    const auto& agreed = call.media.last_parameters[stream][direction];
    // Some far ends go on asking for less while they hold the call, and the stream is closed.
    if (rate == 0 || !agreed || agreed->bandwidth == 0 || !call.media.is_open(stream, direction)) return 0;
    media::ChannelInfo channels;
    if (const uint32_t result = media::get_channel_info(call.media_session, &channels)) {
        LOG_ERROR("MEDIA_GetChannelInfo failed[0x%x]!", result);
        return result;
    }
    media::ChannelRecord& channel = in(channels, stream, direction);
    const media::ChannelRecord before = channel;
    // An earlier change may have lowered the frame rate in the engine's record. Starting from the
    // agreed one lets it rise again with the rate.
    const uint32_t frame_rate = agreed->video_parameters.frame_rate;
    channel.video_parameters.sender_presentation = beside_presentation;
    // Without following the line the agreed rate is the ceiling: with 1024 agreed, a request for
    // 2000 gives 1024 and one for 512 gives 512. An account that follows the line sends at the
    // requested rate as it is; when it receives, the rate stays and only sender_presentation can
    // change.
    if (!follows_line(call)) {
        channel.bandwidth = std::min(rate, agreed->bandwidth);
        if (direction == media::send) fit_picture(call, channel, frame_rate);
    } else if (direction == media::send) {
        channel.bandwidth = rate;
        follow_line(call, channel, frame_rate);
    }
    if (channel == before) return 0;

    // Needs the final rate, as it takes its share from that. What it writes comes too late to
    // count as a change above.
    if (direction == media::send) leave_room_for_encryption(call, channel);
    LOG_INFO("picture of call 0x%x: %u instead of %u kbit/s, %ux%u@%u", call.id, channel.bandwidth, before.bandwidth,
             channel.video_parameters.frame_width, channel.video_parameters.frame_height,
             channel.video_parameters.frame_rate);
    if (const uint32_t result = media::update_channel(call.media_session, channel)) {
        LOG_ERROR("MEDIA_UpdateChannel failed[0x%x]!", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    // Only once the engine has taken the rate, so that the device isn't told of one that was
    // refused.
    if (stream == media::presentation && direction == media::send) tell_device_rate(call, channel.bandwidth);
    return 0;
}

// The mark for an open stream isn't touched, so change_rate still reaches a paused one. A stream
// that isn't open gives success, but a call that isn't connected is refused before that is looked
// at.
Result pause_picture(Call& call, media::Direction direction, bool on) {
    if (!call.connected()) return refuse_in_state(call);
    if (!call.media.is_open(media::main_video, direction)) return 0;
    const auto change = on ? media::stop_channel : media::start_channel;
    return change(call.media_session, media::main_video, direction) ? uint32_t{CALL_E_ERR_MEDIA_ERROR} : 0;
}

}  // namespace zan
