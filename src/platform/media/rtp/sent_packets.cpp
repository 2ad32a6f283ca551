/*
 * Keeps sent packets in a ring by sequence number, so that one the far end misses can go out
 * again. add() fills a slot, again() hands out a copy and marks the slot as waiting, and
 * has_left_again() must follow once that copy is sent, or later requests for it get nothing. Until
 * keep() has made slots, nothing is stored or found.
 */
#include "platform/media/rtp/sent_packets.h"

#include <utility>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

void SentPackets::add(std::span<const uint8_t> packet, uint8_t resent_type) {
    if (kept_.empty()) return;
    // A few times are enough: some bytes must not be able to call up a flood.
    constexpr int most_times = 5;
    Kept& kept = kept_[read16(&packet[2]) % kept_.size()];
    kept.packet.assign(packet.begin(), packet.end());
    kept.resent_type = resent_type;
    kept.times_left = most_times;
    kept.left_again = {};
}

std::span<const uint8_t> SentPackets::find(uint16_t number) const {
    if (kept_.empty()) return {};
    const Kept& kept = kept_[number % kept_.size()];
    // Numbers share slots: with 512 of them, 1000 and 488 both use slot 488, so the stored number
    // decides. The view lasts until add() fills this slot again.
    return !kept.packet.empty() && read16(&kept.packet[2]) == number ? kept.packet : std::span<const uint8_t>();
}

SentPackets::Again SentPackets::again(uint16_t number, ArrivalTime since) {
    if (kept_.empty()) return {};
    Kept& kept = kept_[number % kept_.size()];
    if (kept.packet.empty() || read16(&kept.packet[2]) != number || kept.times_left == 0) return {};
    if (kept.left_again > since) return {};
    kept.left_again = ArrivalTime::max();
    --kept.times_left;
    std::vector<uint8_t> packet = kept.packet;
    if (!kept.resent_type) return {std::move(packet)};
    // Its number moves in front of the payload.
    packet.insert(packet.begin() + rtp_head_size, packet.begin() + 2, packet.begin() + 4);
    packet[1] = static_cast<uint8_t>((packet[1] & 0x80) | kept.resent_type);
    write16(&packet[2], next_number_++);
    write32(&packet[8], read32(&packet[8]) + 1);
    return {std::move(packet), true};
}

void SentPackets::has_left_again(uint16_t number, ArrivalTime now) {
    if (kept_.empty()) return;
    Kept& kept = kept_[number % kept_.size()];
    // A slot that add() has filled anew meanwhile isn't waiting, and stays as it is.
    if (kept.left_again == ArrivalTime::max()) kept.left_again = now;
}

}  // namespace zan::media
