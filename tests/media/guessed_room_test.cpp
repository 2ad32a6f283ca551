// Somebody else's telephone: it reports every 5 s, and asks for a whole picture as soon as it lacks something.

#include "platform/media/picture/guessed_room.h"

#include <gtest/gtest.h>

#include <random>
#include <utility>
#include <vector>

namespace zan::media {
namespace {

using Time = GuessedRoom::Time;

struct Line {
    const char* name;
    double kbits;
    double loss = 0;                              // percent
    int far = 15;                                 // ms, each way
    std::vector<std::pair<int, double>> later{};  // from these seconds on
    int asks_every = 0;                           // ms, though it lacks nothing
    double voice = 90;                            // percent of it, at least
    int seconds = 30;
    double used = 0;  // kbit/s of pictures that arrive in the last ten seconds, at least
};

// The router keeps for 200 ms what it can't pass on at once.
class Call {
public:
    explicit Call(const Line& line) : line_(line) {}

    void pass(int ms) {
        constexpr double wanted = 1920, packet = 9600;  // kbit/s, bits
        constexpr int again = 500;
        kbits_ = line_.kbits;
        for (const auto& [second, kbits] : line_.later)
            if (ms > 1000 * second) kbits_ = kbits;
        queue_ = std::max(queue_ - kbits_, 0.0);
        speak(ms);
        room_.limit(wanted);
        credit_ += room_.rate();
        while (credit_ >= packet) {
            bool is_lost = true;
            for (uint32_t copy = 0; copy <= room_.copies(); ++copy) {
                credit_ -= packet;
                const bool is_copy_lost = !passes(packet);
                ++sent_, lost_ += is_copy_lost;
                is_lost &= is_copy_lost;
            }
            show(ms, is_lost);
            if (ms > 1000 * line_.seconds - 10'000 && !is_lost) shown_ += packet / 10'000;
        }
        if (ms == asks_at_) asks_at_ = ms + again, ask(ms);
        if (line_.asks_every && ms % line_.asks_every == 0) ask(ms);
        room_.pass(Time(ms), uint64_t{sent_} * 1200);
        if (ms % 5000) return;
        const uint32_t sent = sent_ - std::exchange(reported_sent_, sent_),
                       lost = lost_ - std::exchange(reported_, lost_);
        room_.hear({.trip = trip(), .loss = 100.0 * lost / std::max(sent, 1U), .sent = sent * packet / 5000});
    }
    double voice() const { return 100.0 * heard_ / spoken_; }
    double pictures() const { return shown_; }

private:
    void speak(int ms) {
        constexpr int interval = 20;
        constexpr double kbits = 80;
        if (ms % interval == 0) ++spoken_, heard_ += passes(interval * kbits);
    }
    void show(int ms, bool is_lost) {
        if (is_lost) {
            left_of_whole_ = 0;
            if (asks_at_ < ms) asks_at_ = ms + trip();
        }
        if (left_of_whole_ == 0) return;
        --left_of_whole_;
        if (left_of_whole_ == 0) whole_at_ = ms, asks_at_ = 0;
    }
    void ask(int ms) {
        constexpr int gathering = 200, packets_of_whole = 35;
        const bool is_first = std::exchange(asked_at_, ms) == 0;
        if (!is_first && (left_of_whole_ || ms < whole_at_ + trip() + gathering)) return;
        room_.hear_wish(Time(ms));
        left_of_whole_ = packets_of_whole;
    }
    bool passes(double bits) {
        constexpr double longest_wait = 200;
        if (queue_ > longest_wait * kbits_ || dice_() % 10'000 < 100 * line_.loss) return false;
        queue_ += bits;
        return true;
    }
    int trip() const { return 2 * line_.far + static_cast<int>(queue_ / kbits_); }

    const Line line_;
    GuessedRoom room_;
    std::minstd_rand dice_{1};
    double kbits_ = 0, queue_ = 0, credit_ = 0;  // bits
    double shown_ = 0;                           // kbit/s
    uint32_t sent_ = 0, lost_ = 0, reported_sent_ = 0, reported_ = 0;
    int spoken_ = 0, heard_ = 0;
    int asks_at_ = 0, asked_at_ = 0, left_of_whole_ = 35, whole_at_ = 0;
};

TEST(GuessedRoom, IsUsedButLeftToTheVoice) {
    for (const Line& line : {
             Line{.name = "hardly a line", .kbits = 300, .used = 130},
             Line{.name = "slow", .kbits = 500, .used = 250},
             Line{.name = "usual", .kbits = 1200, .used = 500},
             Line{.name = "fast", .kbits = 10'000, .voice = 99, .used = 1900},
             Line{.name = "fast and far away", .kbits = 10'000, .far = 120, .voice = 99, .used = 1900},
             Line{.name = "fast, with losses", .kbits = 10'000, .loss = 2, .voice = 97, .used = 900},
             Line{.name = "fast, with many losses", .kbits = 10'000, .loss = 6, .voice = 93, .used = 150},
             Line{.name = "slow, with losses", .kbits = 800, .loss = 1, .used = 250},
             Line{.name = "suddenly slow", .kbits = 10'000, .later = {{10, 500}}, .used = 250},
             Line{.name = "slow for a moment",
                  .kbits = 10'000,
                  .later = {{4, 500}, {15, 10'000}},
                  .seconds = 80,
                  .used = 1900},
             Line{.name = "fast, to a recorder", .kbits = 10'000, .asks_every = 1000, .voice = 99, .used = 1900},
             Line{.name = "suddenly slow, to a recorder",
                  .kbits = 10'000,
                  .later = {{10, 500}},
                  .asks_every = 1000,
                  .used = 150},
         }) {
        SCOPED_TRACE(line.name);
        Call call(line);
        for (int ms = 1; ms <= 1000 * line.seconds; ++ms) call.pass(ms);
        EXPECT_GT(call.voice(), line.voice);
        EXPECT_GT(call.pictures(), line.used);
    }
}

TEST(GuessedRoom, IsLittleWhereTheLineBecameNarrowerShortlyBeforeAReport) {
    constexpr uint32_t wanted = 1920;
    GuessedRoom room;
    uint64_t sent = 0;
    for (int ms = 0; ms <= 4500; ms += 250) {
        room.pass(Time(ms), sent);
        room.limit(wanted);
        sent += uint64_t{room.rate()} * 250 / 8;
    }
    room.hear_wish(Time(4600));
    EXPECT_EQ(room.rate(), wanted) << "a single packet gets lost anywhere";
    // Until half a second ago all of it arrived.
    room.hear({.trip = 230, .loss = 12, .sent = 1400});
    EXPECT_EQ(room.rate(), any_line::usual);
}

// They would take half of the bits, for ten seconds.
TEST(GuessedRoom, NeedsNoCopiesAfterAGap) {
    for (const int wishes : {1, 2}) {
        GuessedRoom room(1920);
        room.hear({.trip = 30, .sent = 1900});
        for (int i = 1; i <= wishes; ++i) room.hear_wish(Time(2000 * i));
        room.hear({.trip = 30, .loss = 5, .sent = 1900});
        EXPECT_EQ(room.copies() > 0, wishes > 1) << wishes;
    }
}

}  // namespace
}  // namespace zan::media
