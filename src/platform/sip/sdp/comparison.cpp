// Finds what both sides of a call can do.

#include <algorithm>
#include <memory>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/sdp/media_keys.h"
#include "platform/sip/sdp/negotiation.h"
#include "platform/sip/settings.h"
#include "platform/sip/text.h"

namespace zan::sip {

namespace {

constexpr StreamIndex rtp_streams[] = {stream_audio, stream_video, stream_aux};
constexpr uint32_t usual_picture_bandwidth = 1024;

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

// The streams of an offer by their places: the first picture is the main one, unless it says that it shows slides.
// A line that is switched off counts only when nothing better follows.
std::array<int, stream_count> places_in(const Description& offer) {
    std::array<int, stream_count> places{-1, -1, -1, -1};
    const auto is_free = [&](StreamIndex stream) {
        return places[stream] < 0 || offer.media[static_cast<size_t>(places[stream])].port == 0;
    };
    for (size_t i = 0; i < offer.media.size(); ++i) {
        const MediaLine& line = offer.media[i];
        StreamIndex stream = stream_app;
        if (line.kind == "audio" && line.is_rtp()) stream = stream_audio;
        if (line.kind == "video" && line.is_rtp())
            stream = line.is_presentation() || !is_free(stream_video) ? stream_aux : stream_video;
        if (places[stream] < 0 || (is_free(stream) && line.port)) places[stream] = static_cast<int>(i);
    }
    return places;
}

// What the far end has said about a stream, apart from codecs and keys.
void read_stream(const MediaLine& theirs, StreamDirection ours, Stream& agreed) {
    // "Hold" of old telephones: they take no sound where they say 0.0.0.0.
    const StreamDirection wish =
        theirs.has_no_address() ? both_allow(theirs.direction, dir_sendonly) : theirs.direction;
    agreed.agreed = true;
    agreed.direction = both_allow(ours, mirrored(wish));
    agreed.address = theirs.address;
    agreed.port = theirs.port;
    agreed.rtcp_port = theirs.rtcp_port ? theirs.rtcp_port : static_cast<uint16_t>(theirs.port + 1);
    agreed.packet_time = theirs.packet_time;
    agreed.bandwidth = theirs.bandwidth;
}

void choose(const Match& best, bool we_answer, bool is_picture, uint32_t total_bandwidth, Stream& agreed) {
    agreed.ours = best.ours;
    agreed.theirs = best.theirs;
    if (we_answer) agreed.ours.payload = best.theirs.payload;
    agreed.audio = best.audio;
    agreed.video = best.video;
    uint32_t limit = best.bandwidth ? best.bandwidth : usual_picture_bandwidth;
    if (is_picture && total_bandwidth) limit = std::min(limit, total_bandwidth);
    if (is_picture && agreed.bandwidth) limit = std::min(limit, agreed.bandwidth);
    agreed.bandwidth = limit;
}

}  // namespace

uint32_t compare(MediaState& state, const Description& peer, bool we_answer, Agreement& agreement) {
    const auto local = state.local;  // call control may end the call while it looks at the result
    if (we_answer) agreement.place = places_in(peer);
    agreement.peer = peer;
    Streams& agreed = agreement.streams;
    auto result = std::make_unique<PA_S_CAP_RESULT>();
    result->stLocal = {local->AudioCaps, local->VideoDecCaps, local->SecondVideoDecCaps, local->DataCaps};
    result->stCommon = result->stLocal;
    result->bIsAnswer = we_answer;
    result->ulBandWidth = peer.bandwidth;
    result->bRemoteBfcp = agreement.place[stream_app] >= 0;

    std::array<std::vector<Match>, stream_count> matches;
    for (const StreamIndex stream : rtp_streams) {
        agreed[stream] = {};
        const int place = agreement.place[stream];
        if (place < 0 || static_cast<size_t>(place) >= peer.media.size()) continue;
        const MediaLine& theirs = peer.media[static_cast<size_t>(place)];
        if (theirs.port == 0 || !theirs.is_rtp()) continue;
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
        if (!agree_on_keys(state, stream, theirs, agreed[stream])) matches[stream].clear();
        if (matches[stream].empty()) continue;
        read_stream(theirs, static_cast<StreamDirection>(local->enDir[stream]), agreed[stream]);
        if (stream == stream_audio && local->AudioCaps.bH2833) {
            agreed[stream].their_events = telephone_events_in(theirs);
            agreed[stream].our_events = we_answer ? agreed[stream].their_events : local->AudioCaps.udwH2833PTValue;
        }
        const auto &key = agreed[stream].key, &key_before = state.agreed.streams[stream].key;
        result->enDir[stream] = agreed[stream].direction;
        result->bSrtp |= key.has_value();
        result->bRemoteKeyChanged |= key && key_before && key->key != key_before->key;
    }
    if (matches[stream_audio].empty()) return no_common_media;

    PA_S_CAP_SET& common = result->stCommon;
    common.AudioCaps = only(local->AudioCaps, matches[stream_audio]);
    common.AudioCaps.bH2833 = agreed[stream_audio].their_events != 0;
    common.AudioCaps.udwH2833PTValue = agreed[stream_audio].their_events;
    common.VideoCaps = only(local->VideoDecCaps, matches[stream_video]);
    common.SecondVideoCaps = only(local->SecondVideoDecCaps, matches[stream_aux]);
    call_control.capabilities_agreed(state.call, result.get());
    if (state.is_over) return no_connection;

    std::erase_if(matches[stream_audio], [&](const Match& match) { return !(common.AudioCaps.*match.audio_flag); });
    std::erase_if(matches[stream_video], [&](const Match& match) { return !is_left(match, common.VideoCaps); });
    std::erase_if(matches[stream_aux], [&](const Match& match) { return !is_left(match, common.SecondVideoCaps); });
    for (const StreamIndex stream : rtp_streams) {
        if (matches[stream].empty())
            agreed[stream] = {};
        else
            choose(matches[stream].front(), we_answer, stream != stream_audio, local->ulTotalBandWidth, agreed[stream]);
    }
    return agreed[stream_audio].agreed ? done : no_common_media;
}

}  // namespace zan::sip
