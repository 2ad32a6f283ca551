// A voice beside pictures, on a line that keeps nothing for later.

#include "platform/media/picture/voice_room.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace zan::media {
namespace {

// One line and what is asked of it. The defaults describe a line without loss or gap and with two
// reports a second, so a case names only what differs.
struct Case {
    const char* name;
    double kbits;             // of the line
    int interval = 500;       // ms between reports
    double loss = 0;          // of everything, whatever is sent
    double voice_loss = 0;    // of the voice alone
    int gap = 0;              // ms, after 20 s
    bool wide_again = false;  // after half a minute
    double voice;             // that arrives in a minute, at least
    // A share of there_is: 0.94 on a line of 500 kbit/s, where 420 are left beside the voice, asks
    // for about 395 kbit/s of pictures.
    double used;              // of what there is for pictures
};

TEST(VoiceRoom, IsLeftByPicturesWhereTheyTakeItAndOnlyThere) {
    constexpr double wanted = 1920, voice_kbits = 80;
    constexpr int step = 20, end = 60'000;
    for (const Case& line : {
             Case{.name = "narrow", .kbits = 500, .voice = 0.98, .used = 0.94},
             Case{.name = "a little too narrow", .kbits = 1950, .voice = 0.97, .used = 0.88},
             Case{.name = "narrow, with rare reports", .kbits = 500, .interval = 5000, .voice = 0.9, .used = 0.995},
             Case{.name = "lossy", .kbits = 10'000, .loss = 0.08, .voice = 0.91, .used = 0.995},
             Case{.name = "lossy, with rare reports",
                  .kbits = 10'000,
                  .interval = 5000,
                  .loss = 0.08,
                  .voice = 0.91,
                  .used = 0.995},
             Case{.name = "narrow and lossy", .kbits = 500, .loss = 0.08, .voice = 0.9, .used = 0.95},
             Case{.name = "a voice that gets lost by itself",
                  .kbits = 10'000,
                  .voice_loss = 0.3,
                  .voice = 0.69,
                  .used = 0.92},
             Case{.name = "a gap", .kbits = 10'000, .gap = 700, .voice = 0.98, .used = 0.995},
             Case{.name = "a gap, with rare reports",
                  .kbits = 10'000,
                  .interval = 5000,
                  .gap = 700,
                  .voice = 0.98,
                  .used = 0.995},
             Case{.name = "a gap on a narrow line", .kbits = 500, .gap = 700, .voice = 0.97, .used = 0.63},
             Case{.name = "wide again after half a minute",
                  .kbits = 500,
                  .wide_again = true,
                  .voice = 0.98,
                  .used = 0.38},
         }) {
        SCOPED_TRACE(line.name);
        VoiceRoom room;
        StreamCounters voice, pictures;
        double spoken_lost = 0, shown = 0, shown_lost = 0, there_is = 0;
        for (int ms = step; ms <= end; ms += step) {
            const double kbits = line.wide_again && ms > 30'000 ? 10'000 : line.kbits;
            // Adds up to the average room for pictures in kbit/s, never more than they want. A
            // line of 500 gives 420 throughout; one that widens halfway gives (420 + 1920) / 2 =
            // 1170.
            there_is += std::min(kbits - voice_kbits, wanted) * step / end;
            const bool is_gap = ms > 20'000 && ms <= 20'000 + line.gap;
            // This is the rate the room allowed after the previous step, since pass() is called at
            // the end of the loop.
            const double rate = std::min<double>({double(room.rate()), wanted, kbits});
            // Kbit/s times ms are bits, and a packet of 1200 bytes has 9600 of them, so 480 kbit/s
            // make one packet a step. Fractions are kept.
            const double packets = rate * step / 9600;
            // Pictures find their way. The voice gets what is left.
            const double crowded_out = std::clamp((rate + voice_kbits - kbits) / voice_kbits, 0.0, 0.5);
            // In a gap everything is lost, pictures and voice alike.
            const double lost = is_gap ? 1 : line.loss;
            shown += packets;
            shown_lost += packets * lost;
            // The worst cause counts alone; they aren't added up. Crowding takes half of the voice
            // at most: on a line of 500, pictures at 420 cost it nothing, at 440 a quarter, and
            // from 460 on a half.
            spoken_lost += std::max({lost, line.voice_loss, crowded_out});
            ++voice.sent_packets;
            voice.sent_bytes += 160;
            // The counters are cut from running totals, not added up from cut steps. At 420 kbit/s
            // a step has 0.875 packets, which would otherwise count as none for ever.
            pictures.sent_packets = static_cast<uint32_t>(shown);
            pictures.sent_bytes = uint64_t{pictures.sent_packets} * 1200;
            if (ms % line.interval == 0) {
                ++voice.reports_about_us;
                // Losses are told only with a report, so between two of them the room sees the old
                // number while more packets get lost.
                voice.far_lost_packets = static_cast<uint32_t>(spoken_lost);
            }
            // Those about the pictures come a little later.
            if ((ms - 60) % line.interval == 0) {
                ++pictures.reports_about_us;
                pictures.far_lost_packets = static_cast<uint32_t>(shown_lost);
            }
            room.pass(VoiceRoom::Time(ms), voice, pictures, static_cast<uint32_t>(rate));
        }
        // The minute has 3000 voice packets, one a step, so 0.98 allows fewer than 60 to be lost.
        EXPECT_GT(1 - spoken_lost * step / end, line.voice);
        // Packets turned back into average kbit/s. Those lost on the way count as well, so this
        // measures how much room was used and not what arrived.
        EXPECT_GT(shown * 9600 / end, line.used * there_is);
    }
}

}  // namespace
}  // namespace zan::media
