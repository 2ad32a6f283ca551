/*
 * Fits the pictures of a call to the rates that the far end asks for or announces, and tells it
 * the rates used here. A request acts on what is sent, an indication on what is received; both
 * wait a moment, are limited by what the call can carry and end in change_rate. Reports to the far
 * end take the sending rates from the call's bandwidth shares. Those shares, the waiting rates and
 * the adapted rates live in the call, so they outlast the single notice.
 */
#include "calls/media/flow_control.h"

#include <algorithm>

#include "adapters/protocol/h323_operations.h"
#include "calls/find_call.h"
#include "calls/media/picture_channel.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// Notices carry the stream as a plain number. This test comes before the casts to MediaType and
// keeps the sound and other channels out of the tables of rates.
bool is_picture(uint32_t channel_type) {
    return channel_type == media::main_video || channel_type == media::presentation;
}

// An H.323 call is told over its signalling connection, other calls through their media session. A
// failure is only logged and changes no rate.
void tell_rate(Call& call, uint32_t channel_type, uint32_t rate) {
    LOG_DEBUG("Send flowctrl indication, callID:0x%x, chanType:%u, rate:%u", call.id, channel_type, rate);
    const uint32_t result = call.protocol == Protocol::h323
                                ? Result{signalling::tell_flow_control(call.connection, channel_type, rate)}
                                : media::tell_flow_control(call.media_session, channel_type, rate);
    if (result) LOG_WARNING("flow indication of stream %u failed 0x%x", channel_type, result);
}

// A rate of 0 means that the stream has no share yet, so there is nothing to report for it.
void tell_rates(Call& call) {
    for (const uint32_t stream : {media::main_video, media::presentation})
        if (const uint32_t rate = call.media.bandwidth.rates[stream][media::send]) tell_rate(call, stream, rate);
}

// Where the account wants its pictures to follow the line: everything but the sound and the other picture is there to
// be used.
uint32_t follow_request(Call& call, media::MediaType stream, uint32_t rate) {
    // The far end is told the rate it asked for, before the limit below is applied.
    tell_rate(call, stream, rate);
    AdaptedSending& adapted = call.media.adapted;
    const uint32_t other = adapted.rates[stream == media::main_video ? media::presentation : media::main_video];
    const uint32_t sound = call.media.bandwidth.rates[media::audio][media::send];
    // With a total of 1920, 512 for the other picture and 64 for the sound, 1344 are left: a
    // request for 1500 becomes 1344, one for 1000 stays.
    rate = std::min(rate, bandwidth_limits(call).total - other - sound);
    adapted.is_new = true;
    // This compares with the rate kept so far, so it has to come before the new one is stored in
    // the last line.
    adapted.slower = rate < adapted.rates[stream];
    return adapted.rates[stream] = rate;
}

// A rate that comes before its stream waits for it.
uint32_t share_or_keep(Call& call, media::MediaType stream, media::Direction direction, uint32_t rate) {
    BandwidthShare& share = call.media.bandwidth;
    // The rate is noted as waiting in either case. A stream whose share is still 0 gets it back
    // unchanged; otherwise take_waiting works out the share within the limits of the call.
    share.waiting[stream][direction] = rate;
    if (share.rates[stream][direction] == 0) return rate;
    return take_waiting(share, bandwidth_limits(call), stream, direction, sound_shares_bandwidth(call));
}

// Without settings, or for a channel that isn't a picture, the request is dropped without an
// answer.
void send_with(Call& call, uint32_t channel_type, uint32_t rate) {
    const CallSettings* settings = config::call_settings_of(call.account);
    if (!settings || !is_picture(channel_type)) return;
    const auto stream = static_cast<media::MediaType>(channel_type);
    rate = settings->adjusts_bandwidth ? follow_request(call, stream, rate)
                                       : share_or_keep(call, stream, media::send, rate);
    logged(change_rate(call, stream, media::send, rate, call.media.is_started(media::presentation, media::send)));
}

// The received pictures always go through the shares; the setting that lets sending follow the
// line has no say here.
void receive_with(Call& call, uint32_t channel_type, uint32_t rate) {
    if (!is_picture(channel_type)) return;
    const auto stream = static_cast<media::MediaType>(channel_type);
    logged(change_rate(call, stream, media::receive, share_or_keep(call, stream, media::receive, rate), false));
}

// What comes in one bundle with a new channel waits until the channel is there.
template <auto act>
void act_soon(uint32_t call_id, uint32_t channel_type, uint32_t rate) {
    // Only the number of the call is captured, not the call, because it may have ended before the
    // 100 ms are over.
    call_thread::after(100ms, [=] { for_call<act>(call_id, channel_type, rate); });
}

}  // namespace

// The switch holds back requests for the main picture only; those for the presentation pass. If
// the call isn't found, the settings of account 0 are asked.
void on_flow_control_request(uint32_t call_id, uint32_t channel_type, uint32_t rate) {
    LOG_INFO("Flowctrl request notify, callID:0x%x, chanType:%u, rate:%u", call_id, channel_type, rate);
    const Call* call = find_call(call_id);
    const CallSettings* settings = config::call_settings_of(call ? call->account : 0);
    if (channel_type == media::main_video && settings && !settings->video_flow_control) {
        LOG_INFO("The Video Flow Ctrl Switch is Disable,so return!");
        return;
    }
    act_soon<send_with>(call_id, channel_type, rate);
}

void on_flow_control(uint32_t call_id, uint32_t channel_type, uint32_t rate) {
    LOG_INFO("Flowctrl indication notify, callID:0x%x, chanType:%u, rate:%u", call_id, channel_type, rate);
    act_soon<receive_with>(call_id, channel_type, rate);
}

// Each new change starts the wait again, so a run of changes gives one report: changes at 0 and
// 300 ms are told together at 800 ms.
void tell_rates_soon(Call& call) {
    call_thread::cancel(call.timers.tell_rates);
    call.timers.tell_rates = call_thread::after(500ms, [call_id = call.id] { for_call<tell_rates>(call_id); });
}

}  // namespace zan
