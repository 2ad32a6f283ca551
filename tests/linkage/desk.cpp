/*
 * Drives a paired phone and PC with random sentences and checks at intervals that both list the
 * same calls. Each step draws a sentence and one of the two telephones, and about one step in
 * eight begins with a call from bob. Sentences and results are gathered in a story, whose end is
 * printed if the lists differ. The seed goes to the error output before the first step, so that
 * the same choices can be drawn again.
 */
#include "linkage/desk.h"

#include <iostream>
#include <random>

namespace zan::test {

using namespace std::chrono_literals;

namespace {

// Of the PC and the phone, which agree as soon as all has arrived that is on its way.
std::pair<std::string, std::string> calls_of(PairedDesk& desk) {
    // Starting with "?" makes the two differ, so that both are asked at least once. With two empty
    // strings the loop would end at once and report agreement. It gives up after 300 rounds of 100
    // ms, some 30 s, and returns the last two lists as they are.
    std::string here = "?", there;
    for (int tries = 0; tries < 300 && here != there; ++tries) {
        std::this_thread::sleep_for(100ms);
        // Who found the phone busy may ring at the PC alone.
        here = desk.pc.does("calls phone");
        there = desk.phone.does("calls");
    }
    return {here, there};
}

}  // namespace

void Linkage::both_do_anything(PairedDesk& desk, int steps) {
    constexpr int steps_between_looks = 25;
    if (const char* const wanted = getenv("ZAN_STEPS")) steps = std::stoi(wanted);
    const char* const wanted_seed = getenv("ZAN_SEED");
    const unsigned long seed = wanted_seed ? std::stoul(wanted_seed) : std::random_device()();
    std::cerr << "ZAN_SEED=" << seed << '\n';
    std::mt19937 dice(seed);
    constexpr const char* sentences[] = {"call 1002", "call 1003", "answer", "hold", "resume",
                                         "end",       "end",       "key 5",  "show", "hide"};
    auto& [phone, pc] = desk;
    std::string story;
    for (int step = 1; step <= steps; ++step) {
        // The remainder of the raw number is used, so a seed gives the same choices with any
        // standard library, which the standard doesn't promise for its distributions.
        const std::string sentence = sentences[dice() % std::size(sentences)];
        const bool here = dice() % 2 == 0;
        if (dice() % 8 == 0) bob_calls();
        const std::string result = here ? pc.does(sentence) : phone.does(sentence);
        story.append(here ? "\npc: " : "\nphone: ").append(sentence).append(" -> ").append(result);
        // With 200 steps the lists are compared eight times, with 30 steps after step 25 and after
        // step 30.
        if (step % steps_between_looks != 0 && step != steps) continue;
        const auto [calls_here, calls_there] = calls_of(desk);
        ASSERT_EQ(calls_here, calls_there)
            << "after " << step << " steps" << story.substr(story.size() - std::min<size_t>(story.size(), 3000));
        story.append("\nboth: ").append(calls_here);
    }
}

}  // namespace zan::test
