// What a portal grants at a login can be used at once.

#include <gtest/gtest.h>

#include "support/client.h"
#include "support/portal.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Logs Alice in at a portal whose answer carries rights, numbers and codes, reads the numbers back
// from the configuration, and switches a feature on. The switch shows up at the exchange as a call
// to the granted code.
TEST(PortalRights, LetTheUserSwitchAFeatureByItsCode) {
    SipPhone exchange;
    exchange.add_user("1001", "sip-secret");
    Portal portal;
    std::string granted(112, '0');
    granted[35] = '1';  // do not disturb
    portal.login_info = login_info("1001", "sip-secret", exchange.host,
                                   "<funcId>" + granted + "</funcId><sPIN>4711</sPIN><sFwdBusyNum>2009</sFwdBusyNum>");
    portal.service_codes = "<sDNDActive>*56</sDNDActive><sDNDDeactive>*57</sDNDDeactive>";

    Client alice;
    alice.set(CALL_D_CFG_ENV_SOLUTION, 1u);
    alice.set_server(CALL_D_CFG_SERVER_AA_PRIMARY, portal.server.host, portal.server.port);
    ASSERT_EQ(zan_call_authorize_account("1001", "", portal.password.c_str()), 0u);
    // The numbers and the code are there to be used once this event has come, so it must precede
    // the reads below.
    ASSERT_TRUE(alice.next(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT, 10s));

    call_s_service_param numbers{};
    ASSERT_EQ(zan_call_get_cfg(CALL_D_CFG_SERVPARAM, &numbers, sizeof(numbers)), 0u);
    EXPECT_STREQ(numbers.voicemailspin, "4711");
    EXPECT_STREQ(numbers.callforwardonbusynum, "2009");

    ASSERT_EQ(zan_call_set_IPTservice(1, nullptr), 0u);
    const std::string code = exchange.takes_call().last_invite.uri();
    // The portal gave *56; the call goes to *56#, and a SIP address carries the # escaped as %23.
    EXPECT_TRUE(code.starts_with("sip:*56%23@")) << code;
}

}  // namespace
}  // namespace zan::test
