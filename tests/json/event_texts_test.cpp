// Whoever adds an event also says how clients that read texts hear of it.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "json/notify/json_notifications.h"
#include "messages/message_names.h"
#include "zan_call/event_ids.h"

using namespace zan;

// Adds the first event name of each line to the set, so a second name on the same line isn't seen.
// A file that can't be opened adds nothing.
static void add_events_in(const std::filesystem::path& path, std::set<std::string>& events) {
    std::ifstream file(path);
    const std::regex event("CALL_E_EVT_\\w+");
    for (std::string line; std::getline(file, line);)
        if (std::smatch match; std::regex_search(line, match, event)) events.insert(match.str());
}

TEST(EventTexts, AreThereForEveryNewEvent) {
    const std::filesystem::path source = ZAN_SOURCE;
    std::set<std::string> sent, texts_to_come;
    // Looks at what stands directly in src/events; directory_iterator doesn't go down into
    // subdirectories.
    for (const auto& header : std::filesystem::directory_iterator(source / "src/events")) add_events_in(header, sent);
    add_events_in(source / "tests/json/events_without_text.txt", texts_to_come);
    for (uint32_t event = CALL_E_EVT_BEGIN + 1; event < CALL_E_MSG_BEGIN; ++event) {
        const std::string name = CALLMPROC_MSG_GetString(event);
        if (!sent.contains(name)) continue;
        // Exactly one of the two must hold. An event with neither a text nor a place in the list
        // fails, and so does one with both: whoever writes the text also takes the name off the
        // list.
        EXPECT_NE(text_row(event) != nullptr, texts_to_come.contains(name)) << name;
    }
}
