// The jitter buffer against a network that lives up to its name: packets are numbered, so every gap shows.

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "platform/media/rtp/jitter_buffer.h"
#include "platform/media/sound/card_store.h"

namespace zan::media {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace {

struct Result {
    // Each turn of 20 ms is counted in at most one of these.
    int played = 0, lost = 0, silent = 0;
    int cuts = 0;           // sound is left out without what it would need to flow together
    int longest_delay = 0;  // ms, in the second half
};

// A packet every 20 ms, each delayed by `delay(number)`; played every 20 ms.
template <class Delay>
Result run(Delay delay, double sender_pace = 20, std::chrono::seconds time = 20s) {
    JitterBuffer buffer;
    // Sorted by the time of arrival, so packets overtake each other as their delays demand, and
    // several may arrive in the same moment.
    std::multimap<double, uint16_t> on_the_way;
    const auto end = static_cast<int>(milliseconds(time).count());
    // The counter has 16 bits: 20 minutes are 60'000 packets and fit, but from 65'536 on the loop
    // would never end. A negative delay means that the packet never arrives.
    for (uint16_t i = 0; i < end / 20; ++i)
        if (const int late = delay(i); late >= 0) on_the_way.emplace(i * sender_pace + late, i);
    Result result;
    int last = -1;
    // Playing runs 10 ms off the sender's beat, so a packet that takes 5 ms is there for the turn
    // 10 ms after it was sent.
    for (int now = 10; now < end; now += 20) {
        while (!on_the_way.empty() && on_the_way.begin()->first <= now) {
            const uint16_t number = on_the_way.begin()->second;
            // The payload carries the packet's own number, which is how a played turn tells what
            // was played.
            const uint8_t payload[] = {static_cast<uint8_t>(number >> 8), static_cast<uint8_t>(number)};
            // Starting at 65000 makes the sequence wrap to 0 at packet 536, so each run of 20 s
            // covers the wrap too.
            RtpPacket packet{.sequence = static_cast<uint16_t>(number + 65000)};
            packet.payload = payload;
            buffer.put(packet, true, false);
            on_the_way.erase(on_the_way.begin());
        }
        const auto turn = buffer.take(milliseconds(now));
        result.played += turn.kind == JitterBuffer::Turn::packet;
        result.lost += turn.kind == JitterBuffer::Turn::lost;
        result.silent += turn.kind == JitterBuffer::Turn::nothing;
        if (turn.kind != JitterBuffer::Turn::packet) continue;
        const int number = read16(turn.payload.data());
        // Going from 41 to 43 is a cut only if the turn doesn't hand over what it left out. The
        // first packet has no predecessor and is no cut.
        result.cuts += last >= 0 && number > last + 1 && turn.left_out.empty();
        last = number;
        // The first half is left to the buffer for finding its depth.
        if (now > end / 2)
            result.longest_delay = std::max(result.longest_delay, now - static_cast<int>(number * sender_pace));
    }
    return result;
}

}  // namespace

TEST(JitterBuffer, PlaysEverythingSoonOnAQuietNetwork) {
    const Result result = run([](int) { return 5; });
    EXPECT_GE(result.played, 997);
    EXPECT_EQ(result.lost, 0);
    EXPECT_LE(result.longest_delay, 50);
}

// With up to 59 ms of delay a packet can be overtaken by the next two. The fixed seed makes each
// run the same.
TEST(JitterBuffer, GrowsWithTheJitterAndLosesNothing) {
    std::mt19937 random(1);
    const Result result = run([&](int) { return static_cast<int>(random() % 60); });
    EXPECT_GE(result.played, 970);
    EXPECT_LE(result.lost, 10);
    EXPECT_LE(result.longest_delay, 130);
}

TEST(JitterBuffer, KnowsWhatIsMissing) {
    // One packet in twenty never arrives, always alone between two that do: 50 of 1000.
    const Result result = run([](int i) { return i % 20 == 7 ? -1 : 5; });
    EXPECT_NEAR(result.lost, 50, 5);
    EXPECT_NEAR(result.played, 950, 5);
}

TEST(JitterBuffer, CatchesUpAfterTheNetworkStoodStill) {
    // Packets 200 to 224 all arrive at 4505 ms, the first of them half a second late. Delays are
    // measured from 10 s on, so the buffer has more than five seconds to get rid of the surplus.
    const Result result = run([](int i) { return i >= 200 && i < 225 ? 5 + (225 - i) * 20 : 5; });
    EXPECT_LE(result.longest_delay, 130);
    EXPECT_GE(result.played, 940);
}

TEST(JitterBuffer, ForgetsAPauseThatDoesntComeAgain) {
    // Five packets arrive together at 4105 ms. The bound is that of the quiet network, so no extra
    // depth may remain from this.
    const Result result = run([](int i) { return i >= 200 && i < 205 ? 5 + (205 - i) * 20 : 5; });
    EXPECT_LE(result.longest_delay, 50);
    EXPECT_GE(result.played, 985);
}

TEST(JitterBuffer, FollowsAFarEndWhoseClockIsOff) {
    // After 1000 packets the clocks are 100 ms apart, which is five packets too many or too few.
    for (const double pace : {19.9, 20.1}) {
        const Result result = run([](int) { return 5; }, pace);
        EXPECT_GE(result.played, 980) << pace;
        EXPECT_LE(result.longest_delay, 130) << pace;
    }
}

TEST(JitterBuffer, LetsNobodyHearThatTwoClocksDiffer) {
    for (const double pace : {19.998, 20.002}) {
        SCOPED_TRACE(pace);
        // Over 60'000 packets 0.002 ms each add up to 120 ms, so about six packets must be left
        // out or bridged, and none may be left out without being handed over.
        const Result result = run([](int) { return 5; }, pace, 20min);
        EXPECT_EQ(result.cuts, 0);
        EXPECT_LE(result.silent, 10) << "single packets, which are bridged";
        EXPECT_LE(result.longest_delay, 80);
    }
}

TEST(JitterBuffer, IsNoDeeperAfterAHold) {
    // The hold lasts from 8 to 11 s and so ends within the measured half, where a deeper buffer
    // would show.
    const Result held = run([](int i) { return i >= 400 && i < 550 ? -1 : 5; }), talked = run([](int) { return 5; });
    EXPECT_EQ(held.longest_delay, talked.longest_delay);
}

// Ten minutes of a tone from a microphone, or to a loudspeaker, whose clock isn't ours.
TEST(CardStore, LetsNobodyHearThatTwoClocksDiffer) {
    for (const double pace : {0.9999, 1.0001}) {
        SCOPED_TRACE(pace);
        CardStore store(usual_rate);
        constexpr size_t card_samples = usual_rate / 200;
        double phase = 0, card_time = 0;
        int silent = 0, largest_step = 0;
        int16_t last = 0;
        for (int now = 0; now < 600'000; now += 20) {
            while (card_time <= now) {
                // The card's 5 ms last 4.9995 or 5.0005 of ours; in ten minutes that makes 60 ms,
                // which the store has to even out unheard.
                card_time += 5 * pace;
                std::array<int16_t, card_samples> samples;
                for (int16_t& sample : samples) sample = static_cast<int16_t>(10'000 * std::sin(phase += 0.1));
                store.put(samples);
            }
            Frame frame(usual_rate);
            store.take(frame);
            if (now < 1000) continue;
            for (const int16_t sample : frame) {
                // The tone passes zero in steps of about 1000, so two zeros in a row can't come
                // from it.
                silent += sample == 0 && last == 0;
                largest_step = std::max(largest_step, std::abs(sample - last));
                last = sample;
            }
        }
        EXPECT_EQ(silent, 0);
        // Neighbouring samples of the tone differ by at most 10'000 * 0.1 = 1000; twice that can
        // only be a break.
        EXPECT_LT(largest_step, 2000) << "a click";
    }
}

}  // namespace zan::media
