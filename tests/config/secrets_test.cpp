// Passwords and PINs: they come back as they were set, and stand nowhere in the clear.

#include <gtest/gtest.h>

#include <cstring>

#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "platform/crypto/crypto.h"
#include "support/diary.h"
#include "voicemail/access.h"
#include "zan_call/config_ids.h"

namespace zan {
namespace {

// Sets passwords and PINs through the public settings and looks for them where they must not
// appear. Each of them contains "tiger", so one search finds any: shows_secret looks through the
// raw bytes of a stored record, and TearDown looks through the diary after each test. A new test
// here has to use such a password, or both searches prove nothing. Reading back must still give
// the clear text, except for the conference password, which is kept as a digest.
class Secrets : public testing::Test {
protected:
    void SetUp() override {
        start_settings();
        test::forget_answers();
    }

    void TearDown() override { EXPECT_EQ(diary_.lines_with("tiger"), std::vector<std::string>()); }

    // The store's own memory holds no clear text.
    template <typename Record>
    static bool shows_secret(const Record& record) {
        // Goes over all bytes of the record, so a copy left in some other field is found as well.
        // Text that the record merely points to is not searched.
        return std::string_view(reinterpret_cast<const char*>(&record), sizeof(record)).find("tiger") !=
               std::string_view::npos;
    }

private:
    test::Diary diary_;
};

TEST_F(Secrets, AccountsKeepTheirPasswordsEnciphered) {
    const CALL_S_CFG_ACCOUNT_AUTH login = {"1001", "alice", "tiger-1"};
    // Both protocols keep a record of their own, so each needs its own enciphering. 23 is the last
    // account.
    for (uint32_t id : {CALL_D_CFG_ACCOUNT_AUTH_SIP, CALL_D_CFG_ACCOUNT_AUTH_H323}) {
        ASSERT_EQ(config::set(id | 23, &login), 0U);
        CALL_S_CFG_ACCOUNT_AUTH read;
        EXPECT_EQ(config::get(id | 23, &read), 0U);
        EXPECT_STREQ(read.password, "tiger-1");
    }
    EXPECT_FALSE(shows_secret(*config::sip_account(23)));
    EXPECT_FALSE(shows_secret(*config::h323_account(23)));
    EXPECT_EQ(config::is_account_enabled(23, Protocol::h323), 1U);
}

TEST_F(Secrets, TheSamePasswordIsNeverEncipheredTheSameWay) {
    const CALL_S_CFG_ACCOUNT_AUTH login = {"1001", "alice", "tiger-1"};
    config::set(CALL_D_CFG_ACCOUNT_AUTH_SIP, &login);
    // This has to be a copy: the second set overwrites the record, and a reference would compare
    // it with itself.
    const SipAccountRecord first = config::sip_account(0)->account;
    config::set(CALL_D_CFG_ACCOUNT_AUTH_SIP, &login);
    // Equal bytes would reveal that two accounts share a password, or that one was not changed.
    EXPECT_NE(std::memcmp(first.auth.password, config::sip_account(0)->account.auth.password, 16), 0);
}

TEST_F(Secrets, APinSurvivesAChangedForwardNumber) {
    // Somebody is logged in, so a change has to be passed on with tell_service_rights.
    test::answer("is_logged_in", 1);
    call_s_service_param numbers{};
    copy_text(numbers.voicemailspin, "tiger-2");
    config::set(CALL_D_CFG_SERVPARAM, &numbers);
    EXPECT_FALSE(shows_secret(*config::sip_account(0)));
    // Forgets what the first set told, so that the next look shows the second set alone.
    test::heard();

    // What the portal does: read the whole record, change a number, write it back.
    call_s_serviceright_cfg record;
    // The record carries the PIN along with the numbers. Writing it back must neither lose the PIN
    // nor encipher it a second time.
    config::get_service_rights(0, &record);
    copy_text(record.param.callforwardonbusynum, "1002");
    config::set(CALL_D_CFG_SERVPARAM, &record.param);
    EXPECT_EQ(test::heard(), "is_logged_in; tell_service_rights 0");

    config::get(CALL_D_CFG_SERVPARAM, &numbers);
    EXPECT_STREQ(numbers.voicemailspin, "tiger-2");
    EXPECT_STREQ(numbers.callforwardonbusynum, "1002");

    // The same numbers again are no news.
    config::set(CALL_D_CFG_SERVPARAM, &numbers);
    EXPECT_EQ(test::heard(), "");

    // Writes the right straight into the stored record, so this step tells no owner about a
    // change.
    entry_of(ServiceRight::visual_voicemail, config::sip_account(0)->rights).right = 1;
    voicemail::Mailbox mailbox;
    ASSERT_TRUE(voicemail::read_mailbox(0, mailbox));
    EXPECT_EQ(mailbox.password, "dGlnZXItMg==");
}

TEST_F(Secrets, AConferencePasswordIsKeptAsItsDigestOnly) {
    config::set(CALL_D_CFG_ACCOUNT_CONFPWD, "tiger-3");
    // A digest can be compared but not turned back. It is SHA-256 in upper case hex, and another
    // case would make a plain text comparison fail.
    EXPECT_EQ(text_of(config::sip_account(0)->account.conference_password_digest),
              crypto::hex(crypto::digest(crypto::Digest::sha256, crypto::bytes("tiger-3")), crypto::Letters::upper));
}

TEST_F(Secrets, OtherPasswordsAreEncipheredToo) {
    config::set(CALL_D_CFG_LOGIN_PREPASSWORD, "tiger-4");
    EXPECT_FALSE(shows_secret(*config::conferences()));

    // This record holds two passwords, "tiger-5" and "tiger-6". The search below fails if either
    // stands in the clear.
    const CALL_S_CFG_BFCP_TLS tls = {1, 4, 2, "root", "cert", "key", "tiger-5", "own", "own key", "tiger-6"};
    ASSERT_EQ(config::set(CALL_D_CFG_BFCP_TLS_PARAMS, &tls), 0U);
    EXPECT_FALSE(shows_secret(*config::bfcp_settings_of(0)));

    // Nothing is checked here: TearDown is what looks for this password in the diary.
    config::set(CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, "tiger-7");
}

}  // namespace
}  // namespace zan
