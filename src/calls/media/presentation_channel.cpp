// A presentation runs beside the picture of a call: the picture gives it room, and gets it back afterwards.

#include <utility>

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/channels.h"
#include "calls/media/devices.h"
#include "calls/media/flow_control.h"
#include "calls/media/picture_channel.h"
#include "calls/media/picture_fitting.h"
#include "calls/presentation/presentation.h"
#include "calls/presentation/slide_fitting.h"
#include "calls/presentation/wireless.h"
#include "calls/windows/windows.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "events/client_callbacks.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using media::main_video, media::presentation;
using media::receive, media::send;

const CALL_S_CFG_BANDWIDTH_POLICY& policy_of(const Call& call) {
    static constexpr CALL_S_CFG_BANDWIDTH_POLICY usual{0, 1, 0, 0};
    const MediaSettings* settings = config::media_settings_of(call.account);
    return settings ? settings->bandwidth_policy : usual;
}

bool follows_line(const Call& call) { return config::call_settings_of(call.account)->adjusts_bandwidth; }

// What was agreed on as a whole may leave out this direction.
bool is_wanted(const Call& call, media::Direction direction) {
    enum SendMode : uint32_t { inactive = 0, only_sends = 1, only_receives = 2 };
    const uint32_t mode = call.media.negotiated.ulAuxSendMode;
    return mode != inactive && !(direction == receive && mode == only_sends) &&
           !(direction == send && mode == only_receives);
}

// The client may share out the bandwidth its own way, or not want the presentation now.
bool client_agrees(Call& call, media::ChannelRecord& channel) {
    const CALL_S_CALL_EVENT_PROC client = client_callbacks();
    if (channel.direction == send && follows_line(call) && client.open_logic_channel) {
        auto& rates = call.media.adapted.rates;
        client.open_logic_channel(call.id, rates[main_video] + rates[presentation],
                                  call.media.bandwidth.rates[media::audio][send], &rates[main_video],
                                  &rates[presentation]);
        channel.bandwidth = rates[presentation];
    }
    uint32_t goes_on = 1;
    const CALL_S_CHANNEL_QUERY query{call.id, channel.direction == receive};
    if (client.is_open_logic_channel) client.is_open_logic_channel(&query, &goes_on);
    return goes_on != 0;
}

Result make_room_for_receiving(Call& call, media::ChannelRecord& channel) {
    const uint32_t frame_rate = channel.video_parameters.frame_rate;
    BandwidthShare& share = call.media.bandwidth;
    if (policy_of(call).is_video_bw_subduct_aux) {
        share_receiving(share, bandwidth_limits(call), presentation, channel.bandwidth);
        channel.bandwidth = take_waiting(share, bandwidth_limits(call), presentation, receive, false);
    }
    fit_picture(call, channel, frame_rate);
    if (!channel.is_unannounced) make_way_for_call();
    if (!policy_of(call).is_video_bw_subduct_aux_recv) return 0;
    return change_rate(call, main_video, receive, share.rates[main_video][send], true);
}

Result make_room_for_sending(Call& call, media::ChannelRecord& channel) {
    const uint32_t frame_rate = channel.video_parameters.frame_rate;
    const bool is_shared = policy_of(call).is_video_bw_subduct_aux, with_sound = sound_shares_bandwidth(call);
    BandwidthShare& share = call.media.bandwidth;
    if (is_shared) {
        share_anew(share, bandwidth_limits(call), presentation, channel.bandwidth, with_sound);
        channel.bandwidth = take_waiting(share, bandwidth_limits(call), presentation, send, with_sound);
    }
    uint32_t left = share.rates[main_video][send];
    if (follows_line(call)) {
        follow_line(call, channel, frame_rate);
        left = call.media.adapted.rates[main_video];
        call.media.adapted.slower = false;
    } else {
        fit_picture(call, channel, frame_rate);
    }
    if (is_shared) {
        if (const uint32_t result = change_rate(call, main_video, send, left, true)) return result;
        tell_rates_soon(call);
    }
    fit_slides(call, channel);
    present_device(call, channel);
    leave_room_for_encryption(call, channel);
    return 0;
}

// Over H.323 slides go one way at a time: whoever has the right goes first, else whoever comes later.
bool has_way(Call& call, media::Direction direction) {
    const media::Direction opposite = direction == send ? receive : send;
    if (call.protocol != Protocol::h323 || !call.media.is_started(presentation, opposite)) return true;
    if (direction == receive && call.media.presentation.token == PresentationToken::ours) return false;
    on_channel_closed(call, presentation, opposite, false);
    return true;
}

// Some far ends of H.323 want to hear it once more when the slides come.
void tell_owner_again(const Call& call) {
    if (call.protocol != Protocol::h323 || !config::call_settings_of(call.account)->h323_double_token) return;
    const auto [m, t] = call.media.presentation.own_label;
    logged(signalling::tell_presentation_owner(call.connection, call.protocol, m, t));
}

// The picture takes what the presentation had.
void share_among_the_rest(Call& call) {
    CallMediaState& media = call.media;
    const BandwidthLimits limits = bandwidth_limits(call);
    const bool with_sound = sound_shares_bandwidth(call);
    if (!follows_line(call)) {
        share_anew(media.bandwidth, limits, presentation, 0, with_sound);
        take_waiting(media.bandwidth, limits, presentation, send, with_sound);
        return;
    }
    auto& rates = media.adapted.rates;
    rates[main_video] =
        std::min(rates[main_video] + rates[presentation], limits.total - media.bandwidth.rates[media::audio][send]);
    rates[presentation] = 0;
    media.adapted.slower = false;
    media.bandwidth.rates[main_video][send] = rates[main_video];
    media.bandwidth.rates[presentation][send] = 0;
}

}  // namespace

Result open_presentation_channel(Call& call, const media::ChannelRecord& agreed) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    if (!settings || !config::call_settings_of(call.account)) return CALL_E_ERR_CONFIG_ERROR;
    if (agreed.direction > send) return CALL_E_ERR_PARAM_ERROR;
    if (!is_wanted(call, agreed.direction)) {
        LOG_WARNING("the presentation of call 0x%x isn't wanted in direction %u", call.id, agreed.direction);
        return 0;
    }
    if (agreed.direction == receive && call.media.presentation.is_hidden) {
        call.media.presentation.unseen = agreed;
        return 0;
    }
    media::ChannelRecord channel = agreed;
    media::VideoParams& video = channel.video_parameters;
    video.fir_response_interval = settings->data_fir_interval;
    if (channel.direction == send) engine::fit_picture_to_far_end(&video);
    call.media.last_parameters[presentation][channel.direction] = channel;
    fit_decoders(call, channel);
    if (!client_agrees(call, channel) || !has_way(call, channel.direction)) return 0;

    const auto make_room = channel.direction == receive ? make_room_for_receiving : make_room_for_sending;
    if (const uint32_t result = make_room(call, channel)) return result;
    if (call.media.uses_svc) video.max_data_rate = channel.bandwidth;
    if (const uint32_t result = run_picture(call, channel)) {
        if (channel.direction == send) call_thread::post([id = call.id] { for_call<fail_to_present>(id); });
        return result;
    }
    if (channel.direction == send) {
        tell_owner_again(call);
        tell(events::data_sending, call.id);
    } else if (!channel.is_unannounced) {
        call.media.presentation.is_told = true;
        look_at_presentation(call);
        tell(events::data_receiving, call.id);
    }
    return 0;
}

void on_slides_seen(Call& call) {
    if (std::exchange(call.media.presentation.is_told, true)) return;
    make_way_for_call();
    look_at_presentation(call);
    tell(events::data_receiving, call.id);
}

void on_presentation_ended(Call& call, media::Direction direction) {
    const CALL_S_CFG_BANDWIDTH_POLICY& policy = policy_of(call);
    BandwidthShare& share = call.media.bandwidth;
    if (direction == send) {
        on_device_presented(call);
        if (policy.is_video_bw_subduct_aux) share_among_the_rest(call);
        tell_rates_soon(call);
        if (policy.is_video_bw_subduct_aux)
            logged(change_rate(call, main_video, send, share.rates[main_video][send], false));
        return;
    }
    share_receiving(share, bandwidth_limits(call), presentation, 0);
    take_waiting(share, bandwidth_limits(call), presentation, receive, false);
    if (!policy.is_video_bw_subduct_aux_recv) return;
    logged(change_rate(call, main_video, receive, share.rates[main_video][send], false));
}

Result follow_presentation_policy() {
    Call* presents = first_call([](const Call& call) { return call.media.is_started(presentation, send); });
    if (!presents) return 0;
    const uint32_t shared = presents->media.bandwidth.rates[presentation][send];
    const auto& agreed = presents->media.last_parameters[presentation][send];
    return change_rate(*presents, presentation, send, shared || !agreed ? shared : agreed->bandwidth, true);
}

}  // namespace zan
