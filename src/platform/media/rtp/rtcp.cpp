/*
 * Writes a Report as one chain of RTCP packets and reads such a chain back. write_report puts down
 * the sender's or receiver's report, the name, the wishes and the goodbye, each behind the one
 * before, while a pointer moves along. read_report walks the chain by the length in each head and
 * keeps the blocks and wishes that concern the asked ssrc. The writers check no room: they rely on
 * the 512 bytes promised by the caller and on the limits for the name and the missing packets,
 * which keep the longest report at 372 bytes.
 */
#include "platform/media/rtp/rtcp.h"

#include <algorithm>
#include <cstring>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

enum Type : uint8_t {
    sender_report = 200,
    receiver_report = 201,
    description = 202,
    bye = 203,
    about_packets = 205,
    about_pictures = 206,
};
enum AboutPackets : uint8_t { missing_packets = 1, most_rate = 3, granted_rate = 4 };
enum AboutPictures : uint8_t { picture_lost = 1, picture_request = 4, by_agreement = 15 };
constexpr size_t block_size = 24;
constexpr size_t wish_head = 12;
constexpr size_t most_missing_runs = 32;  // of 17 packets each

// The length is told in words of four bytes, less one: 32 bytes are written as 7. So `bytes` has
// to be a multiple of 4, and `count` must fit into the five bits below the version.
void write_head(uint8_t* at, size_t count, Type type, size_t bytes) {
    at[0] = static_cast<uint8_t>(0x80 | count);
    at[1] = type;
    write16(at + 2, static_cast<uint32_t>(bytes / 4 - 1));
}

void write_block(uint8_t* at, const ReportBlock& block) {
    write32(at, block.ssrc);
    // The loss is signed and has 24 bits: -1 becomes 0xffffff. This write also clears the byte
    // above it, so the fraction can only be set afterwards.
    write32(at + 4, static_cast<uint32_t>(std::clamp(block.lost, -0x800000, 0x7fffff)) & 0xffffff);
    at[4] = block.fraction_lost;
    write32(at + 8, block.highest_sequence);
    write32(at + 12, block.jitter);
    write32(at + 16, block.last_report);
    write32(at + 20, block.delay_since_report);
}

ReportBlock read_block(const uint8_t* at) {
    ReportBlock block;
    block.ssrc = read32(at);
    block.fraction_lost = at[4];
    // Shifting up drops the fraction, and shifting back down spreads the sign: 0x05ffffff becomes
    // 0xffffff00 and then -1.
    block.lost = static_cast<int32_t>(read32(at + 4) << 8) >> 8;
    block.highest_sequence = read32(at + 8);
    block.jitter = read32(at + 12);
    block.last_report = read32(at + 16);
    block.delay_since_report = read32(at + 20);
    return block;
}

uint8_t* write_wish_head(uint8_t* at, uint8_t kind, Type type, size_t bytes, uint32_t from, uint32_t to) {
    write_head(at, kind, type, bytes);
    write32(at + 4, from);
    write32(at + 8, to);
    return at + wish_head;
}

// A number, and a bit for each of the sixteen behind it.
size_t write_missing(uint8_t* at, std::span<const uint16_t> missing) {
    size_t runs = 0;
    // Missing 10, 11 and 13 make one run: 10 with the bits 0 and 2, which is 0x0005. Distances are
    // taken modulo 65536, so 0 is one behind 65535. A number further away than 16, or the first
    // one once more, opens the next run; what is left after the last allowed run isn't asked for.
    for (size_t i = 0; i < missing.size() && runs < most_missing_runs; ++runs) {
        const uint16_t first = missing[i++];
        uint32_t behind = 0;
        for (; i < missing.size(); ++i) {
            const auto distance = static_cast<uint16_t>(missing[i] - first);
            if (distance == 0 || distance > 16) break;
            behind |= 1u << (distance - 1);
        }
        write16(at + 4 * runs, first);
        write16(at + 4 * runs + 2, behind);
    }
    return 4 * runs;
}

// An exponent of 6 bits, a mantissa of 17, and the 9 bits of the packets' heads: IP, UDP and RTP have 40 bytes.
uint32_t rate_word(uint32_t kbits) {
    constexpr uint32_t most = (1u << 17) - 1, heads = 40;
    // 64 bits, because the rate in bit/s may not fit into 32. 1000 kbit/s are 1000000, halved
    // three times to 125000: exponent 3. Halving rounds down, so the far end never reads more than
    // was meant.
    uint64_t mantissa = uint64_t{kbits} * 1000;
    uint32_t exponent = 0;
    for (; mantissa > most; mantissa >>= 1) ++exponent;
    return exponent << 26 | static_cast<uint32_t>(mantissa) << 9 | heads;
}

uint32_t read_rate(uint32_t word) {
    constexpr uint64_t most = 0xffffffff;
    const uint32_t exponent = word >> 26;
    const uint64_t mantissa = word >> 9 & 0x1ffff;
    // A mantissa of 17 bits moved by 40 still fits into 64 bits. A greater exponent counts as the
    // highest rate, which also keeps the shift below the width of the type.
    return exponent > 40 ? uint32_t{most} : static_cast<uint32_t>(std::min(most, (mantissa << exponent) / 1000));
}

// The head names nobody as its target, as such a packet may have rows for several senders. Whom
// the rate is for stands in the row itself, and there read_wishes looks for it.
uint8_t* write_rate(uint8_t* at, AboutPackets kind, uint32_t from, uint32_t about, uint32_t kbits) {
    at = write_wish_head(at, kind, about_packets, wish_head + 8, from, 0);
    write32(at, about);
    write32(at + 4, rate_word(kbits));
    return at + 8;
}

constexpr uint32_t carried_rate = 0x52454D42;  // "REMB"

// How many senders it is about, an exponent of 6 bits and a mantissa of 18.
uint8_t* write_carried(uint8_t* at, uint32_t from, uint32_t about, uint32_t kbits) {
    constexpr uint32_t most = (1u << 18) - 1;
    uint64_t mantissa = uint64_t{kbits} * 1000;
    uint32_t exponent = 0;
    for (; mantissa > most; mantissa >>= 1) ++exponent;
    at = write_wish_head(at, by_agreement, about_pictures, wish_head + 12, from, 0);
    write32(at, carried_rate);
    write32(at + 4, 1u << 24 | exponent << 18 | static_cast<uint32_t>(mantissa));
    write32(at + 8, about);
    return at + 12;
}

void read_carried(std::span<const uint8_t> details, uint32_t ssrc, Wishes& wishes) {
    if (details.size() < 12 || read32(details.data()) != carried_rate) return;
    // The word has the number of senders in its top byte. That isn't read: the list of senders
    // simply goes on to the end of the packet.
    const uint32_t word = read32(&details[4]), exponent = word >> 18 & 0x3f;
    const uint64_t bits = exponent > 40 ? ~uint64_t{0} : uint64_t{word & 0x3ffff} << exponent;
    for (size_t i = 8; i + 4 <= details.size(); i += 4)
        if (read32(&details[i]) == ssrc)
            wishes.carried_kbits = static_cast<uint32_t>(std::min<uint64_t>(0xffffffff, bits / 1000));
}

uint8_t* write_wishes(uint8_t* at, uint32_t from, const Wishes& wishes) {
    if (wishes.picture_lost) at = write_wish_head(at, picture_lost, about_pictures, wish_head, from, wishes.ssrc);
    if (wishes.picture_request) {
        at = write_wish_head(at, picture_request, about_pictures, wish_head + 8, from, 0);
        write32(at, wishes.ssrc);
        write32(at + 4, uint32_t{*wishes.picture_request} << 24);
        at += 8;
    }
    if (!wishes.missing_packets.empty()) {
        // The runs are written first, behind the place for the head, because the head needs their
        // size.
        const size_t size = write_missing(at + wish_head, wishes.missing_packets);
        at = write_wish_head(at, missing_packets, about_packets, wish_head + size, from, wishes.ssrc) + size;
    }
    if (wishes.most_kbits) at = write_rate(at, most_rate, from, wishes.ssrc, *wishes.most_kbits);
    if (wishes.granted_kbits) at = write_rate(at, granted_rate, from, wishes.ssrc, *wishes.granted_kbits);
    if (wishes.carried_kbits) at = write_carried(at, from, wishes.ssrc, *wishes.carried_kbits);
    return at;
}

void read_missing(std::span<const uint8_t> runs, std::vector<uint16_t>& missing) {
    for (; runs.size() >= 4; runs = runs.subspan(4)) {
        const uint16_t first = read16(runs.data());
        missing.push_back(first);
        // The lowest bit is the packet right behind the first, so numbers come out in ascending
        // order. The cast lets them go on at 0 after 65535. Several such packets in one report add
        // to the same list.
        for (uint16_t i = 0; i < 16; ++i)
            if (read16(&runs[2]) >> i & 1) missing.push_back(static_cast<uint16_t>(first + i + 1));
    }
}

// One packet of wishes, of which only those to `ssrc` are ours.
void read_wishes(std::span<const uint8_t> packet, uint32_t ssrc, Wishes& wishes) {
    if (packet.size() < wish_head) return;
    const uint8_t kind = packet[0] & 0x1f;
    const uint8_t type = packet[1];
    const bool is_ours = read32(&packet[8]) == ssrc;
    const auto details = packet.subspan(wish_head);
    if (type == about_packets && kind == missing_packets && is_ours)
        read_missing(details, wishes.missing_packets);
    else if (type == about_pictures && kind == picture_lost && is_ours)
        wishes.picture_lost = true;
    else if (type == about_pictures && kind == by_agreement)
        return read_carried(details, ssrc, wishes);

    // The others may be meant for several senders: a row for each.
    for (size_t i = 0; i + 8 <= details.size(); i += 8) {
        if (read32(&details[i]) != ssrc) continue;
        const uint8_t* const detail = &details[i + 4];
        if (type == about_pictures && kind == picture_request) wishes.picture_request = *detail;
        if (type == about_packets && kind == most_rate) wishes.most_kbits = read_rate(read32(detail));
        if (type == about_packets && kind == granted_rate) wishes.granted_kbits = read_rate(read32(detail));
    }
}

}  // namespace

size_t write_report(std::span<uint8_t> out, const Report& report, std::string_view name) {
    uint8_t* const start = out.data();
    uint8_t* at = start + 8;
    write32(start + 4, report.ssrc);
    if (report.sender) {
        write32(at, static_cast<uint32_t>(report.sender->ntp >> 32));
        write32(at + 4, static_cast<uint32_t>(report.sender->ntp));
        write32(at + 8, report.sender->timestamp);
        write32(at + 12, report.sender->packets);
        write32(at + 16, report.sender->bytes);
        at += 20;
    }
    if (report.block) {
        write_block(at, *report.block);
        at += block_size;
    }
    // Only now the length is known. With sender and block it is 8 + 20 + 24 = 52 bytes.
    write_head(start, report.block ? 1 : 0, report.sender ? sender_report : receiver_report,
               static_cast<size_t>(at - start));

    name = name.substr(0, 64);
    uint8_t* const names = at;
    // Head and ssrc take 8 bytes, kind and length of the item 2. Behind the name at least one zero
    // has to end the list, and the whole is rounded up to four bytes: a name of 5 makes 16, one of
    // 6 makes 20.
    const size_t length = (8 + 2 + name.size() + 1 + 3) & ~size_t{3};
    std::memset(names, 0, length);
    write32(names + 4, report.ssrc);
    names[8] = 1;
    names[9] = static_cast<uint8_t>(name.size());
    std::memcpy(names + 10, name.data(), name.size());
    write_head(names, 1, description, length);
    at += length;

    at = write_wishes(at, report.ssrc, report.wishes);
    if (report.goodbye) {
        write32(at + 4, report.ssrc);
        write_head(at, 1, bye, 8);
        at += 8;
    }
    return static_cast<size_t>(at - start);
}

std::optional<Report> read_report(std::span<const uint8_t> bytes, uint32_t ssrc) {
    // Only the first packet decides whether this is RTCP at all. A broken one further on ends the
    // walk, but what was read before it stays.
    if (bytes.size() < 8 || bytes[0] >> 6 != 2) return std::nullopt;
    Report report;
    while (bytes.size() >= 8) {
        const size_t length = 4 * (size_t{read16(&bytes[2])} + 1);
        if (bytes[0] >> 6 != 2 || length < 8 || length > bytes.size()) break;
        const size_t count = bytes[0] & 0x1f;
        const uint8_t type = bytes[1];
        size_t blocks = 8;
        // A sender report too short for its numbers is passed over. It yields no block either:
        // below 28 bytes there is no room for one behind the first 8.
        if (type == sender_report && length >= 28) {
            report.ssrc = read32(&bytes[4]);
            report.sender = SenderInfo{static_cast<uint64_t>(read32(&bytes[8])) << 32 | read32(&bytes[12]),
                                       read32(&bytes[16]), read32(&bytes[20]), read32(&bytes[24])};
            blocks = 28;
        } else if (type == receiver_report) {
            report.ssrc = read32(&bytes[4]);
        } else if (type == bye) {
            report.ssrc = read32(&bytes[4]);
            report.goodbye = true;
        } else if (type == about_packets || type == about_pictures) {
            report.ssrc = read32(&bytes[4]);
            read_wishes(bytes.first(length), ssrc, report.wishes);
        }
        // The count is only what the far end claims, so the length limits the loop, too. If
        // several blocks are about `ssrc`, the last one stays.
        if (type == sender_report || type == receiver_report)
            for (size_t i = 0; i < count && blocks + block_size <= length; ++i, blocks += block_size)
                if (read32(&bytes[blocks]) == ssrc) report.block = read_block(&bytes[blocks]);
        bytes = bytes.subspan(length);
    }
    return report;
}

// Expects a time from 1970 on. The lower half counts 1/2^32 s: 500000000 ns become 0x80000000. The
// rest is below 2^30, so moving it up by 32 bits can't overflow. Of the seconds only the lower 32
// bits remain, as in NTP itself.
uint64_t ntp_time(int64_t unix_nanoseconds) {
    constexpr int64_t second = 1'000'000'000;
    constexpr uint64_t seconds_from_1900_to_1970 = 2'208'988'800;
    const uint64_t seconds = static_cast<uint64_t>(unix_nanoseconds / second) + seconds_from_1900_to_1970;
    const auto rest = static_cast<uint64_t>(unix_nanoseconds % second);
    return seconds << 32 | (rest << 32) / second;
}

}  // namespace zan::media
