// Finds what the two sides of a call can send each other: writes offers and answers, and reads the far end's.
#pragma once

#include <array>
#include <memory>

#include "platform/sip/sdp/codecs.h"
#include "platform/sip/sip_records.h"

namespace zan::sip {

// What was agreed for one stream.
struct Stream {
    bool agreed = false;
    StreamDirection direction = dir_inactive;  // as this side sees it
    Codec ours, theirs;                        // what we receive, and what we send
    media::AudioCodec audio = media::g711a;
    media::VideoCodec video = media::h264;
    uint32_t bandwidth = 0;
    uint32_t our_events = 0, their_events = 0;  // payload types of digits
    uint32_t packet_time = 0;
    std::string address;  // the far end's
    uint16_t port = 0, rtcp_port = 0;
    std::optional<CryptoLine> own_key, key;  // both or none
    bool operator==(const Stream&) const = default;
};
using Streams = std::array<Stream, stream_count>;

// An offer, its answer, and what follows from the two. Places and streams hold for these descriptions only, so it is
// made aside and put in force as a whole.
struct Agreement {
    Description own;
    std::optional<Description> peer;
    std::array<int, stream_count> place{-1, -1, -1, -1};  // of each stream in both descriptions
    Streams streams;
};

struct MediaState {
    uint32_t line = 0;
    uint32_t call = 0;  // call control's number
    bool over_tls = false;
    std::string address;  // of this side
    std::shared_ptr<const SIP_S_LOCAL_CAP> local = std::make_shared<SIP_S_LOCAL_CAP>();

    Agreement agreed;                  // in force
    std::optional<Agreement> offered;  // ours, as long as it waits for an answer

    std::string session;  // of all that we write; the version counts what was new in it
    uint64_t version = 0;
    std::string last_text;
    std::array<std::string, stream_count> own_keys;           // bytes
    std::array<std::array<bool, 2>, stream_count> is_open{};  // by media::Direction
    bool is_over = false;

    void renew_keys() { own_keys = {}; }
};

// Writes `offered`. False: call control has no codecs or no ports.
bool make_offer(MediaState& state);

// Puts our offer in force as the far end has answered it. `offered` stays: other telephones may answer it too.
// Nothing in common: no_common_media. no_connection: call control has ended the call meanwhile.
uint32_t take_answer(MediaState& state, const Description& answer);

// Answers the far end's offer; `answer` is to be put in force when it has been sent. Errors as above.
uint32_t make_answer(MediaState& state, const Description& offer, Agreement& answer);

// Their parts: what the two descriptions have in common after call control has taken codecs out, and our lines for it.
uint32_t compare(MediaState& state, const Description& peer, bool we_answer, Agreement& result);
void write_answer(MediaState& state, Agreement& answer);

}  // namespace zan::sip
