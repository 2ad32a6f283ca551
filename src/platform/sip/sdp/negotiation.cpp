/*
 * Writes the offers and answers of a call from what call control offers and what is already
 * agreed. An offer starts from the agreement in force, so that places, payload types and keys
 * carry over, and waits in state.offered until take_answer completes a copy of it and puts that in
 * force. For a far end's offer, make_answer has compare fill an agreement and write_answer turn it
 * into lines; the caller puts it in force. Session, version, address and keys live in MediaState
 * and can change as soon as a description is written, even if it is then given up.
 */
#include "platform/sip/sdp/negotiation.h"

#include <algorithm>
#include <utility>

#include "common/log.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sdp/media_keys.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// The number for resent packets counts as taken too, since both share one number space within a
// line.
bool is_free(uint32_t payload_type, const std::vector<Format>& formats) {
    return std::ranges::none_of(formats, [&](const Format& format) {
        return format.payload_type == payload_type || format.resent_as == payload_type;
    });
}

// 0: there is none.
uint32_t free_payload_type(const std::vector<Format>& formats) {
    constexpr uint32_t first = 96, last = 127;
    for (uint32_t number = last; number >= first; --number)
        if (is_free(number, formats)) return number;
    return 0;
}

// Digits count time as the codec beside them does (RFC 4733), and which that is the far end chooses.
void add_digits_beside_opus(std::vector<Format>& formats) {
    const bool has_digits = std::ranges::count(formats, &codec_named("DTMF"), &Format::codec) != 0;
    const bool has_opus = std::ranges::count(formats, &codec_named("OPUS"), &Format::codec) != 0;
    if (has_digits && has_opus)
        formats.push_back({&fast_digits, free_payload_type(formats), std::string(fast_digits.parameters)});
}

// In a running call a payload type goes on meaning the same.
void keep_payload_types(const Format& running, std::vector<Format>& formats) {
    // The running format gets its old number back by a swap. If it ran as 109 but is now listed as
    // 114, and another format has 109, that one moves to 114, so no number is used twice.
    const auto same =
        std::ranges::find_if(formats, [&](const Format& format) { return is_same_codec(running, format); });
    if (same == formats.end()) return;
    const auto taken = std::ranges::find(formats, running.payload_type, &Format::payload_type);
    if (taken != formats.end()) taken->payload_type = same->payload_type;
    same->codec = running.codec;
    same->payload_type = running.payload_type;
    if (!running.resent_as) return;
    // Set before the search below, because free_payload_type looks at resent_as as well and could
    // otherwise hand the same number to the format that has to give way.
    same->resent_as = running.resent_as;
    const auto in_its_place = std::ranges::find(formats, running.resent_as, &Format::payload_type);
    if (in_its_place != formats.end()) in_its_place->payload_type = free_payload_type(formats);
}

// Else a call sounds worse after a hold, or not at all: some far ends go on speaking as before, whatever they answer.
// Where call control wants another order by now, as on a line that has become narrow, that counts.
void put_running_sound_first(const MediaState& state, size_t stream, std::vector<Format>& formats) {
    if (stream >= state.agreed.streams.size()) return;
    const Stream& running = state.agreed.streams[stream];
    if (!running.agreed || running.kind != media::audio) return;
    // Only the order of codecs is compared, so new payload types or parameters alone don't count
    // as another wish of call control.
    const auto &before = state.agreed.local->streams[stream].formats, &now = state.local->streams[stream].formats;
    if (!std::ranges::equal(before, now, {}, &Format::codec, &Format::codec)) return;
    const auto found = std::ranges::find(formats, running.ours.payload_type, &Format::payload_type);
    // The rotation moves the running format to the front and leaves the others in their order: A,
    // B, C with C running becomes C, A, B.
    if (found != formats.end()) std::rotate(formats.begin(), found, found + 1);
}

// How wide sound is worth sending here, and how wide this side sends it (RFC 7587).
void tell_width(Format& format) {
    constexpr uint32_t least = 8000, most = 48000;
    // A rate outside these bounds, such as 0, adds nothing. With 16000 the format gains
    // maxplaybackrate=16000;sprop-maxcapturerate=16000, after a semicolon if it had parameters
    // before.
    if (format.codec != &codec_named("OPUS") || format.sample_rate < least || format.sample_rate > most) return;
    const std::string rate = std::to_string(format.sample_rate);
    if (!format.parameters.empty()) format.parameters += ';';
    format.parameters += "maxplaybackrate=" + rate + ";sprop-maxcapturerate=" + rate;
}

// Where this side receives a stream that comes from such an address: call control's media session knows. It has the
// same ports at an address that nobody has told it.
bool place_stream(const MediaState& state, media::MediaType kind, const std::string& far_end, MediaLine& line) {
    const std::vector<std::string> told = own_addresses();
    // True when own addresses are known but none is of the far end's family. Call control is then
    // asked for ports in the family of the first known address, and these ports are written beside
    // an own address of the far end's family.
    const bool is_untold = !told.empty() && std::ranges::count(told, is_ipv6(far_end), is_ipv6) == 0;
    IpAddress address;
    address.family = is_ipv6(is_untold ? told.front() : far_end);
    uint16_t rtp = 0, rtcp = 0;
    logged(call_control.receive_ports(state.call, kind, &address, &rtp, &rtcp));
    line.port = rtp;
    // Without a port of its own, RTCP takes the one after RTP: 4000 gives 4001.
    line.rtcp_port = rtcp ? rtcp : static_cast<uint16_t>(rtp + 1);
    const std::string text = address_text(address);
    line.address = is_untold ? own_address_like(far_end) : text.empty() ? state.address : text;
    // The line has been filled in even when this is false, so callers must drop it then.
    return rtp != 0;
}

void write_common_parts(MediaState& state, Description& description) {
    std::string user = printable(state.local->user);
    // The origin line of a description separates its fields by spaces, so a space within the user
    // name would shift all that follow; an empty name needs the dash to keep its field.
    std::erase(user, ' ');
    description.user = user.empty() ? "-" : user;
    description.bandwidth = state.local->bandwidth;
    // Chosen once and then kept, as the version only has a meaning within one session.
    if (state.session.empty()) state.session = std::to_string(random_number());
    description.session = state.session;
    description.address = state.address;
}

// The far end may have its sound in another network than its signalling. From then on this side has it there, too.
void follow_into_network(MediaState& state, const Agreement& answer) {
    for (size_t stream = 0; stream < answer.streams.size(); ++stream) {
        if (answer.streams[stream].kind != media::audio || !answer.streams[stream].agreed) continue;
        // An agreed stream has a place in the far end's description, so the index isn't -1 here.
        const MediaLine& theirs = answer.peer->media[static_cast<size_t>(answer.places[stream])];
        if (!is_in_network_of(state, theirs)) state.address = own_address_like(theirs.address);
    }
}

// A version says whether anything is new since the last description, also when that was refused.
void count_version(MediaState& state, Description& description) {
    // The old version goes in first, so that the texts differ only if something else does. An
    // unchanged description stays at, say, 3; a changed one becomes 4 and is remembered with that
    // number. After renew_version the remembered text is empty, which forces a new number.
    description.version = std::to_string(state.version);
    if (description.text() == state.last_text) return;
    description.version = std::to_string(++state.version);
    state.last_text = description.text();
}

// Some far ends can't read lines that are switched off.
void drop_unused_lines(Agreement& offer) {
    auto& lines = offer.own.media;
    // Runs backwards, so that erasing a line doesn't move those still to be looked at.
    for (int i = static_cast<int>(lines.size()) - 1; i >= 0; --i) {
        if (lines[static_cast<size_t>(i)].port) continue;
        lines.erase(lines.begin() + i);
        const auto move = [i](int& place) { place = place == i ? -1 : place > i ? place - 1 : place; };
        std::ranges::for_each(offer.places, move);
        move(offer.floor_place);
    }
}

}  // namespace

std::vector<Format> own_formats(const MediaState& state, size_t stream) {
    const StreamOffer& ours = state.local->streams[stream];
    std::vector<Format> formats = ours.formats;
    add_digits_beside_opus(formats);
    if (stream < state.agreed.streams.size() && state.agreed.streams[stream].agreed) {
        const Stream& running = state.agreed.streams[stream];
        // The numbers of the running call are restored before new ones are given out for resent
        // packets below, so that those can't take a number that is still in use.
        keep_payload_types(running.ours, formats);
        if (running.our_events) keep_payload_types({running.events, running.our_events}, formats);
    }
    std::ranges::for_each(formats, tell_width);
    for (Format& format : formats)
        if (ours.resends && !format.resent_as) format.resent_as = free_payload_type(formats);
    return formats;
}

// The formats come as a copy, which serves as a list of taken numbers and grows with each choice.
CorrectionTypes own_corrections(const MediaState& state, size_t stream, std::vector<Format> formats) {
    const StreamOffer& ours = state.local->streams[stream];
    if (!ours.corrects) return {};
    CorrectionTypes types;
    if (stream < state.agreed.streams.size()) types = state.agreed.streams[stream].our_corrections;
    const auto choose = [&](uint32_t& type) {
        // A number from the running call stays unless a format has taken it meanwhile. The entry
        // added below has no codec; it only keeps the next choice from finding the same number.
        if (!type || !is_free(type, formats)) type = free_payload_type(formats);
        formats.push_back({nullptr, type});
        return type != 0;
    };
    // All or nothing: if one of the needed numbers can't be had, the stream goes without
    // corrections. The one for resent packets is needed only where the stream resends.
    const bool fit =
        choose(types.payload_type) && choose(types.wrapped_as) && (!ours.resends || choose(types.resent_as));
    return fit ? types : CorrectionTypes{};
}

// Encrypted or not, a stream goes on as the two sides have it.
static std::string own_protocol(const MediaState& state, size_t stream, SrtpPolicy policy) {
    if (!policy) return "RTP/AVP";
    if (stream < state.agreed.streams.size() && state.agreed.streams[stream].key)
        return state.agreed.own.media[static_cast<size_t>(state.agreed.places[stream])].protocol;
    // With srtp_when_possible the first offer says RTP/AVP and still carries crypto lines, which
    // leaves the far end the choice. Once demands_keys is set, it says RTP/SAVP.
    return policy == srtp_required || state.demands_keys ? "RTP/SAVP" : "RTP/AVP";
}

// The far end may know no other one than it has called with.
static bool is_in_use(const MediaState& state, const CryptoSuite& suite) {
    return std::ranges::any_of(state.agreed.streams,
                               [&](const Stream& stream) { return stream.key && stream.key->suite == suite.name; });
}

static bool is_in_offer(const MediaState& state, const CryptoSuite& suite) {
    // An offer that demands keys widens the choice to the suites that are otherwise only accepted
    // from the far end.
    return is_offered(suite) || is_in_use(state, suite) || (state.demands_keys && is_taken(suite));
}

bool make_offer(MediaState& state, bool codec_stays) {
    Agreement offer;
    write_common_parts(state, offer.own);
    offer.places = state.agreed.places;
    offer.places.resize(state.local->streams.size(), -1);
    offer.floor_place = state.agreed.floor_place;
    auto& lines = offer.own.media = state.agreed.own.media;  // a line stays at its place for the whole call
    // Lines start switched off, and a stream that can be offered overwrites its own with a port.
    // One that can't is skipped below, so its old line stays in place with port 0.
    for (MediaLine& line : lines) line.port = 0;

    const SrtpPolicy policy = srtp_policy(state);
    if (policy == srtp_impossible) {
        LOG_WARNING("calls must be encrypted, and their keys need TLS: this one can't be made");
        return false;
    }
    for (size_t stream = 0; stream < offer.places.size(); ++stream) {
        const StreamOffer& ours = state.local->streams[stream];
        MediaLine line;
        if (!ours.is_offered() || !place_stream(state, ours.kind, state.address, line)) continue;
        line.kind = ours.kind == media::audio ? "audio" : "video";
        line.formats = own_formats(state, stream);
        if (codec_stays) put_running_sound_first(state, stream, line.formats);
        line.corrections = own_corrections(state, stream, line.formats);
        line.direction = ours.direction;
        line.packet_time = ours.packet_time;
        if (ours.kind != media::audio) line.bandwidth = picture_bandwidth(ours.formats.front(), state.local->bandwidth);
        if (ours.kind == media::presentation) line.content = "slides";
        line.sources = own_sources(state, ours);
        if (policy) {
            // Tags count only the suites that are written, from 1 on, so they have no gaps.
            uint32_t tag = 0;
            for (const CryptoSuite& suite : crypto_suites)
                if (is_in_offer(state, suite)) line.cryptos.push_back(own_crypto(state, stream, suite, ++tag));
        }
        line.protocol = own_protocol(state, stream, policy);
        int& place = offer.places[stream];
        if (place < 0) {
            place = static_cast<int>(lines.size());
            lines.emplace_back();
        }
        lines[static_cast<size_t>(place)] = std::move(line);
    }
    // Checked before the floor line is added, so that line alone can't make an offer. On failure
    // an earlier state.offered stays as it was.
    if (std::ranges::none_of(lines, [](const MediaLine& line) { return line.port != 0; })) return false;
    offer_floor(state, offer);
    // Lines must go before the version is counted, since count_version compares and remembers the
    // text as it will be sent.
    if (settings.drops_unused_lines) drop_unused_lines(offer);
    count_version(state, offer.own);
    state.offered = std::move(offer);
    return true;
}

bool demand_keys(MediaState& state) {
    const SrtpPolicy policy = srtp_policy(state);
    // A second try makes a difference in two cases: encryption was optional and now becomes a
    // must, or it was required while the settings name no suites, and more suites can be added.
    const bool has_more = policy == srtp_when_possible || (policy == srtp_required && settings.srtp_suites.empty());
    if (!has_more || state.demands_keys) return false;
    state.demands_keys = true;
    return make_offer(state);
}

bool offer_elsewhere(MediaState& state) {
    // Only tells own_address_like which family is wanted: the one that state.address isn't of.
    const char* const anybody = is_ipv6(state.address) ? "192.0.2.1" : "2001:db8::1";
    const std::string address = own_address_like(anybody);
    // The exchange comes first, so the attempt counts as made even when there is no address of the
    // other family.
    if (std::exchange(state.is_elsewhere, true) || address.empty()) return false;
    state.address = address;
    state.demands_keys = false;  // what was refused so far may have been the network alone
    return make_offer(state);
}

std::vector<uint32_t> own_sources(MediaState& state, const StreamOffer& picture, uint32_t far_limit) {
    constexpr uint32_t least = 1024;  // kbit/s
    // A far_limit of 0 means that there is none. With a limit of 512, or a picture that gets less
    // than 1024 of the call's bandwidth, the result is empty and one size is sent.
    const bool has_room = (!far_limit || far_limit >= least) && picture.is_offered() &&
                          picture_bandwidth(picture.formats.front(), state.local->bandwidth) >= least;
    if (!picture.sizes || !has_room) return {};
    // A random 0 is thrown away and drawn again. The list only grows here, and the first entries
    // are returned, so a picture with fewer sizes keeps the names it had.
    while (state.own_sources.size() < picture.sizes)
        if (const uint32_t source = random_number()) state.own_sources.push_back(source);
    return {state.own_sources.begin(), state.own_sources.begin() + picture.sizes};
}

Result take_answer(MediaState& state, const Description& answer) {
    if (!state.offered) return wrong_state;
    // Worked out on a copy, so a failing compare leaves both the agreement in force and the
    // waiting offer untouched.
    Agreement completed = *state.offered;
    if (const uint32_t error = compare(state, answer, false, completed)) return error;
    state.agreed = std::move(completed);
    return done;
}

Result make_answer(MediaState& state, const Description& offer, Agreement& answer) {
    if (const uint32_t error = compare(state, offer, true, answer)) return error;
    const std::string before = state.address;
    // Must come before write_answer, which puts state.address into the description and uses it to
    // place the streams.
    follow_into_network(state, answer);
    write_answer(state, answer);
    // Asked only after writing, because write_answer can still take a stream out when it gets no
    // port. The address then goes back to what it was, but the version may have gone up.
    if (answer.has(media::audio)) return done;
    state.address = before;
    return no_common_media;
}

void write_answer(MediaState& state, Agreement& answer) {
    const Description& offer = *answer.peer;
    answer.own = {};
    write_common_parts(state, answer.own);
    // An answer needs as many lines as the offer, in the same order. All are first written as
    // refused, with port 0 and no keys, and the agreed ones are replaced below.
    for (const MediaLine& theirs : offer.media) {
        MediaLine refused = theirs;
        refused.port = 0;
        refused.cryptos.clear();
        answer.own.media.push_back(std::move(refused));
    }
    for (size_t stream = 0; stream < answer.streams.size(); ++stream) {
        Stream& chosen = answer.streams[stream];
        if (!chosen.agreed) continue;
        const auto place = static_cast<size_t>(answer.places[stream]);
        const MediaLine& theirs = offer.media[place];
        const std::string& far_end = is_in_network_of(state, theirs) ? state.address : theirs.address;
        MediaLine line;
        if (!place_stream(state, chosen.kind, far_end, line)) {
            // Without a port the stream is no longer agreed and loses its other terms, while its
            // line stays refused as written above.
            chosen = {.kind = chosen.kind};
            continue;
        }
        line.kind = theirs.kind;
        line.protocol = theirs.protocol;
        line.content = theirs.content;
        line.label = theirs.label;
        line.direction = chosen.direction;
        line.formats = {chosen.ours};
        if (chosen.our_events)
            line.formats.push_back({chosen.events, chosen.our_events, std::string(chosen.events->parameters)});
        if (chosen.our_pauses) line.formats.push_back({&codec_named("CN"), chosen.our_pauses});
        if (chosen.our_copies)
            line.formats.push_back(repeated_packets(chosen.our_copies, chosen.ours.payload_type, chosen.copies));
        line.corrections = chosen.our_corrections;
        line.packet_time = state.local->streams[stream].packet_time;
        if (chosen.kind != media::audio) line.bandwidth = chosen.bandwidth;
        if (chosen.own_key) line.cryptos = {*chosen.own_key};
        line.sources = chosen.own_sources;
        answer.own.media[place] = std::move(line);
    }
    // Goes in before the version is counted, so that a change in the floor line counts as new.
    answer_floor(state, answer);
    count_version(state, answer.own);
}

}  // namespace zan::sip
