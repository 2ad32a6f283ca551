// A call sounds as wide as its users want: a tone that climbs up to 20 kHz goes in at one end and comes out at the
// other.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <thread>

#include "support/client.h"
#include "support/foreign_exchange.h"
#include "support/other_process.h"
#include "support/sweep.h"
#include "zan_call/calls.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// The sampling rate set for Opus, in kHz, and the frequency in Hz where the recorded tone should
// stop. Sampling can carry at most half its rate, hence 8000 for 16 and 12000 for 24; at 48 the
// limit would be 24000, but the tone itself climbs only to 20000.
struct Width {
    uint32_t khz;
    double end;
};

class WideSound : public testing::TestWithParam<Width> {
protected:
    static constexpr int half_a_minute = 30;  // baresip hangs up once it has said all
    WideSound() { write_sweep(sweep_, half_a_minute); }

    Client telephone(const std::string& address, const std::string& loudspeaker) const {
        // The variables belong to the whole process and are overwritten by each call, so they are
        // set right before the client that is to use them is made.
        setenv("ZAN_CALL_AUDIO_IN", ("file:" + sweep_).c_str(), 1);
        setenv("ZAN_CALL_AUDIO_OUT", ("file:" + folder_.path(loudspeaker)).c_str(), 1);
        return Client(address);
    }
    static void speaks_opus(Client& client) {
        const char opus[256] = "112";
        client.set(CALL_D_CFG_AUDIO_CODEC, opus);
        client.set(CALL_D_CFG_AUDIO_OPUS_SAMPLE, GetParam().khz);
    }
    // 500 Hz either way: at 16 kHz any end from 7500 to 8500 will do, which still keeps the three
    // settings apart.
    static void arrives(const std::string& recording) { EXPECT_NEAR(end_of_sweep(recording), GetParam().end, 500); }

    // Has to stand before sweep_, whose path is taken from it. The constructor's body writes the
    // tone after both exist.
    const Folder folder_;
    const std::string sweep_ = folder_.path("sweep.wav");
};

TEST_P(WideSound, ReachesAnotherOfOurTelephones) {
    // The accounts name a server address that neither telephone uses. The call doesn't need one,
    // since IP calls are switched on and Alice dials Bob's address directly.
    const std::string bobs = own_address(2), nobody = own_address(9);
    OtherProcess bob([&] {
        Client client = telephone(bobs, "bob.wav");
        speaks_opus(client);
        client.set_up_account(0, "1002", "secret", nobody);
        client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
        // Tells the other process that Bob can be called; it must come after all his settings.
        // Alice looks for the file up to 200 times, 50 ms apart, so she gives him at least 10
        // seconds.
        folder_.write("ready", "");
        const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
        // The exit code says what went wrong: 1 if no call came or it couldn't be accepted, 2 if
        // it never ended.
        if (!call || zan_call_accept_call(call->p1, 0) != 0) return 1;
        return client.next(CALL_E_EVT_CALL_ENDED, 30s) ? 0 : 2;
    });
    {
        // Alice lives only in this block, so her client is gone, and Bob's process has been asked
        // for its result, before the recordings are measured.
        Client alice = telephone(own_address(1), "alice.wav");
        speaks_opus(alice);
        alice.set_up_account(0, "1001", "secret", nobody);
        alice.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
        for (int tries = 0; tries < 200 && !std::filesystem::exists(folder_.path("ready")); ++tries)
            std::this_thread::sleep_for(50ms);
        uint32_t call = 0;
        ASSERT_EQ(zan_call_start_call(&call, 0, bobs.c_str()), 0U);
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED, 10s));
        std::this_thread::sleep_for(2s);
        EXPECT_EQ(zan_call_end_call(call), 0U);
        EXPECT_EQ(bob.ends(), 0);
    }
    arrives(folder_.path("alice.wav"));
    arrives(folder_.path("bob.wav"));
}

TEST_P(WideSound, ReachesTelephonesOfOthers) {
    if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
    const std::string server = own_address(2);
    const ForeignExchange kamailio(server);
    const ForeignPhone bob("1002", server, own_address(3), sweep_);
    // The foreign telephone must have its answer from the server before Alice dials 1002, or the
    // exchange wouldn't know where to send the call.
    ASSERT_TRUE(bob.says("200 OK"));
    {
        Client alice = telephone(own_address(1), "alice.wav");
        speaks_opus(alice);
        alice.set(CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, 1U);
        ASSERT_TRUE(alice.registers_at(server, "1001"));
        uint32_t call = 0;
        ASSERT_EQ(zan_call_start_call(&call, 0, "1002"), 0U);
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
        std::this_thread::sleep_for(2s);
        EXPECT_EQ(zan_call_end_call(call), 0U);
        // Bob's recording is read below, so the test first waits until he has closed his side.
        EXPECT_TRUE(bob.says("session closed"));
    }
    arrives(folder_.path("alice.wav"));
    arrives(bob.recording());
}

// Names the runs 16, 24 and 48 instead of 0, 1 and 2.
INSTANTIATE_TEST_SUITE_P(Settings, WideSound, testing::Values(Width{16, 8000}, Width{24, 12000}, Width{48, 20000}),
                         [](const auto& width) { return std::to_string(width.param.khz); });

}  // namespace
}  // namespace zan::test
