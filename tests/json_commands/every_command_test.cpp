// Every command and every event, once: what a client writes arrives where it should, and what the service tells has its
// names. The functions of the C interface are stand-ins.

#include <gtest/gtest.h>
#include <json/reader.h>

#include <fstream>
#include <sstream>

#include "json/cmd/json_commands.h"
#include "json_commands/heard_calls.h"
#include "messages/message_names.h"
#include "support/json_requests.h"
#include "zan_call/event_ids.h"

namespace zan::test {
namespace {

Json::Value next(JsonService& service) {
    Json::Value text;
    if (const OwnedText json = service.next_text()) std::istringstream(json.get()) >> text;
    return text;
}

// A value that names the member wherever it turns up again.
class Values {
public:
    Values() { names_of_values.clear(); }

    // Uses up one number for each member, so no two members share a recorded value. The name is
    // kept under the form in which the value is written: "t30" for a text, "30" for a number, also
    // one in a list, "30.5" for a real.
    Json::Value value_of(const std::string& member, As as) {
        const uint32_t number = next_++;
        const std::string text = "t" + std::to_string(number);
        switch (as) {
            case As::text:
                names_of_values[text] = member;
                return text;
            case As::listed_uint32:
            case As::listed_uint16:
            case As::listed_int16:
                names_of_values[std::to_string(number)] = member;
                return std::to_string(number);
            // A flag can't carry a name, so nothing is recorded for it.
            case As::flag:
                return true;
            case As::real:
                names_of_values[std::to_string(number) + ".5"] = member;
                return number + 0.5;
            default:
                // These say how many records follow, or which one is meant: the first.
                for (const char* count : {"configcount", "count", "data_num", "infocount", "infoid", "max_link_num",
                                          "number", "videowndinfo"})
                    if (member == count) return 1;
                names_of_values[std::to_string(number)] = member;
                return number;
        }
    }

private:
    // Begins above the 1 that counts get, so that 1 can't be mistaken for a member's value.
    uint32_t next_ = 30;
};

// A client's own locale may write 12.5 as 12,5.
struct DecimalComma : std::numpunct<char> {
    char do_decimal_point() const override { return ','; }
};

std::string line_of(const JsonCmdEntry& entry) {
    std::string line = std::to_string(entry.cmd) + ' ' + entry.name + ':';
    for (const std::string& call : heard) line += ' ' + call;
    return line;
}

}  // namespace

// commands.txt says what each command calls, with the members of its request in their places.
TEST(EveryCommand, CallsItsFunctionWithTheRightMembers) {
    // Stays in force for the rest of the process. A real must still arrive as 30.5, with a point,
    // or its name won't be found. The locale owns the facet and deletes it.
    std::locale::global(std::locale(std::locale(), new DecimalComma));
    const auto service = std::make_shared<JsonCommands>();
    std::ifstream file(ZAN_COMMANDS);
    std::map<uint32_t, std::string> expected;
    // std::stoul reads the number at the start and stops at the space, so the whole line can be
    // kept under it. Empty lines and those with # in front are passed over.
    for (std::string line; std::getline(file, line);)
        if (!line.empty() && line[0] != '#') expected[static_cast<uint32_t>(std::stoul(line))] = line;

    for (uint32_t number = 2; number <= highest_command; ++number) {  // the first one has tests of its own
        const JsonCmdEntry* entry = find_command(number);
        if (!entry) continue;
        heard.clear();
        Values values;
        const Json::Value request =
            request_for(*entry, [&](const std::string& member, As as) { return values.value_of(member, as); });
        service->handle_message(request.toStyledString().c_str());
        // A command without a line in the file finds an empty string here and fails, so a new
        // command can't be forgotten.
        EXPECT_EQ(line_of(*entry), expected[number]);

        const Json::Value reply = next(*service);
        EXPECT_EQ(reply["result"], 0) << reply.toStyledString();
        EXPECT_EQ(reply["rsp"].asUInt(), number);
        EXPECT_EQ(reply["description"], entry->name);
        // Takes out whatever else the command caused, so that the next reply read is that of the
        // next command.
        while (!next(*service).isNull()) {
        }
    }
}

TEST(EveryEvent, ShowsWhatItsRecordHolds) {
    const auto service = std::make_shared<JsonCommands>();
    for (uint32_t id = 0; id < CALL_E_MSG_BEGIN; ++id) {
        const CallEventEntry* row = text_row(id);
        if (!row) continue;
        SCOPED_TRACE(CALLMPROC_MSG_GetString(id));
        std::vector<std::byte> record(20000);
        // Texts and numbers are the places where they stand.
        for (uint32_t at = 0; at + 4 <= record.size(); at += 4) std::memcpy(record.data() + at, &at, sizeof at);
        // Longer texts hold their offset in decimal digits. Those of up to 8 bytes keep the bytes
        // they have and are only checked for being there.
        for (const Member& member : row->record)
            if (member.as == As::text && member.size > 8)
                std::snprintf(reinterpret_cast<char*>(record.data()) + member.offset, member.size, "%u", member.offset);
        service->convert(*row, {id, 5, 6, record});
        const Json::Value text = next(*service);
        EXPECT_EQ(text["notify"].asUInt(), id | 0x18000);
        EXPECT_EQ(text["description"].asString().find("CALL_E_EVT_"), 0u);
        // Without a key the event has nothing to show but notify and description.
        if (!row->key) {
            EXPECT_EQ(text.size(), 2u);
            continue;
        }
        Json::Value param = text[row->key];
        // An event without a record shows its parameters, and the pointer to the member tells
        // whether 5 or 6 is due. With a record they aren't checked here.
        for (const FromParameter& parameter : row->parameters)
            if (parameter.key && row->record.empty()) {
                EXPECT_EQ(param[parameter.key].asInt(), parameter.value == &CallEvent::param1 ? 5 : 6);
            }
        for (const Member& member : row->record) {
            const Json::Value& shown = at_path(param, member.key);
            EXPECT_FALSE(shown.isNull()) << member.key;
            if (member.as == As::text && member.size > 8) {
                EXPECT_EQ(shown, std::to_string(member.offset)) << member.key;
            } else if (member.as == As::uint32 || member.as == As::int32) {
                EXPECT_EQ(shown.asUInt(), member.offset) << member.key;
            }
        }
        // Without its data an event still has a text.
        service->convert(*row, {id, 5, 6, {}});
        EXPECT_EQ(next(*service)["notify"].asUInt(), id | 0x18000);
    }
}

TEST(EveryEvent, OfAnIncomingCallMakesItRing) {
    const auto service = std::make_shared<JsonCommands>();
    heard.clear();
    names_of_values.clear();
    // Converting this event does more than write a text: it also calls the C interface with the
    // call's id, the 5 from param1. The data is empty, so that id can't come from the record.
    service->convert(*text_row(CALL_E_EVT_CALL_INCOMING), {CALL_E_EVT_CALL_INCOMING, 5, 0, {}});
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0], "zan_call_alerting_call(5)");
}

}  // namespace zan::test
