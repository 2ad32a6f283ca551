// Which codecs a call offers, and in which order.

#include <gtest/gtest.h>

#include <vector>

#include "calls/media/caps_from_config.h"
#include "calls/media/caps_to_adapter.h"
#include "calls/media/codec_catalogue.h"
#include "calls/media/user_caps.h"
#include "common/protocol.h"
#include "config/regions.h"

namespace zan {
namespace {

MediaSettings settings_with_supported(std::initializer_list<CodecIndex> codecs) {
    MediaSettings settings;
    for (CodecIndex codec : codecs) settings.codecs[codec].supported = 1;
    return settings;
}

TEST(CodecRanks, FollowPriorities) {
    constexpr uint32_t never = 0xFFFFFFFF;
    struct Case {
        const char* name;
        std::vector<uint32_t> priorities;
        std::vector<uint32_t> ranks;
    };
    const Case cases[] = {
        {"in order", {0, 1, 2}, {0, 1, 2}},
        {"reversed, with gaps", {9, 5, 1}, {2, 1, 0}},
        {"equal and high: the list decides", {7, 3, 3}, {2, 0, 1}},
        {"equal and low: the second one is left behind", {0, 0, 1, 5}, {0, 3, 1, 2}},
        {"two left behind keep their order", {0, 0, 1, 1, 5}, {0, 3, 1, 4, 2}},
        {"unused ones come last", {never, 2, never, 0}, {2, 1, 3, 0}},
        {"none", {}, {}},
    };
    for (const Case& one : cases) {
        std::vector<uint32_t> values = one.priorities;
        priorities_to_ranks(values);
        EXPECT_EQ(values, one.ranks) << one.name;
    }
}

TEST(Offer, HoldsOnlyWhatIsSwitchedOnAndRuns) {
    MediaSettings settings = settings_with_supported({codec_pcma, codec_pcmu, codec_opus});
    settings.codecs[codec_pcmu].enabled = 0;
    const AudioCapability offer = audio_offer(capabilities_from(settings, 2000), settings);

    EXPECT_TRUE(offer.bG711Alaw64k);
    EXPECT_TRUE(offer.bOPUS);
    EXPECT_FALSE(offer.bG711Ulaw64k) << "switched off";
    EXPECT_FALSE(offer.bILBC) << "switched on, but nobody can run it";
    EXPECT_FALSE(offer.bG729 || offer.bG729AnnexA);
    EXPECT_EQ(offer.usOPUSPayloadType, 112);
    EXPECT_EQ(offer.ulOPUSSampleRate, 16000U);
}

TEST(Offer, SendsDigitsAsEventsWhenTheModeSaysSo) {
    MediaSettings settings;
    for (uint32_t mode = 0; mode <= 5; ++mode) {
        settings.dtmf_mode = mode;
        const AudioCapability offer = audio_offer(capabilities_from(settings, 2000), settings);
        EXPECT_EQ(offer.bH2833, mode == 1 || mode == 2) << mode;
        EXPECT_EQ(offer.udwH2833PTValue, 97U);
    }
}

TEST(Offer, LeavesPausesToPlainG729) {
    MediaSettings settings = settings_with_supported({codec_g729});
    EXPECT_TRUE(audio_offer(capabilities_from(settings, 2000), settings).bG729AnnexA);
    settings.vad = 1;
    const AudioCapability offer = audio_offer(capabilities_from(settings, 2000), settings);
    EXPECT_TRUE(offer.bG729);
    EXPECT_FALSE(offer.bG729AnnexA);
    EXPECT_EQ(offer.aulPriority[priority_g729], 6U);
}

TEST(Offer, TakesSmallerCodecsWhereBandwidthIsLow) {
    MediaSettings settings = settings_with_supported({codec_pcma, codec_pcmu, codec_opus});
    settings.lower_bandwidth = 512;
    settings.lowest_bandwidth = 256;
    for (CodecEntry& codec : settings.codecs)
        codec.order[bandwidth_lower] = codec.order[bandwidth_lowest] = not_offered;
    settings.codecs[codec_pcma].order[bandwidth_lower] = 0;
    settings.codecs[codec_opus].order[bandwidth_lowest] = 0;

    struct Case {
        uint32_t bandwidth;
        bool a_law, opus;
    };
    for (const Case& one :
         {Case{513, true, true}, {512, true, false}, {257, true, false}, {256, false, true}, {1, false, true}}) {
        CallCapabilities capabilities = capabilities_from(settings, 2000);
        order_audio_for_bandwidth(settings, one.bandwidth, capabilities);
        const AudioCapability offer = audio_offer(capabilities, settings);
        EXPECT_EQ(offer.bG711Alaw64k, one.a_law) << one.bandwidth;
        EXPECT_EQ(offer.bOPUS, one.opus) << one.bandwidth;
    }
}

TEST(CommonSet, LosesWhatTheClientTookOut) {
    PA_S_CAP_RESULT result;
    AudioCapability& common = result.stCommon.AudioCaps;
    common.bG711Alaw64k = common.bG711Ulaw64k = common.bOPUS = common.bH2833 = 1;
    common.udwH2833PTValue = 101;

    CALL_S_USER_CAP_SET set = user_caps_from(protocol_sip, result.stCommon, result);
    EXPECT_EQ(set.aulAudioBandwidth[codec::G711A], 64U);
    EXPECT_EQ(set.rfc2833pt, 101U);
    EXPECT_FALSE(set.abAudio[codec::G722_64K]);

    set.abAudio[codec::G711A] = 0;
    set.rfc2833 = 0;
    take_user_caps(set, result.stCommon);
    EXPECT_FALSE(common.bG711Alaw64k);
    EXPECT_TRUE(common.bG711Ulaw64k && common.bOPUS);
    EXPECT_FALSE(common.bH2833);
}

}  // namespace
}  // namespace zan
