// Corrections: what a line has lost is made again from what came, and what strangers send in their place does no harm.

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>

#include "platform/media/picture/line_correction.h"
#include "platform/media/rtp/correction_packets.h"

namespace zan::media {

namespace {

using Bytes = std::vector<uint8_t>;
// Three payload types are used here: 96 for pictures, 120 for corrections, and 121 for the
// wrapping around either.
constexpr CorrectionTypes types{.payload_type = 120, .wrapped_as = 121};

// Timestamp and ssrc are the same in each packet, so a packet made again can be checked for them
// too.
Bytes packet(uint8_t payload_type, uint16_t number, bool marker, const Bytes& payload) {
    Bytes bytes(rtp_head_size);
    write_rtp_head(std::span(bytes).first<rtp_head_size>(),
                   {.payload_type = payload_type, .marker = marker, .sequence = number, .timestamp = 7, .ssrc = 9});
    bytes.insert(bytes.end(), payload.begin(), payload.end());
    return bytes;
}

// The real type moves into the first byte of the payload, and the head says 121. A picture's
// packet thus begins with 96 behind its head.
Bytes wrapped(uint8_t payload_type, uint16_t number, bool marker, Bytes payload) {
    payload.insert(payload.begin(), payload_type);
    return packet(121, number, marker, payload);
}

// A picture of so many packets as it leaves, with its corrections.
std::vector<Bytes> picture(CorrectionWriter& writer, uint16_t& number, size_t packets, uint8_t share) {
    // The generator lives on between calls, so pictures differ from each other, while the seed
    // keeps every run the same.
    static std::minstd_rand random(3);
    std::vector<Bytes> sent;
    for (size_t i = 1; i <= packets; ++i) {
        // Lengths from 1 to 1000 bytes: a correction has to bring back the length as well as the
        // content.
        Bytes payload(1 + random() % 1000);
        for (uint8_t& byte : payload) byte = static_cast<uint8_t>(random());
        // The writer gets the packet unwrapped, and the line sends it wrapped. Both carry the same
        // number, which is why it goes up only in the next statement.
        writer.add(*read_rtp(packet(96, number, i == packets, payload)));
        sent.push_back(wrapped(96, number++, i == packets, payload));
    }
    for (const Bytes& correction : writer.write(share)) sent.push_back(wrapped(120, number++, false, correction));
    return sent;
}

using Read = std::tuple<uint16_t, bool, uint32_t, uint32_t, Bytes>;
// Gives what the reader has delivered as pictures. A set, because a packet made again may come
// later than its neighbours. The lost ones are places in sent, where the corrections stand behind
// the pictures.
std::set<Read> read(CorrectionReader& reader, const std::vector<Bytes>& sent, std::initializer_list<size_t> lost = {}) {
    std::set<Read> all;
    for (size_t i = 0; i < sent.size(); ++i) {
        if (std::ranges::count(lost, i)) continue;
        // The reader gets a copy, so that sent is unchanged when another reader takes the same
        // packets.
        Bytes bytes = sent[i];
        for (const RtpPacket& one : reader.read(bytes))
            if (one.payload_type == 96)
                all.emplace(one.sequence, one.marker, one.timestamp, one.ssrc,
                            Bytes(one.payload.begin(), one.payload.end()));
    }
    return all;
}

}  // namespace

TEST(Corrections, MakeUpForWhatALineLoses) {
    const struct {
        const char* name;
        size_t packets;
        // Corrections for each packet, as a part of 255. At 77, ten packets get 10 * 77 / 255,
        // about 3; at 255, one packet gets one.
        uint8_t share;
        size_t corrections;
        std::initializer_list<size_t> lost;
        // One correction can make up for one unknown packet. Four packets with one correction
        // therefore stand the loss of one, not of two.
        bool is_whole;
    } cases[] = {
        {"one packet sent twice", 1, 255, 1, {0}, true},
        {"one of several", 4, 64, 1, {2}, true},
        {"two of several", 4, 64, 1, {1, 2}, false},
        {"neighbours", 10, 77, 3, {4, 5, 6}, true},
        {"a correction", 10, 77, 3, {11}, true},
        {"one in each part of a large picture", 100, 8, 3, {10, 40, 99}, true},
        {"neither is needed", 10, 0, 0, {}, true},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        CorrectionWriter writer;
        // Numbers have 16 bits. From 65530 on, a picture of ten packets runs over 65535 to 0 in
        // its midst, which must not break the sums.
        uint16_t number = 65530;
        const auto sent = picture(writer, number, one.packets, one.share);
        EXPECT_EQ(sent.size(), one.packets + one.corrections);
        // One reader gets everything and shows what is right; the other has losses. They are
        // separate because a reader remembers what it has seen.
        CorrectionReader all, some;
        all.expect(types);
        some.expect(types);
        const auto expected = read(all, sent);
        EXPECT_EQ(expected.size(), one.packets);
        EXPECT_EQ(read(some, sent, one.lost) == expected, one.is_whole);
    }
}

TEST(Corrections, AreSharedBySmallPictures) {
    CorrectionWriter writer;
    CorrectionReader reader;
    reader.expect(types);
    uint16_t number = 0;
    size_t corrections = 0;
    std::vector<Bytes> all;
    for (int i = 0; i < 100; ++i) {
        // 51 of 255 is a fifth of a correction for each one-packet picture. The writer has to
        // carry the fractions on: 100 fifths make 20, while rounding each alone would give none.
        const auto sent = picture(writer, number, 1, 51);
        corrections += sent.size() - 1;
        all.insert(all.end(), sent.begin(), sent.end());
    }
    EXPECT_EQ(corrections, 20);
    // These are places among the 120 packets sent, and all 100 pictures must still come out.
    EXPECT_EQ(read(reader, all, {3, 60, 110}).size(), 100);
}

TEST(Corrections, OfStrangersDoNoHarm) {
    std::minstd_rand random(5);
    CorrectionWriter writer;
    CorrectionReader reader;
    reader.expect(types);
    uint16_t number = 0;
    for (int i = 0; i < 5000; ++i) {
        for (Bytes bytes : picture(writer, number, 1 + random() % 4, 128)) {
            if (random() % 4 == 0) continue;
            // Cuts the packet to a random length from the bare head to its full size; the + 1
            // makes the full size possible.
            if (random() % 2) bytes.resize(rtp_head_size + random() % (bytes.size() - rtp_head_size + 1));
            // Up to three bytes near the payload's beginning are changed, where the wrapped type
            // and a correction's own fields stand. The size is checked because a bare head would
            // mean a remainder by zero.
            for (size_t changes = random() % 4; changes > 0 && bytes.size() > rtp_head_size; --changes)
                bytes[rtp_head_size + random() % std::min<size_t>(bytes.size() - rtp_head_size, 24)] =
                    static_cast<uint8_t>(random());
            for (const RtpPacket& one : reader.read(bytes)) {
                // Counted in 16 bits, the distance stays right when numbers wrap: from 65530 to 3
                // it is 9. A number ahead of the last one sent would give a very large distance
                // and fail.
                const auto behind = static_cast<uint16_t>(number - one.sequence);
                ASSERT_LE(behind, 300) << "a number from nowhere";
            }
        }
    }
}

// Each makes up for a packet that the next one needs, until two of them share a place in the reader's memory.
TEST(Corrections, MayAllWaitForOnePacket) {
    constexpr uint16_t first = 1000, step = 32, count = 10;
    const auto sent = [](int i) {
        return packet(96, static_cast<uint16_t>(first + i * step), false, Bytes(500, static_cast<uint8_t>(i)));
    };
    CorrectionReader reader;
    reader.expect(types);
    for (int i = 1; i <= count; ++i) {
        PacketSum sum;
        // Each sum covers packet i - 1 and packet i, so either can be made from the other. Neither
        // has come yet, so nothing can be made so far.
        sum.add(sent(i - 1));
        sum.add(sent(i));
        const uint16_t number = first + i * step;
        Bytes correction = packet(120, number + 1, false, sum.payload(std::array{uint16_t(number - step), number}));
        // The one packet that comes out is the correction itself.
        EXPECT_EQ(reader.read(correction).size(), 1u);
    }
    Bytes late = sent(0);
    const auto packets = reader.read(late);
    // Packet 0 gives packet 1 from the first sum, that one gives packet 2, and so on up to 10. One
    // late packet thus brings eleven, in this order.
    ASSERT_EQ(packets.size(), 1u + count);
    // Packet i was filled with the value i, so its last byte tells that the whole length came
    // back.
    for (int i = 0; i <= count; ++i) EXPECT_EQ(packets[i].payload[499], i);
}

TEST(Corrections, FollowTheLoss) {
    const struct {
        const char* name;
        CorrectionRules rules;
        double loss, round_trip;
        // Both limits are included, so equal ones demand an exact amount. A round trip of 20 needs
        // no corrections, while 0 counts as an unknown one and needs as many as 300.
        int least, most;
    } cases[] = {
        {"a good line", {}, 0, 300, 0, 0},
        {"a bad one", {}, 5, 300, 60, 68},
        {"what got lost comes again in time", {}, 5, 20, 0, 0},
        {"nothing comes again", {}, 5, 0, 60, 68},
        {"as much as is allowed", {.most = 30}, 5, 300, 30, 30},
        {"always the same", {.follows_loss = false, .fixed = {{10, 10}}}, 5, 300, 10, 10},
        {"as much as the expected loss needs", {.follows_loss = false, .expected_loss = 10}, 0, 300, 127, 128},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        LineCorrection line;
        // The rules come in later with amounts(). So the same loss gives 60 to 68 when left free
        // and 30 when that is the most allowed.
        line.hear(one.loss, one.round_trip);
        const auto amounts = line.amounts(one.rules);
        EXPECT_GE(amounts.others, one.least);
        EXPECT_LE(amounts.others, one.most);
    }
    // 255 means one correction for each packet. Half of what the line carries then goes to
    // corrections, and 500 of 1000 are left.
    EXPECT_EQ(left_for_pictures(1000, {0, 255}), 500);
}

}  // namespace zan::media
