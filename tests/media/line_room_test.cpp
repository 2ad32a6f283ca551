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
    double most_wait = 150;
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
        const double rate = room.rate();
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
    for (const Case& line : {Case{"hardly a line", 300}, Case{"slow", 800}, Case{"usual", 2000}, Case{"fast", 50000},
                             Case{"slow and far away", 800, 100, 0, 0, 250}, Case{"by radio", 2000, 20, 80},
                             Case{"the far end's line is slow", 50000, 10, 0, 150}}) {
        SCOPED_TRACE(line.name);
        const auto [longest_wait, share] = run(line);
        EXPECT_LT(longest_wait, line.most_wait);
        EXPECT_GT(share, 0.6);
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

// Somebody else's telephone: it reports every 5 s, and asks for a whole picture when a part is missing.
TEST(LineRoom, IsFoundThoughTheFarEndReportsRarely) {
    constexpr int voice = 90, seconds = 60, longest_wait = 400;  // kbit/s, s, ms
    struct Line {
        double kbits, far;
        int late;     // ms in which the voice may wait, at most
        double used;  // at least, in the end
    };
    for (const auto& [kbits, far, late, used] :
         {Line{300, 15, 15000, 120}, {500, 15, 12000, 250}, {800, 15, 12000, 400}, {20000, 15, 0, 2000}}) {
        SCOPED_TRACE(kbits);
        LineRoom room;
        double queue = 0, sent = 0, sent_before = 0, lost = 0, lost_before = 0;  // bits
        int waits = 0, lost_at = -1, asks = 0;
        for (int ms = 1; ms <= seconds * 1000; ++ms) {
            room.limit(2000);
            sent += room.rate();
            queue = std::max(queue + room.rate() + voice - kbits, 0.0);
            if (const double most = longest_wait * kbits; queue > most)
                lost += queue - most, queue = most, lost_at = ms;
            waits += queue / kbits > 100;
            if (ms % 500 == 0 && (asks = lost_at > ms - 500 ? asks + 1 : 0) > 4) room.hear_broken_pictures();
            if (ms % 1000 == 0) room.pass_second(room.rate());
            if (ms % 5000 != 0) continue;
            const double trip = 2 * far + queue / kbits;
            room.hear({.left = std::chrono::milliseconds(ms),
                       .ms = trip,
                       .bytes_before = static_cast<uint64_t>(sent / 8),
                       .lost_packets = static_cast<uint32_t>(lost / 8000),
                       .picture_ms = trip + 40 * room.rate() / kbits});
            room.hear_loss(100 * (lost - std::exchange(lost_before, lost)) / (sent - std::exchange(sent_before, sent)));
        }

        EXPECT_LE(waits, late);
        EXPECT_GE(room.rate(), used);
    }
}

TEST(LineRoom, IsKnownAtOnceWhereBothEndsAreNear) {
    for (const double picture_ms : {3, 25}) {
        LineRoom room;
        for (int second = 0; second < 5; ++second) room.pass_second(room.rate());
        EXPECT_EQ(room.rate(), 500);
        room.hear({.left = std::chrono::seconds(5), .ms = 1, .bytes_before = 300000, .picture_ms = picture_ms});
        EXPECT_EQ(room.rate(), picture_ms < 10 ? 2000 : 500);
    }
}

// Gets all that is sent, and reports every 5 s.
struct RareFarEnd {
    LineRoom room{};
    int second = 0;
    uint64_t bytes = 0;

    uint32_t pass(int seconds, double ms = 40, std::optional<double> picture_ms = {}) {
        for (; seconds > 0; --seconds) {
            bytes += room.rate() * 125;
            room.pass_second(room.rate());
            if (++second % 5 == 0)
                room.hear(
                    {.left = std::chrono::seconds(second), .ms = ms, .bytes_before = bytes, .picture_ms = picture_ms});
            room.limit(2000);
        }
        return room.rate();
    }
};

TEST(LineRoom, IsAsGoodAsBeforeAfterAnOutage) {
    RareFarEnd rare;
    EXPECT_EQ(rare.pass(60), 2000);
    rare.room.hear_loss(90);
    EXPECT_GT(rare.pass(20), 1500);

    LineRoom often;
    uint64_t bytes = 0;
    for (int i = 1; i <= 100; ++i) {
        bytes += often.rate() * 125 / 10;
        often.hear({.left = std::chrono::milliseconds(100 * i), .ms = 40, .bytes_before = bytes});
        often.limit(2000);
        if (i % 10 == 0) often.pass_second(often.rate());
    }
    for (int second = 0; second < 4; ++second) often.pass_second(often.rate());
    often.hear_loss(90);
    EXPECT_GT(often.rate(), 1000);
}

// Many routers let through at once what comes after a pause.
TEST(LineRoom, IsFilledOnlyOnceWhereASinglePictureGetsThroughFast) {
    RareFarEnd far_end;
    EXPECT_EQ(far_end.pass(5, 1, 3), 2000);
    far_end.pass(2);
    far_end.room.hear_broken_pictures();
    EXPECT_LT(far_end.pass(8, 1, 3), 800);
}

TEST(LineRoom, IsntFullBecauseManyAskForPictures) {
    RareFarEnd far_end;
    far_end.pass(7);
    far_end.room.hear_broken_pictures();
    far_end.room.hear_loss(0);
    EXPECT_GT(far_end.pass(20), 700);

    // Once the report tells of losses the next one, without any, isn't about what broke the pictures.
    far_end.room.hear_broken_pictures();
    const uint32_t less = far_end.room.rate();
    far_end.room.hear_loss(30);
    far_end.room.hear_loss(0);
    EXPECT_EQ(far_end.room.rate(), less);
}

// Pictures that leave at once are lost on some lines: they do so only as long as it may help.
TEST(LineRoom, IsMeasuredWithPicturesOnlyWhereBothEndsAreNear) {
    for (const double ms : {1, 40}) {
        RareFarEnd far_end;
        far_end.pass(4);
        EXPECT_TRUE(far_end.room.may_leap());
        far_end.pass(1, ms);
        EXPECT_EQ(far_end.room.may_leap(), ms < 8);
    }
}

TEST(LineRoom, IsTriedCarefullyWhereNobodyTellsOfIt) {
    LineRoom room;
    const auto pass = [&](int seconds) {
        while (seconds-- > 0) room.pass_second(room.rate());
        return room.rate();
    };
    EXPECT_EQ(pass(5), 500);
    const uint32_t most = pass(30);
    EXPECT_GT(most, 1500);
    room.hear_loss(40);
    const uint32_t less = room.rate();
    EXPECT_LT(less, most * 9 / 10);
    room.pass_second(0);
    EXPECT_EQ(room.rate(), less) << "nothing was sent that could show more";
}

}  // namespace
}  // namespace zan::media
