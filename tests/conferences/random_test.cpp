// A server that says anything at all, while the client does anything at all.
//
// ZAN_WALK_STEPS makes it longer, ZAN_WALK_SEED changes what they do.
#include <gtest/gtest.h>

#include <random>

#include "calls/call_table.h"
#include "conferences/conference.h"
#include "conferences/conferences.h"
#include "conferences/notices.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/conference_server.h"
#include "support/mutation.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// The generator is seeded once, so the same seed gives the same sequence of rolls.
class Dice {
public:
    explicit Dice(unsigned seed) : source_(seed) {}
    // The result runs from 0 to sides - 1. Zero sides would divide by zero, so callers with a size
    // that may be zero check it first.
    uint32_t roll(uint32_t sides) { return source_() % sides; }
    // The size comes from the array's type, and the result refers into that array, so it must not
    // outlive it.
    template <typename T, size_t size>
    const T& one_of(const T (&things)[size]) {
        return things[roll(size)];
    }

private:
    std::mt19937 source_;
};

// Builds key=value lines in a form that looks right, then fills them without regard to whether key
// and value fit together.
std::string notice(Dice& dice, const std::string& name) {
    // A command listed twice is drawn twice as often: 216 and 292 come up 2 times in 16, the
    // others once.
    constexpr uint32_t commands[] = {201, 214, 216, 216, 221, 222, 223, 231, 232, 240, 260, 261, 290, 292, 292, 7};
    // 4294967297 is 2^32 + 1, which becomes 1 when cut to 32 bits, the same prefix as in "1-".
    // Likewise 4294967296 below becomes 0.
    const std::string names[] = {name, "1-" + name, "2-other", "99-x", "4294967297-" + name, "other", ""};
    const std::string numbers[] = {"1001", "1002", "1003#1004#", "", std::string(400, '7')};
    const std::string values[] = {"1", "0", "x", "", "5/6/7/8", "4294967296"};
    constexpr const char* keys[] = {"authkey", "chairman",   "sbj",       "isMute",     "isLock",    "conf-state",
                                    "confirm", "createtime", "conf-code", "cm-address", "group-uri", "network-quality"};
    std::string text = "service-type=" + std::string(dice.roll(2) ? "1" : "3") +
                       "\r\ncmd-type=" + std::to_string(dice.one_of(commands)) + "\r\ncall-id=" + dice.one_of(names) +
                       "\r\nattendee-eid=" + dice.one_of(numbers) + "\r\n";
    // Each key is missing one time in four.
    for (const char* key : keys)
        if (dice.roll(4)) text += std::string(key) + '=' + dice.one_of(values) + "\r\n";
    for (uint32_t i = dice.roll(30); i > 0; --i)
        text += "number=" + dice.one_of(numbers) + " role=" + dice.one_of(values) + " state=3\r\n";
    if (dice.roll(10) == 0) text = "event=" + std::to_string(dice.roll(10)) + "\r\nconference=" + name + "\r\n" + text;
    // The cut comes last, so it can fall anywhere, even in the event lines put in front. It leaves
    // 0 to size - 1 bytes, so at least one is lost.
    if (dice.roll(10) == 0) text.resize(dice.roll(static_cast<uint32_t>(text.size())));
    return text;
}

void act(Dice& dice) {
    namespace c = conferences;
    const auto all = c::all();
    // With no conference, and otherwise one time in nine, the id is just a number from 0 to 19
    // that need not exist. The empty check comes first, which also keeps roll() from getting zero
    // sides.
    const uint32_t id =
        all.empty() || dice.roll(9) == 0 ? dice.roll(20) : all[dice.roll(static_cast<uint32_t>(all.size()))]->id;
    const Call* talking = current_call();
    const uint32_t call = talking ? talking->id : 5;
    // The last number brings a line break and a cmd-type line of its own, in the form that
    // notice() writes.
    constexpr const char* numbers[] = {"1002", "1003", "1001", "", "10\r\ncmd-type=240"};
    const std::string number = dice.one_of(numbers);
    uint32_t created = 0, created_call = 0;
    // The deeds hold references to the locals above, and only the one drawn is run, before they
    // go. In the first, create() follows only if reserve() returned 0.
    const std::function<uint32_t()> deeds[] = {
        [&] { return c::reserve(0, &created, &created_call) ?: c::create(created, nullptr); },
        [&] { return c::reserve(0, &created, &created_call); },
        [&] { return c::create(id, "group"); },
        [&] { return c::add_members(id, {number.c_str(), 1, static_cast<uint32_t>(number.size()) + 1}); },
        [&] { return c::add_other_number(id, number.c_str()); },
        [&] { return c::remove_member(id, number.c_str()); },
        [&] { return c::let_speak(id, dice.roll(2), number.c_str()); },
        [&] { return c::mute(id, true); },
        [&] { return c::hold(id); },
        [&] { return c::resume(id); },
        [&] { return c::move_call(id, call); },
        [&] { return c::create_from_call(call, nullptr, &created); },
        [&] { return c::add_data(id); },
        [&] { return c::add_data_to_call(call, "group", &created, &created_call); },
        [&] { return c::refuse_data(id); },
        [&] { return c::answer(id, 0, true); },
        [&] { return c::leave(id); },
        [&] { return c::end(id); },
    };
    // The result is dropped, since a refusal is as acceptable here as a success.
    dice.one_of(deeds)();
}

class AnythingAtAll : public testing::TestWithParam<uint32_t> {};

TEST_P(AnythingAtAll, LeavesNoConferenceAndNoUnfinishedCall) {
    const uint32_t network = GetParam();
    ConferenceServer server;
    Client alice;
    alice.set(CALL_D_CFG_ENV_SOLUTION, network);
    alice.set(CALL_D_CFG_CONF_TYPE, network == 0 ? 1U : 2U);
    ASSERT_TRUE(alice.registers_at(server.sip, "1001"));

    // Unless a seed is given, each network walks its own way: networks 0, 2 and 8 start from 1, 3
    // and 9.
    Dice dice(from_environment("ZAN_WALK_SEED", network + 1));
    for (uint32_t steps = from_environment("ZAN_WALK_STEPS", 1000); steps > 0; --steps) {
        // Text and deed share one task, so the deed meets the state that the text has just left.
        // The dice are also rolled outside it without a lock, which relies on on_call_thread()
        // returning only when the task is done.
        on_call_thread([&] {
            conferences::on_server_text(0, "lunqorin", Sender::server, notice(dice, server.name));
            act(dice);
        });
        // One time in five the server's status becomes 403, and it stays so until a later step
        // changes it.
        server.status = dice.roll(5) ? 200 : 403;
        if (dice.roll(20) == 0) timers::advance(std::chrono::seconds(dice.roll(70)));
    }
    // Nothing is to be refused while winding down, or a 403 could be what keeps a conference
    // alive.
    server.status = 200;
    // What is still on its way may begin another one; a conversation outlives the conference that it might have become.
    size_t left = 1;
    for (int tries = 0; tries < 50 && left != 0; ++tries) {
        on_call_thread([] { conferences::leave_all(); });
        // The sleep gives real time to work on other threads, while advance() moves the timers.
        // Fifty rounds take at least five seconds, but the first with nothing left ends them.
        std::this_thread::sleep_for(100ms);
        timers::advance(100s);
        on_call_thread([&] {
            const auto is_unfinished = [](const Call& call) { return !call.connected(); };
            left = conferences::all().size() + static_cast<size_t>(std::ranges::count_if(all_calls(), is_unfinished));
        });
    }
    EXPECT_EQ(left, 0U);
}

INSTANTIATE_TEST_SUITE_P(InEveryNetwork, AnythingAtAll, testing::Values(0U, 2U, 8U));

}  // namespace
}  // namespace zan::test
