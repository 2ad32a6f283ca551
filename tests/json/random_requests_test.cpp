// Whatever a client writes, every request ends and the service lives on.

#include <gtest/gtest.h>

#include <random>
#include <set>

#include "calls/call_table.h"
#include "calls/exchange_test.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "conferences/conference.h"
#include "json/cmd/json_commands.h"
#include "platform/sip/calls/call.h"
#include "support/client.h"
#include "support/json_requests.h"
#include "support/moody_people.h"
#include "support/mutation.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

namespace zan::test {
namespace {

// They end the service or its events, wait for long, or write log files where the text says.
const std::set<uint32_t> left_out = {1, 76, 77, 78, 290, 292, 301, 329, 331};

class Chance {
public:
    // Gives 0 to limit - 1. The limit must not be 0, since that would divide by zero.
    uint32_t below(uint32_t limit) { return static_cast<uint32_t>(random_() % limit); }

    // Makes a value for a member of the given kind. About one in twelve is of any kind at all; the
    // others have the right kind but often an extreme length or size.
    Json::Value value(As as) {
        if (below(12) == 0) return wrong();
        switch (as) {
            case As::text:
            case As::decimals:
                // The lengths include nothing, both sides of 256 and far too much. The text
                // repeats one digit, so it also serves where decimals are wanted.
                return std::string(std::array{0, 3, 11, 255, 256, 4000}[below(6)], static_cast<char>('0' + below(10)));
            case As::flag:
                return below(2) == 1;
            case As::real:
                return below(1000) / 10.0;
            default:
                // Half of the numbers are ids that exist, if there are any. Picked blindly from 32
                // bits, an id would hardly ever meet a living call.
                if (!ids.empty() && below(2)) return ids[below(static_cast<uint32_t>(ids.size()))];
                return std::array{0U, 1U, 2U, 23U, 24U, 255U, 5060U, 0xFFFFFFFFU}[below(8)];
        }
    }

    std::vector<uint32_t> ids;  // of what there is

    // The fixed seed makes the first test send the same requests in each run. The second test sets
    // its own seed, so this member is public.
    std::mt19937 random_{7};

private:
    Json::Value wrong() {
        // The empty braces are a null value, and 1e300 is a number that fits no integer.
        const Json::Value values[] = {
            {}, -1, 1e300, "text", true, Json::Value(Json::arrayValue), Json::Value(Json::objectValue)};
        return values[below(std::size(values))];
    }
};

}  // namespace

TEST(JsonCommands, TenThousandRandomRequestsHarmNobody) {
    Client client;
    // One copy for each thread: it is nonzero on the thread that sends the requests, so the sink
    // passes over what other threads log.
    static thread_local uint32_t command = 0;
    static std::set<uint32_t> refused;  // whose function nobody has built
    log::set_highest_level(log::warning);
    log::set_sink([](const char*, uint32_t, const char*, const char*, uint32_t, const char* text) {
        if (command && std::string_view(text).ends_with(" is not served")) refused.insert(command);
    });
    const auto service = std::make_shared<JsonCommands>();
    Chance chance;
    for (int i = 0; i < 10000; ++i) {
        // Covers 1 to highest_command. Numbers without an entry are skipped, so fewer than 10000
        // requests are really sent.
        const JsonCmdEntry* entry = find_command(1 + chance.below(highest_command));
        if (!entry || left_out.contains(entry->cmd)) continue;
        std::string text =
            request_for(*entry, [&](const std::string&, As as) { return chance.value(as); }).toStyledString();
        // One request in twenty is cut off somewhere, perhaps down to nothing.
        if (chance.below(20) == 0) text.resize(chance.below(static_cast<uint32_t>(text.size())));
        // One in twenty gets a changed character: with 5 flipped in, '0' becomes '5' and a double
        // quote becomes an apostrophe, which breaks the JSON. An empty text is left out because
        // below(0) isn't allowed.
        if (chance.below(20) == 0 && !text.empty()) text[chance.below(static_cast<uint32_t>(text.size()))] ^= 5;
        command = entry->cmd;
        service->handle_message(text.c_str());
        while (service->next_text()) {
        }
    }
    log::set_sink(nullptr);
    std::set<uint32_t> marked;
    for (uint32_t number = 1; number <= highest_command; ++number)
        if (const JsonCmdEntry* entry = find_command(number);
            entry && entry->service == not_served && !left_out.contains(number))
            marked.insert(number);
    // Works in both directions: a command that proves unserved must be marked so in the table, and
    // a marked one must really have been refused. Those in left_out are never sent and so don't
    // count.
    EXPECT_EQ(refused, marked) << "the handbook says which commands always answer an error";
    // Nothing of all that stays when everything is ended.
    EXPECT_EQ(zan_call_end_all_server_conf(), 0u);
    EXPECT_EQ(zan_call_end_allcall(), 0u);
    std::this_thread::sleep_for(std::chrono::seconds(1));
    // Calls and conferences are looked at on the call thread, so that nothing changes them
    // meanwhile.
    on_call_thread([] {
        EXPECT_TRUE(conferences::all().empty());
        EXPECT_TRUE(all_calls_free());
        EXPECT_EQ(finish_running_operation(), 0u);
    });
}

using LivingCalls = Exchange;

// Nobody plans what every command does to calls that begin, ring, talk and end meanwhile.
TEST_F(LivingCalls, OutliveWhateverIsDoneToThem) {
    const uint32_t seed = from_environment("ZAN_WALK_SEED", std::random_device()());
    // Setting ZAN_WALK_SEED to this number gives the dice the same start again. std::endl flushes,
    // so the line is out even if the process crashes later.
    std::cout << "ZAN_WALK_SEED=" << seed << std::endl;
    std::mt19937 dice{seed};
    Chance chance;
    chance.random_.seed(seed);
    alice.set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1u);
    MoodyPeople people{bob, alice_uri(), alice.address, dice};
    const auto service = std::make_shared<JsonCommands>();
    // Left out of this walk only; the test above does send them.
    const std::set<uint32_t> log_out = {3, 112, 161, 188, 309, 310, 311};
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(from_environment("ZAN_WALK_SECONDS", 5));
    while (std::chrono::steady_clock::now() < end) {
        people.act();
        people.react();
        on_call_thread([&] {
            // Collected anew in each round, because calls come and go. An id may still grow old
            // during the 25 commands that follow, so commands also meet calls that have just
            // ended.
            chance.ids.clear();
            for (const Call& call : all_calls()) chance.ids.push_back(call.id);
            for (const conferences::Conference* conference : conferences::all()) chance.ids.push_back(conference->id);
        });
        for (int i = 0; i < 25; ++i) {
            const JsonCmdEntry* entry = find_command(1 + chance.below(highest_command));
            if (!entry || left_out.contains(entry->cmd) || log_out.contains(entry->cmd)) continue;
            service->handle_message(request_for(*entry, [&](const std::string&, As as) { return chance.value(as); })
                                        .toStyledString()
                                        .c_str());
        }
        while (service->next_text()) {
        }
    }
    people.calm_down();
    bool nothing_is_left = false;
    // Ending is asked for again and again, since the other side needs its turns in react and a
    // call may not be gone after the first try. After 20 seconds the test gives up. The lambda
    // writes to a local variable, so on_call_thread has to finish it before it returns.
    for (const auto limit = end + 20s; !nothing_is_left && std::chrono::steady_clock::now() < limit;) {
        zan_call_end_all_server_conf();
        zan_call_end_allcall();
        people.react();
        on_call_thread([&] { nothing_is_left = all_calls_free() && conferences::all().empty() && !sip::live_calls(); });
    }
    EXPECT_TRUE(nothing_is_left) << people.story();
    on_call_thread([] { EXPECT_EQ(finish_running_operation(), 0u); });
}

}  // namespace zan::test
