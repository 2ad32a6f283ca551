// Finds what both sides of a call can do.

#include <algorithm>

#include "common/log.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sdp/media_keys.h"
#include "platform/sip/sdp/negotiation.h"
#include "platform/sip/sdp/picture_parameters.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

struct Match {
    Format ours, theirs;
    std::string parameter_sets = {};
};

// Both sides' format, narrowed for a picture to what the weaker side can do; nothing when they don't go together.
std::optional<Match> match(const Format& ours, const Format& theirs) {
    if (!is_same_codec(ours, theirs) || ours.codec->is_companion()) return std::nullopt;
    Match match{ours, theirs};
    if (ours.codec->kind != CodecKind::picture) return match;
    match.ours.codec = theirs.codec;
    match.parameter_sets = parameter(theirs.parameters, "sprop-parameter-sets");
    const auto common = common_parameters(*theirs.codec, ours.parameters, theirs.parameters);
    if (!common) return std::nullopt;
    match.ours.parameters = match.theirs.parameters = *common;
    match.ours.feedback = common_feedback(ours.feedback, theirs.feedback);
    if (!ours.resent_as || !theirs.resent_as) match.ours.resent_as = match.theirs.resent_as = 0;
    return match;
}

std::vector<Match> matches_of(const std::vector<Format>& ours, const std::vector<Format>& theirs) {
    std::vector<Match> matches;
    const auto add = [&](const Format& our, const Format& their) {
        if (auto found = match(our, their)) matches.push_back(std::move(*found));
    };
    if (settings.far_end_orders_codecs) {
        for (const Format& their : theirs)
            for (const Format& our : ours) add(our, their);
    } else {
        for (const Format& our : ours)
            for (const Format& their : theirs) add(our, their);
    }
    return matches;
}

const Format* find_companion(const std::vector<Format>& formats, CodecKind kind) {
    const auto found =
        std::ranges::find_if(formats, [&](const Format& format) { return format.codec && format.codec->kind == kind; });
    return found == formats.end() ? nullptr : &*found;
}

// Of the digits that both sides have, those that count time as the codec does are the right ones (RFC 4733).
void choose_digits(const std::vector<Format>& ours, const std::vector<Format>& theirs, Stream& agreed) {
    const auto right_one = [&](const std::vector<Format>& formats) -> const Format* {
        const auto found = std::ranges::find_if(formats, [&](const Format& format) {
            return format.codec && format.codec->kind == CodecKind::digits &&
                   format.codec->clock_rate == agreed.ours.codec->clock_rate;
        });
        return found == formats.end() ? nullptr : &*found;
    };
    const Format *our = right_one(ours), *their = right_one(theirs);
    if (!agreed.our_events || !our || !their) return;
    agreed.our_events = our->payload_type;
    agreed.their_events = their->payload_type;
    agreed.events = their->codec;
}

// What goes along with the codec if the far end knows it too.
void agree_on_companions(const StreamOffer& ours, const MediaLine& theirs, bool we_answer, Stream& agreed) {
    const auto payload_types = [&](CodecKind kind, uint32_t& our_type, uint32_t& their_type) {
        const Format *our = find_companion(ours.formats, kind), *their = find_companion(theirs.formats, kind);
        if (!our) return;
        their_type = their ? their->payload_type : 0;
        our_type = we_answer ? their_type : our->payload_type;
    };
    payload_types(CodecKind::digits, agreed.our_events, agreed.their_events);
    if (agreed.their_events) agreed.events = find_companion(theirs.formats, CodecKind::digits)->codec;
    payload_types(CodecKind::pauses, agreed.our_pauses, agreed.their_pauses);
    payload_types(CodecKind::copies, agreed.our_copies, agreed.their_copies);
    if (agreed.their_copies) {
        constexpr ptrdiff_t most = 3;
        const std::string& blocks = find_companion(theirs.formats, CodecKind::copies)->parameters;
        agreed.copies = static_cast<uint32_t>(std::clamp(std::ranges::count(blocks, '/'), ptrdiff_t{1}, most));
    }
}

void agree_on_corrections(CorrectionTypes ours, CorrectionTypes theirs, bool we_answer, Stream& agreed) {
    if (!ours.payload_type || !theirs.payload_type) return;
    // Nothing would say from which of several sources a lost packet was.
    if (!ours.resent_as || !theirs.resent_as || !agreed.own_sources.empty()) ours.resent_as = theirs.resent_as = 0;
    agreed.our_corrections = we_answer ? theirs : ours;
    agreed.their_corrections = theirs;
}

// Our offer of a stream, as far as the far end goes along. What is preferred comes first.
StreamOffer common_part(const StreamOffer& ours, const std::vector<Match>& matches, const Stream& agreed) {
    StreamOffer common = ours;
    common.formats.clear();
    for (const Match& match : matches)
        if (std::ranges::count(common.formats, match.ours.payload_type, &Format::payload_type) == 0)
            common.formats.push_back(match.ours);
    if (agreed.their_events) common.formats.push_back(digit_events(agreed.their_events));
    common.direction = agreed.direction;
    common.sources = agreed.sources;
    return common;
}

bool can_be_used(const MediaLine& line, const MediaState& state) {
    if (!line.port || is_ipv6(line.address) != is_ipv6(state.address)) return false;
    const SrtpPolicy policy = srtp_policy(state);
    return policy == srtp_required ? !line.cryptos.empty() : policy == srtp_when_possible || !line.is_secure();
}

// Where an offer has our streams: the first picture is the main one, unless it says that it shows slides. A line that
// can't be used counts only when nothing better follows: some offer their sound twice, encrypted and not, or by IPv6
// and by IPv4.
std::vector<int> places_in(const Description& offer, const MediaState& state) {
    const std::vector<StreamOffer>& ours = state.local->streams;
    std::vector<int> places(ours.size(), -1);
    for (size_t i = 0; i < offer.media.size(); ++i) {
        const MediaLine& line = offer.media[i];
        const auto take = [&](media::MediaType kind) {
            for (size_t stream = 0; stream < ours.size(); ++stream) {
                int& place = places[stream];
                const bool is_free = place < 0 || (can_be_used(line, state) &&
                                                   !can_be_used(offer.media[static_cast<size_t>(place)], state));
                if (ours[stream].kind != kind || !is_free) continue;
                place = static_cast<int>(i);
                return true;
            }
            return false;
        };
        if (!line.is_rtp()) continue;
        if (line.kind == "audio") take(media::audio);
        if (line.kind == "video" && (line.is_presentation() || !take(media::main_video))) take(media::presentation);
    }
    return places;
}

// How much sound the far end wants in a packet; 0: as usual. Most wishes end with a whole 10 ms.
uint32_t packet_time_for(const MediaLine& line) {
    constexpr uint32_t usual = 20, least = 10;
    const uint32_t wanted = line.packet_time ? line.packet_time : usual;
    if (!line.longest_packet || line.longest_packet >= wanted) return line.packet_time;
    return std::max(line.longest_packet / least * least, least);
}

// What the far end has said about a stream, apart from codecs and keys.
void read_stream(const MediaLine& theirs, MediaDirection ours, Stream& agreed) {
    // "Hold" of old telephones: they take no sound where they say 0.0.0.0.
    const MediaDirection wish = theirs.has_no_address() ? both_allow(theirs.direction, send_only) : theirs.direction;
    agreed.agreed = true;
    agreed.direction = both_allow(ours, mirrored(wish));
    agreed.address = theirs.address;
    agreed.port = theirs.port;
    agreed.rtcp_port = theirs.rtcp_port ? theirs.rtcp_port : static_cast<uint16_t>(theirs.port + 1);
    agreed.packet_time = packet_time_for(theirs);
    agreed.bandwidth = theirs.bandwidth;
}

// The same one of our formats; call control may have narrowed it.
auto find_same(const std::vector<Format>& formats, const Format& wanted) {
    return std::ranges::find_if(formats, [&](const Format& format) {
        return format.codec == wanted.codec && format.payload_type == wanted.payload_type;
    });
}

// What the far end's limit for the whole call leaves for pictures; 0: it names none that matters.
uint32_t left_beside_sound(uint32_t far_limit, uint32_t own_limit, const Agreement& agreement) {
    constexpr uint32_t least = 32;  // a call without a picture would be no video call
    if (!far_limit || (own_limit && far_limit >= own_limit)) return 0;
    uint32_t sound = 0;
    for (const Stream& stream : agreement.streams)
        if (stream.kind == media::audio) sound += stream.bandwidth;
    return std::max(far_limit - std::min(far_limit, sound), least);
}

// `left`: what call control left of our formats. `most`: for pictures, 0: as much as the format wants.
void choose(const Match& best, const std::vector<Format>& left, bool we_answer, uint32_t most, Stream& agreed) {
    agreed.ours = best.ours;
    agreed.theirs = best.theirs;
    if (we_answer) {
        agreed.ours.payload_type = best.theirs.payload_type;
        agreed.ours.resent_as = best.theirs.resent_as;
    }
    if (agreed.kind == media::audio) {
        agreed.bandwidth = best.ours.codec->bit_rate;
        return;
    }
    agreed.theirs.parameters = best.ours.parameters;
    agreed.parameter_sets = best.parameter_sets;
    // The far end of an offer may switch among all that it has taken.
    agreed.may_arrive = we_answer ? std::vector{agreed.ours} : left;
    // Some answer with a payload type of their own, and send with that.
    if (std::ranges::find(agreed.may_arrive, best.theirs.payload_type, &Format::payload_type) ==
        agreed.may_arrive.end())
        agreed.may_arrive.push_back(agreed.theirs);
    uint32_t limit = picture_bandwidth(best.ours, most);
    if (agreed.bandwidth) limit = std::min(limit, agreed.bandwidth);
    agreed.bandwidth = limit;
}

// The far end's line for one of our streams, if it can become one.
const MediaLine* line_for(const MediaState& state, size_t stream, bool we_answer, const Agreement& agreement) {
    const std::vector<MediaLine>& lines = agreement.peer->media;
    const int place = agreement.places[stream];
    if (place < 0 || static_cast<size_t>(place) >= lines.size()) return nullptr;
    const MediaLine& line = lines[static_cast<size_t>(place)];
    if (line.port == 0 || !line.is_rtp()) return nullptr;
    // Both would talk, and nobody would hear anything.
    if (we_answer && !is_in_network_of(state, line) && own_address_like(line.address).empty()) return nullptr;
    // What we have switched off stays off, though the far end says where it would like to have it.
    if (!we_answer && agreement.own.media[static_cast<size_t>(place)].port == 0) return nullptr;
    return &line;
}

// What both sides can do with a stream, before call control has seen it; the preferred codec comes first.
std::vector<Match> compare_stream(MediaState& state, size_t i, Agreement& agreement, MediaComparison& result) {
    const bool we_answer = result.we_answer;
    StreamOffer ours = agreement.local->streams[i];
    Stream& agreed = agreement.streams[i];
    agreed.kind = result.theirs[i].kind = result.common[i].kind = ours.kind;
    result.common[i].direction = inactive;
    const MediaLine* const line = line_for(state, i, we_answer, agreement);
    if (!line) return {};
    const MediaLine& theirs = *line;
    const auto place = static_cast<size_t>(agreement.places[i]);
    result.theirs[i].formats = theirs.formats;
    ours.formats = we_answer ? own_formats(state, i) : agreement.own.media[place].formats;
    if (!agree_on_keys(state, i, theirs, agreed)) return {};
    std::vector<Match> matches = matches_of(ours.formats, theirs.formats);
    if (matches.empty()) return {};

    read_stream(theirs, ours.direction, agreed);
    agree_on_companions(ours, theirs, we_answer, agreed);
    if (!theirs.sources.empty()) agreed.own_sources = own_sources(state, ours, theirs.bandwidth);
    if (!agreed.own_sources.empty()) {
        agreed.sources = theirs.sources;
        // In a stream of its own nothing would say from which of the sources a lost packet was.
        for (Match& match : matches) match.ours.resent_as = match.theirs.resent_as = 0;
    }
    result.common[i] = common_part(ours, matches, agreed);
    agree_on_corrections(we_answer ? own_corrections(state, i, ours.formats) : agreement.own.media[place].corrections,
                         theirs.corrections, we_answer, agreed);
    const auto& key = agreed.key;
    result.is_encrypted |= key.has_value();
    if (i < state.agreed.streams.size())
        if (const auto& before = state.agreed.streams[i].key) result.key_changed |= key && key->key != before->key;
    return matches;
}

// The best codec of those that call control has left.
void choose_codec(size_t i, std::vector<Match>& matches, const MediaComparison& result, Agreement& agreement) {
    const std::vector<Format>& left = result.common[i].formats;
    const auto is_left = [&](const Match& match) { return find_same(left, match.ours) != left.end(); };
    const auto best = std::ranges::find_if(matches, is_left);
    if (best == matches.end()) {
        agreement.streams[i] = {.kind = agreement.local->streams[i].kind};
        return;
    }
    best->ours = *find_same(left, best->ours);
    const uint32_t own_limit = agreement.local->bandwidth;
    const uint32_t for_pictures = left_beside_sound(agreement.peer->bandwidth, own_limit, agreement);
    choose(*best, left, result.we_answer, for_pictures ? for_pictures : own_limit, agreement.streams[i]);
    agreement.streams[i].frame_rate = result.common[i].frame_rate;
    const auto place = static_cast<size_t>(agreement.places[i]);
    const std::vector<Format>& theirs = agreement.peer->media[place].formats;
    choose_digits(result.we_answer ? theirs : agreement.own.media[place].formats, theirs, agreement.streams[i]);
}

// For who looks after the telephone: the far end only hears that the call isn't acceptable.
const char* why_silent(const MediaState& state, const Description& peer) {
    const auto is_sound = [](const MediaLine& line) { return line.kind == "audio" && line.port != 0; };
    const auto theirs = std::ranges::find_if(peer.media, is_sound);
    const SrtpPolicy policy = srtp_policy(state);
    if (theirs == peer.media.end()) return "the far end has none";
    if (theirs->is_secure() && theirs->cryptos.empty()) return "its keys would come by DTLS, which isn't spoken here";
    if (policy == srtp_impossible) return "it must be encrypted, and its keys need TLS";
    if (!policy && theirs->is_secure()) return "the far end encrypts it, which is switched off here (srtp_mode 0)";
    if (policy == srtp_required && theirs->cryptos.empty())
        return "the far end doesn't encrypt it, which is a must here (srtp_mode 2)";
    return "both sides have no codec, cipher or network in common";
}

}  // namespace

bool is_in_network_of(const MediaState& state, const MediaLine& line) {
    return line.has_no_address() || is_ipv6(line.address) == is_ipv6(state.address);
}

uint32_t picture_bandwidth(const Format& format, uint32_t total) {
    constexpr uint32_t usual = 1024;
    const uint32_t wanted = format.bit_rate ? format.bit_rate : usual;
    return total ? std::min(wanted, total) : wanted;
}

bool is_same_codec(const Format& ours, const Format& theirs) {
    if (!ours.codec || !theirs.codec) return false;
    const Codec &our = *ours.codec, &their = *theirs.codec;
    if (is_h263(&our) && is_h263(&their)) return true;  // each way of packing it is understood
    if (our.name != their.name || our.clock_rate != their.clock_rate) return false;
    if (&our == &codec_named("H264")) {
        const H264Parameters a = H264Parameters::parse(ours.parameters), b = H264Parameters::parse(theirs.parameters);
        return a.profile == b.profile && a.packet_mode == b.packet_mode;
    }
    return our.told_by.empty() || parameter(ours.parameters, our.told_by) == parameter(theirs.parameters, our.told_by);
}

Result compare(MediaState& state, const Description& peer, bool we_answer, Agreement& agreement) {
    const auto local = state.local;  // call control may end the call while it looks at the result
    const size_t count = local->streams.size();
    if (we_answer) agreement.places = places_in(peer, state);
    agreement.places.resize(count, -1);
    agreement.peer = peer;
    agreement.local = local;
    agreement.streams.assign(count, {});

    MediaComparison result;
    result.theirs.resize(count);
    result.common.resize(count);
    result.bandwidth = peer.bandwidth;
    result.we_answer = we_answer;
    std::vector<std::vector<Match>> matches(count);
    for (size_t i = 0; i < count; ++i) matches[i] = compare_stream(state, i, agreement, result);
    if (!agreement.has(media::audio)) {
        LOG_WARNING("call 0x%x has no sound: %s", state.call, why_silent(state, peer));
        return no_common_media;
    }

    result.floor_refused = !we_answer && refuses_floor(agreement, peer);
    call_control.capabilities_agreed(state.call, &result);
    if (state.is_over) return no_connection;

    for (size_t i = 0; i < count; ++i) choose_codec(i, matches[i], result, agreement);
    agree_on_floor(state, peer, we_answer, agreement);
    return agreement.has(media::audio) ? done : no_common_media;
}

}  // namespace zan::sip
