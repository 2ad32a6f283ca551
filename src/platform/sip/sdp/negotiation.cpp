#include "platform/sip/sdp/negotiation.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <memory>

#include "common/text.h"
#include "platform/sip/callbacks.h"
#include "platform/sip/line.h"
#include "platform/sip/sdp/channels.h"
#include "platform/sip/sdp/crypto_suites.h"
#include "platform/sip/settings.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/addresses.h"

namespace zan::sip {

namespace {

constexpr StreamIndex rtp_streams[] = {stream_audio, stream_video, stream_aux};
constexpr uint32_t usual_picture_bandwidth = 1024;

SIP_S_MEDIA_CAP_CFG media_settings(uint32_t line) {
    SIP_S_MEDIA_CAP_CFG of_account;
    of_account.srtp_type = settings.srtp;
    raise<&SipCallFnTable::paSipOnGetMediaCapConfig>(line, &of_account);
    return of_account;
}

uint32_t srtp_policy(const MediaState& state) {
    if (settings.srtp_only_over_tls && !state.over_tls) return 0;
    return media_settings(state.line).srtp_type;
}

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
    const Stream& running = state.streams[stream];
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
    SIP_S_IP_ADDR address;
    address.enFamily = is_ipv6(state.own.address);
    uint16_t rtp = 0, rtcp = 0;
    raise<&SipCallFnTable::paSipOnGetRecvRTPPort>(state.call, uint32_t{media_type_of(stream)}, &address, &rtp, &rtcp);
    line.port = rtp;
    line.rtcp_port = rtcp ? rtcp : static_cast<uint16_t>(rtp + 1);
    const std::string text = address_text(address);
    line.address = text.empty() ? state.own.address : text;
    return rtp != 0;
}

std::string new_key(size_t length) {
    std::string key(length, '\0');
    RAND_bytes(reinterpret_cast<unsigned char*>(key.data()), static_cast<int>(length));
    return key;
}

CryptoLine own_crypto(MediaState& state, StreamIndex stream, const CryptoSuite& suite, uint32_t tag) {
    std::string& key = state.own_keys[stream];
    if (key.size() < suite.key_length) key = new_key(longest_srtp_key);
    return {tag, suite.name, base64(key.substr(0, suite.key_length)), settings.srtp_key_index ? "1:1" : ""};
}

void write_common_parts(MediaState& state, Description& description) {
    std::string user = printable(text_of(state.local->acSessionInfo));
    std::erase(user, ' ');
    description.user = user.empty() ? "-" : user;
    description.bandwidth = state.local->ulTotalBandWidth;
    if (state.own.session == "0") state.own.session = std::to_string(SIP_Random());
    description.session = state.own.session;
    description.version = state.own.version;
    description.address = state.own.address;
}

// A version says whether anything is new since the last one.
void finish(MediaState& state, Description& description) {
    if (description.text() != state.own.text())
        description.version = std::to_string(number<uint64_t>(state.own.version) + 1);
    state.own = description;
}

// ---- What both can do

struct Match {
    Codec ours, theirs;
    media::AudioCodec audio = media::g711a;
    media::VideoCodec video = media::h264;
    uint32_t bandwidth = 0;
    uint8_t AudioCapability::*audio_flag = nullptr;
    int video_entry = -1;
};

std::vector<Match> common_audio(const AudioCapability& local, const MediaLine& theirs) {
    std::vector<Match> matches;
    const auto ours = audio_formats(local);
    const auto add = [&](const AudioFormat& format, const Codec& codec) {
        if (is_same_audio(format.codec, codec))
            matches.push_back({format.codec, codec, format.engine, media::h264, format.bandwidth, format.present, -1});
    };
    if (settings.far_end_orders_codecs) {
        for (const Codec& codec : theirs.codecs)
            for (const AudioFormat& format : ours) add(format, codec);
    } else {
        for (const AudioFormat& format : ours)
            for (const Codec& codec : theirs.codecs) add(format, codec);
    }
    return matches;
}

std::vector<Match> common_video(const VideoCapability& local, const MediaLine& theirs) {
    std::vector<Match> matches;
    const auto ours = video_formats(local);
    const auto add = [&](const VideoFormat& format, const Codec& codec) {
        if (is_same_video(format.codec, codec))
            matches.push_back(
                {format.codec, codec, media::g711a, format.engine, format.bandwidth, nullptr, format.entry});
    };
    if (settings.far_end_orders_codecs) {
        for (const Codec& codec : theirs.codecs)
            for (const VideoFormat& format : ours) add(format, codec);
    } else {
        for (const VideoFormat& format : ours)
            for (const Codec& codec : theirs.codecs) add(format, codec);
    }
    return matches;
}

AudioCapability only(const AudioCapability& all, const std::vector<Match>& matches) {
    AudioCapability common = all;
    for (const AudioFormat& format : audio_formats(all)) common.*format.present = 0;
    common.bG711Alaw56k = common.bG711Ulaw56k = common.bG722_56k = common.bG722_48k = common.bG729AnnexA = 0;
    common.bAAC = common.nAAC = common.bQXALD = common.bG719 = common.bRfc2198 = 0;
    for (const Match& match : matches) common.*match.audio_flag = 1;
    return common;
}

VideoCapability only(const VideoCapability& all, const std::vector<Match>& matches) {
    VideoCapability common = all;
    const auto has = [&](int entry) {
        return std::ranges::any_of(matches, [&](const Match& match) { return match.video_entry == entry; });
    };
    for (size_t i = 0; i < common.H264Caps.size(); ++i)
        if (!has(static_cast<int>(i))) common.H264Caps[i] = {};
    if (!has(-1)) common.H263Caps = {};
    common.H263CustomPictureCaps = {};
    common.stSvc = {};
    common.H264EcCaps = {};
    return common;
}

bool is_left(const Match& match, const VideoCapability& common) {
    if (match.video_entry >= 0) return common.H264Caps[static_cast<size_t>(match.video_entry)].bIsExist;
    return std::ranges::any_of(common.H263Caps, [](const H263Capability& entry) { return entry.bFlag != 0; });
}

uint32_t telephone_events_in(const MediaLine& line) {
    for (const Codec& codec : line.codecs)
        if (same(codec.name, telephone_event) && codec.rate == 8000) return codec.payload;
    return 0;
}

// Both sides' keys; false: the policy and the far end don't go together.
bool agree_on_keys(MediaState& state, StreamIndex stream, const MediaLine& theirs, Stream& agreed) {
    const uint32_t policy = srtp_policy(state);
    for (const CryptoLine& crypto : policy ? theirs.cryptos : std::vector<CryptoLine>()) {
        const CryptoSuite* suite = find_suite(crypto.suite);
        if (!suite || !is_wanted(*suite) || unbase64(crypto.key).size() < suite->key_length) continue;
        agreed.key = crypto;
        agreed.own_key = own_crypto(state, stream, *suite, crypto.tag);
        return true;
    }
    return policy != 1 && !theirs.is_secure();
}

// The streams of an offer by their places: the first picture is the main one, unless it says that it shows slides.
std::array<int, stream_count> places_in(const Description& offer) {
    std::array<int, stream_count> places{-1, -1, -1, -1};
    for (size_t i = 0; i < offer.media.size(); ++i) {
        const MediaLine& line = offer.media[i];
        StreamIndex stream = stream_app;
        if (line.kind == "audio" && line.is_rtp()) stream = stream_audio;
        if (line.kind == "video" && line.is_rtp())
            stream = line.is_presentation() || places[stream_video] >= 0 ? stream_aux : stream_video;
        if (places[stream] < 0) places[stream] = static_cast<int>(i);
    }
    return places;
}

}  // namespace

Description write_offer(MediaState& state) {
    Description offer;
    write_common_parts(state, offer);
    offer.media = state.own.media;  // a line stays at its place for the whole call
    for (MediaLine& line : offer.media) line.port = 0;

    const uint32_t policy = srtp_policy(state);
    for (const StreamIndex stream : rtp_streams) {
        MediaLine line;
        line.codecs = codecs_of(state, stream);
        const int place = state.place[stream];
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
            if (policy == 1) line.protocol = "RTP/SAVP";
        }
        if (place >= 0) {
            offer.media[static_cast<size_t>(place)] = std::move(line);
        } else {
            state.place[stream] = static_cast<int>(offer.media.size());
            offer.media.push_back(std::move(line));
        }
    }
    finish(state, offer);
    return offer;
}

uint32_t compare(MediaState& state, const Description& peer, bool we_answer, Streams& agreed) {
    const auto local = state.local;  // call control may end the call while it looks at the result
    if (we_answer) state.place = places_in(peer);
    auto result = std::make_unique<PA_S_CAP_RESULT>();
    result->stLocal = {local->AudioCaps, local->VideoDecCaps, local->SecondVideoDecCaps, local->DataCaps};
    result->bIsAnswer = we_answer;
    result->ulBandWidth = peer.bandwidth;

    std::array<std::vector<Match>, stream_count> matches;
    for (const StreamIndex stream : rtp_streams) {
        agreed[stream] = {};
        const int place = state.place[stream];
        if (place < 0 || static_cast<size_t>(place) >= peer.media.size()) continue;
        const MediaLine& theirs = peer.media[static_cast<size_t>(place)];
        if (theirs.port == 0 || !theirs.is_rtp()) continue;
        Stream& stream_agreed = agreed[stream];
        if (stream == stream_audio) {
            matches[stream] = common_audio(local->AudioCaps, theirs);
            result->stRemote.AudioCaps = audio_capability(theirs);
        } else if (stream == stream_video) {
            matches[stream] = common_video(local->VideoDecCaps, theirs);
            result->stRemote.VideoCaps = video_capability(theirs);
        } else {
            matches[stream] = common_video(local->SecondVideoDecCaps, theirs);
            result->stRemote.SecondVideoCaps = video_capability(theirs);
            result->usRemoteAuxPort = theirs.port;
        }
        if (matches[stream].empty() || !agree_on_keys(state, stream, theirs, stream_agreed)) {
            matches[stream].clear();
            stream_agreed = {};
            continue;
        }
        // "Hold" of old telephones: they take no sound where they say 0.0.0.0.
        const StreamDirection wish =
            theirs.has_no_address() ? both_allow(theirs.direction, dir_sendonly) : theirs.direction;
        stream_agreed.agreed = true;
        stream_agreed.direction = both_allow(static_cast<StreamDirection>(local->enDir[stream]), mirrored(wish));
        stream_agreed.address = theirs.address;
        stream_agreed.port = theirs.port;
        stream_agreed.rtcp_port = theirs.rtcp_port ? theirs.rtcp_port : static_cast<uint16_t>(theirs.port + 1);
        stream_agreed.packet_time = theirs.packet_time;
        stream_agreed.bandwidth = theirs.bandwidth;
        result->enDir[stream] = stream_agreed.direction;
        result->bSrtp |= stream_agreed.key.has_value();
        const Stream& before = state.streams[stream];
        result->bRemoteKeyChanged |= stream_agreed.key && before.key && before.key->key != stream_agreed.key->key;
        if (stream == stream_audio && local->AudioCaps.bH2833)
            if (const uint32_t events = telephone_events_in(theirs)) {
                stream_agreed.their_events = events;
                stream_agreed.our_events = we_answer ? events : local->AudioCaps.udwH2833PTValue;
            }
    }
    result->bRemoteBfcp = state.place[stream_app] >= 0;
    result->stCommon = result->stLocal;
    result->stCommon.AudioCaps = only(local->AudioCaps, matches[stream_audio]);
    result->stCommon.AudioCaps.bH2833 = agreed[stream_audio].their_events != 0;
    result->stCommon.AudioCaps.udwH2833PTValue = agreed[stream_audio].their_events;
    result->stCommon.VideoCaps = only(local->VideoDecCaps, matches[stream_video]);
    result->stCommon.SecondVideoCaps = only(local->SecondVideoDecCaps, matches[stream_aux]);
    if (matches[stream_audio].empty()) return no_common_media;

    raise<&SipCallFnTable::paSipCapCmpResult>(state.call, result.get());
    if (state.is_over) return no_connection;

    std::erase_if(matches[stream_audio],
                  [&](const Match& match) { return !(result->stCommon.AudioCaps.*match.audio_flag); });
    std::erase_if(matches[stream_video],
                  [&](const Match& match) { return !is_left(match, result->stCommon.VideoCaps); });
    std::erase_if(matches[stream_aux],
                  [&](const Match& match) { return !is_left(match, result->stCommon.SecondVideoCaps); });
    for (const StreamIndex stream : rtp_streams) {
        if (matches[stream].empty()) {
            agreed[stream] = {};
            continue;
        }
        const Match& best = matches[stream].front();
        Stream& chosen = agreed[stream];
        chosen.ours = best.ours;
        chosen.theirs = best.theirs;
        if (we_answer) chosen.ours.payload = best.theirs.payload;
        chosen.audio = best.audio;
        chosen.video = best.video;
        uint32_t limit = best.bandwidth ? best.bandwidth : usual_picture_bandwidth;
        if (stream != stream_audio && local->ulTotalBandWidth) limit = std::min(limit, local->ulTotalBandWidth);
        chosen.bandwidth = stream != stream_audio && chosen.bandwidth ? std::min(limit, chosen.bandwidth) : limit;
    }
    return agreed[stream_audio].agreed ? done : no_common_media;
}

Description write_answer(MediaState& state, const Description& offer, const Streams& agreed) {
    Description answer;
    write_common_parts(state, answer);
    for (const MediaLine& theirs : offer.media) {
        MediaLine refused = theirs;
        refused.port = 0;
        refused.cryptos.clear();
        answer.media.push_back(std::move(refused));
    }
    for (const StreamIndex stream : rtp_streams) {
        const Stream& chosen = agreed[stream];
        if (!chosen.agreed) continue;
        const MediaLine& theirs = offer.media[static_cast<size_t>(state.place[stream])];
        MediaLine line;
        if (!place_stream(state, stream, line)) continue;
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
        answer.media[static_cast<size_t>(state.place[stream])] = std::move(line);
    }
    finish(state, answer);
    return answer;
}

}  // namespace zan::sip
