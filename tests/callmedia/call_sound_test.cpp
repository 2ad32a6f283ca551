// Real calls with real sound, between the service and somebody else's telephone.

#include <gtest/gtest.h>

#include <cstdlib>

#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

class CallSound : public testing::Test {
protected:
    CallSound() {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        alice_.emplace();
        bob_.add_user("1000", "secret");
        alice_->set_up_account(0, "1000", "secret", bob_.host);
        EXPECT_EQ(zan_call_register_for_account(0), 0U);
        EXPECT_TRUE(alice_->registers());
    }

    uint32_t calls_bob() {
        uint32_t call = 0;
        EXPECT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
        return call;
    }
    uint32_t talks_to_bob() {
        const uint32_t call = calls_bob();
        leg_ = bob_.takes_call();
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED));
        return call;
    }

    SipPhone bob_;
    std::optional<Client> alice_;
    SipLeg leg_;
};

TEST_F(CallSound, FlowsFromTheAnswerToTheEnd) {
    const uint32_t call = talks_to_bob();
    EXPECT_TRUE(bob_.media.hears(20));
    EXPECT_EQ(zan_call_end_call(call), 0U);
    leg_.is_hung_up_on();
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_DESTROY));
    EXPECT_TRUE(bob_.media.hears_silence());
}

TEST_F(CallSound, StopsWhileTheCallIsHeld) {
    const uint32_t call = talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(5));

    EXPECT_EQ(zan_call_hold_call(call), 0U);
    leg_.is_asked("recvonly");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(bob_.media.hears_silence());

    EXPECT_EQ(zan_call_unhold_call(call), 0U);
    leg_.is_asked("sendrecv");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(bob_.media.hears(5));
}

TEST_F(CallSound, IsCountedForTheClient) {
    const uint32_t call = talks_to_bob();
    ASSERT_TRUE(bob_.media.hears(50));
    CALL_S_STREAM_INFO info{};
    EXPECT_EQ(zan_call_get_channelinfo(0, &info), 0U);
    EXPECT_EQ(info.bIsCalling, 1U);
    EXPECT_STREQ(info.acRemoteNum, "2000");
    EXPECT_STREQ(info.acLocalNum, "1000");
    EXPECT_GT(info.stAudioStreamInfo.ulSendBitRate, 50U);
    EXPECT_STREQ(info.stAudioStreamInfo.acEncodeProtocol, "PCMA");
    zan_call_end_call(call);
}

}  // namespace
}  // namespace zan::test
