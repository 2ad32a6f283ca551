// What nobody notices: pauses that cost nothing, and packets that never came.

#include <random>

#include "media/engine_test.h"
#include "platform/media/rtp/copies.h"

namespace zan::media {

namespace {

using namespace std::chrono_literals;

// Fifty beats to the second make a beat 20 ms long.
constexpr int a_second = 50;  // beats

// Alice speaks to Bob, one beat after the other; nobody waits for a clock.
class Line {
public:
    // Each stream is pointed at the ports the other was bound to. Sound goes one way: Alice only
    // sends and Bob only receives.
    explicit Line(const AudioParams& params, const JitterBuffer::Depth& depth = {}) {
        bob_.set_depth(depth);
        connect(*alice_stream_, *bob_stream_);
        connect(*bob_stream_, *alice_stream_);
        alice_.open(media::send, params);
        alice_.start(media::send);
        bob_.open(media::receive, params);
        bob_.start(media::receive);
    }

    // A loss is made by aiming Alice's stream at nowhere_ for one beat: she speaks as ever, but
    // the packet doesn't reach Bob. The right address is back before the next beat. Time moves on
    // by one beat with each call, whatever the real clock does.
    Frame beat(const Frame& said, bool gets_lost = false) {
        if (gets_lost) alice_stream_->send_to(nowhere_, nowhere_);
        alice_.speak(said);
        if (gets_lost) connect(*alice_stream_, *bob_stream_);
        return bob_.hear(now_ += media::beat, said.rate());
    }
    uint32_t packets() const { return alice_stream_->counters().sent_packets; }

private:
    static void connect(RtpStream& from, const RtpStream& to) {
        from.send_to(*parse_endpoint("127.0.0.1", to.port(PortPair::rtp)),
                     *parse_endpoint("127.0.0.1", to.port(PortPair::rtcp)));
    }

    const Endpoint nowhere_ = *parse_endpoint("127.0.0.1", 9);
    // The streams stand before the two CallSounds, as members are initialised in the order of
    // declaration and alice_ and bob_ are given these pointers.
    std::shared_ptr<RtpStream> alice_stream_ = std::make_shared<RtpStream>(*PortPair::bind_in({42000, 42999})),
                               bob_stream_ = std::make_shared<RtpStream>(*PortPair::bind_in({42000, 42999}));
    CallSound alice_{1, alice_stream_}, bob_{2, bob_stream_};
    std::chrono::milliseconds now_{1s};
};

}  // namespace

TEST(Pauses, CostNothingAndSoundLikeTheRoom) {
    AudioParams params;
    params.pause_payload_type = 13;
    Line line(params);
    Tone speech(1000, 0, 5000);
    std::mt19937 dice(3);
    const auto room = [&] {
        Frame frame(usual_rate);
        // Evenly spread from -57 to 57, about 33 in root mean square. Against 32768 that is 20 *
        // log10(33 / 32768), some -60 dB, hence the 60 expected below. The inner cast keeps the
        // subtraction signed.
        for (int16_t& sample : frame) sample = static_cast<int16_t>(static_cast<int>(dice() % 115) - 57);
        return frame;
    };

    for (int i = 0; i < a_second; ++i) line.beat(speech.next(usual_rate));
    const uint32_t before = line.packets();
    EXPECT_GE(before, 49u);
    Frame heard(usual_rate);
    for (int i = 0; i < 4 * a_second; ++i) heard = line.beat(room());
    EXPECT_LT(line.packets() - before, 25u) << "the last breath, and a sign of life each second";
    EXPECT_NEAR(quietness(heard), 60, 6);

    int beats = 0;
    // A smaller quietness is a louder sound. The bound on beats ends the loop if the speech never
    // comes through.
    while (quietness(heard) > 30 && beats < a_second) {
        heard = line.beat(speech.next(usual_rate));
        ++beats;
    }
    EXPECT_LE(beats, 4) << "no word loses its beginning";
}

TEST(Losses, AreMadeGoodByThePacketBehind) {
    for (const uint32_t copies : {1u, 2u}) {
        AudioParams params;
        params.copies_payload_type = 121;
        params.copies = copies;
        // What comes so much later has to be waited for.
        const JitterBuffer::Depth depth{.start = copies * beat + 10ms};
        Line good(params, depth), bad(params, depth);
        Tone speech(1000, 0, 5000);
        for (uint32_t i = 0; i < 200; ++i) {
            const Frame said = speech.next(usual_rate);
            // Beyond beat 20 no more beats in a row are lost than there are copies: 30, 40 and so
            // on for one copy, 21, then 30 and 31, 40 and 41 for two.
            const bool gets_lost = i > 20 && i % 10 < copies;
            ASSERT_EQ(good.beat(said), bad.beat(said, gets_lost)) << i;
        }
    }
}

TEST(Losses, AreNoReasonToTrustWhatComes) {
    std::mt19937 dice(5);
    for (int i = 0; i < 20000; ++i) {
        std::vector<uint8_t> bytes(dice() % 40);
        for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(dice());
        size_t size = 0;
        for (const RtpPacket& packet : taken_apart({.payload = bytes})) size += packet.payload.size();
        // The parts may not add up to more than came in, also for an empty payload, as dice() % 40
        // can be 0.
        EXPECT_LE(size, bytes.size());
    }
}

}  // namespace zan::media
