#include "platform/media/rtp/copies.h"

namespace zan::media {

namespace {
constexpr uint8_t more_follow = 0x80;
constexpr uint32_t longest_offset = 0x3FFF;
constexpr size_t longest_copy = 0x3FF;
constexpr size_t most_bytes = 1200;
}  // namespace

std::span<const uint8_t> Copies::add(Block block, size_t count) {
    sent_.push_back(std::move(block));
    const Block& newest = sent_.back();
    while (sent_.size() > count + 1 || newest.timestamp - sent_.front().timestamp > longest_offset) sent_.pop_front();
    size_t first = sent_.size() - 1, bytes = newest.payload.size();
    while (first > 0) {
        const size_t more = sent_[first - 1].payload.size();
        if (more > longest_copy || bytes + more > most_bytes) break;
        bytes += more;
        --first;
    }

    packet_.clear();
    for (size_t i = first; i + 1 < sent_.size(); ++i) {
        const uint32_t offset = newest.timestamp - sent_[i].timestamp;
        const auto size = static_cast<uint32_t>(sent_[i].payload.size());
        packet_.push_back(more_follow | sent_[i].payload_type);
        packet_.push_back(static_cast<uint8_t>(offset >> 6));
        packet_.push_back(static_cast<uint8_t>(offset << 2 | size >> 8));
        packet_.push_back(static_cast<uint8_t>(size));
    }
    packet_.push_back(newest.payload_type);
    for (size_t i = first; i < sent_.size(); ++i)
        packet_.insert(packet_.end(), sent_[i].payload.begin(), sent_[i].payload.end());
    return packet_;
}

std::vector<RtpPacket> taken_apart(const RtpPacket& packet) {
    struct Header {
        uint8_t payload_type;
        uint32_t offset;
        size_t size;
    };
    std::vector<Header> headers;
    std::span<const uint8_t> rest = packet.payload;
    for (; !rest.empty() && rest[0] & more_follow; rest = rest.subspan(4)) {
        if (rest.size() < 4) return {};
        headers.push_back({static_cast<uint8_t>(rest[0] & 0x7F), static_cast<uint32_t>(rest[1] << 6 | rest[2] >> 2),
                           static_cast<size_t>((rest[2] & 3) << 8 | rest[3])});
    }
    if (rest.empty()) return {};
    const uint8_t newest_type = rest[0];
    rest = rest.subspan(1);

    std::vector<RtpPacket> packets;
    for (size_t i = 0; i < headers.size(); ++i) {
        const auto& [payload_type, offset, size] = headers[i];
        if (size > rest.size()) return {};
        RtpPacket copy = packet;
        copy.payload_type = payload_type;
        copy.sequence = static_cast<uint16_t>(packet.sequence - (headers.size() - i));
        copy.timestamp = packet.timestamp - offset;
        copy.payload = rest.first(size);
        packets.push_back(copy);
        rest = rest.subspan(size);
    }
    packets.push_back(packet);
    packets.back().payload_type = newest_type;
    packets.back().payload = rest;
    return packets;
}

}  // namespace zan::media
