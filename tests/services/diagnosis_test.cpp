// Whoever looks for a fault gets pages of text, hears the own voice, and can talk to the program at the other end.

#include "calls/exchange_test.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Asks a client in a connected SIP call for its debug pages, loops its own sound back and sends a
// text to the other end. The tests of pages, loopback and texts all begin with alice_reaches, and
// where a call id is needed it comes from there. page() turns one debug command into the text that
// returns as an event, and the tests search that text for fragments.
class Diagnosis : public Exchange {
protected:
    // The marks 7 and 8 must come back as p1 and p2 of the event, which ties the page to this
    // request. Otherwise the word "nothing" is returned, in which none of the wanted fragments is
    // found, so the test fails there.
    std::string page(uint32_t command, const char* argument = nullptr) {
        CALL_S_DEBUG_COMMAND who{7, 8, argument ? 1 : 0, {}};
        if (argument) copy_text(who.argv[0], argument);
        EXPECT_EQ(zan_call_debug_command(command, &who), 0u) << command;
        const auto told = alice.next(CALL_E_EVT_DEBUG_SEND_TO_CLIENT);
        if (!told || told->p1 != 7 || told->p2 != 8) return "nothing";
        return {reinterpret_cast<const char*>(told->data.data()), told->data.size()};
    }
};

TEST_F(Diagnosis, ShowsCallsSettingsSignallingAndMedia) {
    SipLeg talk;
    alice_reaches(talk);
    const struct {
        uint32_t command;
        const char* argument;
        const char* shows;
    } cases[] = {
        {0x20000, nullptr, "RemoteNum=2001, Prot=sip, State=3"},
        {0x20001, nullptr, "G711A"},
        {0x20001, "0", "Audio=sendrecv"},
        {0x20002, nullptr, "CallConfig"},
        {0x20002, "1", "SIPAccount"},
        {0x20003, nullptr, "Vyre Aux Info NULL"},
        {0x10000, nullptr, "State=registered"},
        {0x30000, nullptr, "session"},
    };
    for (const auto& [command, argument, shows] : cases)
        EXPECT_NE(page(command, argument).find(shows), std::string::npos) << command << ' ' << shows;
    // This page is one zero byte, not an empty text. page() builds its string from data and size,
    // so the byte counts in the comparison.
    EXPECT_EQ(page(0x20001, "24"), std::string(1, '\0'));
    EXPECT_EQ(zan_call_enable_vyre_data(1), 0u);
    EXPECT_NE(page(0x20003).find("VyreEnabled[1], VyreDecOpened[0]"), std::string::npos);

    CALL_S_DEBUG_COMMAND too_many{0, 0, 9, {}};
    EXPECT_EQ(zan_call_debug_command(0x20000, &too_many), uint32_t{CALL_E_ERR_PARAM_ERROR});
    // The count is put right first, so that the second refusal can only come from the command
    // 0x20009.
    too_many.argc = 0;
    EXPECT_EQ(zan_call_debug_command(0x20009, &too_many), uint32_t{CALL_E_ERR_PARAM_ERROR});
}

TEST_F(Diagnosis, LeadsTheOwnVoiceBack) {
    SipLeg talk;
    const uint32_t call = alice_reaches(talk);
    enum { stop, start };
    const auto loop = [call](uint32_t type, uint32_t operate) {
        const CALL_S_LOOPBACK_REQUEST request{call, type, operate};
        return zan_call_loopback_request(&request);
    };
    // Stopping succeeds even when nothing runs.
    EXPECT_EQ(loop(0, stop), 0u);
    EXPECT_EQ(loop(0, start), 0u);
    EXPECT_NE(loop(0, start), 0u) << "one at a time";
    EXPECT_EQ(loop(0, stop), 0u);
    // The loop of type 0 was stopped just before, so this refusal does not come from the rule of
    // one at a time.
    EXPECT_NE(loop(1, start), 0u) << "the far end loops over H.323 only";
}

TEST_F(Diagnosis, CarriesTextsBothWays) {
    SipLeg talk;
    const uint32_t call = alice_reaches(talk);
    // The first two fields are joined by a slash to form the Content-Type, and the third is the
    // body.
    CALL_S_DIALOG_INFO text{"application", "x-greeting", "hello"};
    ASSERT_EQ(zan_call_send_diaglog_info(call, &text), 0u);
    const SipText info = bob.expect("INFO");
    EXPECT_EQ(info.header("Content-Type"), "application/x-greeting");
    EXPECT_EQ(info.body, "hello");
    bob.reply(info, 200);
}

}  // namespace
}  // namespace zan::test
