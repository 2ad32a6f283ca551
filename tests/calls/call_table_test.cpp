/*
 * Checks the call table, a local conference made from its calls, and the stripping of quotes, by
 * calling the functions directly. The table tests share the CallRecords fixture, which starts the
 * settings before the table and stops the table after each test. They pass ids around and reach
 * the records through for_call, look_up or find_call.
 */
#include "calls/call_table.h"
#include "calls/call_record_test.h"
#include "calls/conference/conference_record.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/outgoing/start_call.h"
#include "common/quotes.h"
#include "config/config_readers.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan::test {
namespace {

using CallTable = CallRecords;

TEST_F(CallTable, AnOldIdDoesNotLeadToTheNextCallInItsPlace) {
    const uint32_t first = new_call();
    ASSERT_EQ(for_call<destroy_call>(first), 0u);
    const uint32_t second = new_call();
    // Both ids have the same low byte, so the second call took the first one's place; the other
    // bits must tell them apart.
    ASSERT_EQ(first & 0xFF, second & 0xFF);

    EXPECT_EQ(look_up(first).error, CALL_E_ERR_CALLID_NOEXIT_ERROR);
    // 24 is one past the last place, 23, so it is a bad parameter; 0 names a place but no call.
    EXPECT_EQ(look_up(24).error, CALL_E_ERR_PARAM_ERROR);
    EXPECT_EQ(look_up(0).error, CALL_E_ERR_CALLID_NOEXIT_ERROR);
    EXPECT_EQ(look_up(second).error, 0u);
}

TEST_F(CallTable, HoldsTwentyFourCalls) {
    for (uint32_t i = 0; i < max_call_count; ++i) new_call(i % 2);
    EXPECT_FALSE(open_call(0));

    uint32_t ids[max_call_count], count = max_call_count;
    // count goes in as the room in ids and comes out as the calls found: 24 shared by i % 2 gives
    // 12.
    EXPECT_EQ(get_calls_of_account(1, ids, &count), 0u);
    EXPECT_EQ(count, 12u);
}

TEST_F(CallTable, ANumberThatDoesNotFitIsNotDialledInPart) {
    const uint32_t call = new_call();
    EXPECT_EQ(for_call<remember_callee>(call, CallType::audio, CallAim::normal, std::string(256, '1').c_str()), 1u);
    EXPECT_EQ(find_call(call)->remote.number, "");

    EXPECT_EQ(for_call<remember_callee>(call, CallType::audio, CallAim::normal, std::string(200, '1').c_str()), 0u);
    // 200 digits fit the number, but dialled_number keeps only 127.
    EXPECT_EQ(find_call(call)->remote.dialled_number.size(), 127u);
}

TEST_F(CallTable, AConferenceHasNoMoreMembersThanPlaces) {
    constexpr uint32_t more_than_there_are = 24;
    ASSERT_EQ(config::set(CALL_D_CFG_MAX_LOCALCONF_CALL_NUM, &more_than_there_are), 0u);
    ASSERT_EQ(for_call<create_local_conference>(new_call()), 0u);
    LocalConference& conference = local_conference();
    while (conference.members.size() < LocalConference::most_members) ASSERT_EQ(conference.add(new_call()), 0u);
    // The setting allows 24, yet most_members still decides.
    EXPECT_EQ(for_call<join_local_conference>(new_call()), CALL_E_ERR_LOCALCONF_EXISTS);
}

TEST(Quotes, OneEnclosingPairGoes) {
    EXPECT_EQ(without_quotes("\"Ann \"A\" Lee\""), "Ann \"A\" Lee");
    // A lone opening quote goes, while a lone closing one or a text of one quote stays.
    EXPECT_EQ(without_quotes("\"open"), "open");
    EXPECT_EQ(without_quotes("\""), "\"");
    EXPECT_EQ(without_quotes("Ann\""), "Ann\"");
}

}  // namespace
}  // namespace zan::test
