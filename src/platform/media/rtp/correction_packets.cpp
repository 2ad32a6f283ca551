#include "platform/media/rtp/correction_packets.h"

#include <algorithm>
#include <utility>

namespace zan::media {

namespace {

// Neighbours are often lost together, so each of them has another correction.
std::vector<uint8_t> correct_every(size_t step, std::span<const std::vector<uint8_t>> packets) {
    PacketSum sum;
    std::vector<uint16_t> numbers;
    for (size_t i = 0; i < packets.size(); i += step) {
        sum.add(packets[i]);
        numbers.push_back(read16(&packets[i][2]));
    }
    return sum.payload(numbers);
}

}  // namespace

void CorrectionWriter::add(const RtpPacket& packet) {
    std::vector<uint8_t>& copy = packets_.emplace_back(rtp_head_size);
    write_rtp_head(std::span(copy).first<rtp_head_size>(), packet);
    copy.insert(copy.end(), packet.payload.begin(), packet.payload.end());
    ++fresh_;
}

std::vector<std::vector<uint8_t>> CorrectionWriter::write(uint8_t share) {
    constexpr uint32_t price = 255;
    constexpr size_t most = PacketSum::most_packets;
    credit_ += static_cast<uint32_t>(std::exchange(fresh_, 0)) * share;
    size_t count = std::exchange(credit_, credit_ % price) / price;
    // One correction can't speak for more.
    if (const size_t spoken_for = most * std::max<size_t>(count, 1); packets_.size() > spoken_for)
        packets_.erase(packets_.begin(), packets_.end() - static_cast<ptrdiff_t>(spoken_for));
    if (count == 0) return {};

    std::vector<std::vector<uint8_t>> corrections;
    std::span rest(packets_);
    for (size_t groups = (rest.size() + most - 1) / most; groups > 0; --groups) {
        const auto group = rest.first(rest.size() / groups);
        const size_t corrections_of_group = std::min(count / groups, group.size());
        for (size_t i = 0; i < corrections_of_group; ++i)
            corrections.push_back(correct_every(corrections_of_group, group.subspan(i)));
        count -= count / groups;
        rest = rest.subspan(group.size());
    }
    packets_.clear();
    return corrections;
}

// Who leaves it to the network to cut his packets sends no corrections.
constexpr size_t longest = 2048;

void CorrectionReader::expect(const CorrectionTypes& types) {
    if (types == types_) return;
    types_ = types;
    forget();
}

void CorrectionReader::forget() {
    packets_.assign(expects_any() ? room : 0, {});
    corrections_.clear();
}

std::vector<RtpPacket> CorrectionReader::read(std::span<uint8_t> bytes) {
    auto packet = read_rtp(bytes);
    if (packet && packet->payload_type == types_.wrapped_as) {
        constexpr uint8_t more_follow = 0x80;
        if (packet->payload.empty() || packet->payload[0] & more_follow) return {};
        bytes = unwrapped(bytes, *packet, 1, packet->payload[0]);
        packet = read_rtp(bytes);
    }
    if (!packet) return {};
    std::vector<RtpPacket> packets{*packet};
    restored_.clear();
    if (packet->payload_type == types_.payload_type)
        take(*packet);
    else if (bytes.size() <= longest)
        kept(packet->sequence).assign(bytes.begin(), bytes.end());
    while (const std::vector<uint8_t>* restored = restore(packet->ssrc))
        if (const auto found = read_rtp(*restored)) packets.push_back(*found);
    return packets;
}

void CorrectionReader::take(const RtpPacket& correction) {
    constexpr size_t most_waiting = 32;
    auto read = PacketSum::read(correction.payload);
    if (!read || read->numbers.empty() || correction.payload.size() > longest) return;
    // It comes behind what it corrects: a number from elsewhere would lead those who count packets astray.
    const auto is_before = [&](uint16_t number) {
        return static_cast<uint16_t>(correction.sequence - 1 - number) < room;
    };
    if (!std::ranges::all_of(read->numbers, is_before)) return;
    if (corrections_.size() == most_waiting) corrections_.pop_front();
    corrections_.push_back(std::move(*read));
}

// One packet at a time: with it another correction may lack no more than one.
const std::vector<uint8_t>* CorrectionReader::restore(uint32_t ssrc) {
    for (auto one = corrections_.begin(); one != corrections_.end();) {
        std::erase_if(one->numbers, [&](uint16_t number) {
            const std::vector<uint8_t>& packet = kept(number);
            const bool is_here = !packet.empty() && read16(&packet[2]) == number;
            if (is_here) one->sum.add(packet);
            return is_here;
        });
        if (one->numbers.size() > 1) {
            ++one;
            continue;
        }
        const PacketSum::Read correction = std::move(*one);
        one = corrections_.erase(one);
        if (correction.numbers.empty()) continue;
        const uint16_t number = correction.numbers.front();
        if (auto packet = correction.sum.packet(number, ssrc)) {
            kept(number) = *packet;
            return &restored_.emplace_back(std::move(*packet));
        }
    }
    return nullptr;
}

}  // namespace zan::media
