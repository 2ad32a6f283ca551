// Pictures beside a voice, on lines that carry more or less.

#include "platform/media/picture/line_room.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace zan::media {
namespace {

struct Case {
    const char* name;
    double kbits;         // of the line
    double far = 0;       // ms, each way
    double radio = 0;     // a packet in ten is so many ms late
    double way_back = 0;  // ms that the far end's packets wait, for some seconds again and again
    double most_wait = 100, share = 0.9;
    int covered = 0;  // ms of the camera, at first
};

struct Result {
    double longest_wait = 0;  // ms, of the voice
    double share = 0;         // of what is there for pictures, after some seconds
};

// A router that keeps what it can't pass on yet. Both ends report every 100 ms.
Result run(const Case& line) {
    constexpr double voice = 90, wanted = 2000;  // kbit/s
    constexpr int seconds = 30, warming_up = 5;
    std::minstd_rand dice(1);
    const auto late = [&] { return dice() % 10 ? 0 : line.radio; };
    LineRoom room;
    Result result;
    double queue = 0, sent = 0, used = 0;  // bits
    std::deque<std::pair<int, LineRoom::Trip>> answers;
    for (int ms = 0; ms < seconds * 1000; ++ms) {
        room.limit(static_cast<uint32_t>(wanted));
        const double rate = ms < line.covered ? 30 : room.rate();
        sent += rate;
        queue = std::max(queue + rate + voice - line.kbits, 0.0);
        const double wait = queue / line.kbits;
        result.longest_wait = std::max(result.longest_wait, wait);
        if (ms >= warming_up * 1000) used += rate;
        if (ms % 100 == 0) {
            const double there = line.far + wait + late(), back = line.far + (ms / 3000 % 2 ? line.way_back : 0);
            answers.push_back({ms + static_cast<int>(there + back) + 50,
                               {.left = std::chrono::milliseconds(ms + 1),
                                .ms = there + back,
                                .there_ms = there - 12345,
                                .bytes_before = static_cast<uint64_t>(sent / 8)}});
        }
        for (; !answers.empty() && answers.front().first <= ms; answers.pop_front()) room.hear(answers.front().second);
    }
    result.share = used / 1000 / (seconds - warming_up) / std::min(line.kbits - voice, wanted);
    return result;
}

TEST(LineRoom, IsUsedButLeftToTheVoice) {
    for (const Case& line :
         {Case{"hardly a line", 300}, Case{"slow", 800}, Case{"usual", 2000}, Case{"fast", 50000, 0, 0, 0, 1, 0.99},
          Case{"slow and far away", 800, 100, 0, 0, 250}, Case{"by radio", 2000, 20, 80, 0, 100, 0.62},
          Case{"the far end's line is slow", 50000, 10, 0, 150, 1, 0.99},
          Case{"slow, and the camera was covered", 800, 0, 0, 0, 100, 0.7, 10'000}}) {
        SCOPED_TRACE(line.name);
        const auto [longest_wait, share] = run(line);
        EXPECT_LT(longest_wait, line.most_wait);
        EXPECT_GT(share, line.share);
    }
}

TEST(LineRoom, IsFoundAgainWhenTheWayBecomesLongerOrOthersLeave) {
    LineRoom room;
    uint64_t sent = 0;
    std::chrono::milliseconds now = std::chrono::hours(2);
    const auto pass = [&](int seconds, double ms) {
        for (int i = 0; i < 10 * seconds; ++i) {
            now += std::chrono::milliseconds(100);
            sent += room.rate() * 100 / 8;
            room.hear({.left = now, .ms = ms, .bytes_before = sent});
            room.limit(2000);
        }
        return room.rate();
    };
    EXPECT_EQ(pass(5, 20), 2000);
    EXPECT_LT(pass(2, 200), 300);
    EXPECT_EQ(pass(40, 200), 2000);
    EXPECT_LT(pass(2, 400), 300);
    now -= std::chrono::hours(1);  // somebody has set the clock
    EXPECT_EQ(pass(40, 20), 2000);
}

// Three of four packets get lost from one moment to the next, and our reports with them: none is answered.
TEST(LineRoom, IsFoundAtOnceWhenALineBecomesNarrow) {
    constexpr double packet = 9.6, line = 480;  // kbit, and what it carries in a second
    constexpr double queue = 10;                // packets
    LineRoom room;
    double sent = 0, arrived = 0;
    const auto pass = [&](int ms, double carried, bool is_answered) {
        static std::chrono::milliseconds now = std::chrono::hours(2);
        for (const auto end = now + std::chrono::milliseconds(ms); now < end; now += std::chrono::milliseconds(50)) {
            sent += room.rate() / packet / 20;
            arrived += std::min<double>(room.rate(), carried) / packet / 20;
            if (is_answered)
                room.hear({.left = now, .ms = 20, .bytes_before = static_cast<uint64_t>(sent * packet * 125)});
            room.hear(LineRoom::Arrival{.heard = now,
                                        .packets = static_cast<uint32_t>(arrived),
                                        .lost_packets = static_cast<uint32_t>(std::max(sent - arrived - queue, 0.0)),
                                        .left_packets = static_cast<uint32_t>(sent),
                                        .left_bytes = static_cast<uint64_t>(sent * packet * 125)});
            room.limit(1920);
        }
        return room.rate();
    };
    EXPECT_EQ(pass(5000, 10000, true), 1920);
    const uint32_t rate = pass(500, line, false);
    EXPECT_GT(rate, line * 0.4);
    EXPECT_LT(rate, line);
    room.hear_loss(60);  // the same loss, told once more
    EXPECT_EQ(room.rate(), rate);
}

// Nothing ever waits there. What got lost is sent again until it arrives: the far end hardly tells of it.
TEST(LineRoom, IsFoundWhereWhatIsTooMuchGetsLostAtOnce) {
    constexpr double packet = 9.6, line = 600, wanted = 1920;  // kbit, kbit/s
    LineRoom room;
    double left = 0, arrived = 0;
    for (int ms = 100; ms <= 20'000; ms += 100) {
        const std::chrono::milliseconds now(ms);
        left += room.rate() / packet / 10;
        arrived += std::min<double>(room.rate(), line) / packet / 10;
        const auto bytes = static_cast<uint64_t>(left * packet * 125);
        room.hear({.left = now, .ms = 20, .bytes_before = bytes});
        room.hear(LineRoom::Arrival{now, static_cast<uint32_t>(arrived), 0, static_cast<uint32_t>(left), bytes});
        room.limit(static_cast<uint32_t>(wanted));
    }
    EXPECT_GT(room.rate(), line * 0.7);
    EXPECT_LT(left, arrived * 1.3);
}

// The far end may report once more before it finds out what it lacks.
TEST(LineRoom, IsThereAgainAfterAGap) {
    constexpr uint32_t packets_a_second = 100, bytes = 1000;
    for (const int gap : {300, 700, 5000}) {
        LineRoom room;
        const auto pass = [&](int from, int to, uint32_t lost) {
            for (int ms = from; ms < to; ms += 100) {
                const uint32_t left = packets_a_second * static_cast<uint32_t>(ms) / 1000;
                const std::chrono::milliseconds now(ms);
                room.hear({.left = now, .ms = 20, .bytes_before = uint64_t{left} * bytes, .lost_packets = lost});
                room.hear(LineRoom::Arrival{now, left - lost, lost, left, uint64_t{left} * bytes});
                room.limit(1000);
            }
            return room.rate();
        };
        const auto lost = packets_a_second * static_cast<uint32_t>(gap) / 1000;
        EXPECT_EQ(pass(1000, 6000, 0), 1000);
        EXPECT_EQ(pass(6000 + gap, 6100 + gap, 0), 1000) << gap;
        EXPECT_EQ(pass(6100 + gap, 7000 + gap, lost), 1000) << gap;
    }
}

}  // namespace
}  // namespace zan::media
