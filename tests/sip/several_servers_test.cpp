// A line with several servers, of which some don't live.
#include <gtest/gtest.h>

#include "common/text.h"
#include "platform/sip/line.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

struct SeveralProxies : testing::Test {
    Telephone alice;
    SipPhone first{own_address(2)}, backup{own_address(3)};

    void register_behind(const std::string& name, const std::string& number) {
        SipAccount account = alice.account(number, {name});
        copy_text(account.proxies[0].address, first.host);
        copy_text(account.proxies[1].address, backup.host);
        sip::set_account(0, &account, false);
        sip::register_line(0);
    }
};

// The company's domain is no machine's name: its proxies hand the registration on.
TEST_F(SeveralProxies, TakeTheRegistrationForADomain) {
    first.silent = true;
    register_behind("company.example", "1007");
    first.next(100ms);
    alice.pass(5s);
    const SipText request = backup.expect("REGISTER");
    EXPECT_EQ(request.uri(), "sip:company.example");
    backup.reply(request, 200);
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.call("1002");
    EXPECT_EQ(backup.expect("INVITE").uri(), "sip:1002@company.example");
}

}  // namespace zan::test
