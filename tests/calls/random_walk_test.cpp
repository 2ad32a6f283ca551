// Whatever both ends of many calls do, and in which order: each call has one end, none is left over, and a client that
// only listens knows at any moment which there are.
//
// ZAN_WALK_SECONDS makes it longer, ZAN_WALK_SEED repeats one.
#include <iostream>
#include <set>

#include "calls/exchange_test.h"
#include "common/calls_of_account.h"
#include "platform/sip/calls/call.h"
#include "support/event_reader.h"
#include "support/foreign_floor.h"
#include "support/moody_people.h"
#include "support/mutation.h"
#include "zan_call/conferences.h"
#include "zan_call/service_rights.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Lets dice choose what Alice, the people at the other end and the clock do next, and checks the
// events against the real state while it goes on. Events pass through listen(), which keeps the
// client's picture in heard and counts in told what became of each call. knows_what_there_is()
// compares that picture with a snapshot every tenth step. At the end everybody hangs up, and the
// counts must show one destruction for each call, and one end for each that had begun.
class RandomWalk : public Exchange {
protected:
    void SetUp() override {
        Exchange::SetUp();
        alice.set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1u);
        alice.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT), call_s_service_info{1, 1, "", ""});
        constexpr uint32_t telephone_systems = 12, held_in_the_mixer = 2;
        // Drawn from the same dice as the walk, so that ZAN_WALK_SEED brings back the settings,
        // too. The result lies between 0 and 11.
        alice.set(CALL_D_CFG_ENV_SOLUTION, uint32_t(dice() % telephone_systems));
        if (dice() % 2) alice.set(CALL_D_CFG_CONF_TYPE, held_in_the_mixer);
        // Whoever wants to shows a picture, and slides beside it.
        alice.set(CALL_D_CFG_MEDIA_ENABLE_BFCP, 1u);
        alice.set(CALL_D_CFG_MEDIA_ENABLE_DATA, 1u);
        const std::string camera =
            "m=video 4002 RTP/AVP 106\r\na=rtpmap:106 H264/90000\r\n"
            "a=fmtp:106 profile-level-id=42c01f\r\n";
        const std::string slides = camera + "a=content:slides\r\na=label:10\r\n";
        people.pictures = {"", camera, camera + slides + floor.line("c-s"), camera + slides + floor.line("c-only")};
        while_waiting = [] {};
    }
    void TearDown() override { while_waiting = nullptr; }

    // The life of one call as the client heard it. A call that has begun owes one end; one that is
    // only destroyed, without a beginning, must have none.
    struct Told {
        bool of_beginning = false;
        int ends = 0, destructions = 0;
        std::string story;
    };

    // The right to present goes to and fro in the call that was described last.
    void floor_acts() {
        // Without an application line there is no channel on which to ask for the right to
        // present.
        if (people.last_description.find("m=application ") == std::string::npos) return;
        floor.reads(people.last_description);
        dice() % 3 ? floor.asks() : floor.gives_back();
    }

    uint32_t any_call() {
        // Keeps the modulo below from dividing by zero. The invalid id is then passed on to the
        // deeds, which must bear it.
        if (running.empty()) return CALL_D_INVALID_ID;
        return *std::next(running.begin(), static_cast<int>(dice() % running.size()));
    }

    void starts_call() {
        uint32_t started = 0;
        // A start that succeeds counts as a beginning at once, before an event has told of it. The
        // limit looks at running, which only listen() fills.
        if (running.size() < 8 && zan_call_start_call(&started, dice() % 2, "2001") == 0)
            told[started].of_beginning = true;
    }

    void alice_acts() {
        const uint32_t call = any_call(), yes = dice() % 2;
        // Results are ignored, since a refusal is as good as a success here. Deeds listed twice
        // come up twice as often: a start has 2 chances in 25, a hold 1. A consultation transfer
        // draws its second call anew, so it may name the same call twice.
        const std::function<void()> deeds[] = {
            [&] { starts_call(); },
            [&] { starts_call(); },
            [&] { zan_call_accept_call(call, yes); },
            [&] { zan_call_accept_call(call, yes); },
            [&] { zan_call_end_call(call); },
            [&] { zan_call_hold_call(call); },
            [&] { zan_call_unhold_call(call); },
            [&] { zan_call_blind_transfer(call, "3000"); },
            [&] { zan_call_consult_transfer(call, any_call()); },
            [&] { zan_call_mobile_extend_call(call, "3000"); },
            [&] { zan_call_divert_call(call, "3000"); },
            [&] { zan_call_alerting_call(call); },
            [&] { zan_call_send_DTMF(call, dice() % 12); },
            [&] { zan_call_reinvite(call); },
            [&] { zan_call_add_video(call); },
            [&] { zan_call_del_video(call); },
            [&] { zan_call_reply_add_video(call, yes); },
            [&] { zan_call_media_mute_video(call, yes); },
            [&] { yes ? zan_call_server_recordcall_on(call) : zan_call_server_recordcall_off(call); },
            [&] { yes ? zan_call_start_data(call) : zan_call_stop_data(call); },
            [&] { zan_call_localconf_create(call); },
            [&] { zan_call_localconf_join(call); },
            [&] { zan_call_localconf_join(call); },
            [&] { yes ? zan_call_localconf_hold() : zan_call_localconf_unhold(); },
            [&] { yes ? zan_call_localconf_drop_conferee(call) : zan_call_localconf_end(); },
        };
        deeds[dice() % std::size(deeds)]();
    }

    void listen() { listen(alice.all_until(0, 0ms)); }
    void listen(const std::vector<Event>& events) {
        for (const Event& event : events) {
            heard.hear(event);
            last_events.push_back(event);
            if (last_events.size() > 40) last_events.pop_front();
            // Other events still reach heard above, but only in this range is p1 taken for the
            // call whose life is counted.
            if (event.id < CALL_E_EVT_CALL_INCOMING || event.id > CALL_E_EVT_CALL_DESTROY) continue;
            Told& call = told[event.p1];
            call.story += std::to_string(event.id) + ' ';
            if (event.id == CALL_E_EVT_CALL_ENDED) ++call.ends;
            if (event.id == CALL_E_EVT_CALL_DESTROY) ++call.destructions;
            if (event.id <= CALL_E_EVT_CALL_OUTGOING) call.of_beginning = true;
            // Asks for the count and not for this event's id, so that something heard after the
            // destruction doesn't put the call back among the running ones.
            if (call.destructions)
                running.erase(event.p1);
            else
                running.insert(event.p1);
        }
    }

    // False: the client has heard something else than what is there.
    bool knows_what_there_is() {
        // The snapshot comes first; then events are read up to the mark that carries marked_call,
        // so both pictures are of the same moment. A mark with another value is an older one, and
        // reading goes on. No events at all means that the mark hasn't come.
        const WhatThereIs there = what_there_is();
        for (bool is_up_to_date = false; !is_up_to_date;) {
            const std::vector<Event> events = alice.all_until(mark);
            if (events.empty()) return false;
            is_up_to_date = events.back().p1 == marked_call;
            listen(events);
        }
        if (heard == there) return true;
        std::string story;
        for (const Event& event : last_events) story += std::to_string(event.id) + ':' + std::to_string(event.p1) + ' ';
        EXPECT_EQ(heard, there) << story;
        return false;
    }

    template <typename Condition>
    bool comes_true(Condition condition) {
        // This is real time, not that of the timers. The condition is looked at after people have
        // reacted and the events have been heard, as it depends on both.
        for (const auto end = std::chrono::steady_clock::now() + 10s; std::chrono::steady_clock::now() < end;) {
            people.react();
            listen();
            if (condition()) return true;
        }
        return false;
    }

    // Has to stand before dice, and dice before people, because members are initialised in the
    // order of their declaration and each needs the one before.
    const uint32_t seed = from_environment("ZAN_WALK_SEED", std::random_device()());
    std::mt19937 dice{seed};
    ForeignFloor floor{bob.host};
    MoodyPeople people{bob, alice_uri(), alice.address, dice};
    // Entries stay after a call is gone, for the count at the end; running holds only those not
    // yet destroyed.
    std::map<uint32_t, Told> told;
    std::set<uint32_t> running;
    WhatThereIs heard;
    std::deque<Event> last_events;
};

TEST_F(RandomWalk, EndsEachCallOnce) {
    // Printed and flushed before the first step, so that the seed is known even if the walk
    // crashes. It repeats the dice, but not the timing between the threads.
    std::cout << "ZAN_WALK_SEED=" << seed << std::endl;
    int steps = 0;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(from_environment("ZAN_WALK_SECONDS", 6));
    for (; std::chrono::steady_clock::now() < end; ++steps) {
        if (dice() % 2) people.act();
        if (dice() % 2) alice_acts();
        if (dice() % 4) people.react();
        if (dice() % 8 == 0) floor_acts();
        if (dice() % 200 == 0) timers::advance(std::chrono::seconds(dice() % 5));
        listen();
        // Once the two pictures differ, further steps would only bury the cause. The checks below
        // are still made.
        if (steps % 10 == 0 && !knows_what_there_is()) break;
    }
    std::cout << steps << " steps, " << told.size() << " calls" << std::endl;

    people.calm_down();
    const auto everybody_is_gone = [&] {
        if (!running.empty()) zan_call_end_allcall();  // somebody may still have been calling
        // Both sides are asked: Alice may have heard the last destruction while somebody at the
        // other end still believes in a call.
        return running.empty() && people.in_calls() == 0;
    };
    EXPECT_TRUE(comes_true(everybody_is_gone)) << people.story();
    for (const auto& [call, heard] : told) {
        EXPECT_EQ(heard.destructions, 1) << std::hex << call << ": " << heard.story;
        // A failure prints the ids of the events in the order in which they came.
        EXPECT_EQ(heard.ends, heard.of_beginning ? 1 : 0) << std::hex << call << ": " << heard.story;
    }
    on_call_thread([] {
        EXPECT_TRUE(all_calls_free());
        EXPECT_EQ(sip::live_calls(), 0u);
    });
}

}  // namespace
}  // namespace zan::test
