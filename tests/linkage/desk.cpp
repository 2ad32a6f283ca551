#include "linkage/desk.h"

#include <random>

namespace zan::test {

using namespace std::chrono_literals;

void Linkage::both_do_anything(PairedDesk& desk, int steps) {
    if (const char* const wanted = getenv("ZAN_STEPS")) steps = std::stoi(wanted);
    const char* const seed = getenv("ZAN_SEED");
    std::mt19937 dice(seed ? std::stoul(seed) : std::random_device()());
    constexpr const char* sentences[] = {"call 1002", "call 1003", "answer", "hold", "resume",
                                         "end",       "end",       "key 5",  "show", "hide"};
    auto& [phone, pc] = desk;
    std::string story;
    for (int step = 0; step < steps; ++step) {
        const std::string sentence = sentences[dice() % std::size(sentences)];
        const bool here = dice() % 2 == 0;
        if (dice() % 8 == 0) bob_calls();
        const std::string result = here ? pc.does(sentence) : phone.does(sentence);
        story.append(here ? "\npc: " : "\nphone: ").append(sentence).append(" -> ").append(result);
    }
    std::string here = "?", there;
    for (int tries = 0; tries < 300 && here != there; ++tries) {
        std::this_thread::sleep_for(100ms);
        here = pc.does("calls");
        there = phone.does("calls");
    }
    EXPECT_EQ(here, there) << story.substr(story.size() - std::min<size_t>(story.size(), 3000));
}

}  // namespace zan::test
