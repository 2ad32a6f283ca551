// Somebody calls for help, whatever he is doing: his call leaves at once, and nobody else hears him.
//
// ZAN_WALK_PAIRS tries more situations of two calls, ZAN_WALK_SEED repeats some.
#include <gtest/gtest.h>

#include <iostream>
#include <random>

#include "calls/call_table.h"
#include "calls/hold/hold_call.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/mutation.h"
#include "support/served_exchange.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/service_rights.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// town_ plays the exchange and everybody who has a number there, alice_ is the client under test.
// A test brings about a situation, calls for help beside it and checks who hears her;
// everybody_hangs_up() then clears the way for the next situation in the same test.
class CallsForHelp : public testing::Test {
protected:
    // The variables are set before the client is made, which is why alice_ is optional: a plain
    // member would be built before this body runs. The tone matters, because the tests count
    // voiced packets and silence would prove nothing.
    CallsForHelp() {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        setenv("ZAN_CALL_VIDEO_IN", "test", 1);
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(town_.sip, "1001"));
        alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
        alice_->set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT), call_s_service_info{1, 1, "", ""});
    }

    // Whoever doesn't answer keeps others from getting so far: that is a situation, too.
    uint32_t next(uint32_t event) {
        // Running out of time is no failure here: after 3 s without the event the caller gets
        // CALL_D_INVALID_ID and goes on.
        const auto told = alice_->next(event, 3s);
        return told ? told->p1 : CALL_D_INVALID_ID;
    }

    uint32_t dials(const std::string& number) {
        uint32_t call = CALL_D_INVALID_ID;
        // The result isn't checked, since an earlier situation may leave no room for this call.
        zan_call_start_call(&call, 0, number.c_str());
        return call;
    }
    uint32_t talks(const std::string& number) {
        const uint32_t call = dials(number);
        // Any call's event will do, as the id isn't compared. The id returned is that of the call
        // dialled, whether it was connected or not.
        next(CALL_E_EVT_CALL_CONNECTED);
        return call;
    }
    uint32_t holds(const std::string& number) {
        const uint32_t call = talks(number);
        zan_call_hold_call(call);
        next(CALL_E_EVT_CALL_HOLD_SUCCESS);
        return call;
    }
    void is_called(const std::string& number, const std::vector<std::pair<std::string, std::string>>& more = {}) {
        town_.calls(number, "sip:1001@" + alice_->address, alice_->address, more);
    }

    // The number is a parameter so that one situation can be set up for 2001 and another, or the
    // same again, for 2002.
    struct Situation {
        const char* name;
        std::function<void(const std::string& number)> comes_about;
    };
    // The size must match the list: a place without an entry would hold an empty function, which
    // throws when it is called, and the dice may pick any place.
    const Situation situations_[12] = {
        {"he rings", [this](auto& number) { is_called(number), next(CALL_E_EVT_CALL_INCOMING); }},
        {"he is dialled",
         [this](auto& number) {
             town_[number].habit = Habit::rings;
             dials(number), next(CALL_E_EVT_CALL_RINGBACK);
         }},
        {"his music is heard",
         [this](auto& number) {
             town_[number].habit = Habit::plays_music;
             dials(number), next(CALL_E_EVT_CALL_RINGBACK);
         }},
        {"they talk", [this](auto& number) { talks(number); }},
        {"he is being held",
         [this](auto& number) {
             const uint32_t call = talks(number);
             // He stops answering only once they talk, so that the request to hold stays open
             // while she calls for help. Set before talks(), it could disturb the call itself.
             town_[number].answers_changes = false;
             zan_call_hold_call(call);
         }},
        {"he is held", [this](auto& number) { holds(number); }},
        {"he is being resumed",
         [this](auto& number) {
             const uint32_t call = holds(number);
             // The hold has to be answered first; only the resuming is left hanging.
             town_[number].answers_changes = false;
             zan_call_unhold_call(call);
         }},
        {"he holds her",
         [this](auto& number) { talks(number), town_.holds(number), next(CALL_E_EVT_SESSION_MODIFIED); }},
        {"he is asked for pictures",
         [this](auto& number) {
             const uint32_t call = talks(number);
             town_[number].answers_changes = false;
             zan_call_add_video(call);
         }},
        {"he is being transferred",
         [this](auto& number) {
             zan_call_blind_transfer(talks(number), "3000");
             // The transfer puts him on hold first, so the call for help comes after that step, in
             // the middle of the transfer.
             next(CALL_E_EVT_CALL_HOLD_SUCCESS);
         }},
        {"he sends her on",
         [this](auto& number) {
             talks(number);
             // 3000 rings and never answers, so that her new call is still under way when she
             // calls for help. That call is also why the tests listen to 3000 besides the numbers
             // they set up.
             town_["3000"].habit = Habit::rings;
             town_.sends_on_to(number, "sip:3000@" + town_.sip.host);
             town_.reaches("3000", 3s);
         }},
        {"he is a conference",
         [this](auto& number) {
             // These two headers make the incoming call a conference, which is told by an event of
             // its own. The id from that event, not a call id, is what gets accepted.
             is_called(number, {{"Contact", "<sip:room7@" + town_.sip.host + ":5060>;isfocus"},
                                {"Conference-Type", "00000100"}});
             zan_call_serverconf_accept(next(CALL_E_EVT_SERVERCONF_INCOMING));
             next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
         }},
    };

    void dials_112() {
        uint32_t help = CALL_D_INVALID_ID;
        // A failed ASSERT leaves only this function, not the test; calls_for_help() then fails
        // where it waits for 112.
        ASSERT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
        ASSERT_EQ(zan_call_emergency_call(help, "112"), 0U);
    }
    // Measures by counting: once 112 hears her, the voiced packets of the others are noted, 112
    // must hear 15 more, and the others' counts must not have moved meanwhile. With an empty list
    // only 112 is checked.
    void calls_for_help(const std::vector<std::string>& others) {
        dials_112();
        EXPECT_TRUE(town_.reaches("112", 2s));
        EXPECT_TRUE(town_["112"].sound.hears_a_voice());
        std::vector<int> heard;
        // Counted only after her voice has got to 112, because what the others heard before the
        // call for help doesn't matter.
        for (const std::string& other : others) heard.push_back(town_[other].sound.voiced_packets());
        EXPECT_TRUE(town_["112"].sound.hears(15));
        for (const std::string& other : others) {
            EXPECT_EQ(town_[other].sound.voiced_packets(), heard.front()) << other << " hears her";
            // heard has the order of others, so dropping the front keeps both loops in step.
            heard.erase(heard.begin());
        }
        bool talks_with_others = false;
        // The records are looked at on the call thread. The flag is captured by reference and read
        // right afterwards, so on_call_thread has to return only when the function has run. A live
        // call may remain if it waits or is the emergency call itself.
        on_call_thread([&] {
            talks_with_others = first_call(
                [](const Call& call) { return !call.emergency && call.state == CallState::live && !waits(call); });
        });
        EXPECT_FALSE(talks_with_others) << "as she is told";
    }

    // Situations follow each other on one client, so this waits up to 5 s until the table is free,
    // taking events off the queue as it goes. A leftover CONNECTED or ENDED would otherwise be
    // mistaken for one of the next situation.
    void everybody_hangs_up() {
        zan_call_end_allcall();
        const auto is_over = [] {
            bool is_free = false;
            on_call_thread([&] { is_free = all_calls_free(); });
            return is_free;
        };
        const auto end = std::chrono::steady_clock::now() + 5s;
        while (!is_over() && std::chrono::steady_clock::now() < end) alice_->all_until(0, 10ms);
        EXPECT_TRUE(is_over());
        // The table can be free before the last events have been fetched.
        alice_->all_until(0, 50ms);
        town_.forget_subscribers();
    }

    // Declared before alice_, so that the exchange outlives the client that talks to it.
    ServedExchange town_;
    std::optional<Client> alice_;
};

TEST_F(CallsForHelp, LeaveAtOnceBesideAnyOtherCall) {
    for (const Situation& situation : situations_) {
        SCOPED_TRACE(situation.name);
        situation.comes_about("2001");
        // 3000 is listened to in every round, though only some situations bring it in; elsewhere
        // its count simply stays the same.
        calls_for_help({"2001", "3000"});
        everybody_hangs_up();
    }
}

TEST_F(CallsForHelp, LeaveAtOnceBesideAnyTwoCalls) {
    const uint32_t seed = from_environment("ZAN_WALK_SEED", std::random_device()());
    // Printed before anything can fail, so that a failing run can be repeated with the same seed.
    std::cout << "ZAN_WALK_SEED=" << seed << std::endl;
    std::mt19937 dice(seed);
    for (uint32_t pairs = from_environment("ZAN_WALK_PAIRS", 8); pairs > 0; --pairs) {
        // The two draws are separate statements to fix their order; within one expression a seed
        // might not give the same pair everywhere. Both may pick the same situation.
        const Situation& first = situations_[dice() % std::size(situations_)];
        const Situation& second = situations_[dice() % std::size(situations_)];
        SCOPED_TRACE(std::string(first.name) + ", then " + second.name);
        first.comes_about("2001");
        second.comes_about("2002");
        calls_for_help({"2001", "2002", "3000"});
        everybody_hangs_up();
    }
}

TEST_F(CallsForHelp, LeaveAtOnceFromALocalConference) {
    for (const bool is_complete : {true, false}) {
        SCOPED_TRACE(is_complete ? "all talk" : "one is being called back");
        const uint32_t first = talks("2001"), second = talks("2002");
        // If 2001 leaves changes unanswered, joining him can't finish: he stays between waiting
        // and talking while she calls for help. Only in the complete case is there a success to
        // wait for.
        town_["2001"].answers_changes = is_complete;
        ASSERT_EQ(zan_call_localconf_create(second), 0U);
        ASSERT_EQ(zan_call_localconf_join(first), 0U);
        if (is_complete) next(CALL_E_EVT_CALL_UNHOLD_SUCCESS);
        calls_for_help({"2001", "2002"});
        everybody_hangs_up();
    }
}

// Users who take turns at a telephone have one call between them, and so has everybody at some telephone systems.
TEST_F(CallsForHelp, LeaveAtOnceWhereThereIsOneCallAtATime) {
    constexpr uint32_t system_with_one_call = 8, of_a_client = 1;
    // The order counts: the second pass switches several users on and nothing switches them off
    // again, so the pass with a single user has to come first.
    for (const bool several_users : {false, true}) {
        SCOPED_TRACE(several_users);
        alice_->set(CALL_D_CFG_ENV_PRODUCT_TYPE, of_a_client);
        alice_->set(CALL_D_CFG_ENV_SOLUTION, several_users ? 0U : system_with_one_call);
        if (several_users) zan_call_set_enable_muti_used(1);
        is_called("2001");
        ASSERT_NE(next(CALL_E_EVT_CALL_INCOMING), CALL_D_INVALID_ID);
        uint32_t ordinary = CALL_D_INVALID_ID;
        // While 2001 rings, a plain start is refused at once. With an id made beforehand the start
        // is accepted, but nothing may reach 2002. The call for help has to get through where both
        // of these don't.
        EXPECT_NE(zan_call_start_call(&ordinary, 0, "2002"), 0U);
        ASSERT_EQ(zan_call_create_callid(0, 0, 0, &ordinary), 0U);
        ASSERT_EQ(zan_call_start_call_bycallid(ordinary, 0, "2002"), 0U);
        EXPECT_FALSE(town_.reaches("2002", 300ms));
        calls_for_help({"2001"});
        everybody_hangs_up();
    }
}

// Somebody who waits gives way to them, but to no other call.
TEST_F(CallsForHelp, LeaveAtOnceWhenThereIsRoomForNoOtherCall) {
    // Fills every place that is left with a held call, until open_call() finds none.
    on_call_thread([] {
        while (const FoundCall waiting = open_call(0)) waiting->state = CallState::held;
    });
    uint32_t ordinary = CALL_D_INVALID_ID;
    EXPECT_NE(zan_call_start_call(&ordinary, 0, "2001"), 0U);
    // An id can still be made with the table full, so the refusal shows later, as an ENDED event
    // for that id.
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &ordinary), 0U);
    zan_call_start_call_bycallid(ordinary, 0, "2001");
    EXPECT_EQ(next(CALL_E_EVT_CALL_ENDED), ordinary);
    calls_for_help({"2001"});

    uint32_t calls[max_call_count], count = max_call_count;
    EXPECT_EQ(zan_call_get_account_callids(0, calls, &count), 0U);
    // One waiting call gone and the call for help in its place make 24 again; had two been given
    // up for it, 23 would be left.
    EXPECT_EQ(count, max_call_count);
}

// A program changes a setting, somebody else logs in, or the server has sent her away.
TEST_F(CallsForHelp, GoOnWhateverBecomesOfTheLogin) {
    // The changes add up on one and the same call: the user whom the second logs in is the one
    // whom the third logs out.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"another setting", [this] { alice_->set(CALL_D_CFG_SIP_REGIST_TIMEOUT, 900U); }},
        {"another user", [] { zan_call_register("1002", "1002", "secret"); }},
        {"no user", [] { zan_call_deregister("1002"); }},
    };
    calls_for_help({});
    for (const auto& [name, comes_about] : changes) {
        comes_about();
        // Silence about an end isn't enough; the next line makes sure that her voice still
        // arrives.
        EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_CALL_ENDED, 1500ms)) << name;
        EXPECT_TRUE(town_["112"].sound.hears(15)) << name;
    }
}

TEST_F(CallsForHelp, RingAsLongAsNobodyIsFree) {
    town_["112"].habit = Habit::rings;
    dials_112();
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_RINGBACK));
    // Moves the timers on without waiting, so that a limit on ringing of up to two minutes would
    // run out. The 500 ms after it are real time for an event to arrive.
    timers::advance(2min);
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_CALL_ENDED, 500ms));
}

// Nobody answers yet, and she dials again.
TEST_F(CallsForHelp, KeepTheirPlaceAmongThoseWhoWait) {
    // Uses a fresh id each time, so a refusal is due to the call for help already under way, not
    // to a used id.
    const auto tries_again = [] {
        uint32_t help = CALL_D_INVALID_ID;
        EXPECT_EQ(zan_call_create_callid(0, 0, 0, &help), 0U);
        return zan_call_emergency_call(help, "112");
    };
    town_["112"].habit = Habit::rings;
    // Dialled like any other number, 112 still counts as a call for help: the tries below are
    // turned away because of it.
    const uint32_t first = dials("112");
    ASSERT_EQ(next(CALL_E_EVT_CALL_RINGBACK), first);
    timers::advance(1min);
    EXPECT_NE(tries_again(), 0U);
    const uint32_t second = dials("112");
    // The second call gets an id and is ended, while the first, which has rung for a minute, must
    // stay.
    EXPECT_EQ(next(CALL_E_EVT_CALL_ENDED), second);
    EXPECT_TRUE(alice_->hears_nothing_of(CALL_E_EVT_CALL_ENDED, 300ms));

    // Where it leads nowhere, another try may get further.
    ASSERT_EQ(zan_call_end_call(first), 0U);
    // An exchange that says nothing keeps the next call from ringing. Another try is refused
    // straight away, but accepted after 10 s without progress.
    town_.sip.silent = true;
    ASSERT_EQ(tries_again(), 0U);
    EXPECT_NE(tries_again(), 0U);
    timers::advance(10s);
    EXPECT_EQ(tries_again(), 0U);
}

TEST_F(CallsForHelp, GoByAnotherLineWhereNothingRang) {
    ServedExchange elsewhere(own_address(3));
    // Her second line, account 1, is at the other exchange; account 0 stays at town_.
    ASSERT_TRUE(alice_->registers_at(elsewhere.sip, "1002", 1));
    town_.sip.silent = true;
    const uint32_t first = dials("112");
    ASSERT_EQ(next(CALL_E_EVT_CALL_OUTGOING), first);
    // The first call goes by town_, where nothing answers. After 8 s she gives up, and dialling
    // again must choose the line at elsewhere.
    timers::advance(8s);
    ASSERT_EQ(zan_call_end_call(first), 0U);
    dials("112");
    EXPECT_TRUE(elsewhere.reaches("112", 2s));
}

TEST_F(CallsForHelp, AreNoneWhereSomebodyElseIsCalled) {
    town_["2001"].habit = Habit::rings;
    const uint32_t call = dials("2001");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_RINGBACK));
    // An id that already rings at 2001 can't be turned into a call for help: the request fails and
    // 112 hears nothing.
    EXPECT_NE(zan_call_emergency_call(call, "112"), 0U);
    EXPECT_FALSE(town_.reaches("112", 300ms));
}

}  // namespace
}  // namespace zan::test
