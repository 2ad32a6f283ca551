// Several users share one service: each has settings of his own.

#include <gtest/gtest.h>

#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "config/video_policy_tables.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

class Users : public testing::Test {
protected:
    void SetUp() override {
        ACallConfigInit();
        test::forget_answers();
        ASSERT_EQ(CallConfigSetMutiUsed(1), 0U);
        first = CallConfigGetNoUseAccountID(protocol_sip);
        second = CallConfigGetNoUseAccountID(protocol_sip);
        test::heard();
    }

    void TearDown() override { CallConfigUninit(); }

    static uint32_t set(uint32_t id, uint32_t value) { return CallConfigSetVal(id, &value); }

    uint32_t first = 0, second = 0;
};

TEST_F(Users, EachHasSettingsOfHisOwn) {
    EXPECT_NE(first, second);
    set(CALL_D_CFG_MEDIA_RTP_PRIORITY | first, 1);
    CallConfigSetVal(CALL_D_CFG_AUDIO_CODEC | first, "8");
    EXPECT_EQ(setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | first), 1U);
    EXPECT_EQ(setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | second), 2U);
    EXPECT_EQ(CallConfigGetMediaCfg(first)->codecs[codec_named("G711U")].enabled, 0U);
    EXPECT_EQ(CallConfigGetMediaCfg(second)->codecs[codec_named("G711U")].enabled, 1U);
}

TEST_F(Users, AValueWaitsWhileAnotherUserTalks) {
    test::answer("CallBaiscAccountIsIdle", 1);
    EXPECT_EQ(set(CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL | first, 50), 1U);
    EXPECT_EQ(test::heard(), "CallBasicIsAllCallFree; CallBaiscAccountIsIdle " + std::to_string(first));
    EXPECT_EQ(setting_number(CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL | first), 50U);

    // It is applied when his own call begins.
    test::answer("CallBaiscAccountIsIdle", 0);
    EXPECT_EQ(CallConfigReLoadCfgByAccountID(first), 0U);
    EXPECT_NE(test::heard().find("MprocSetVideoKeyFrameInterval 50 0"), std::string::npos);
    EXPECT_EQ(CallConfigGetCurAccountID(), first);
}

TEST_F(Users, OneLeavesAndTheOtherKeepsHisSettings) {
    const CALL_S_CFG_ACCOUNT_AUTH login = {"1001", "alice", "secret"};
    CallConfigSetVal(CALL_D_CFG_ACCOUNT_AUTH_SIP | first, &login);
    set(CALL_D_CFG_MEDIA_RTP_PRIORITY | first, 1);
    set(CALL_D_CFG_MEDIA_RTP_PRIORITY | second, 1);

    EXPECT_EQ(CallConfigReleaseAccountByID(first, protocol_sip), 0U);
    EXPECT_EQ(setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | second), 1U);
    EXPECT_EQ(CallConfigIsMutiUsed(), 1U);

    // Whoever comes next starts like everybody else.
    EXPECT_EQ(CallConfigGetNoUseAccountID(protocol_sip), first);
    EXPECT_EQ(setting_number(CALL_D_CFG_SIP_PORT | first), 5060U);
    EXPECT_EQ(setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | first), 2U);
    EXPECT_STREQ(CallConfigGetSipAccount(first)->account.auth.number, "");
    EXPECT_EQ((*CallConfigGetVideoClarityFluencyTable(first))[0].size(), 12U);
}

TEST_F(Users, TheLastOneTurnsOffTheLight) {
    CallConfigReleaseAccountByID(first, protocol_sip);
    CallConfigReleaseAccountByID(second, protocol_sip);
    EXPECT_EQ(CallConfigIsMutiUsed(), 0U);
}

TEST_F(Users, AnAccountThatDoesNotExistTouchesNobody) {
    EXPECT_EQ(set(CALL_D_CFG_MEDIA_RTP_PRIORITY | 24, 1), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(set(CALL_D_CFG_DSCP_AUDIO | 255, 1), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(CallConfigReLoadCfgByAccountID(24), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(CallConfigGetMediaCfg(24), nullptr);
}

}  // namespace
}  // namespace zan
