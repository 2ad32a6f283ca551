// The picture of a call: one direction of it opens, fitted to what the line, the far end and the account allow.

#include <algorithm>

#include "adapters/media/media_adapter.h"
#include "calls/media/channels.h"
#include "calls/media/devices.h"
#include "calls/media/flow_control.h"
#include "calls/media/picture_channel.h"
#include "calls/media/picture_fitting.h"
#include "calls/windows/windows.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using media::main_video;

void prepare_sending(Call& call, const MediaSettings& settings, media::ChannelRecord& channel) {
    engine::fit_picture_to_far_end(&channel.video_parameters);
    uint32_t& adapted = call.media.adapted.rates[main_video];
    if (adapted == 0) adapted = channel.bandwidth;
    channel.video_parameters.slice_size = settings.capture_slice_size;
}

// The presentation has its part of the bandwidth already.
void leave_bandwidth_to_others(Call& call, const MediaSettings& settings, media::ChannelRecord& channel,
                               media::Direction direction) {
    if (!settings.bandwidth_policy.is_video_bw_subduct_aux) return;
    BandwidthShare& share = call.media.bandwidth;
    const BandwidthLimits limits = bandwidth_limits(call);
    const bool with_sound = sound_shares_bandwidth(call);
    if (direction == media::send)
        share_sending(share, limits, main_video, channel.bandwidth, with_sound);
    else
        share_receiving(share, limits, main_video, channel.bandwidth);
    channel.bandwidth = take_waiting(share, limits, main_video, direction, with_sound);
}

void fit_received(Call& call, const MediaSettings& settings, media::ChannelRecord& channel) {
    const uint32_t frame_rate = channel.video_parameters.frame_rate;
    leave_bandwidth_to_others(call, settings, channel, media::receive);
    if (!uses_resolution_table(call, main_video)) fit_picture(call, channel, frame_rate);
}

void fit_sent(Call& call, const MediaSettings& settings, media::ChannelRecord& channel) {
    const uint32_t frame_rate = channel.video_parameters.frame_rate;
    leave_bandwidth_to_others(call, settings, channel, media::send);
    const bool chooses = settings.video.clarity_fluency || settings.policy_of_20_frames;
    const bool has_size = channel.video_parameters.frame_width && channel.video_parameters.frame_height;
    if (!uses_resolution_table(call, main_video) && (chooses || !has_size)) {
        if (config::call_settings_of(call.account)->adjusts_bandwidth)
            follow_line(call, channel, frame_rate);
        else
            fit_picture(call, channel, frame_rate);
    }
    leave_room_for_encryption(call, channel);
    if (settings.bandwidth_policy.is_video_bw_subduct_aux) tell_rates_soon(call);
}

void keep_least(const Call& call, const MediaSettings& settings, media::VideoParams& video) {
    if (uses_resolution_table(call, main_video)) return;
    if (const uint32_t least = settings.video.frame_rate.min_frame_rate)
        video.min_frame_rate = std::min(least, video.frame_rate);
    const uint32_t least_rate = settings.video.data_rate.min_data_rate;
    if (least_rate && least_rate < video.max_data_rate) video.min_data_rate = least_rate;
}

// The own picture was shown to the caller while it rang: the same stream now goes to the far end.
Result turn_preview_into_call(Call& call, const media::ChannelRecord& channel) {
    tell_client(call, main_video, media::send, ChannelEvent::opened);
    bool& is_open = call.media.channels[main_video][media::send].open;
    is_open = true;
    if (const uint32_t result = media::update_channel(call.media_session, channel)) {
        LOG_ERROR("MEDIA_UpdateChannel fail, ret:0x%x", result);
        is_open = false;
        return CALL_E_ERR_MEDIA_ERROR;
    }
    call.media.preview_open = false;
    return start_coding(call, main_video, media::send);
}

}  // namespace

Result open_video_channel(Call& call, const media::ChannelRecord& agreed) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    if (!settings || !config::call_settings_of(call.account)) {
        LOG_ERROR("account %u has no media settings", call.account);
        return CALL_E_ERR_CONFIG_ERROR;
    }
    if (agreed.direction > media::send_receive) return CALL_E_ERR_PARAM_ERROR;
    media::ChannelRecord channel = agreed;
    media::VideoParams& video = channel.video_parameters;
    if (channel.as_bandwidth) call.media.negotiated.video_comm = std::min(channel.bandwidth, channel.as_bandwidth);
    if (channel.direction == media::send) prepare_sending(call, *settings, channel);
    call.media.last_parameters[main_video][channel.direction] = channel;

    fit_decoders(call, channel);
    if (channel.direction != media::send) fit_received(call, *settings, channel);
    if (channel.direction != media::receive) fit_sent(call, *settings, channel);
    keep_least(call, *settings, video);
    choose_steps(call, channel);
    keep_reserve(call, channel);

    if (channel.direction != media::send) expect_pictures(call);
    if (call.media.preview_open && channel.direction == media::send) return turn_preview_into_call(call, channel);
    return run_picture(call, channel);
}

}  // namespace zan
