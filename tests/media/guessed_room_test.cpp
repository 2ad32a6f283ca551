// Somebody else's telephone: it reports every 5 s, and asks for a whole picture as soon as it lacks something.

#include "platform/media/picture/guessed_room.h"

#include <gtest/gtest.h>

#include <initializer_list>
#include <random>
#include <utility>

namespace zan::media {
namespace {

using Time = GuessedRoom::Time;

struct Span {
    int begin = 0, end = 0;  // ms

    // The start is left out and the end belongs to it, so the default from 0 to 0 holds nothing
    // and stands for an oddity that is absent; {20'000, 20'700} holds for 700 ms.
    bool holds(int ms) const { return ms > begin && ms <= end; }
};

// What is unusual about a line or a call.
struct Oddity {
    double loss = 0;  // percent, whatever is sent
    int far = 15;     // ms, each way
    int queue = 200;  // ms that a packet may wait; what would have to wait longer gets lost
    Span narrow{};    // 500 kbit/s
    Span long_way{};  // 150 ms, each way
    Span gap{}, covered_camera{};
    bool tells_trip = true;  // in its reports
    bool asks = true;        // for whole pictures when something is missing
    int asks_every = 0;      // ms, though it lacks nothing
    int seconds = 60;
};

struct Line {
    const char* name;
    double kbits;
    Oddity odd;
    double voice, pictures;  // that arrive at least: percent, kbit/s
};

// Plays both ends and the line between them, a millisecond per pass(): the queue drains, voice and
// then pictures go into it, the far end asks or reports, and the room's rate decides how soon the
// next picture packet is due. The time must rise by exactly one, because wishes and reports are
// found by comparing for equality. The Line is kept by reference and has to outlive the call.
class Call {
public:
    // Each number has its own dice and its own moment for reports, the same in every run: number 1
    // reports at 4223 ms and then every 5 s, number 6 at 338 ms.
    Call(const Line& line, uint32_t number) : line_(line), dice_(number), first_report_(777 * number % 5000) {}

    void pass(int ms) {
        constexpr double wanted = 1920, covered = 30, packet = 9600;  // kbit/s, bits
        constexpr int again = 500, between_reports = 5000, by_the_clock = 10'000;
        now_ = ms;
        kbits_ = odd_.narrow.holds(ms) ? 500 : line_.kbits;
        // One kbit/s is one bit per millisecond, so the rate can be subtracted as it is. What an
        // idle line could have carried isn't saved up.
        queue_ = std::max(queue_ - kbits_, 0.0);
        speak();
        room_.limit(wanted);
        // At 1920 kbit/s a packet of 9600 bits is due every 5 ms, behind a covered camera only
        // every 320 ms.
        credit_ += odd_.covered_camera.holds(ms) ? covered : room_.rate();
        while (credit_ >= packet) {
            bool is_lost = true;
            // Copies are paid from the same credit, which may fall below zero and so delays the
            // next packet. Reports count each copy, but a picture lacks something only if none of
            // them passes.
            for (uint32_t copy = 0; copy <= room_.copies(); ++copy) {
                credit_ -= packet;
                const bool is_copy_lost = !passes(packet);
                ++sent_, lost_ += is_copy_lost;
                is_lost &= is_copy_lost;
            }
            show(is_lost);
        }
        if (ms == asks_at_) {
            // Goes on until show() has seen a whole picture and sets asks_at_ to 0. Until then the
            // mark also says that pictures are broken, even for an end that never asks.
            asks_at_ = ms + again;
            if (odd_.asks) ask();
        }
        if (!odd_.asks && ms % by_the_clock == 0) left_of_whole_ = packets_of_whole;
        if (odd_.asks_every && ms % odd_.asks_every == 0) ask();
        room_.pass(clock(), uint64_t{sent_} * 1200);
        // A report that falls into the gap is gone, not late: number 6 would report at 20'338 ms,
        // so its next one, at 25'338 ms, covers ten seconds.
        if ((ms + first_report_) % between_reports == 0 && !odd_.gap.holds(ms)) report();
    }
    double voice() const { return 100.0 * heard_ / spoken_; }
    // Bits per millisecond are kbit/s again. Copies don't count, nor does what arrives while
    // something is missing.
    double pictures() const { return 9600.0 * shown_ / now_; }

private:
    void speak() {
        constexpr int interval = 20;
        constexpr double kbits = 80;
        // Voice shares the queue with the pictures but isn't counted in sent_ or lost_, so the
        // reports tell of pictures alone.
        if (now_ % interval == 0) ++spoken_, heard_ += passes(interval * kbits);
    }
    void show(bool is_lost) {
        if (is_lost) {
            // A loss spoils the whole picture that is under way; its remaining packets mend
            // nothing.
            left_of_whole_ = 0;
            // A wish that is still to come keeps its time, or each further loss would put it off.
            if (asks_at_ < now_) asks_at_ = now_ + trip();
        }
        if (left_of_whole_ > 0) {
            --left_of_whole_;
            if (left_of_whole_ == 0) whole_at_ = now_, asks_at_ = 0;
        }
        // Nobody can build on what something is missing in.
        shown_ += asks_at_ == 0;
    }
    void ask() {
        constexpr int long_ago = 2000, gathering = 200;
        // The time is noted even for a wish that is then ignored, so one that is repeated every
        // 500 ms counts as new only once. A repeated wish does nothing while a whole picture is
        // under way or has only just arrived.
        const bool is_new = now_ - std::exchange(asked_at_, now_) > long_ago;
        if (!is_new && (left_of_whole_ || now_ < whole_at_ + trip() + gathering)) return;
        room_.hear_wish(clock());
        left_of_whole_ = packets_of_whole;
    }
    void report() {
        // Each exchange moves the mark to now, so a report covers just what happened since the
        // last one. If nothing was sent, the divisor 1 makes the loss 0 instead of NaN.
        const uint32_t sent = sent_ - std::exchange(reported_sent_, sent_),
                       lost = lost_ - std::exchange(reported_, lost_);
        room_.hear({.trip = odd_.tells_trip ? std::optional<double>(trip()) : std::nullopt,
                    .loss = 100.0 * lost / std::max(sent, 1U),
                    .sent = sent * 9600.0 / (now_ - std::exchange(reported_at_, now_))});
    }
    bool passes(double bits) {
        // The limit is time, not bits: 200 ms are 2'000'000 bits at 10'000 kbit/s but 100'000 at
        // 500. A line that becomes narrow with a full queue therefore drops everything until
        // enough has drained.
        if (odd_.gap.holds(now_) || queue_ > odd_.queue * kbits_ || dice_() % 10'000 < 100 * odd_.loss) return false;
        queue_ += bits;
        return true;
    }
    Time clock() const { return std::chrono::hours(2) + Time(now_); }
    // Only the way there has a queue: 15 ms each way and 24'000 bits waiting at 1200 kbit/s make
    // 30 + 20 = 50 ms.
    int trip() const { return 2 * (odd_.long_way.holds(now_) ? 150 : odd_.far) + static_cast<int>(queue_ / kbits_); }

    // These are 336'000 bits, or 175 ms at 1920 kbit/s. A call begins with such a picture, so
    // left_of_whole_ starts at the same number.
    static constexpr int packets_of_whole = 35;

    const Line& line_;
    const Oddity& odd_ = line_.odd;
    std::minstd_rand dice_;
    const uint32_t first_report_;
    GuessedRoom room_;
    int now_ = 0;
    double kbits_ = 0, queue_ = 0, credit_ = 0;  // bits
    uint32_t sent_ = 0, lost_ = 0, reported_sent_ = 0, reported_ = 0;
    int spoken_ = 0, heard_ = 0, shown_ = 0;
    int asks_at_ = 0, asked_at_ = -10'000, left_of_whole_ = 35, whole_at_ = 0, reported_at_ = 0;
};

// Each of the rules is for one of these lines.
TEST(GuessedRoom, IsUsedButLeftToTheVoice) {
    constexpr int end = 60'000, calls = 20;
    for (const Line& line : std::initializer_list<Line>{
             {"hardly a line", 300, {}, 98, 190},
             {"slow", 500, {}, 98.5, 320},
             {"usual", 1200, {}, 98.5, 830},
             {"fast", 10'000, {}, 99.9, 1820},
             {"fast and far away", 10'000, {.far = 120}, 99.9, 1690},
             {"in its first seconds", 10'000, {.seconds = 5}, 99.9, 1570},
             {"slow, in its first seconds", 800, {.seconds = 5}, 96, 230},
             {"it loses some, in its first seconds", 10'000, {.loss = 2, .seconds = 8}, 97, 480},
             {"it loses many, in its first seconds", 10'000, {.loss = 5, .seconds = 8}, 94, 330},
             {"it loses few packets", 10'000, {.loss = 1}, 98.5, 860},
             {"it loses many", 10'000, {.loss = 5}, 94.5, 530},
             {"it loses a lot", 10'000, {.loss = 12}, 87, 320},
             {"it loses some, and is far away", 10'000, {.loss = 2, .far = 120}, 97.5, 590},
             {"slow, and it loses some", 800, {.loss = 1}, 96.5, 240},
             {"it becomes slow", 10'000, {.narrow = {10'000, end}}, 97.5, 560},
             {"it is slow for ten seconds", 10'000, {.narrow = {5000, 15'000}}, 98, 880},
             {"the way becomes longer", 10'000, {.long_way = {10'000, end}}, 99.9, 1780},
             {"it drops at once what is too much", 1200, {.queue = 20}, 92.5, 800},
             {"there is a gap", 10'000, {.gap = {20'000, 20'700}}, 98, 1550},
             {"slow, and there is a gap", 1200, {.gap = {20'000, 20'700}}, 97.5, 490},
             {"slow, with a covered camera at first", 500, {.covered_camera = {0, 12'000}}, 98.5, 260},
             {"fast, with a covered camera at first", 10'000, {.covered_camera = {0, 12'000}}, 99.9, 1450},
             {"nobody tells how long the way is", 1200, {.tells_trip = false}, 96, 850},
             {"nor on a line that loses some", 10'000, {.loss = 2, .tells_trip = false}, 97.5, 820},
             {"it drops at once, and nobody asks", 1200, {.queue = 20, .asks = false}, 79.5, 120},
             {"nobody asks for whole pictures", 10'000, {.asks = false}, 99.9, 1820},
             {"nor where some packets get lost", 10'000, {.loss = 1, .asks = false}, 98.5, 710},
             {"nor on a slow line", 500, {.asks = false}, 96, 310},
             {"a recorder asks for whole pictures", 10'000, {.asks_every = 1000}, 99.9, 1730},
             {"so it does when it becomes slow", 10'000, {.narrow = {10'000, end}, .asks_every = 1000}, 95.5, 420},
         }) {
        SCOPED_TRACE(line.name);
        double voice = 0, pictures = 0;
        for (uint32_t number = 1; number <= calls; ++number) {
            Call call(line, number);
            for (int ms = 1; ms <= 1000 * line.odd.seconds; ++ms) call.pass(ms);
            voice += call.voice() / calls;
            pictures += call.pictures() / calls;
        }
        EXPECT_GT(voice, line.voice);
        EXPECT_GT(pictures, line.pictures);
    }
}

TEST(GuessedRoom, IsLittleWhereTheLineBecameNarrowerShortlyBeforeAReport) {
    constexpr uint32_t wanted = 1920;
    GuessedRoom room;
    uint64_t sent = 0;
    for (int ms = 0; ms <= 4500; ms += 250) {
        room.pass(Time(ms), sent);
        room.limit(wanted);
        // Rate times milliseconds gives bits, hence the 8: at 1920 kbit/s a step adds 60'000
        // bytes.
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
        // Both rounds report the same 5 percent, so only the second wish, two seconds after the
        // first, tells lasting loss from a single gap.
        room.hear({.trip = 30, .loss = 5, .sent = 1900});
        EXPECT_EQ(room.copies() > 0, wishes > 1) << wishes;
    }
}

}  // namespace
}  // namespace zan::media
