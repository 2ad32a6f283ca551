// What clients that read texts hear of conferences.

#include <gtest/gtest.h>

#include <json/reader.h>

#include <sstream>

#include "json/cmd/json_commands.h"
#include "json/notify/json_notifications.h"

using namespace zan;

namespace {

// Converts one event through its row directly, with no running service, and returns just the
// "param" part of the text. The event must be one that text_row knows, because the row is used
// unchecked.
Json::Value text_of_event(uint32_t event, uint32_t param1, uint32_t param2, std::span<const std::byte> data = {}) {
    JsonCommands service;
    service.convert(*text_row(event), {event, param1, param2, data});
    Json::Value text;
    std::istringstream(service.next_text().get()) >> text;
    return text["param"];
}

}  // namespace

TEST(ConferenceTexts, NameEveryMember) {
    CALL_S_CONF_MEMBER members[2]{};
    // The first member stays zeroed and the values go into the second, so they come out right only
    // if the list steps from record to record by the proper size.
    strcpy(members[1].acNum, "2002");
    members[1].enState = -1;
    members[1].ulAttendeeID = 0xFFFFFFFF;
    // Leaves no terminating zero in the array, so the conversion has to stop at its end: 32
    // characters, as expected below.
    std::ranges::fill(members[1].acLinkedDesktop, 'x');
    const Json::Value list = text_of_event(CALL_E_EVT_SERVERCONF_REFRESHLIST, 7, 2, std::as_bytes(std::span(members)));
    EXPECT_EQ(list["conf_id"], 7);
    EXPECT_EQ(list["attendee_count"], 2);
    ASSERT_EQ(list["array"].size(), 2u);
    EXPECT_EQ(list["array"][1]["attendee_number"], "2002");
    EXPECT_EQ(list["array"][1]["state"], -1);
    // An id is unsigned, so 0xFFFFFFFF must not turn into -1, whereas the state above keeps its
    // sign. It is read as 64 bits because it doesn't fit an int.
    EXPECT_EQ(list["array"][1]["attendee_id"].asInt64(), 4294967295);
    EXPECT_EQ(list["array"][1]["link_desktop"].asString().size(), 32u);

    call_s_confer_local_info local{};
    // With conferee_num at 0 there is no list of conferees, not even an empty one.
    EXPECT_TRUE(text_of_event(CALL_E_EVT_LCONF_CONFER_ENDED, 0, 0,
                              bytes_of(local))["confer_local_info"]["conf_callid_list"]["conferee_list"]
                    .isNull());
    local.conferee_num = 99;  // more than there can be
    local.conferees[2].callid = 5;
    const Json::Value people = text_of_event(CALL_E_EVT_LCONF_JOIN_SUCCESS, 5, 0, bytes_of(local))["confer_local_info"];
    // The claimed 99 is cut to 10, so that nothing behind the record's array is read.
    EXPECT_EQ(people["conf_callid_list"]["count"], 10);
    EXPECT_EQ(people["conf_callid_list"]["conferee_list"][2]["call_id"], 5);
}

TEST(ConferenceTexts, SayOnlyWhatTheEventCarries) {
    // A refusal comes without data. The passcode must then be missing altogether, since an empty
    // one could be taken for a conference without a passcode.
    const Json::Value refused = text_of_event(CALL_E_EVT_SERVERCONF_CREATE_RESULT, 7, 1);
    EXPECT_EQ(refused["result"], 1);
    EXPECT_FALSE(refused.isMember("passcode"));
    CALL_S_SERVERCONF_CREATE_RESULT created{7, 0, 1, "4711"};
    EXPECT_EQ(text_of_event(CALL_E_EVT_SERVERCONF_CREATE_RESULT, 7, 0, bytes_of(created))["passcode"], "4711");

    CALL_S_DATACONF_PARAM data{};
    data.be_p2p_data_conf = -1;
    std::ranges::fill(data.conf_type, 'x');
    const Json::Value shown = text_of_event(CALL_E_EVT_SERVERCONF_DATACONF_PARAM, 5, 0, bytes_of(data));
    EXPECT_EQ(shown["be_p2p_data_conf"], -1);
    // Again a text without a terminating zero, which ends with its array after 21 characters.
    EXPECT_EQ(shown["conf_type"].asString().size(), 21u);

    EXPECT_EQ(text_of_event(CALL_E_EVT_SERVERCONF_ADDATTENDEE_RESULT, 7, 0, bytes_of_text("1001"))["attendees"],
              "1001");
    // This event gets the same data as the one before, but its param must have a single member.
    EXPECT_EQ(text_of_event(CALL_E_EVT_SERVERCONF_ATTENDEEQUIT, 7, 0, bytes_of_text("1001")).size(), 1u);
    EXPECT_EQ(text_of_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_NET_STATUS, 7, 0)["net_status"], 7);
}
