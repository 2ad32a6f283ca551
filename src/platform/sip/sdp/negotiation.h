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
    std::string own_address, address;
    uint16_t own_port = 0, own_rtcp_port = 0, port = 0, rtcp_port = 0;
    std::optional<CryptoLine> own_key, key;  // both or none
};
using Streams = std::array<Stream, stream_count>;

struct MediaState {
    uint32_t line = 0;
    uint32_t call = 0;  // call control's number
    bool over_tls = false;
    std::shared_ptr<const SIP_S_LOCAL_CAP> local = std::make_shared<SIP_S_LOCAL_CAP>();

    Description own;                                      // the last that we sent
    std::optional<Description> peer;                      // the last that the far end sent, if it is in force
    std::array<int, stream_count> place{-1, -1, -1, -1};  // of each stream in both descriptions
    std::array<std::string, stream_count> own_keys;       // bytes
    Streams streams;
    std::array<std::array<bool, 2>, stream_count> is_open{};  // by media::Direction
    bool is_over = false;

    void renew_keys() { own_keys = {}; }
};

// Asks call control for addresses and ports; empty media: it has none.
Description write_offer(MediaState& state);

// Compares, lets call control take codecs out, and gives what is left. Nothing in common: no_common_media.
// no_connection: call control has ended the call meanwhile.
uint32_t compare(MediaState& state, const Description& peer, bool we_answer, Streams& agreed);

Description write_answer(MediaState& state, const Description& offer, const Streams& agreed);

}  // namespace zan::sip
