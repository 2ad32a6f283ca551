// The services of a telephone against servers and telephones that others made.
#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "support/client.h"
#include "support/foreign_exchange.h"
#include "support/recorded_tone.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Runs the client against a real kamailio server and two baresip phones and finds out who hears
// whom by tones. Each party plays its own frequency, and the end of a recording is searched for
// the one expected. call() sets up a call and waits until it is connected; the tests then hold,
// join or transfer calls and listen again.
constexpr int alice_tone = 440, bob_tone = 700, carol_tone = 1100;

class AgainstOthers : public testing::Test {
protected:
    void SetUp() override {
        // Without the foreign programs the tests are skipped, not failed. The order below matters:
        // the sound variables are set before the client exists, the server runs before the phones,
        // and both have their 200 OK before anyone calls them.
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", ("file:" + folder_.path("loudspeaker.wav")).c_str(), 1);
        kamailio_.emplace(server_);
        bob_.emplace("1002", server_, own_address(3), bob_tone);
        carol_.emplace("1003", server_, own_address(4), carol_tone);
        ASSERT_TRUE(bob_->says("200 OK") && carol_->says("200 OK"));
        alice_.emplace();
        // The others name an address of their own, but speak from the first one of this machine.
        alice_->set(CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, 1U);
        ASSERT_TRUE(alice_->registers_at(server_, "1001"));
    }

    uint32_t call(const char* number) {
        uint32_t id = 0;
        EXPECT_EQ(zan_call_start_call(&id, 0, number), 0U);
        EXPECT_TRUE(hears(CALL_E_EVT_CALL_CONNECTED, id));
        return id;
    }
    bool hears(uint32_t event, uint32_t call) {
        // Takes the next event of this kind and fails if it belongs to another call.
        const auto heard = alice_->next(event);
        return heard && heard->p1 == call;
    }

    // What is on its way when something changes still arrives.
    bool alice_hears(int hertz) const {
        std::this_thread::sleep_for(700ms);
        return tone_at_the_end(folder_.path("loudspeaker.wav"), hertz) > 500;
    }
    // Its recording ends when the call is held for the first time.
    static bool hears(const ForeignPhone& phone, int hertz) {
        std::this_thread::sleep_for(700ms);
        return tone_at_the_end(phone.recording(), hertz) > 500;
    }

    // Members are destroyed from the bottom up, so the client goes before the phones, the server
    // and the folder that holds its recording.
    const std::string server_ = own_address(2);
    const Folder folder_;
    std::optional<ForeignExchange> kamailio_;
    std::optional<ForeignPhone> bob_, carol_;
    std::optional<Client> alice_;
};

TEST_F(AgainstOthers, TwoCallsTakeTurnsAndMeetInAConference) {
    const uint32_t to_bob = call("1002");
    EXPECT_TRUE(alice_hears(bob_tone));
    EXPECT_TRUE(hears(*bob_, alice_tone));

    // Nobody holds the first call here: starting the second one does it, so bob's tone must
    // vanish. His own recording was checked before, since it ends with that hold.
    const uint32_t to_carol = call("1003");
    EXPECT_TRUE(alice_hears(carol_tone));
    EXPECT_FALSE(alice_hears(bob_tone));

    ASSERT_EQ(zan_call_unhold_call(to_bob), 0U);
    ASSERT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, to_bob));
    EXPECT_TRUE(alice_hears(bob_tone));
    EXPECT_FALSE(alice_hears(carol_tone));

    ASSERT_EQ(zan_call_localconf_create(to_bob), 0U);
    ASSERT_EQ(zan_call_localconf_join(to_carol), 0U);
    // In the conference both tones are in the loudspeaker at once.
    EXPECT_TRUE(alice_hears(bob_tone) && alice_hears(carol_tone));
    ASSERT_EQ(zan_call_localconf_end(), 0U);
    EXPECT_TRUE(bob_->says("session closed") && carol_->says("session closed"));
}

TEST_F(AgainstOthers, ABlindTransferBringsTheOthersTogether) {
    const uint32_t to_bob = call("1002");
    ASSERT_EQ(zan_call_blind_transfer(to_bob, "1003"), 0U);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, to_bob));
    // Alice is out of the call, so bob's tone can only reach carol directly.
    EXPECT_TRUE(hears(*carol_, bob_tone));
}

TEST_F(AgainstOthers, AnAttendedTransferBringsTheOthersTogether) {
    const uint32_t to_bob = call("1002"), to_carol = call("1003");
    ASSERT_EQ(zan_call_consult_transfer(to_bob, to_carol), 0U);
    EXPECT_TRUE(hears(CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, to_bob));
    // Carol's recording is the one to check: bob was held when she was called, so his has ended.
    EXPECT_TRUE(hears(*carol_, bob_tone));
}

TEST_F(AgainstOthers, OfTenCallsEachComesBackWithItsSound) {
    std::vector<uint32_t> calls;
    // Even calls go to bob and odd ones to carol, each new call holding the one before. Neighbours
    // thus differ in tone, and a call that comes back with the sound of the last one is noticed:
    // after call 2 with 700 Hz, call 3 must bring 1100 Hz.
    for (int i = 0; i < 10; ++i) calls.push_back(call(i % 2 ? "1003" : "1002"));
    for (int i = 0; i < 10; ++i) {
        ASSERT_EQ(zan_call_unhold_call(calls[i]), 0U);
        ASSERT_TRUE(hears(CALL_E_EVT_CALL_UNHOLD_SUCCESS, calls[i]));
        EXPECT_TRUE(alice_hears(i % 2 ? carol_tone : bob_tone));
    }
}

}  // namespace
}  // namespace zan::test
