// Telephones that report rarely, and once more with each wish for a whole picture.

#include "platform/media/picture/line_share.h"

#include <gtest/gtest.h>

namespace zan::media {
namespace {

using namespace std::chrono_literals;

TEST(LineShare, BelievesALossThatIsToldSoonAfterAnotherReport) {
    constexpr uint32_t wanted = 1920;
    LineShare line;
    VideoParams agreed;
    agreed.max_data_rate = wanted;
    StreamCounters counters;
    std::chrono::milliseconds now = 2h;
    const auto room = [&] { return line.take(agreed, {}).room; };
    const auto pass = [&](std::chrono::milliseconds time) {
        for (const auto end = now + time; now < end; now += 50ms) {
            // A step of 50 ms at 1920 kbit/s sends 10 packets of 1200 bytes. The counters are
            // totals that only grow.
            counters.sent_packets += room() / 192;
            counters.sent_bytes += uint64_t{room()} * 50 / 8;
            line.pass(now, counters);
        }
    };
    const auto report = [&](uint32_t lost, bool asks) {
        if (asks) line.hear_wish(now);
        counters.far_lost_packets += lost;
        // Counted up even when nothing got lost, since this number is what tells a new report from
        // an old one.
        ++counters.reports_about_us;
        line.pass(now, counters);
    };
    pass(5s);
    report(0, false);
    pass(5s);
    report(0, false);
    EXPECT_EQ(room(), wanted);

    pass(300ms);
    // In these 300 ms 60 packets left, and 40 are told as lost. The clean report 700 ms later must
    // not wipe that out.
    report(40, true);
    pass(700ms);
    report(0, true);
    EXPECT_LT(room(), wanted) << "the line is full, as the far end has said";
}

}  // namespace
}  // namespace zan::media
