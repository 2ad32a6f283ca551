// Pictures in packets: what was cut is put together again, and what anybody sends does no harm.

#include <gtest/gtest.h>

#include <random>

#include "platform/media/picture/h263_packets.h"
#include "platform/media/picture/h264_decoder.h"
#include "platform/media/picture/h264_encoder.h"
#include "platform/media/picture/h264_packets.h"
#include "platform/media/picture/h264_sequence.h"
#include "platform/media/picture/picture_buffer.h"
#include "platform/media/picture/picture_orders.h"

namespace zan::media {

using namespace std::chrono_literals;
using Bytes = std::vector<uint8_t>;

TEST(H264Packets, CarryAPictureAsItWas) {
    Bytes slice{0x65, 0x88};
    for (int i = 0; i < 5000; ++i) slice.push_back(static_cast<uint8_t>(i));
    const Bytes units[] = {{0x67, 1, 2, 3}, {0x68, 4}, slice};
    CodedPicture joined;
    Bytes picture;
    size_t payloads = 0, ends = 0;
    for (const Bytes& unit : units) {
        // join_h264 puts these four bytes before each unit, so the expected picture needs them
        // too.
        picture.insert(picture.end(), {0, 0, 0, 1});
        picture.insert(picture.end(), unit.begin(), unit.end());
        // The comparison of addresses marks the last unit. It works because the loop takes the
        // units by reference; a copy would never match.
        cut_h264(unit, 1200, &unit == std::end(units) - 1, [&](std::span<const uint8_t> payload, bool ends_picture) {
            EXPECT_LE(payload.size(), 1200);
            // Seven payloads are expected: one each for the two short units, then five for the
            // slice. Each piece spends two of its 1200 bytes on its head, and 5001 bytes of
            // content divided by 1198 need five. A picture may begin with payload 0, the sequence
            // set, and with payload 2, the first piece of the slice, but not with 1 or with a
            // later piece.
            EXPECT_EQ(begins_h264_picture(payload), payloads == 0 || payloads == 2) << payloads;
            EXPECT_TRUE(join_h264(payload, joined));
            ++payloads;
            ends += ends_picture;
            // The count has already gone up here, so 7 is the last payload.
            EXPECT_EQ(ends_picture, payloads == 7);
        });
    }
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(joined.stands_alone);
    EXPECT_EQ(joined.bytes, picture);
}

namespace {

// Goes past the camera.
class NoisyScene {
public:
    // The bytes lie between 100 and 149 and have no pattern, so they are hard to compress. The
    // fixed seed gives the same scene in each run.
    NoisyScene() {
        std::minstd_rand random(1);
        for (uint8_t& byte : noise_) byte = static_cast<uint8_t>(100 + random() % 50);
    }
    // The destructor gives up one reference to caps_; a copy would give up the same one again.
    NoisyScene(const NoisyScene&) = delete;
    ~NoisyScene() { gst_caps_unref(caps_); }

    // A cover wins over standing still. While the scene stands still the first picture is shown
    // again and again, but number_ goes on counting, so the scene has jumped by the time it moves
    // again: after 100 still pictures it goes on at byte 200.
    bool is_covered = false, stands_still = false;

    // Codes one picture and joins its payloads again, so each test using the scene also checks
    // cutting and joining. When the coder leaves a picture out, no payload comes and the bytes
    // returned are empty. gst_init has to come before the scene is made, as the caps are made with
    // it.
    CodedPicture next(PictureCoder& coder, const PayloadTaker& look = [](auto, bool) {}) {
        // Each picture starts two bytes further into the noise, which looks like a movement to the
        // side. noise_ holds two pictures, so the offset stays inside it up to number 57600; the
        // longest test here needs 500.
        GstBuffer* buffer =
            gst_buffer_new_memdup(is_covered ? black_.data() : &noise_[stands_still ? 0 : size_t{2} * number_], size);
        // Pictures are 40 ms apart, as 25 a second need. number_ may only go up here, after the
        // offset above was taken from it.
        GST_BUFFER_PTS(buffer) = 40 * GST_MSECOND * number_++;
        GstSample* picture = gst_sample_new(buffer, caps_, nullptr, nullptr);
        CodedPicture coded;
        coder.code(picture, [&](std::span<const uint8_t> payload, bool ends_picture) {
            EXPECT_TRUE(join_h264(payload, coded));
            look(payload, ends_picture);
        });
        // The sample holds its own reference to the buffer, so both have to be given back.
        gst_sample_unref(picture);
        gst_buffer_unref(buffer);
        return coded;
    }

private:
    // I420 has one byte of brightness per pixel and two colour planes of a quarter of that size,
    // together 3 / 2 bytes per pixel.
    static constexpr size_t size = 320 * 240 * 3 / 2;
    Bytes noise_ = Bytes(2 * size), black_ = Bytes(size, 16);
    GstCaps* caps_ = gst_caps_from_string("video/x-raw,format=I420,width=320,height=240,framerate=25/1");
    uint32_t number_ = 0;
};

}  // namespace

// A detailed scene moves past the camera. Halfway the line asks for fewer pictures a second, and the far end for a
// whole one now and then.
TEST(H264Pictures, OfAMovingSceneKeepTheirRateAndBeginOnce) {
    gst_init(nullptr, nullptr);
    constexpr uint32_t width = 320, height = 180, rate = 25, fewer = 12, kbits = 256, seconds = 4;
    PictureForm form{.size = {width, height}, .frame_rate = rate, .bit_rate = kbits, .largest_payload = 1200};
    const auto coder = make_h264_coder();
    GstCaps* caps = gst_caps_from_string("video/x-raw,format=I420,width=320,height=180,framerate=25/1");
    size_t bytes = 0, beginnings = 0, pictures = 0;
    // The step follows the rate: 40 ms up to 2000 ms makes 50 pictures, then 1000 / 12 = 83 ms
    // makes 25 more, the last at 3992 ms. These are the 75 named at the end.
    for (uint32_t time = 0; time < seconds * 1000; time += 1000 / form.frame_rate) {
        if (time >= seconds * 500) form.frame_rate = fewer, form.key_frame_gap = 10;
        // The form is set before each picture, mostly unchanged. Neither that nor the real change
        // halfway may make the coder begin anew, or beginnings would exceed 1.
        coder->set(form);
        // 128 is neutral for the colour planes; the loop below fills only the brightness.
        Bytes picture(width * height * 3 / 2, 128);
        for (uint32_t i = 0; i < width * height; ++i) {
            const uint32_t x = i % width, y = i / width;
            // The scene moves 100 pixels a second across and 50 down.
            const double across = x + time * 0.1, down = y + time * 0.05;
            const double light = std::sin(across / 5) * std::sin(down / 7) + std::sin(across / 17 + down / 11);
            // light stays between -2 and 2, so the value stays between 28 and 228 and fits a byte.
            picture[i] = static_cast<uint8_t>(128 + 50 * light);
        }
        GstBuffer* buffer = gst_buffer_new_memdup(picture.data(), picture.size());
        GST_BUFFER_PTS(buffer) = time * GST_MSECOND;
        GstSample* sample = gst_sample_new(buffer, caps, nullptr, nullptr);
        coder->code(sample, [&](std::span<const uint8_t> payload, bool ends_picture) {
            constexpr uint8_t sequence_set = 7;
            beginnings += (payload[0] & 0x1F) == sequence_set;
            pictures += ends_picture;
            bytes += payload.size();
        });
        gst_sample_unref(sample);
        gst_buffer_unref(buffer);
    }
    gst_caps_unref(caps);
    EXPECT_EQ(beginnings, 1U);
    // Three tenths above the rate asked for are tolerated: 332 kbit/s for 256.
    EXPECT_LT(bytes * 8 / 1000 / seconds, kbits * 13 / 10);
    EXPECT_GT(pictures, 65U) << "of 75";
}

TEST(H264Pictures, OfNoiseAreFewerRatherThanTooMuchForTheLine) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    constexpr uint32_t rate = 25, kbits = 256, seconds = 20;
    coder->set({.frame_rate = rate, .bit_rate = kbits, .largest_payload = 1200});
    size_t bytes = 0, pictures = 0;
    for (uint32_t i = 0; i < rate * seconds; ++i) {
        const size_t size = scene.next(*coder).bytes.size();
        // A picture that was left out adds no bytes and isn't counted. Over 20 seconds more than
        // 10 have to remain, while the bytes of all of them keep to the rate.
        bytes += size, pictures += size != 0;
    }
    EXPECT_LT(bytes * 8 / 1000 / seconds, kbits * 13 / 10);
    EXPECT_GT(pictures, seconds / 2);
}

TEST(H264Pictures, GetSharpAsSoonAsTheLineHasRoom) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    constexpr uint32_t rate = 25, narrow = 200, wide = 1600;
    PictureForm form{.frame_rate = rate, .bit_rate = narrow, .largest_payload = 1200};
    coder->set(form);
    // The first picture is coded at the narrow rate, so the coder has already settled on it when
    // the wide one is set.
    scene.next(*coder);
    form.bit_rate = wide;
    coder->set(form);
    size_t bytes = 0;
    for (uint32_t i = 0; i < rate; ++i) bytes += scene.next(*coder).bytes.size();
    // These 25 pictures are one second, so the kilobits in them are the rate: more than 1200 of
    // the 1600 have to be used at once.
    EXPECT_GT(bytes * 8 / 1000, wide * 3 / 4);
}

TEST(H264Pictures, DontWaitLongForOneThatStandsAlone) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    constexpr uint32_t kbits = 64;
    coder->set({.frame_rate = 25, .bit_rate = kbits, .largest_payload = 1200});
    for (int i = 0; i < 3; ++i) {
        // Asked for before each picture, so three whole ones have to come in a row and none may be
        // refused because the last was so recent.
        coder->ask_for_key_frame();
        const CodedPicture whole = scene.next(*coder);
        EXPECT_TRUE(whole.stands_alone);
        // Kilobits a second times milliseconds are bits: 64 * 600 = 38400, or 4800 bytes for a
        // whole picture of noise.
        EXPECT_LT(whole.bytes.size() * 8, kbits * 600) << "bits, in 600 ms";
    }
}

TEST(H264Pictures, AppearSoonBehindACoverOfTheCamera) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    constexpr uint32_t rate = 25, kbits = 400;
    coder->set({.frame_rate = rate, .bit_rate = kbits, .largest_payload = 1200});
    scene.is_covered = true;
    // Four seconds of black cost next to nothing. What the coder saved meanwhile must not all go
    // into the first picture of noise, which may take at most a second of the line: 400000 bits.
    for (uint32_t i = 0; i < 4 * rate; ++i) scene.next(*coder);
    scene.is_covered = false;
    EXPECT_LT(scene.next(*coder).bytes.size() * 8, kbits * 1000);
}

TEST(H264Pictures, DontBeginAnewWhenTheLineBecomesNarrow) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    constexpr uint32_t rate = 25;
    PictureForm form{.frame_rate = rate, .bit_rate = 1900, .largest_payload = 1200};
    coder->set(form);
    scene.stands_still = true;
    for (uint32_t i = 0; i < 4 * rate; ++i) scene.next(*coder);
    form.bit_rate = 320;
    // The scene begins to move in the same moment as the rate drops to about a sixth, so the coder
    // gets a hard picture and little room together. Still it may not answer with one that stands
    // alone.
    scene.stands_still = false;
    coder->set(form);
    for (uint32_t i = 0; i < 4 * rate; ++i) EXPECT_FALSE(scene.next(*coder).stands_alone) << i;
}

TEST(H264Packets, HoldWholeUnitsWhereTheFarEndCantJoinPieces) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    for (const bool whole_units : {true, false}) {
        SCOPED_TRACE(whole_units);
        coder->set({.frame_rate = 25, .bit_rate = 2000, .largest_payload = 1200, .whole_units = whole_units});
        size_t payloads = 0, pieces = 0;
        const CodedPicture joined = scene.next(*coder, [&](std::span<const uint8_t> payload, bool) {
            // Kinds up to 23 are single whole units; those above are bundles or pieces.
            constexpr uint8_t type_bits = 0x1f, last_unit = 23;
            EXPECT_LE(payload.size(), 1200);
            ++payloads;
            pieces += (payload[0] & type_bits) > last_unit;
        });
        // Holds in both rounds, though no key frame is asked for: the change of whole_units
        // between them has to bring a picture that stands alone.
        EXPECT_TRUE(joined.stands_alone);
        EXPECT_GT(payloads, 5);
        // Without whole_units pieces have to occur. This shows that the scene has units too large
        // for one payload, so that the other round proves something.
        EXPECT_EQ(pieces == 0, whole_units);
    }
}

TEST(H264Pictures, AreKnownToBeBroken) {
    gst_init(nullptr, nullptr);
    NoisyScene scene;
    const auto coder = make_h264_coder();
    coder->set({.frame_rate = 25, .bit_rate = 20000, .largest_payload = 1200});
    const auto decoder = make_h264_decoder();
    uint32_t noticed = 0;
    constexpr uint32_t rounds = 20;
    for (uint32_t round = 0; round < rounds; ++round) {
        // Each round begins with a whole picture, so the damage done at the end of the last one
        // can't be seen in the four good pictures.
        coder->ask_for_key_frame();
        for (uint32_t number = 0; number < 4; ++number) {
            const CodedPicture picture = scene.next(*coder);
            const auto [shown, is_damaged] = decoder->decode(picture.bytes, 0ns, [](const Picture&) {});
            EXPECT_EQ(shown, 1) << round << ", " << number;
            EXPECT_FALSE(is_damaged) << round << ", " << number;
        }
        CodedPicture broken = scene.next(*coder);
        // The value runs from 0x5a to 0x6d and is never zero, so the twelve bytes can't form a
        // start code and the damage stays inside the data.
        std::fill_n(broken.bytes.begin() + static_cast<ptrdiff_t>(broken.bytes.size() / 2), 12, 0x5a + round);
        noticed += decoder->decode(broken.bytes, 0ns, [](const Picture&) {}).is_damaged;
    }
    // Garbled data may by chance still decode, so not every round has to be noticed, but more than
    // half.
    EXPECT_GT(noticed, rounds / 2);
}

TEST(H264Pictures, AreNoMoreThanTheFarEndDecodes) {
    // The limit counts blocks of 16 x 16 pixels a second. 704 x 576 has 44 * 36 = 1584 of them,
    // and 40500 / 1584 gives 25. 352 x 288 has 396, which would allow 102, so there the frame rate
    // of 30 decides.
    VideoParams params{.codec = &codec_named("H264"), .frame_rate = 30, .block_rate = 40500};
    const auto rate_at = [&](uint32_t width, uint32_t height) {
        params.frame_width = width, params.frame_height = height;
        return sending_order(params, {}).form.frame_rate;
    };
    EXPECT_EQ(rate_at(704, 576), 25U);
    EXPECT_EQ(rate_at(352, 288), 30U);
}

TEST(H264Pictures, BeginAnewByThemselvesOnlyWhereSomebodyNeedsIt) {
    VideoParams asks{.codec = &codec_named("H264"), .rtcp_pli = true, .rtcp_nack = true};
    const VideoParams cannot_ask{.codec = &codec_named("H264")};
    // A gap of 0 means no whole pictures of its own accord: this far end can ask for one and for
    // lost packets.
    EXPECT_EQ(sending_order(asks, {}).form.key_frame_gap, 0U);
    EXPECT_EQ(sending_order(cannot_ask, {}).form.key_frame_gap, 10U);
    VideoParams asks_otherwise = cannot_ask;
    asks_otherwise.rtcp_nack = false;
    asks_otherwise.knows_requests = true;
    // Knowing requests is not enough by itself to widen the gap; only together with
    // far_end_has_all does it grow from 10 to 60.
    EXPECT_EQ(sending_order(asks_otherwise, {}).form.key_frame_gap, 10U);
    EXPECT_EQ(sending_order(asks_otherwise, {}, {.far_end_has_all = true}).form.key_frame_gap, 60U);
    EXPECT_EQ(sending_order(asks, {.key_frame_gap = 5}).form.key_frame_gap, 5U) << "as the client wishes";
}

TEST(H264Pictures, SayHowTheyAreToBeShown) {
    const Bytes film{0,    0,    0,    1, 0x67, 0x42, 0xc0, 0x1e, 0x8c, 0x8d, 0x40, 0x50, 0x17,
                     0xfc, 0xbf, 0xf8, 0, 0x60, 0,    0x5b, 0x40, 0x78, 0x44, 0x23, 0x50};
    const Bytes screen{0,    0,    0,    1,    0x67, 0x64, 0x0c, 0x1e, 0xac, 0x19, 0x1a, 0x80, 0xa0,
                       0x2f, 0xf9, 0x7f, 0xf0, 0,    0xc0, 0,    0xb6, 0xc0, 0xf0, 0x88, 0x46, 0xa0};
    const Bytes television{0, 0, 0, 1, 0x67, 0x4d, 0xc0, 0x1e, 0x8c, 0x8d, 0x40, 0x50, 0x30, 0x90};
    EXPECT_FALSE(sequence_in(film)->has_full_range);
    EXPECT_TRUE(sequence_in(screen)->has_full_range);
    EXPECT_FALSE(sequence_in(screen)->is_interlaced);
    EXPECT_TRUE(sequence_in(television)->is_interlaced);
    // No sequence set is in here, so nothing is found.
    EXPECT_FALSE(sequence_in(Bytes{0, 0, 0, 1, 0x41, 0x9a, 7}));
}

TEST(H264Packets, AreRefusedWhenTheyLie) {
    // Bundles hold two bytes of length before each unit, and each unit gets its own start code. Of
    // a piece, the first byte gives the upper bits of the unit's head and the second its kind:
    // 0x7c and 0x85 make 0x60 | 5 = 0x65. In the second byte 0x80 marks the first piece and 0x40
    // the last.
    const struct {
        const char* name;
        std::vector<Bytes> payloads;
        Bytes joined;  // empty: refused
    } cases[] = {
        {"one unit", {{0x41, 0x9a, 7}}, {0, 0, 0, 1, 0x41, 0x9a, 7}},
        {"nothing", {{}}, {}},
        {"a head alone", {{0x41}}, {}},
        {"the forbidden bit", {{0xc1, 0x9a}}, {}},
        {"an unknown kind", {{0x5f, 1, 2, 3}}, {}},
        {"two in one", {{0x78, 0, 2, 0x67, 1, 0, 2, 0x68, 2}}, {0, 0, 0, 1, 0x67, 1, 0, 0, 0, 1, 0x68, 2}},
        {"two in one, the second too short", {{0x78, 0, 2, 0x67, 1, 0, 9, 0x68, 2}}, {}},
        {"two in one, the first empty", {{0x78, 0, 0, 0, 2, 0x68, 2}}, {}},
        {"pieces", {{0x7c, 0x85, 1}, {0x7c, 0x05, 2}, {0x7c, 0x45, 3}}, {0, 0, 0, 1, 0x65, 1, 2, 3}},
        {"a piece of one byte behind a first piece", {{0x7c, 0x85, 1}, {0x7c}}, {}},
        {"a piece without content", {{0x7c, 0x85, 1}, {0x7c, 0x45}}, {}},
        {"first and last piece at once", {{0x7c, 0xc5, 1}}, {}},
        {"a later piece alone", {{0x7c, 0x45, 1}}, {}},
        {"pieces of pieces", {{0x7c, 0x9c, 1}}, {}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        CodedPicture picture;
        bool is_valid = true;
        // After the first refusal nothing more is joined, and bytes that earlier payloads left in
        // the picture don't count.
        for (const Bytes& payload : one.payloads) is_valid = is_valid && join_h264(payload, picture);
        EXPECT_EQ(is_valid ? picture.bytes : Bytes{}, one.joined);
    }
}

// Thirty bytes announce a picture of 8192 x 8192.
TEST(H264Pictures, TooLargeForAnybodyAreNotDecoded) {
    gst_init(nullptr, nullptr);
    const Bytes picture{0, 0, 0,    1,    0x67, 0x42, 0xc0, 0x3e, 0xda, 0, 0x20, 0,    4,    1,    0x90, 0,    0,
                        0, 1, 0x68, 0xce, 0x38, 0x80, 0,    0,    0,    1, 0x65, 0x88, 0x84, 0xc4, 0x8d, 0x15, 0xa0};
    const auto decoder = make_h264_decoder();
    const auto [shown, is_damaged] = decoder->decode(picture, 0ns, [](const Picture&) {});
    // The decoder has to refuse it and say so, rather than quietly show nothing.
    EXPECT_EQ(shown, 0);
    EXPECT_TRUE(is_damaged);
}

TEST(H263Packets, AreJoinedBitByBitOrRefused) {
    const Bytes start{0, 0, 0x80, 2, 0x0c};
    const auto with = [](Bytes head, const Bytes& rest) {
        head.insert(head.end(), rest.begin(), rest.end());
        return head;
    };
    // In the shared byte the first head says that 3 bits at the end don't count, the second that 5
    // at the beginning don't. 0xaf keeps its upper five bits, 0xa8, and 0xf5 its lower three, 5;
    // together they are 0xad. The second head is 8 bytes long. One that begins with 0xc0 needs 12,
    // so with 10 bytes in all it is refused.
    const struct {
        const char* name;
        std::vector<Bytes> payloads;
        Bytes joined;  // empty: refused
    } cases[] = {
        {"one piece", {with({0, 0, 0, 0}, start)}, start},
        {"two that share a byte",
         {with({3, 0, 0, 0}, with(start, {0xaf})), {0x80 | 5 << 3, 0, 0, 0, 0, 0, 0, 0, 0xf5, 7}},
         with(start, {0xad, 7})},
        {"nothing", {{}}, {}},
        {"a head alone", {{0, 0, 0, 0}}, {}},
        {"half a long head", {with({0, 0, 0, 0}, start), {0xc0, 0, 0, 0, 0, 0, 0, 0, 9, 9}}, {}},
        {"a later piece alone", {{0, 0, 0, 0, 0, 0, 0x90, 2, 3}}, {}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        CodedPicture picture;
        bool is_valid = true;
        for (const Bytes& payload : one.payloads) is_valid = is_valid && join_h263(payload, picture);
        EXPECT_EQ(is_valid ? picture.bytes : Bytes{}, one.joined);
    }
}

namespace {

// One packet: picture is used as its timestamp, begins marks the first packet of a picture, and
// ends becomes the marker.
struct Sent {
    uint16_t number;
    uint32_t picture;
    bool begins, ends;
};

// Takes all that is ready and writes each picture as timestamp x number of payloads, with "!"
// behind one that follows a loss: "5x1! " is picture 5 in one packet after a loss.
std::string handed_on(PictureBuffer& buffer, std::chrono::milliseconds now) {
    std::string text;
    while (const auto whole = buffer.take(now))
        text += std::to_string(whole->timestamp) + "x" + std::to_string(whole->payloads.size()) +
                (whole->after_loss ? "! " : " ");
    return text;
}

void put(PictureBuffer& buffer, const Sent& sent, std::chrono::milliseconds now) {
    static constexpr uint8_t payload[] = {1, 2};
    buffer.put({96, sent.ends, sent.number, sent.picture, 5, payload}, sent.begins, false, now);
}

}  // namespace

TEST(PictureBuffer, HandsOnWholePicturesInOrder) {
    PictureBuffer buffer;
    buffer.set_patience(50ms);
    // Across the end of the numbers, the second picture in disorder
    put(buffer, {65534, 1, true, false}, 0ms);
    EXPECT_EQ(handed_on(buffer, 0ms), "");
    put(buffer, {65535, 1, false, true}, 1ms);
    put(buffer, {1, 2, false, true}, 2ms);
    // Packet 1 came before 0, so 0 is reported as missing, but only once: a millisecond later it
    // isn't asked for again.
    EXPECT_EQ(buffer.missing(2ms), std::vector<uint16_t>{0});
    EXPECT_EQ(buffer.missing(3ms), std::vector<uint16_t>{});
    EXPECT_EQ(handed_on(buffer, 3ms), "1x2 ");
    put(buffer, {0, 2, true, false}, 4ms);
    EXPECT_EQ(handed_on(buffer, 4ms), "2x2 ");

    // 3 has lost its end and 4 its beginning: after some patience 5 goes on.
    put(buffer, {2, 3, true, false}, 10ms);
    put(buffer, {5, 4, false, true}, 11ms);
    put(buffer, {6, 5, true, true}, 12ms);
    // Picture 5 is whole but has waited only 28 ms behind the gap. At 70 ms the patience of 50 ms
    // is over for both broken pictures.
    EXPECT_EQ(handed_on(buffer, 40ms), "");
    EXPECT_FALSE(buffer.has_given_up());
    EXPECT_EQ(handed_on(buffer, 70ms), "5x1! ");
    put(buffer, {7, 6, true, true}, 71ms);
    put(buffer, {5, 4, false, true}, 71ms);  // much too late
    // The late packet belongs to a picture already given up and changes nothing. The loss was
    // reported with picture 5, so 6 has no "!".
    EXPECT_EQ(handed_on(buffer, 71ms), "6x1 ");

    // No marker: the next picture's time ends this one. A jump beyond all room begins anew.
    put(buffer, {8, 7, true, false}, 80ms);
    put(buffer, {9, 8, true, false}, 80ms);
    EXPECT_EQ(handed_on(buffer, 80ms), "7x1 ");
    put(buffer, {9000, 9, true, true}, 90ms);
    EXPECT_EQ(handed_on(buffer, 200ms), "9x1! ");
}

// On a line that is too full no picture may come whole for seconds.
TEST(PictureBuffer, SaysAtOnceThatItLacksSomething) {
    PictureBuffer buffer;
    buffer.set_patience(50ms);
    put(buffer, {1, 1, true, false}, 0ms);
    put(buffer, {3, 1, false, false}, 1ms);
    EXPECT_EQ(handed_on(buffer, 40ms), "");
    EXPECT_FALSE(buffer.has_given_up());
    // There is still nothing whole to hand on, but has_given_up already tells of the loss. It
    // stays set until the next whole picture has been taken.
    EXPECT_EQ(handed_on(buffer, 60ms), "");
    EXPECT_TRUE(buffer.has_given_up());
    put(buffer, {4, 2, true, true}, 70ms);
    EXPECT_EQ(handed_on(buffer, 70ms), "2x1! ");
    EXPECT_FALSE(buffer.has_given_up());
}

TEST(PictureBuffer, WaitsAsLongAsAFarEndNeedsToSendAPacketAgain) {
    PictureBuffer buffer;
    std::string seen;
    uint16_t number = 0;
    for (std::chrono::milliseconds now = 1ms; now < 3s; now += 300ms, number += 3) {
        put(buffer, {number, number, true, true}, now);
        put(buffer, {static_cast<uint16_t>(number + 2), number + 2U, true, true}, now);
        // Only the gap of this round may be reported; those of earlier rounds were filled after
        // 180 ms.
        EXPECT_EQ(buffer.missing(now), std::vector{static_cast<uint16_t>(number + 1)});
        seen += handed_on(buffer, now + 110ms);
        put(buffer, {static_cast<uint16_t>(number + 1), number + 1U, true, true}, now + 180ms);
        seen += handed_on(buffer, now + 180ms);
    }
    // No "!" may stand here: the late packets were waited for, not given up. The ten rounds number
    // the pictures from 0 to 29.
    EXPECT_TRUE(seen.starts_with("0x1 1x1 2x1 3x1 ")) << seen;
    EXPECT_TRUE(seen.ends_with("27x1 28x1 29x1 ")) << seen;
    EXPECT_EQ(buffer.missing(4s), std::vector<uint16_t>{});
}

// A line has suddenly become narrow: what is sent again waits on it for long, but comes.
TEST(PictureBuffer, WaitsAsLongAsPacketsComeAgain) {
    PictureBuffer buffer;
    std::chrono::milliseconds now = 1ms;
    // Lets time go by in steps of 10 ms, asking for what is missing before taking what is ready,
    // and returns all that was handed on.
    const auto pass = [&](std::chrono::milliseconds time) {
        std::string seen;
        for (const auto end = now + time; now < end; now += 10ms) buffer.missing(now), seen += handed_on(buffer, now);
        return seen;
    };
    for (const uint16_t number : {0, 2, 4, 6, 8}) put(buffer, {number, number, true, true}, now);
    std::string seen;
    for (const uint16_t number : {1, 3, 5, 7}) {
        // The gaps are filled one by one, 400 ms apart, so 7 comes 1600 ms after 8. Each arrival
        // shows that packets do come again, which has to renew the patience for the rest.
        seen += pass(400ms);
        put(buffer, {number, number, true, true}, now);
    }
    EXPECT_EQ(seen + pass(10ms), "0x1 1x1 2x1 3x1 4x1 5x1 6x1 7x1 8x1 ");

    // Who says that he sends them again but doesn't is believed once.
    buffer = {};
    put(buffer, {8, 8, true, true}, now);
    EXPECT_EQ(pass(10ms), "8x1 ");
    for (const bool is_believed : {true, false}) {
        const auto number = static_cast<uint16_t>(is_believed ? 10 : 12);
        put(buffer, {number, number, true, true}, now);
        // In the first round 9 is missing and 10 is held back for the whole 500 ms. In the second
        // 11 is missing, and 12 has to come within that time, as 9 never did.
        EXPECT_EQ(pass(500ms).empty(), is_believed);
        // Time enough to give up on 9, so that 10 is out of the way before the second round.
        pass(500ms);
    }
}

// Else the new pictures would stand behind all that was missed.
TEST(PictureBuffer, AsksForNothingThatWasMissedWhileTheLineWasGone) {
    PictureBuffer buffer;
    put(buffer, {0, 0, true, true}, 1ms);
    EXPECT_EQ(handed_on(buffer, 1ms), "0x1 ");
    put(buffer, {90, 90, true, true}, 3s);
    EXPECT_EQ(buffer.missing(3s), std::vector<uint16_t>{});
    // Waiting for the 89 missing numbers would be useless, so the picture is handed on in the same
    // moment, marked as after a loss.
    EXPECT_EQ(handed_on(buffer, 3s), "90x1! ");
    // Slides are rare.
    put(buffer, {92, 92, true, true}, 6s);
    // The silence is as long as before, but a single number is lacking, so this one is worth
    // asking for.
    EXPECT_EQ(buffer.missing(6s), std::vector<uint16_t>{91});
}

// Of many that get lost one may do so again and again.
TEST(PictureBuffer, SoonGoesOnWithoutAPacketThatNeverComes) {
    PictureBuffer buffer;
    std::string seen;
    std::chrono::milliseconds now = 1ms;
    for (uint16_t number = 0; number < 90; number += 3, now += 50ms) {
        put(buffer, {number, number, true, true}, now);
        put(buffer, {static_cast<uint16_t>(number + 2), number + 2U, true, true}, now);
        // The answer isn't used, but the call matters: the buffer remembers what it has asked for.
        buffer.missing(now);
        // Each middle packet comes 40 ms late, except 31, which never does.
        if (number != 30) put(buffer, {static_cast<uint16_t>(number + 1), number + 1U, true, true}, now + 40ms);
        seen += handed_on(buffer, now + 40ms);
    }
    // Once 31 is given up only 32 bears the "!", and the pictures behind it follow in order.
    EXPECT_NE(seen.find(" 29x1 30x1 32x1! 33x1 34x1 "), std::string::npos) << seen;
}

}  // namespace zan::media
