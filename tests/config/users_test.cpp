// Several users share one service: each has settings of his own.

#include <gtest/gtest.h>

#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "config/video_policy_tables.h"
#include "settings/account_reload.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// Runs the settings with several users at once and checks that what one sets, postpones or leaves
// behind doesn't reach another. SetUp switches the mode on and takes two accounts from
// unused_account; the tests or them into an id to address one user, while an id without a number
// means account 0. Tests that release accounts depend on freed numbers being handed out again.
// TearDown stops the settings again.
class Users : public testing::Test {
protected:
    void SetUp() override {
        start_settings();
        test::forget_answers();
        // An assertion, because without this mode the comparisons between first and second would
        // mean nothing.
        ASSERT_EQ(config::set_several_users(1), 0U);
        // Each call takes the account it returns, so the second call has to give another number.
        first = config::unused_account(Protocol::sip);
        second = config::unused_account(Protocol::sip);
        // Drops what switching the mode and taking accounts has told, so that tests see their own
        // calls alone.
        test::heard();
    }

    void TearDown() override { stop_settings(); }

    static uint32_t set(uint32_t id, uint32_t value) { return config::set(id, &value); }

    uint32_t first = 0, second = 0;
};

TEST_F(Users, EachHasSettingsOfHisOwn) {
    EXPECT_NE(first, second);
    set(CALL_D_CFG_MEDIA_RTP_PRIORITY | first, 1);
    // "8" names G711A alone, which switches G711U off for the first user. The second must still
    // have it.
    config::set(CALL_D_CFG_AUDIO_CODEC | first, "8");
    EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | first), 1U);
    // 2 is the value at the start; a 1 here would mean that both users share one record.
    EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | second), 2U);
    EXPECT_EQ(config::media_settings_of(first)->codecs[codec_named("G711U")].enabled, 0U);
    EXPECT_EQ(config::media_settings_of(second)->codecs[codec_named("G711U")].enabled, 1U);

    // Also when his account is switched off for a while.
    for (const uint32_t on : {0, 1}) {
        set(CALL_D_CFG_ACCOUNT_ENABLE_SIP | first, on);
        EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | first), 1U) << on;
    }
}

TEST_F(Users, AValueWaitsWhileAnotherUserTalks) {
    // The 1 is read as true: the user has no call of his own, while somebody else has one.
    test::answer("account_is_idle", 1);
    test::answer("other_accounts_have_calls", 1);
    // This 1 doesn't mean refused: the value is stored, as the check below finds 50, but not yet
    // applied.
    EXPECT_EQ(set(CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL | first, 50), 1U);
    // No engine call follows the two questions. The engine serves all users, and a new interval
    // would disturb the one who is talking.
    EXPECT_EQ(test::heard(),
              "other_accounts_have_calls " + std::to_string(first) + "; account_is_idle " + std::to_string(first));
    EXPECT_EQ(config::setting_number(CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL | first), 50U);

    // It is applied when his own call begins.
    test::answer("other_accounts_have_calls", 0);
    // Hands the stored values of this account to the engine. The engine hears the 50 that was set
    // before, without a new set.
    EXPECT_EQ(reload_account(first), 0U);
    EXPECT_NE(test::heard().find("engine::set_video_key_frame_interval 50 0"), std::string::npos);
}

TEST_F(Users, OneLeavesAndTheOtherKeepsHisSettings) {
    const CALL_S_CFG_ACCOUNT_AUTH login = {"1001", "alice", "secret"};
    // Puts a number into the account, so that the empty one at the end shows that it was really
    // wiped.
    config::set(CALL_D_CFG_ACCOUNT_AUTH_SIP | first, &login);
    set(CALL_D_CFG_MEDIA_RTP_PRIORITY | first, 1);
    set(CALL_D_CFG_MEDIA_RTP_PRIORITY | second, 1);

    EXPECT_EQ(config::release_account(first, Protocol::sip), 0U);
    EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | second), 1U);
    // The mode doesn't end because one user goes, or the second would fall back to shared
    // settings.
    EXPECT_EQ(config::has_several_users(), 1U);

    // Whoever comes next starts like everybody else.
    EXPECT_EQ(config::unused_account(Protocol::sip), first);
    EXPECT_EQ(config::setting_number(CALL_D_CFG_SIP_PORT | first), 5060U);
    EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | first), 2U);
    EXPECT_STREQ(config::sip_account(first)->account.auth.number, "");
    // His video tables are back as well, with the 12 rows that they have at the start.
    EXPECT_EQ((*clarity_fluency_tables(first))[0].size(), 12U);
}

TEST_F(Users, TheTelephoneWaitsForTheNextOne) {
    // Takes a new account at each call and doesn't give it back, so each call looks at another
    // newcomer. He must find the SRTP mode 2 that was set for account 0.
    const auto asked_for_all = [](const char* what) {
        EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_SRTP_MODE | config::unused_account(Protocol::sip)), 2U)
            << what;
    };
    const CALL_S_CFG_ACCOUNT_AUTH login = {"1001", "alice", "secret"};
    config::set(CALL_D_CFG_ACCOUNT_AUTH_SIP, &login);
    config::set(CALL_D_CFG_LOGIN_PREPASSWORD, "secret");
    set(CALL_D_CFG_SIP_REGIST_TIMEOUT, 60);
    set(CALL_D_CFG_MEDIA_SRTP_MODE, 2);
    asked_for_all("beside the first user");

    // SetUp took two accounts and asked_for_all a third, so nobody is left after this loop.
    for (uint32_t account = 0; account < 3; ++account)
        EXPECT_EQ(config::release_account(account, Protocol::sip), 0U) << account;
    EXPECT_TRUE(config::has_several_users());
    CALL_S_CFG_ACCOUNT_AUTH left{};
    char password[256] = "";
    // What belongs to a person is gone: his login and the conference password. The call itself
    // still succeeds and gives empty texts.
    EXPECT_EQ(config::get(CALL_D_CFG_ACCOUNT_AUTH_SIP, &left), 0U);
    EXPECT_EQ(config::get(CALL_D_CFG_LOGIN_PREPASSWORD, &password), 0U);
    EXPECT_STREQ(left.password, "");
    EXPECT_STREQ(password, "");
    // What belongs to the telephone stays, although it was set through the same account 0.
    EXPECT_EQ(config::setting_number(CALL_D_CFG_SIP_REGIST_TIMEOUT), 60U);

    set(CALL_D_CFG_MEDIA_RTP_PRIORITY, 1);  // nobody is there: it is for all
    asked_for_all("after the first user");
    asked_for_all("the next one");
    // The 1 set while nobody was there became the start value for newcomers, in place of the usual
    // 2.
    EXPECT_EQ(config::setting_number(CALL_D_CFG_MEDIA_RTP_PRIORITY | 1), 1U);
}

TEST_F(Users, AnAccountThatDoesNotExistTouchesNobody) {
    EXPECT_EQ(set(CALL_D_CFG_MEDIA_RTP_PRIORITY | 24, 1), uint32_t{CALL_E_ERR_PARAM_ERROR});
    // 255 fills the whole low byte. It must be refused like 24 and not be cut to some account that
    // exists.
    EXPECT_EQ(set(CALL_D_CFG_DSCP_AUDIO | 255, 1), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(reload_account(24), uint32_t{CALL_E_ERR_PARAM_ERROR});
    // The reader gives a null pointer for such an account, so callers have to check before they
    // use it.
    EXPECT_EQ(config::media_settings_of(24), nullptr);
}

}  // namespace
}  // namespace zan
