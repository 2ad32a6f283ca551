// Sound, picture and presentation of a call share its bandwidth.

#include "calls/policy/bandwidth_share.h"

#include <gtest/gtest.h>

namespace zan {
namespace {

using media::audio, media::main_video, media::presentation;
using media::receive, media::send;

BandwidthShare sending(uint32_t sound, uint32_t picture, uint32_t shown) {
    BandwidthShare share;
    share.rates[audio][send] = sound;
    share.rates[main_video][send] = picture;
    share.rates[presentation][send] = shown;
    return share;
}

TEST(BandwidthShare, LeavesAStreamWhatTheOthersDontUse) {
    constexpr BandwidthLimits limits{.total = 2000, .picture = 1800, .presentation = 1000};
    struct Case {
        const char* name;
        uint32_t shown, wanted;
        bool with_sound;
        uint32_t rate;
    };
    for (const Case& one : {Case{"alone", 0, 1500, false, 1500},
                            {"never more than was agreed on", 0, 5000, false, 1800},
                            {"beside a presentation", 900, 1500, false, 1100},
                            {"the sound counts too", 900, 1500, true, 1036},
                            {"a total below what has to be left takes nothing away", 2100, 1500, false, 1500}}) {
        BandwidthShare share = sending(64, 0, one.shown);
        EXPECT_EQ(share_sending(share, limits, main_video, one.wanted, one.with_sound), one.rate) << one.name;
        EXPECT_EQ(share.rates[main_video][send], one.rate) << one.name;
    }
}

TEST(BandwidthShare, PictureGivesWayToAPresentationAndComesBack) {
    constexpr BandwidthLimits limits{.total = 2000, .picture = 1800, .presentation = 1500};
    BandwidthShare share = sending(64, 1800, 0);

    EXPECT_EQ(share_anew(share, limits, presentation, 1500, false), 1500U);
    EXPECT_EQ(share.rates[main_video][send], 500U);

    EXPECT_EQ(share_anew(share, limits, presentation, 0, false), 0U);
    EXPECT_EQ(share.rates[main_video][send], 1800U);
}

TEST(BandwidthShare, KeepsARequestThatCameBeforeItsStream) {
    constexpr BandwidthLimits limits{.total = 2000};
    BandwidthShare share = sending(64, 1800, 0);
    share.waiting[main_video][send] = 300;

    share_anew(share, limits, presentation, 500, false);
    EXPECT_EQ(share.rates[main_video][send], 300U);
    EXPECT_EQ(share.waiting[main_video][send], 0U);

    share.waiting[presentation][receive] = 700;
    EXPECT_EQ(take_waiting(share, limits, presentation, receive, false), 700U);
    EXPECT_EQ(take_waiting(share, limits, presentation, receive, false), 700U);
}

}  // namespace
}  // namespace zan
