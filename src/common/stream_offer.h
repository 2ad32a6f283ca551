// What one side of a call can send and receive. Made from the settings, it goes through call control into session
// descriptions; what both sides have in common comes back as the same.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/codecs.h"

namespace zan {

namespace media {
enum MediaType : uint32_t { audio = 0, main_video = 1, presentation = 2, data = 3, audio_icp = 4 };
}

enum MediaDirection : uint32_t { send_and_receive, send_only, receive_only, inactive };

// A codec as one stream uses it.
struct Format {
    const Codec* codec = nullptr;  // null: the far end's, and unknown here
    uint32_t payload_type = 0;
    std::string parameters = {};  // of a=fmtp
    std::string feedback = {};    // of a=rtcp-fb: "ccm fir,nack pli"
    uint32_t sample_rate = 0;     // Hz, 0: not said
    uint32_t bit_rate = 0;        // kbit/s, 0: not said
    uint32_t resent_as = 0;       // payload type of packets that are sent again (RFC 4588), 0: they come as they were

    bool operator==(const Format&) const = default;
};

// Payload types of packets from which lost ones are made again (RFC 5109), 0: there are none.
struct CorrectionTypes {
    uint32_t payload_type = 0;
    uint32_t wrapped_as = 0;  // they, and all that they correct
    uint32_t resent_as = 0;   // wrapped packets that are sent again; see Format

    bool operator==(const CorrectionTypes&) const = default;
};

// Digits as telephone events.
inline Format digit_events(uint32_t payload_type) {
    constexpr const Codec& events = codec_named("DTMF");
    return {&events, payload_type, std::string(events.parameters)};
}

// Each packet brings the `copies` before it once more.
inline Format repeated_packets(uint32_t payload_type, uint32_t codec_payload_type, uint32_t copies) {
    std::string blocks = std::to_string(codec_payload_type);
    for (uint32_t copy = 0; copy < copies; ++copy) blocks += '/' + std::to_string(codec_payload_type);
    return {&codec_named("RED"), payload_type, std::move(blocks)};
}

struct StreamOffer {
    media::MediaType kind = media::audio;
    std::vector<Format> formats = {};  // the best first; none: the stream isn't offered
    MediaDirection direction = send_and_receive;
    uint32_t packet_time = 0;  // ms, 0: not said
    bool constant_bit_rate = false;
    bool fec = false, fec2 = false;  // only shown to clients
    uint32_t orientation = 0;        // of a picture
    uint32_t frame_rate = 30;        // of a picture: the most that this side sends
    // Of several pictures in one stream: ours are one picture in so many sizes; 0: one picture, and the far end sends
    // one.
    uint32_t sizes = 0;
    std::vector<uint32_t> sources = {};  // the far end's, as its packets name them
    bool resends = false;                // packets that got lost, as a stream of their own
    bool corrects = false;               // sends and reads packets from which lost ones are made again

    // Companions stand behind the codecs, and aren't worth a stream of their own.
    bool is_offered() const { return !formats.empty() && !formats.front().codec->is_companion(); }
};

// The line on which the two sides of a call pass the right to present. The numbers are the clients'.
struct FloorOffer {
    enum Transport : uint32_t { datagrams = 1, stream = 2, tls = 4 } transport = datagrams;
    enum Role : uint32_t { asks = 1, decides = 2, asks_and_decides = 3 } role = asks_and_decides;
    enum Setup : uint32_t { connects = 1, is_connected = 2, either = 3 } setup = either;  // a stream

    bool operator==(const FloorOffer&) const = default;
};

// All that one side offers. A stream keeps its place in the list for the whole call; there may be several of a kind.
struct MediaOffer {
    uint32_t bandwidth = 0;  // kbit/s, 0: not said
    std::string user = {};   // whom the description names as its author
    std::vector<StreamOffer> streams = {};
    std::optional<FloorOffer> floor = {};  // beside a presentation
};

// What the signalling found out by comparing both sides, stream by stream in the order of our offer.
struct MediaComparison {
    std::vector<StreamOffer> theirs = {};
    std::vector<StreamOffer> common = {};  // call control may take formats out: what remains is what the call uses
    uint32_t bandwidth = 0;                // of the far end's session, 0: not said
    bool we_answer = false;                // else the far end
    bool is_encrypted = false;
    bool key_changed = false;                   // the far end's
    bool floor_refused = false;                 // it takes slides, but not our way of passing the right to them
    uint8_t digit_ways = 0, digit_payload = 0;  // H.323: bit 0 H.245, 3 tones, 5 telephone events
};

}  // namespace zan
