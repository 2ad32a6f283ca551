// A session description (SDP) as data.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/stream_offer.h"

namespace zan::sip {

// Digits beside Opus: they count time as it does.
inline constexpr Codec fast_digits{codec_named("DTMF"), {"telephone-event", 48000, 97, 1, "0-15"}, {}, {}};

struct CryptoLine {
    uint32_t tag = 1;
    std::string suite;
    std::string key;  // Base64 of key and salt
    std::string mki;  // "1:4"
    bool operator==(const CryptoLine&) const = default;
};

struct MediaLine {
    std::string kind;  // audio, video, application
    uint16_t port = 0;
    std::string protocol = "RTP/AVP";
    std::string address;  // its own, or the session's
    uint16_t rtcp_port = 0;
    MediaDirection direction = send_and_receive;
    std::vector<Format> formats;
    CorrectionTypes corrections = {};
    std::string other_formats;            // of what isn't RTP ...
    std::vector<std::string> attributes;  // ... and all that is said of it
    std::vector<CryptoLine> cryptos;
    uint32_t bandwidth = 0;  // kbit/s
    uint32_t packet_time = 0, longest_packet = 0;
    std::string content;            // main, slides
    std::vector<uint32_t> sources;  // of several pictures beside each other, as their packets name them
    std::string label;
    std::string recording;  // on, off or paused; empty: the far end doesn't say whether somebody records the call

    bool is_rtp() const { return protocol.starts_with("RTP/"); }
    bool is_floor_control() const { return kind == "application" && protocol.ends_with("/BFCP"); }
    bool is_secure() const { return protocol.find("SAVP") != std::string::npos; }
    bool is_presentation() const { return content.find("slides") != std::string::npos; }
    // Some phones hold a call by an address that nobody has.
    bool has_no_address() const { return address == "0.0.0.0" || address == "::"; }
};

struct Description {
    std::string user = "-";
    std::string session = "0", version = "0";
    std::string address;
    uint32_t bandwidth = 0;
    std::vector<MediaLine> media;

    bool has_picture() const;  // besides a presentation
    std::string text() const;
    // Nothing when it isn't one, or has lines that are too long or too many.
    static std::optional<Description> parse(std::string_view text);
};

MediaDirection mirrored(MediaDirection direction);  // as the other side sees it
MediaDirection both_allow(MediaDirection a, MediaDirection b);
constexpr bool sends(MediaDirection direction) { return direction == send_and_receive || direction == send_only; }
constexpr bool receives(MediaDirection direction) { return direction == send_and_receive || direction == receive_only; }

}  // namespace zan::sip
