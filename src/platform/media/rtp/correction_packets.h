// Beside its packets a sender sends corrections: what the line loses of them is made again from the others, without
// asking for it. Both travel in a common wrapping (RFC 2198), so that they share one count.
#pragma once

#include <deque>

#include "platform/media/channel_record.h"
#include "platform/media/rtp/packet_sum.h"
#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

class CorrectionWriter {
public:
    void add(const RtpPacket& packet);

    // What goes out behind a picture: `share` corrections for 255 packets. Small pictures have one in common.
    std::vector<std::vector<uint8_t>> write(uint8_t share);

private:
    std::vector<std::vector<uint8_t>> packets_;
    size_t fresh_ = 0;     // of them, since the last call
    uint32_t credit_ = 0;  // 255 are worth one correction
};

class CorrectionReader {
public:
    void expect(const CorrectionTypes& types);
    bool expects_any() const { return types_.payload_type != 0; }
    void forget();

    // What a packet brings: itself without its wrapping, and behind it those that could be made again. Corrections are
    // handed on like others, since they have a number, too. All of it is valid until the next call.
    std::vector<RtpPacket> read(std::span<uint8_t> packet);

private:
    static constexpr size_t room = 256;

    std::vector<uint8_t>& kept(uint16_t number) { return packets_[number % room]; }
    void take(const RtpPacket& correction);
    const std::vector<uint8_t>* restore(uint32_t ssrc);

    CorrectionTypes types_;
    std::vector<std::vector<uint8_t>> packets_;  // by number
    std::deque<PacketSum::Read> corrections_;    // still without some of their packets
    std::deque<std::vector<uint8_t>> restored_;  // by the last call; one may push another out of packets_
};

}  // namespace zan::media
