// The jitter buffer against a network that lives up to its name: packets are numbered, so every gap shows.

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "platform/media/rtp/jitter_buffer.h"

namespace zan::media {

using std::chrono::milliseconds;

namespace {

struct Result {
    int played = 0, lost = 0, silent = 0;
    int longest_delay = 0;  // ms, in the second half
};

// A packet every 20 ms, each delayed by `delay(number)`; played every 20 ms for 20 s.
template <class Delay>
Result run(Delay delay, double sender_pace = 20) {
    JitterBuffer buffer;
    std::multimap<double, uint16_t> on_the_way;
    for (uint16_t i = 0; i < 1000; ++i)
        if (const int late = delay(i); late >= 0) on_the_way.emplace(i * sender_pace + late, i);
    Result result;
    for (int now = 10; now < 20000; now += 20) {
        while (!on_the_way.empty() && on_the_way.begin()->first <= now) {
            const uint16_t number = on_the_way.begin()->second;
            const uint8_t payload[] = {static_cast<uint8_t>(number >> 8), static_cast<uint8_t>(number)};
            RtpPacket packet{.sequence = static_cast<uint16_t>(number + 65000)};
            packet.payload = payload;
            buffer.put(packet, true, false);
            on_the_way.erase(on_the_way.begin());
        }
        const auto turn = buffer.take(milliseconds(now));
        result.played += turn.kind == JitterBuffer::Turn::packet;
        result.lost += turn.kind == JitterBuffer::Turn::lost;
        result.silent += turn.kind == JitterBuffer::Turn::nothing;
        if (turn.kind == JitterBuffer::Turn::packet && now > 10000)
            result.longest_delay =
                std::max(result.longest_delay, now - static_cast<int>(read16(turn.payload.data()) * sender_pace));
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

TEST(JitterBuffer, GrowsWithTheJitterAndLosesNothing) {
    std::mt19937 random(1);
    const Result result = run([&](int) { return static_cast<int>(random() % 60); });
    EXPECT_GE(result.played, 970);
    EXPECT_LE(result.lost, 10);
    EXPECT_LE(result.longest_delay, 130);
}

TEST(JitterBuffer, KnowsWhatIsMissing) {
    const Result result = run([](int i) { return i % 20 == 7 ? -1 : 5; });
    EXPECT_NEAR(result.lost, 50, 5);
    EXPECT_NEAR(result.played, 950, 5);
}

TEST(JitterBuffer, CatchesUpAfterTheNetworkStoodStill) {
    const Result result = run([](int i) { return i >= 200 && i < 225 ? 5 + (225 - i) * 20 : 5; });
    EXPECT_LE(result.longest_delay, 130);
    EXPECT_GE(result.played, 940);
}

TEST(JitterBuffer, ForgetsAPauseThatDoesntComeAgain) {
    const Result result = run([](int i) { return i >= 200 && i < 205 ? 5 + (205 - i) * 20 : 5; });
    EXPECT_LE(result.longest_delay, 50);
    EXPECT_GE(result.played, 985);
}

TEST(JitterBuffer, FollowsAFarEndWhoseClockIsOff) {
    for (const double pace : {19.9, 20.1}) {
        const Result result = run([](int) { return 5; }, pace);
        EXPECT_GE(result.played, 980) << pace;
        EXPECT_LE(result.longest_delay, 130) << pace;
    }
}

}  // namespace zan::media
