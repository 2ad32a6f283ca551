#include "platform/sip/sdp/negotiation.h"

#include <algorithm>
#include <memory>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/line.h"
#include "platform/sip/sdp/channels.h"
#include "platform/sip/sdp/media_keys.h"
#include "platform/sip/settings.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/addresses.h"

namespace zan::sip {

namespace {

constexpr StreamIndex rtp_streams[] = {stream_audio, stream_video, stream_aux};

// ---- What this side can do, as lines

std::vector<Codec> codecs_of(const MediaState& state, StreamIndex stream) {
    std::vector<Codec> codecs;
    if (stream == stream_audio) {
        for (const AudioFormat& format : audio_formats(state.local->AudioCaps)) codecs.push_back(format.codec);
    } else {
        const auto& capability = stream == stream_video ? state.local->VideoDecCaps : state.local->SecondVideoDecCaps;
        for (const VideoFormat& format : video_formats(capability)) codecs.push_back(format.codec);
    }
    // In a running call a payload type goes on meaning the same codec.
    const Stream& running = state.agreed.streams[stream];
    for (Codec& codec : codecs)
        if (running.agreed &&
            (stream == stream_audio ? is_same_audio(running.ours, codec) : is_same_video(running.ours, codec)))
            codec.payload = running.ours.payload;
    return codecs;
}

void add_telephone_events(std::vector<Codec>& codecs, uint32_t payload) {
    if (payload) codecs.push_back({payload, telephone_event, 8000, 1, "0-15", {}});
}

// Where this side receives a stream: call control's media session knows.
bool place_stream(const MediaState& state, StreamIndex stream, MediaLine& line) {
    PA_S_IP_ADDR address;
    address.enFamily = is_ipv6(state.address);
    uint16_t rtp = 0, rtcp = 0;
    constexpr uint32_t both_directions = 2;
    call_control.receive_ports(state.call, media_type_of(stream), both_directions, 0, &address, &rtp, &rtcp);
    line.port = rtp;
    line.rtcp_port = rtcp ? rtcp : static_cast<uint16_t>(rtp + 1);
    const std::string text = address_text(address);
    line.address = text.empty() ? state.address : text;
    return rtp != 0;
}

void write_common_parts(MediaState& state, Description& description) {
    std::string user = printable(text_of(state.local->acSessionInfo));
    std::erase(user, ' ');
    description.user = user.empty() ? "-" : user;
    description.bandwidth = state.local->ulTotalBandWidth;
    if (state.session.empty()) state.session = std::to_string(SIP_Random());
    description.session = state.session;
    description.address = state.address;
}

// A version says whether anything is new since the last description, also when that was refused.
void count_version(MediaState& state, Description& description) {
    description.version = std::to_string(state.version);
    if (description.text() == state.last_text) return;
    description.version = std::to_string(++state.version);
    state.last_text = description.text();
}

// Some far ends can't read lines that are switched off.
void drop_unused_lines(Agreement& offer) {
    auto& lines = offer.own.media;
    for (int i = static_cast<int>(lines.size()) - 1; i >= 0; --i) {
        if (lines[static_cast<size_t>(i)].port) continue;
        lines.erase(lines.begin() + i);
        for (int& place : offer.place) place = place == i ? -1 : place > i ? place - 1 : place;
    }
}

}  // namespace

bool make_offer(MediaState& state) {
    Agreement offer;
    write_common_parts(state, offer.own);
    offer.place = state.agreed.place;
    auto& lines = offer.own.media = state.agreed.own.media;  // a line stays at its place for the whole call
    for (MediaLine& line : lines) line.port = 0;

    const SrtpPolicy policy = srtp_policy(state);
    for (const StreamIndex stream : rtp_streams) {
        MediaLine line;
        line.codecs = codecs_of(state, stream);
        if (line.codecs.empty() || !place_stream(state, stream, line)) continue;
        line.kind = stream == stream_audio ? "audio" : "video";
        line.direction = static_cast<StreamDirection>(state.local->enDir[stream]);
        if (stream == stream_audio) {
            line.packet_time = state.local->AudioCaps.ulPtime;
            if (state.local->AudioCaps.bH2833)
                add_telephone_events(line.codecs, state.local->AudioCaps.udwH2833PTValue);
        } else {
            line.bandwidth = state.local->ulTotalBandWidth;
            if (stream == stream_aux) line.content = "slides";
        }
        if (policy) {
            uint32_t tag = 0;
            for (const CryptoSuite& suite : crypto_suites)
                if (is_wanted(suite)) line.cryptos.push_back(own_crypto(state, stream, suite, ++tag));
            if (policy == srtp_required) line.protocol = "RTP/SAVP";
        }
        int& place = offer.place[stream];
        if (place < 0) {
            place = static_cast<int>(lines.size());
            lines.emplace_back();
        }
        lines[static_cast<size_t>(place)] = std::move(line);
    }
    if (std::ranges::none_of(lines, [](const MediaLine& line) { return line.port != 0; })) return false;
    if (settings.drops_unused_lines) drop_unused_lines(offer);
    count_version(state, offer.own);
    state.offered = std::move(offer);
    return true;
}

uint32_t take_answer(MediaState& state, const Description& answer) {
    if (!state.offered) return wrong_state;
    Agreement completed = *state.offered;
    if (const uint32_t error = compare(state, answer, false, completed)) return error;
    state.agreed = std::move(completed);
    return done;
}

uint32_t make_answer(MediaState& state, const Description& offer, Agreement& answer) {
    if (const uint32_t error = compare(state, offer, true, answer)) return error;
    write_answer(state, answer);
    return answer.streams[stream_audio].agreed ? done : no_common_media;
}

void write_answer(MediaState& state, Agreement& answer) {
    const Description& offer = *answer.peer;
    answer.own = {};
    write_common_parts(state, answer.own);
    for (const MediaLine& theirs : offer.media) {
        MediaLine refused = theirs;
        refused.port = 0;
        refused.cryptos.clear();
        answer.own.media.push_back(std::move(refused));
    }
    for (const StreamIndex stream : rtp_streams) {
        Stream& chosen = answer.streams[stream];
        if (!chosen.agreed) continue;
        const auto place = static_cast<size_t>(answer.place[stream]);
        const MediaLine& theirs = offer.media[place];
        MediaLine line;
        if (!place_stream(state, stream, line)) {
            chosen = {};
            continue;
        }
        line.kind = theirs.kind;
        line.protocol = theirs.protocol;
        line.content = theirs.content;
        line.label = theirs.label;
        line.direction = chosen.direction;
        line.codecs = {chosen.ours};
        if (stream == stream_audio) {
            line.packet_time = state.local->AudioCaps.ulPtime;
            add_telephone_events(line.codecs, chosen.our_events);
        } else {
            line.bandwidth = chosen.bandwidth;
        }
        if (chosen.own_key) line.cryptos = {*chosen.own_key};
        answer.own.media[place] = std::move(line);
    }
    count_version(state, answer.own);
}

}  // namespace zan::sip
