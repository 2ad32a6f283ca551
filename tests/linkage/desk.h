// Telephones of 1001 on one exchange, and bob, whom they talk to: his was made by others.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <thread>

#include "linkage/user.h"
#include "support/foreign_exchange.h"
#include "support/recorded_tone.h"

namespace zan::test {

// The tones tell in bob's recording whose microphone he hears.
constexpr int phone_tone = 880, pc_tone = 440;

// The order of the members matters: the phone is made first and is there when the PC asks to pair,
// and tests unpack the desk as phone, pc. The phone lives in a process of its own, the PC in that
// of the test.
struct PairedDesk {
    explicit PairedDesk(const std::string& server)
        : phone(Kind::desk_phone, server, phone_tone), pc(Kind::pc, server, pc_tone) {
        pc.does("pair");
        EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    }

    SecondUser phone;
    User pc;
};

// The members are optional because SetUp may skip before it starts one. Bob stands after the
// exchange and so is destroyed before it.
class Linkage : public testing::Test {
protected:
    void SetUp() override {
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        kamailio_.emplace(server_);
        bob_.emplace("1002", server_, own_address(3));
        ASSERT_TRUE(bob_->says("200 OK"));
    }

    // Whatever is on its way arrives first.
    template <typename One, typename Other>
    static bool have_the_same_calls(One& one, Other& other, const std::string& calls) {
        std::string here, there;
        // Both lists must fit in the same round. After 100 rounds with pauses of 50 ms, at least 5
        // s, the last lists are put into the failure.
        for (int tries = 0; tries < 100; ++tries) {
            here = one.does("calls");
            there = other.does("calls");
            if (here == calls && there == calls) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
        ADD_FAILURE() << "one: " << here << "; the other: " << there;
        return false;
    }
    bool bob_hears(int hertz) const {
        // Looks once, at the end of the recording, so the pause must let the sound from before the
        // last step pass out of it.
        std::this_thread::sleep_for(std::chrono::milliseconds(700));
        return tone_at_the_end(bob_->recording(), hertz) > 500;
    }
    // ZAN_STEPS=5000 takes more of them, ZAN_SEED=17 the same ones again.
    void both_do_anything(PairedDesk& desk, int steps);
    // Bob calls the account that phone and PC share, not one of them.
    void bob_calls() { bob_->is_told("dial", "sip:1001@" + server_); }

    const std::string server_ = own_address(2);
    std::optional<ForeignExchange> kamailio_;
    std::optional<ForeignPhone> bob_;
};

}  // namespace zan::test
