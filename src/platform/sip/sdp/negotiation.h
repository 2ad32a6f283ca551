// Finds what the two sides of a call can send each other: writes offers and answers, and reads the far end's.
#pragma once

#include <algorithm>
#include <array>
#include <memory>

#include "common/result.h"
#include "platform/sip/sdp/description.h"
#include "platform/sip/sdp/floor_line.h"

namespace zan::sip {

// What was agreed for one stream.
struct Stream {
    media::MediaType kind = media::audio;
    bool agreed = false;
    MediaDirection direction = inactive;                           // as this side sees it
    Format ours = {}, theirs = {};                                 // what we receive, and what we send
    std::vector<Format> may_arrive = {};                           // of a picture, in place of `ours`
    CorrectionTypes our_corrections = {}, their_corrections = {};  // both or none
    uint32_t bandwidth = 0;
    uint32_t frame_rate = 0;                     // the most that this side sends
    std::string parameter_sets = {};             // of the far end's H.264, as its description has them
    uint32_t our_events = 0, their_events = 0;   // payload types of digits ...
    const Codec* events = &codec_named("DTMF");  // ... and how they count time
    uint32_t our_pauses = 0, their_pauses = 0;   // of quiet rooms
    uint32_t our_copies = 0, their_copies = 0;   // of packets that repeat others
    uint32_t copies = 0;                         // in each of them
    uint32_t packet_time = 0;
    std::vector<uint32_t> own_sources = {}, sources = {};  // of several pictures: both or none
    std::string address = {};                              // the far end's
    uint16_t port = 0, rtcp_port = 0;
    std::optional<CryptoLine> own_key = {}, key = {};  // both or none
    bool operator==(const Stream&) const = default;
};

// Its packets bring what those before them have lost.
bool makes_up_for_loss(const Stream& sound);

// An offer, its answer, and what follows from the two. Places and streams hold for these descriptions only, so it is
// made aside and put in force as a whole.
struct Agreement {
    Description own;
    std::optional<Description> peer;
    std::shared_ptr<const MediaOffer> local;  // what call control had to offer
    // In the order of what call control offers:
    std::vector<int> places;  // of the streams in both descriptions, or -1
    std::vector<Stream> streams;

    int floor_place = -1;             // of the line on the right to present ...
    std::optional<FloorTerms> floor;  // ... and what it says

    bool has(media::MediaType kind) const {
        return std::ranges::any_of(streams, [&](const Stream& one) { return one.agreed && one.kind == kind; });
    }
};

struct OpenChannels {
    media::MediaType kind = media::audio;
    std::array<bool, 2> is_open{};  // by media::Direction
};

struct CallFloor;

struct MediaState {
    uint32_t line = 0;
    uint32_t call = 0;  // call control's number
    bool over_tls = false;
    std::string address;  // of this side
    std::shared_ptr<const MediaOffer> local = std::make_shared<MediaOffer>();

    Agreement agreed;                  // in force
    std::optional<Agreement> offered;  // ours, as long as it waits for an answer

    std::string session;  // of all that we write; the version counts what was new in it
    uint64_t version = 0;
    std::string last_text;
    std::vector<std::string> own_keys;  // bytes, of each stream
    bool demands_keys = false;          // also where the policy would do without
    bool is_elsewhere = false;          // than our signalling: in the other one of the two networks, IPv4 and IPv6
    std::vector<uint32_t> own_sources;  // of the sizes in which our picture is sent
    std::vector<OpenChannels> open;     // of each stream
    bool is_over = false;

    std::shared_ptr<CallFloor> floor;  // once the right to present was offered
    bool slides_arrive = false;        // the far end has it
    uint32_t slides_sent = 0;          // kbit/s, while this side presents

    void renew_keys() { own_keys.clear(); }
    // The next description asks for something, also when it reads like the last one.
    void renew_version() { last_text.clear(); }
};

// Writes `offered`. False: call control has no codecs or no ports. `codec_stays`: the sound goes on in the codec that
// it has, where the far end likes to. Who asks for an offer may have somebody else behind him, who knows better ones.
bool make_offer(MediaState& state, bool codec_stays = false);

// The same with encryption as a must, in all ways that we know. False: it was so already, or there is none.
bool demand_keys(MediaState& state);

// The first offer with our sound by IPv6 in place of IPv4, or the other way round. False: it was tried, or there is no
// such way.
bool offer_elsewhere(MediaState& state);

// Puts our offer in force as the far end has answered it. `offered` stays: other telephones may answer it too.
// Nothing in common: no_common_media. no_connection: call control has ended the call meanwhile.
Result take_answer(MediaState& state, const Description& answer);

// Answers the far end's offer; `answer` is to be put in force when it has been sent. Errors as above.
Result make_answer(MediaState& state, const Description& offer, Agreement& answer);

// The same codec in the same mode; payload types may differ.
bool is_same_codec(const Format& ours, const Format& theirs);

// Whether a stream of the far end goes to addresses of the same family as ours.
bool is_in_network_of(const MediaState& state, const MediaLine& line);

// What a picture takes of the call's bandwidth, kbit/s.
uint32_t picture_bandwidth(const Format& format, uint32_t total);

// Our names for the sizes in which a picture is sent, when there is room for more than one; a call keeps them.
std::vector<uint32_t> own_sources(MediaState& state, const StreamOffer& picture, uint32_t far_limit = 0);
// Our formats and corrections, with the payload types that they have in this call.
std::vector<Format> own_formats(const MediaState& state, size_t stream);
CorrectionTypes own_corrections(const MediaState& state, size_t stream, std::vector<Format> formats);

// Their parts: what the two descriptions have in common after call control has taken codecs out, and our lines for it.
Result compare(MediaState& state, const Description& peer, bool we_answer, Agreement& result);
void write_answer(MediaState& state, Agreement& answer);

}  // namespace zan::sip
