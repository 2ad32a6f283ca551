// The rules that need no call.

#include "calls/policy/call_policy.h"

#include <gtest/gtest.h>

#include "zan_call/errors.h"

namespace zan {
namespace {

// Checks three decisions that depend on nothing but their arguments: whether a call fits within
// the limits, whether an encrypted or a clear channel may open, and how pressed keys travel. The
// first two run through tables of cases, and no client or telephone is needed.
TEST(Admission, KeepsToTheLimits) {
    constexpr CallLimits limits{.video_calls = 2, .calls = 4, .encrypted_calls = 2};
    struct Case {
        const char* name;
        uint32_t wants_video, video_calls, audio_calls, exists, encrypted;
        uint32_t refused, reason;
    };
    // The result and the reason are separate: with 2 video calls and 1 audio call, a new video
    // call is the fourth of 4 and fits, but not as a third video call. So it isn't refused and
    // still has a reason.
    constexpr Case cases[] = {
        {"a fifth call", 0, 3, 1, 0, 0, 1, CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT},
        {"a fourth call", 0, 2, 1, 0, 0, 0, 0},
        {"a third video call goes on as sound", 1, 2, 1, 0, 0, 0, CALL_E_ERR_SHOULD_DEGRADE_TO_AUDIO},
        {"a third encrypted call", 0, 1, 1, 0, 1, 1, CALL_E_ERR_ENCRYPT_CALL_UPPER_LIMIT},
        {"video for an existing call, all others have it", 1, 4, 0, 1, 0, 1, CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT},
        {"sound for an existing call needs nothing", 0, 4, 0, 1, 0, 0, 0},
    };
    for (const Case& one : cases) {
        uint32_t reason = 0;
        EXPECT_EQ(
            call_fits(limits, one.wants_video, one.video_calls, one.audio_calls, one.exists, one.encrypted, &reason),
            one.refused)
            << one.name;
        EXPECT_EQ(reason, one.reason) << one.name;
    }
}

TEST(Encryption, DecidesWhichChannelsOpen) {
    struct Case {
        Protocol protocol;
        uint32_t srtp_mode, h235_policy;
        bool encrypted_opens, clear_opens;
    };
    constexpr Case cases[] = {
        {Protocol::sip, 0, 0, false, true}, {Protocol::sip, 1, 0, true, true},   {Protocol::sip, 2, 0, true, false},
        {Protocol::sip, 3, 0, true, true},  {Protocol::h323, 0, 0, false, true}, {Protocol::h323, 0, 1, true, false},
        {Protocol::h323, 0, 2, true, true},
    };
    for (const Case& one : cases) {
        // 0 means that the channel may open. The SIP rows vary only srtp_mode and the H.323 rows
        // only h235_policy.
        EXPECT_EQ(encryption_forbids_channel(1, one.protocol, one.srtp_mode, one.h235_policy) == 0,
                  one.encrypted_opens);
        EXPECT_EQ(encryption_forbids_channel(0, one.protocol, one.srtp_mode, one.h235_policy) == 0, one.clear_opens);
    }
}

TEST(Digits, TravelTheWayThatIsLikedBestAndAgreed) {
    EXPECT_EQ(preferred_dtmf_method({2, 0, 1}, {1, 1, 1}), dtmf_rfc2833);
    // Only the middle method is no longer agreed, so the choice moves on to the next.
    EXPECT_EQ(preferred_dtmf_method({2, 0, 1}, {1, 0, 1}), dtmf_signalling);
    EXPECT_EQ(preferred_dtmf_method({0, 0, 0}, {1, 1, 1}), dtmf_signalling) << "of equals the strongest";
    // With nothing agreed the ranking doesn't matter, and the keys go as tones within the sound.
    EXPECT_EQ(preferred_dtmf_method({0, 1, 2}, {0, 0, 0}), dtmf_in_band);
}

}  // namespace
}  // namespace zan
