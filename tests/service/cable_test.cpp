// The network goes away for a moment, and comes back.

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// In a network of the test's own
void plug_in(bool on) {
    const int any = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    ifreq loopback{};
    std::strcpy(loopback.ifr_name, "lo");
    loopback.ifr_flags = on ? IFF_UP : 0;
    EXPECT_EQ(ioctl(any, SIOCSIFFLAGS, &loopback), 0);
    close(any);
}

void give_host_address(const std::string& address) {
    const int any = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    ifreq loopback{};
    std::strcpy(loopback.ifr_name, "lo:1");
    const sockaddr_in place{AF_INET, 0, {inet_addr(address.c_str())}, {}};
    std::memcpy(&loopback.ifr_addr, &place, sizeof place);
    EXPECT_EQ(ioctl(any, SIOCSIFADDR, &loopback), 0);
    close(any);
}

uint32_t tell_address(const std::string& address) {
    CALL_S_CFG_NET_ADDRESS record{};
    record.ip_type = address.find(':') != address.npos;
    inet_pton(record.ip_type ? AF_INET6 : AF_INET, address.c_str(), record.address);
    return zan_call_set_cfg(CALL_D_CFG_NET_NETADDRESS, &record);
}

TEST(Cable, ThatIsPutBackBringsTheTelephoneBack) {
    if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "needs a network of its own";
    plug_in(true);
    SipPeer server;
    Client alice;
    ASSERT_TRUE(alice.registers_at(server, "1001"));

    const int before = server.binding("1001").accepted;
    plug_in(false);
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(server.binding("1001").accepted, before);
    plug_in(true);
    for (int i = 0; i < 500 && server.binding("1001").accepted == before; ++i) std::this_thread::sleep_for(10ms);
    EXPECT_GT(server.binding("1001").accepted, before) << "the server may have given it up meanwhile";
}

// A host learns its address first, and then the way to others.
TEST(Cable, ThatIsPutBackBringsTheTelephoneBackAlsoWhenTheWayOpensAMomentLater) {
    if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "needs a network of its own";
    plug_in(true);
    const std::string far_away = "192.168.7.1";
    give_host_address(far_away);
    SipPeer server(far_away);
    Client alice;
    ASSERT_TRUE(alice.registers_at(server, "1001"));

    plug_in(false);
    give_host_address("10.7.0.1");  // in its place
    std::this_thread::sleep_for(100ms);
    plug_in(true);
    EXPECT_EQ(alice.next_registration().state, CALL_E_REG_STATE_REGISTERING);
    EXPECT_EQ(alice.next_registration(), (Client::Registration{CALL_E_REG_STATE_UNREGISTER, 503}));
    give_host_address(far_away);
    timers::advance(1s);
    EXPECT_TRUE(alice.registers(0, 5s));
}

TEST(Cable, ThatStaysOutIsToldToTheUser) {
    if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "needs a network of its own";
    plug_in(true);
    SipPeer server;
    Client alice;
    ASSERT_TRUE(alice.registers_at(server, "1001"));

    for (const auto& [time, is_told] : {std::pair(9s, false), std::pair(10s, true)}) {
        plug_in(false);
        std::this_thread::sleep_for(200ms);
        timers::advance(time);
        if (is_told)
            EXPECT_EQ(alice.next_registration(), (Client::Registration{CALL_E_REG_STATE_UNREGISTER, 503}));
        else
            EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, 200ms));
        plug_in(true);
        EXPECT_TRUE(alice.registers());
    }
}

// He has taken the cable out, and goes on by radio.
TEST(Cable, ThatStaysOutIsNothingToWhoHasAnotherNetworkByThen) {
    if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "needs a network of its own";
    plug_in(true);
    give_host_address("10.7.0.1");
    SipPeer server;
    Client alice;
    ASSERT_TRUE(alice.registers_at(server, "1001"));
    ASSERT_EQ(tell_address("10.7.0.1"), 0u);
    ASSERT_TRUE(alice.registers());

    give_host_address("192.168.7.1");  // in its place
    std::this_thread::sleep_for(200ms);
    alice.change_network(alice.address);
    ASSERT_TRUE(alice.registers());
    timers::advance(10s);
    EXPECT_NE(alice.next_registration(0, 300ms), (Client::Registration{CALL_E_REG_STATE_UNREGISTER, 503}));
}

TEST(Address, ThatTheHostLacksIsUsedAsSoonAsItComesAndDisturbsNobodyBefore) {
    if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "needs a network of its own";
    plug_in(true);
    SipPeer server;
    Client alice;
    ASSERT_TRUE(alice.registers_at(server, "1001"));

    const int before = server.binding("1001").accepted;
    EXPECT_EQ(tell_address("fd00::5"), 0u) << "it is tried later";
    timers::advance(2s);
    EXPECT_EQ(tell_address("10.7.0.1"), uint32_t{CALL_E_ERR_ERROR});
    for (int tries = 0; tries < 5; ++tries) {
        std::this_thread::sleep_for(50ms);
        timers::advance(5s);
    }
    EXPECT_EQ(server.binding("1001").accepted, before);

    give_host_address("10.7.0.1");
    std::string contact;
    for (int seconds = 0; seconds < 120 && contact.find("10.7.0.1") == contact.npos; ++seconds) {
        timers::advance(1s);
        std::this_thread::sleep_for(10ms);
        contact = server.binding("1001").contact;
    }
    EXPECT_NE(contact.find("10.7.0.1"), contact.npos) << contact;
}

TEST(Address, ThatIsNewEndsOnlyCallsOverTheOneItReplaces) {
    SipPhone bob;
    Client alice;
    ASSERT_TRUE(alice.registers_at(bob, "1001"));
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0u);
    bob.takes_call();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));

    EXPECT_EQ(tell_address("::1"), 0u);
    timers::advance(2s);
    ASSERT_TRUE(alice.registers());
    EXPECT_TRUE(bob.hears_nothing_of("BYE", 200ms));
    alice.change_network(own_address(9));
    bob.expect("BYE");
}

}  // namespace
}  // namespace zan::test
