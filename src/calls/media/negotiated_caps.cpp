// The signalling has compared what both sides can do; the client may have a say before the call goes on with it.

#include <algorithm>

#include "calls/find_call.h"
#include "calls/media/client_capabilities.h"
#include "calls/media/negotiation.h"
#include "calls/media/picture_formats.h"
#include "calls/media/session.h"
#include "calls/presentation/presentation.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/client_callbacks.h"
#include "platform/timers/timers.h"

namespace zan {

namespace {

using std::chrono::milliseconds;
using namespace std::chrono_literals;

// With H.235 a digit sent as an event would travel in the clear.
bool hides_digits(const Call& call) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    return call.protocol == Protocol::h323 && call.media.encrypted && settings && settings->no_dtmf_events_with_h235;
}

const StreamOffer& stream_of(const std::vector<StreamOffer>& streams, media::MediaType kind) {
    static const StreamOffer none{.direction = inactive};
    const auto found = std::ranges::find(streams, kind, &StreamOffer::kind);
    return found == streams.end() ? none : *found;
}

void show_digits(const Call& call, const MediaComparison& result, CALL_S_USER_CAP_SET& set) {
    if (call.protocol == Protocol::sip) {
        set.inband = 1;
        return;
    }
    set.H245 = result.digit_ways & 1;
    set.inband = result.digit_ways >> 3 & 1;
    set.rfc2833 = result.digit_ways >> 5 & 1;
    set.rfc2833pt = result.digit_payload;
}

// Slides leave the picture its room.
uint32_t rate_of_slides(const Call& call) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    const uint32_t wanted = settings ? settings->data.data_rate.data_rate : 0;
    return wanted ? wanted : UINT32_MAX;
}

CALL_S_USER_CAP_SET common_set(const Call& call, const MediaComparison& result) {
    CALL_S_USER_CAP_SET common = shown_capabilities(stream_of(result.common, media::audio));
    show_digits(call, result, common);
    // Some far ends stop the picture and leave its line where it is.
    for (const media::MediaType kind : {media::main_video, media::presentation})
        if (const StreamOffer& picture = stream_of(result.common, kind); picture.direction != inactive)
            show_pictures(picture, common);
    common.aux_tx_bandwidth = std::min(common.aux_comm_bandwidth, rate_of_slides(call));
    common.totalbandwidth = result.bandwidth ? result.bandwidth : common.video_comm;
    common.ulAudioSendMode = client_send_mode(stream_of(result.common, media::audio).direction);
    common.ulVideoSendMode = client_send_mode(stream_of(result.common, media::main_video).direction);
    common.ulAuxSendMode = client_send_mode(stream_of(result.common, media::presentation).direction);
    if (common.rfc2833 && hides_digits(call)) common.rfc2833 = common.rfc2833pt = 0;
    return common;
}

Result ask_client(const Call& call, const MediaComparison& result, CALL_S_USER_CAP_SET& common) {
    const uint32_t call_id = call.id;
    const CALL_S_CALL_EVENT_PROC client = client_callbacks();
    if (client.remote_cap_result) {
        CALL_S_USER_CAP_SET remote = shown_capabilities_of_far_end(stream_of(result.theirs, media::audio));
        show_digits(call, result, remote);
        show_pictures(stream_of(result.theirs, media::main_video), remote);
        show_pictures(stream_of(result.theirs, media::presentation), remote);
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

void follow_call_type(Call& call) {
    const bool has_video =
        std::ranges::any_of(call.media.negotiated.abVideo, [](uint8_t is_there) { return is_there; });
    call.type = call_type(has_video);
    // Nobody presents beside sound alone.
    if (!has_video && call.media.presentation.token == PresentationToken::ours) logged(stop_presenting(call));
}

// What the far end calls its pictures: clients show each in a window of its own.
void label_pictures(Call& call, const std::vector<uint32_t>& sources) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    auto& labels = call.media.svc_labels;
    const size_t count = std::min({sources.size(), std::size(labels), settings ? size_t{settings->svc.recv_count} : 0});
    std::ranges::fill(labels, no_id);
    std::copy_n(sources.begin(), count, labels);
    call.media.uses_svc = count != 0;
}

// A picture in several sizes leaves slides little room: who answers shows fewer of them.
void slow_down_slides(const Call& call, MediaComparison& result) {
    constexpr uint32_t most = 5;  // a second
    if (!call.media.uses_svc || !result.we_answer) return;
    for (StreamOffer& stream : result.common)
        if (stream.kind == media::presentation) stream.frame_rate = std::min(stream.frame_rate, most);
}

void follow_new_key(Call& call, const MediaComparison& result) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    if (!result.is_encrypted || !result.key_changed || call.media.key_update_running) return;
    if (!settings || !settings->srtp_key_changes) return;

    // Two sides that each renew their key whenever the other does would never stop.
    std::optional<milliseconds>& last = call.media.key_renewed_at;
    if (last && timers::now() - *last < 10s) return;
    last = timers::now();
    // The far end's own change has to be confirmed first.
    call_thread::after(500ms, [id = call.id] { logged(for_call<renew_local_srtp_key>(id)); });
}

// The far end has agreed to them too late.
void leave_out_pictures(MediaComparison& result) {
    for (StreamOffer& stream : result.common)
        if (stream.kind != media::audio) stream = {.kind = stream.kind, .direction = inactive};
}

}  // namespace

void on_capabilities_agreed(Call& call, MediaComparison* result) {
    const uint32_t call_id = call.id;
    if (!result) {
        LOG_ERROR("Get Call ID(0x%x) Error", call_id);
        return;
    }
    if (call.media.mutes.unseen) leave_out_pictures(*result);
    CALL_S_USER_CAP_SET common = common_set(call, *result);
    const uint32_t refused = ask_client(call, *result, common);
    if (refused == 0)
        for (StreamOffer& stream : result->common) {
            if (stream.kind == media::audio) take_out(common, stream);
            if (stream.kind != media::audio) take_changes(common, stream);
        }
    LOG_DEBUG("common capset of call 0x%x: %s; %s; %u kbit/s", call_id, sound_codecs_in(common).c_str(),
              picture_formats_in(common).c_str(), common.totalbandwidth);

    CallMediaState& media = call.media;
    media.negotiated = common;
    media.capabilities_compared = true;
    follow_call_type(call);
    label_pictures(call, stream_of(result->common, media::main_video).sources);
    slow_down_slides(call, *result);
    follow_new_key(call, *result);
    // Who was called waits for the caller's own changes.
    if (result->floor_refused) offer_other_floor_transport(call);
    const bool answers_offer = call.is_incoming && call.have_sdp && call.pending != Pending::add_video;
    if (!answers_offer) fit_to_low_bandwidth(call, stream_of(result->common, media::audio), result->bandwidth);
}

}  // namespace zan
