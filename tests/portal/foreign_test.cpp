// From the portal's address, a number and a password to a call, over a SIP server that others made.
#include <gtest/gtest.h>

#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/foreign_exchange.h"
#include "support/portal.h"
#include "support/tls_door.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Lets a client log in and call Bob's phone. The parties have separate addresses: the SIP server
// has number 2, Bob's phone 3 and the TLS door of the portal 5.
class FromNumberAndPassword : public testing::Test {
protected:
    void SetUp() override {
        // After a skip in SetUp, GoogleTest leaves out the test body, so the empty optionals below
        // are never used.
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        exchange_.emplace(own_address(2));
        bob_.emplace("1002", own_address(2), own_address(3));
        // The exchange must have accepted Bob's phone before anybody calls it.
        ASSERT_TRUE(bob_->says("200 OK"));
        portal_.login_info = login_info("1001", "secret", own_address(2));
        // Set before the client starts, so that it accepts certificates of the test's own
        // authority.
        setenv("ZAN_CALL_PORTAL_CA", certificates_.authority.c_str(), 1);
        alice_.emplace();
        alice_->set(CALL_D_CFG_ENV_SOLUTION, 1U);
        alice_->set(CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, 1U);
    }

    // Waits up to 30 rounds for the login, each with 200 ms of real time and then one second of
    // the service's time. The call is tried even if no success was told, so the result depends on
    // whether Bob is reached.
    bool calls_bob_after_login_with(const char* password) {
        if (zan_call_authorize_account("1001", "", password) != 0) return false;
        for (int i = 0; i < 30 && !alice_->next(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS, 200ms); ++i) timers::advance(1s);
        uint32_t call = 0;
        return zan_call_start_call(&call, 0, "1002") == 0 && alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s);
    }

    const std::string secure_portal_ = "https://" + own_address(5);
    const Certificates certificates_{own_address(5)};
    Portal portal_;
    // The door shows a certificate out of certificates_, so that member has to be declared before
    // it.
    TlsDoor door_{own_address(5), certificates_.server, 8443, 8080};
    std::optional<ForeignExchange> exchange_;
    std::optional<ForeignPhone> bob_;
    std::optional<Client> alice_;
};

TEST_F(FromNumberAndPassword, ThroughThePortal) {
    alice_->set_server(CALL_D_CFG_SERVER_AA_PRIMARY, secure_portal_, 8443);
    EXPECT_TRUE(calls_bob_after_login_with("door-secret"));
    EXPECT_EQ(portal_.logins(), 1);
}

TEST_F(FromNumberAndPassword, ThroughTheBackup) {
    // Nobody answers at this address, so the one login that the portal counts came by way of the
    // backup.
    alice_->set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(9), 1);
    alice_->set_server(CALL_D_CFG_SERVER_AA_BACKUP, secure_portal_, 8443);
    EXPECT_TRUE(calls_bob_after_login_with("door-secret"));
    EXPECT_EQ(portal_.logins(), 1);
}

TEST_F(FromNumberAndPassword, WithoutAPortal) {
    alice_->set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(9), 1);
    alice_->set_server(CALL_D_CFG_SERVER_REG_PRIMARY, own_address(2));
    // Without a portal the typed password goes to the SIP server itself. It has to be the SIP
    // password here, not the one for the portal.
    EXPECT_TRUE(calls_bob_after_login_with("secret"));
}

}  // namespace
}  // namespace zan::test
