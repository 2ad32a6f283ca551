// The server dials for its user.
#include <thread>

#include "calls/find_call.h"
#include "common/text.h"
#include "conferences/conference_test.h"
#include "zan_call/calls.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Plays the server's part in calls that it sets up for alice. dials asks for a call, request finds
// what the server was asked, is_told sends back how it goes, and state_of looks at the call
// itself. The server's call-id and the id from dials are different numbers, and the tests check
// that they are matched correctly.
class ClickToDial : public ConferenceTest {
protected:
    // What the server is asked next, with this word in it.
    std::string request(const std::string& word) const {
        // Looks for up to 100 times 20 ms, two seconds, and gives "" if nothing came. The first
        // match in the list wins, so an earlier request with the same word would be found again.
        for (int tries = 0; tries < 100; ++tries) {
            for (const std::string& request : server_.requests())
                if (line_in(request, "request") == word) return request;
            std::this_thread::sleep_for(20ms);
        }
        return "";
    }
    CALL_S_CTD_BINDNO_LIST is_told(const std::string& lines) {
        server_.tells("1001", "service-type=9\r\n" + lines);
        // Waiting for the event makes sure that the message has been taken in before a test looks
        // at the state. If it doesn't come, the test fails but goes on with an empty record.
        const auto heard = alice_.next(CALL_E_EVT_TO_UI_CTD_INFO);
        EXPECT_TRUE(heard) << lines;
        return heard ? heard->as<CALL_S_CTD_BINDNO_LIST>() : CALL_S_CTD_BINDNO_LIST{};
    }
    static CallState state_of(uint32_t id) {
        CallState state{};
        // Calls are looked up on the call thread, and only a copy of the state leaves it. An
        // unknown id gives the default state.
        on_call_thread([&] {
            if (const Call* call = find_call(id)) state = call->state;
        });
        return state;
    }

    // The id of the call that the server is to place from 2001.
    uint32_t dials(const char* number) {
        alice_.set(CALL_D_CFG_ENV_PRODUCT_TYPE, 1U);
        call_s_call_params call{};
        copy_text(call.telnum1, "2001");
        copy_text(call.telnum2, number);
        // Counted before the call starts, so that a quick request isn't missed. The loop then
        // waits until there is one more, for two seconds at most.
        const size_t asked_before = server_.requests().size();
        EXPECT_EQ(zan_call_start_call_ex(&call), 0U);
        for (int tries = 0; tries < 100 && server_.requests().size() == asked_before; ++tries)
            std::this_thread::sleep_for(20ms);
        return call.callid;
    }
};

TEST_F(ClickToDial, ShowsHowTheServersCallGoesOn) {
    const uint32_t call = dials("1002");
    const std::string dial = request("dial");
    EXPECT_EQ(line_in(dial, "caller-number"), "2001");
    EXPECT_EQ(line_in(dial, "callee-number"), "1002");

    // This ties the server's 77 to the call that was dialled. From here on 112 with 77 makes that
    // call live, and ending it asks the server to hang up 77, not the local id.
    EXPECT_EQ(is_told("cmd-type=109\r\ncall-id=77\r\n").ulCtdCallID, 77U);
    EXPECT_EQ(state_of(call), CallState::outgoing);
    is_told("cmd-type=112\r\ncall-id=77\r\n");
    EXPECT_EQ(state_of(call), CallState::live);
    EXPECT_EQ(zan_call_end_call(call), 0U);
    EXPECT_EQ(line_in(request("hang-up"), "call-id"), "77");
}

TEST_F(ClickToDial, HangsUpWhatWasGivenUpBeforeTheServerHadBegun) {
    // Ended before the server has named it, so there is no call-id yet to hang up with.
    const uint32_t unwanted = dials("1002");
    EXPECT_EQ(zan_call_end_call(unwanted), 0U);
    const uint32_t call = dials("1003");
    // The first call-id belongs to the first number dialled, the unwanted one, and is hung up at
    // once. 78 is then the call to 1003, and 114 for 77 must leave it alone.
    is_told("cmd-type=109\r\ncall-id=77\r\n");
    EXPECT_EQ(line_in(request("hang-up"), "call-id"), "77");
    is_told("cmd-type=109\r\ncall-id=78\r\n");
    is_told("cmd-type=114\r\ncall-id=77\r\n");
    is_told("cmd-type=112\r\ncall-id=78\r\n");
    EXPECT_EQ(state_of(call), CallState::live);
}

TEST_F(ClickToDial, GoesOnAfterARefusal) {
    server_.status = 403;
    dials("1002");
    const auto ended = alice_.next(CALL_E_EVT_CALL_ENDED);
    ASSERT_TRUE(ended);
    EXPECT_EQ(ended->as<CALL_S_CALL_INFO>().stCallStateInfo.ulReasonCode, 403U) << "she is told why";
    // The refused call has to be gone altogether, so that 78 below is given to the new one.
    ASSERT_TRUE(alice_.next(CALL_E_EVT_CALL_DESTROY));
    server_.status = 200;
    const uint32_t call = dials("1002");
    is_told("cmd-type=109\r\ncall-id=78\r\n");
    is_told("cmd-type=112\r\ncall-id=78\r\n");
    EXPECT_EQ(state_of(call), CallState::live);
}

TEST_F(ClickToDial, KnowsWhereTheServerReachesTheUser) {
    ASSERT_EQ(zan_call_ctd_get_list(), 0U);
    // request gives "" when nothing was asked in time.
    EXPECT_NE(request("own-numbers"), "");
    const auto list = is_told("cmd-type=105\r\nta-regnumber=x;2001|2002|2003\r\n");
    EXPECT_EQ(list.ulBindNoCount, 2U);
    EXPECT_EQ(text_of(list.acBindNo[1]), "2002");
}

}  // namespace
}  // namespace zan::test
