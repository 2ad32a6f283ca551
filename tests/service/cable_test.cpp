// The network goes away for a moment, and comes back.

#include <gtest/gtest.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "support/client.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"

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

TEST(Cable, ThatIsPutBackBringsTheTelephoneBack) {
    if (unshare(CLONE_NEWNET) != 0) GTEST_SKIP() << "needs a network of its own";
    plug_in(true);
    SipPeer server;
    server.add_user("1001", "secret");
    Client alice;
    alice.set_up_account(0, "1001", "secret", server.host);
    ASSERT_EQ(zan_call_register_for_account(0), 0u);
    ASSERT_TRUE(alice.registers());

    const int before = server.binding("1001").accepted;
    plug_in(false);
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(server.binding("1001").accepted, before);
    plug_in(true);
    for (int i = 0; i < 500 && server.binding("1001").accepted == before; ++i) std::this_thread::sleep_for(10ms);
    EXPECT_GT(server.binding("1001").accepted, before) << "the server may have given it up meanwhile";
}

}  // namespace
}  // namespace zan::test
