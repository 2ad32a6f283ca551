#include <gtest/gtest.h>

#include "sip/telephone.h"
#include "support/sip_peer.h"

namespace zan::test {

using namespace std::chrono_literals;

TEST(Registration, ProvesThePasswordAndEndsWithTheLine) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    ASSERT_EQ(phone.register_line(0, "1001", {server.host}), 0u);
    EXPECT_TRUE(phone.events.empty());  // never from inside the operation
    ASSERT_TRUE(phone.hears("0 0 0"));
    EXPECT_EQ(server.binding("1001").accepted, 1);
    EXPECT_EQ(server.binding("1001").contact, "sip:1001@" + phone.address + ":5060");

    SIP_Unregister(0, 0);
    ASSERT_TRUE(phone.hears("1 0 0"));
    EXPECT_EQ(server.binding("1001").contact, "");
}

TEST(Registration, IsRefreshedInTimeWithoutANewEvent) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("0 0 0"));
    for (int refreshes = 2; refreshes < 5; ++refreshes) {
        phone.pass(151s);
        while (server.binding("1001").accepted < refreshes) server.next(10ms);
    }
    EXPECT_FALSE(phone.heard("0 0 0"));
}

}  // namespace zan::test
