// Three telephones call each other, hold, transfer, ask for pictures and leave, in any order: whatever calls a client
// is told of can still be steered, and have two ends.
//
// ZAN_WALK_STEPS makes it longer, ZAN_WALK_SEED repeats one.
#include <gtest/gtest.h>

#include <array>
#include <iostream>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <sstream>
#include <thread>

#include "calls/call_table.h"
#include "platform/sip/calls/call.h"
#include "platform/timers/timers.h"
#include "support/event_reader.h"
#include "support/foreign_exchange.h"
#include "support/mutation.h"
#include "support/told_process.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/service_rights.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// A walker's place in this list is his number throughout: it picks his account here and his
// address in SetUp, and the other two are found by counting on from it, modulo three.
constexpr std::array numbers{"1001", "1002", "1003"};

// One of the three. He knows his calls from what he is told.
class Walker {
public:
    // One random number sets two habits: the remainder by 12 picks the solution, and the
    // quotient's last bit the automatic BYE. With 29 the solution is 29 % 12 = 5, and 29 / 12 = 2
    // is even, so the BYE is off.
    Walker(size_t number, const std::string& address, const std::string& exchange, uint32_t habits)
        : client_(address), own_(number) {
        constexpr uint32_t telephone_systems = 12;
        client_.set(CALL_D_CFG_ENV_SOLUTION, habits % telephone_systems);
        client_.set(CALL_D_CFG_SIP_REFER_AUTO_BYE, habits / telephone_systems % 2);
        client_.set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1U);
        client_.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT), call_s_service_info{1, 1, "", ""});
        client_.set_up_account(0, numbers.at(number), "secret", exchange);
        EXPECT_EQ(zan_call_register_for_account(0), 0U);
        EXPECT_TRUE(client_.registers());
    }

    // "acts 4711" does something with some call, as that number has it. "passes 5" lets as many seconds go by. "calls"
    // lists them, a line each: id, state and the name that both ends know. "accept", "hold", "resume" and "end" take an
    // id; so does "show", which answers whether there shall be pictures.
    std::string does(const std::string& sentence) {
        std::istringstream words(sentence);
        std::string word;
        uint32_t number = 0;
        words >> word >> number;
        // He hears what has been reported before he does anything, so that "acts" chooses among
        // the calls he knows of by now. An empty sentence only listens, for 5 ms.
        listen(word.empty() ? 5ms : 0ms);
        if (word == "acts") return acts(number);
        if (word == "passes") timers::advance(std::chrono::seconds(number));
        if (word == "calls") return calls();
        if (word == "accept") return in_hex(zan_call_accept_call(number, 0));
        // The answer hangs on the id alone, so a call gets the same one however often it is asked:
        // 259 / 256 = 1 is odd and means yes, 515 / 256 = 2 means no.
        if (word == "show") return in_hex(zan_call_reply_add_video(number, number / 256 % 2));
        if (word == "hold") return in_hex(zan_call_hold_call(number));
        if (word == "resume") return in_hex(zan_call_unhold_call(number));
        if (word == "end") return in_hex(zan_call_end_call(number));
        return "";
    }

private:
    static std::string in_hex(uint32_t code) {
        std::ostringstream text;
        text << std::hex << code;
        return text.str();
    }

    void listen(std::chrono::milliseconds time) {
        // No event has this id, so the reading ends with the time and not with an event.
        constexpr uint32_t no_event = 0xFFFF;
        for (const Event& event : client_.all_until(no_event, time)) heard_.hear(event);
    }

    // Neither he nor whom he talks to.
    std::string third_party(uint32_t call_id) const {
        std::string far_end;
        on_call_thread([&] {
            if (const Call* call = find_call(call_id)) far_end = call->remote.number;
        });
        const std::string next = numbers.at((own_ + 1) % numbers.size());
        return next == far_end ? numbers.at((own_ + 2) % numbers.size()) : next;
    }

    std::string acts(uint32_t seed) {
        // All choices come from the seed in the sentence, so the same sentence does the same again
        // if he knows of the same calls in the same states.
        std::mt19937 dice(seed);
        const std::string anybody = numbers.at((own_ + 1 + dice() % 2) % numbers.size());
        const uint32_t yes = dice() % 2;
        // Without a call he has to start one. With one to three he does so once in eight times,
        // and with four or more he no longer does, so that the calls can't pile up.
        if (heard_.calls.empty() || (heard_.calls.size() < 4 && dice() % 8 == 0)) {
            uint32_t call = 0;
            const uint32_t result = zan_call_start_call(&call, yes, anybody.c_str());
            return "calls " + anybody + " as " + std::to_string(call) + ": " + in_hex(result);
        }
        const size_t place = dice() % heard_.calls.size();
        const auto [call, state] = *std::next(heard_.calls.begin(), place);
        // The next call in the list, going round at its end. If there is only one, it is the call
        // itself, so connecting a call to itself is tried as well.
        const uint32_t second = std::next(heard_.calls.begin(), (place + 1) % heard_.calls.size())->first;
        // Once in eight times the target may be the very number he is talking to.
        const std::string target = dice() % 8 ? third_party(call) : anybody;
        struct Deed {
            std::string name;
            std::function<uint32_t()> does;
        };
        // What stands here twice is chosen twice as often. The first three are the only ones tried
        // on a call that rings in, which is then accepted two times out of three; a new deed
        // therefore belongs behind them.
        const Deed deeds[] = {
            {"accepts", [&] { return zan_call_accept_call(call, yes); }},
            {"accepts", [&] { return zan_call_accept_call(call, yes); }},
            {"ends", [&] { return zan_call_end_call(call); }},
            {"holds", [&] { return zan_call_hold_call(call); }},
            {"resumes", [&] { return zan_call_unhold_call(call); }},
            {"transfers to " + target, [&] { return zan_call_blind_transfer(call, target.c_str()); }},
            {"connects to " + std::to_string(second), [&] { return zan_call_consult_transfer(call, second); }},
            {"asks for pictures", [&] { return zan_call_add_video(call); }},
            {"takes pictures away", [&] { return zan_call_del_video(call); }},
            {"answers to pictures", [&] { return zan_call_reply_add_video(call, yes); }},
            {"answers to pictures", [&] { return zan_call_reply_add_video(call, yes); }},
        };
        const Deed& deed = deeds[dice() % (state == CALL_E_CALL_STATE_IN ? 3 : std::size(deeds))];
        return std::to_string(call) + ' ' + deed.name + (yes ? " (yes): " : " (no): ") + in_hex(deed.does());
    }

    std::string calls() {
        // The look at the calls comes first, then the events are heard up to the mark with
        // marked_call. A batch that ends with another mark is heard too, but the reading goes on,
        // since what he knows could still be older than what he is compared with.
        const WhatThereIs there = what_there_is();
        for (bool is_up_to_date = false; !is_up_to_date;) {
            const std::vector<Event> events = client_.all_until(mark);
            if (events.empty()) return "silence";
            is_up_to_date = events.back().p1 == marked_call;
            for (const Event& event : events) heard_.hear(event);
        }
        std::ostringstream list;
        // An answer that tells of a difference starts with a letter and not with an id, as does
        // "silence"; by that the test tells a complaint from a list.
        if (heard_ != there) {
            list << "is told of ";
            PrintTo(heard_, &list);
            list << "but there is ";
            PrintTo(there, &list);
            return list.str();
        }
        on_call_thread([&] {
            for (const auto& [id, state] : heard_.calls) {
                const Call* call = find_call(id);
                const sip::CallPtr leg = call ? sip::find_call(call->connection) : nullptr;
                // A dash stands for a call without a dialog, so that each line keeps its three
                // words and the reader of the list doesn't take the next id for a name.
                list << id << ' ' << state << ' ' << (leg && leg->dialog ? leg->dialog->call_id : "-") << '\n';
            }
        });
        return list.str();
    }

    Client client_;
    const size_t own_;
    WhatThereIs heard_;
};

struct Seen {
    size_t who;
    uint32_t id, state;
    std::string name;  // of the call, at both ends
    // Calls that still ring, at either end, don't count: hold and resume are only asked of a call
    // that is live or held.
    bool is_steered() const { return state == CALL_E_CALL_STATE_LIVE || state == CALL_E_CALL_STATE_HOLD; }
};

class ThreeTelephones : public testing::Test {
protected:
    void SetUp() override {
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        // Printed and flushed before anything is started, so that the seed is known even if the
        // run breaks off.
        std::cout << "ZAN_WALK_SEED=" << seed_ << std::endl;
        exchange_.emplace(own_address(9));
        for (size_t who = 0; who < numbers.size(); ++who) {
            const std::string address = own_address(static_cast<int>(who) + 1), exchange = own_address(9);
            // Drawn here and not by the walker, so that the habits follow from the seed as well.
            const auto habits = static_cast<uint32_t>(dice_());
            people_.push_back(std::make_unique<ToldProcess>([=]() -> ToldProcess::Life {
                return [walker = std::make_shared<Walker>(who, address, exchange, habits)](
                           const std::string& sentence) { return walker->does(sentence); };
            }));
        }
        // An empty answer shows that the walker is up and has no calls. If one isn't, the walk
        // doesn't begin.
        for (const auto& person : people_) ASSERT_EQ(person->does("calls"), "");
    }

    std::string tell(size_t who, const std::string& sentence) {
        const std::string answer = people_[who]->does(sentence);
        // Lists are asked for again and again while something is awaited; they would drown the
        // deeds in the story.
        if (sentence != "calls")
            story_.append(numbers.at(who)).append(": ").append(sentence).append(" -> ").append(answer).append("\n");
        return answer;
    }

    std::vector<Seen> calls() {
        std::vector<Seen> all;
        for (size_t who = 0; who < people_.size(); ++who) {
            const std::string list = tell(who, "calls");
            // Each list is also a check: whatever is neither empty nor starts with an id is a
            // complaint, and fails the test together with the story that led to it.
            EXPECT_TRUE(list.empty() || std::isdigit(list[0])) << numbers.at(who) << ' ' << list << '\n' << story_;
            std::istringstream lines(list);
            for (Seen call{who, 0, 0, ""}; lines >> call.id >> call.state >> call.name;) all.push_back(call);
        }
        return all;
    }

    template <typename Condition>
    static bool comes_soon(Condition condition) {
        for (int tries = 0; tries < 100; ++tries) {
            if (condition()) return true;
            std::this_thread::sleep_for(10ms);
        }
        return false;
    }

    // Once the time-outs are over that may be under way.
    template <typename Condition>
    bool comes_within(std::chrono::seconds limit, std::chrono::seconds step, Condition condition) {
        // All three are moved on by the same step, so their timers stay together. The steps are
        // small because a time-out at one telephone may have to be answered by another before the
        // next is due. They are left out of the story, which gets one line with the sum once the
        // condition holds.
        for (auto passed = step; passed <= limit; passed += step) {
            for (const auto& person : people_) person->does("passes " + std::to_string(step.count()));
            // Only timers are advanced; messages between the telephones still take real time.
            std::this_thread::sleep_for(30ms);
            if (!condition()) continue;
            story_.append("after ").append(std::to_string(passed.count())).append(" s\n");
            return true;
        }
        return false;
    }

    // Two who ask each other at once try again a little later. Where nobody answers, who rings gives up after 90 s, and
    // who has asked for pictures sooner.
    template <typename Condition>
    bool comes_true(Condition condition) {
        // First about a second of real time, 100 looks 10 ms apart, then up to 10 steps of 1 s or
        // 20 steps of 5 s by the timers. The condition may thus run over a hundred times, and
        // those below answer calls while they look, so it must bear being repeated.
        return comes_soon(condition) ||
               (they_answer_ ? comes_within(10s, 1s, condition) : comes_within(100s, 5s, condition));
    }

    std::string latest_story() {
        std::ostringstream text;
        // The last 6000 characters, or the whole story if it is shorter; without the minimum the
        // start would wrap round to a huge number.
        text << story_.substr(story_.size() - std::min<size_t>(story_.size(), 6000));
        for (const Seen& call : calls())
            text << numbers.at(call.who) << " has " << call.id << " in state " << call.state << ' ' << call.name
                 << '\n';
        return text.str();
    }

    // Whoever rings is answered or refused, and so is who has asked for pictures.
    std::vector<Seen> answered_calls() {
        // The list is from before the answers given below, so a call accepted now is still
        // returned as ringing. The next round sees what came of it.
        const std::vector<Seen> all = calls();
        if (!they_answer_) return all;
        for (const Seen& call : all) {
            const std::string id = std::to_string(call.id);
            if (call.is_steered()) people_[call.who]->does("show " + id);
            if (call.state != CALL_E_CALL_STATE_IN) continue;
            // Counted for each telephone and call. Call 259 is accepted the first time, as 259 /
            // 256 is odd; if that fails it is ended at once, since 1 % 20 is 1. Call 515 is ended
            // straight away. Whatever still rings is ended again at the 21st and 41st time.
            const int times = ++times_heard_[{call.who, call.id}];
            // While a transfer takes its user elsewhere he takes no other call.
            if (times == 1 && call.id / 256 % 2 && tell(call.who, "accept " + id) == "0") continue;
            if (times % 20 == 1) tell(call.who, "end " + id);
        }
        return all;
    }
    bool nobody_rings() {
        // True as well when there are no calls at all.
        return comes_true([&] { return std::ranges::all_of(answered_calls(), &Seen::is_steered); });
    }

    // Each call that somebody has is one between two of them.
    bool all_have_two_ends() {
        return comes_true([&] {
            const std::vector<Seen> all = answered_calls();
            return std::ranges::all_of(all, [&](const Seen& call) {
                // Both ends carry the same name, so a sound call is found exactly twice in the
                // joint list. One end alone counts 1, and that must pass by the time the timers
                // have run.
                const auto is_end = [&](const Seen& end) { return end.name == call.name && end.is_steered(); };
                return !call.is_steered() || std::ranges::count_if(all, is_end) == 2;
            });
        });
    }

    std::optional<Seen> now(const Seen& call) {
        for (const Seen& other : answered_calls())
            if (other.who == call.who && other.id == call.id) return other;
        return std::nullopt;
    }

    // Held when it was live, live when it was held; or gone, by what went before.
    bool can_be_steered(const Seen& seen) {
        // Nothing is left to prove if the call has gone or isn't steered any more: an earlier
        // check in the same round may have ended or changed it.
        const auto call = now(seen);
        if (!call || !call->is_steered()) return true;
        const std::string wish = call->state == CALL_E_CALL_STATE_LIVE ? "hold " : "resume ";
        int tries = 0;
        return comes_true([&] {
            const auto is = now(*call);
            if (!is || is->state != call->state) return true;
            // The wish is spoken on the first, sixth and eleventh look and so on. In between he
            // only watches, which leaves time for the answer; and a wish that was refused because
            // both asked at once is repeated.
            if (tries++ % 5 == 0) tell(call->who, wish + std::to_string(call->id));
            return false;
        });
    }

    bool can_be_ended(const Seen& call) {
        tell(call.who, "end " + std::to_string(call.id));
        return comes_true([&] {
            // Looked for by name and not by id, so the far end has to lose the call too.
            return std::ranges::none_of(answered_calls(), [&](const Seen& other) { return other.name == call.name; });
        });
    }

    const uint32_t seed_ = from_environment("ZAN_WALK_SEED", std::random_device()());
    // Takes its seed from the member above, which must stay declared before it.
    std::mt19937 dice_{seed_};
    std::optional<ForeignExchange> exchange_;
    // Declared after the exchange and so destroyed before it: the telephones go while their
    // exchange is still there.
    std::vector<std::unique_ptr<ToldProcess>> people_;
    std::map<std::pair<size_t, uint32_t>, int> times_heard_;
    std::string story_;
    bool they_answer_ = true;
};

TEST_F(ThreeTelephones, HaveNoCallThatCannotBeSteeredOrEnded) {
    const uint32_t steps = from_environment("ZAN_WALK_STEPS", 300);
    for (uint32_t step = 1; step <= steps; ++step) {
        tell(dice_() % people_.size(), "acts " + std::to_string(dice_()));
        if (dice_() % 4 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(dice_() % 20));
        // Every fiftieth step the walk pauses to be checked, which makes six times in 300 steps.
        // In one check out of four nobody answers, and calls have to come to their end by
        // time-outs.
        if (step % 50 != 0) continue;
        they_answer_ = dice_() % 4 != 0;
        ASSERT_TRUE(nobody_rings()) << latest_story();
        ASSERT_TRUE(all_have_two_ends()) << latest_story();
        for (const Seen& call : calls()) ASSERT_TRUE(can_be_steered(call)) << call.id << '\n' << latest_story();
        // Listed anew, as steering may have changed the calls. About half are ended, and the rest
        // go into the next fifty steps, so that later deeds also meet old calls. A call that went
        // with an earlier one passes, as nobody has its name any more.
        for (const Seen& call : calls())
            ASSERT_TRUE(dice_() % 2 || can_be_ended(call)) << call.id << '\n' << latest_story();
    }
    they_answer_ = true;
    for (const Seen& call : calls()) EXPECT_TRUE(can_be_ended(call)) << call.id << '\n' << latest_story();
    EXPECT_TRUE(comes_true([&] { return answered_calls().empty(); })) << latest_story();
}

}  // namespace
}  // namespace zan::test
