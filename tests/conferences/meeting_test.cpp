// What a client does in conferences through the functions that it has: as their chairman, and as a guest.
#include "common/calls_of_account.h"
#include "conferences/conference_test.h"
#include "platform/timers/timers.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Follows whole conferences through the client's public functions, from invitation or creation
// until nothing is left, with Alice as guest or as chairman. Its helpers cover the stretches that
// several tests share: a conference added to an answered call, hold and resume, and the check that
// all places are free again. Most waits are for events, which arrive in answer to the call before
// them. State inside the client is looked at on the call thread only.
class Meeting : public ConferenceTest {
protected:
    // Documents for a call that Alice has answered.
    uint32_t conference_for_documents() {
        server_.calls("1001");
        const auto incoming = alice_.next(CALL_E_EVT_CALL_INCOMING);
        // Accepting returns 0 on success, so any other result takes the early way out. The caller
        // sees conference id 0, which stands for failure.
        if (!incoming || zan_call_accept_call(incoming->p1, 0) || !alice_.next(CALL_E_EVT_CALL_CONNECTED)) return 0;
        uint32_t conference = 0, call = 0;
        EXPECT_EQ(zan_call_serverconf_p2p_transferto_dataconf(&conference, &call, incoming->p1, "sip:team@company"),
                  0U);
        return conference;
    }
    // Works for guest and chairman alike. Resuming is asked only after the hold has been
    // confirmed, and the key is sent only once the conference is active again.
    void holds_and_resumes(uint32_t conference) {
        EXPECT_EQ(zan_call_serverconf_hold(conference), 0U);
        const auto held = alice_.next(CALL_E_EVT_SERVERCONF_HOLD_SUCESS);
        EXPECT_TRUE(held && held->p1 == conference);
        EXPECT_EQ(zan_call_serverconf_unhold(conference), 0U);
        EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS));
        EXPECT_EQ(zan_call_serverconf_send_DTMF(conference, 5), 0U);
    }
    // Waits for the call to be destroyed first, since its place may be in use until then. Whether
    // that event came isn't checked here; the two checks on the call thread decide.
    void expect_nothing_left() {
        alice_.next(CALL_E_EVT_CALL_DESTROY);
        on_call_thread([] {
            EXPECT_TRUE(conferences::all().empty());
            EXPECT_TRUE(all_calls_free());
        });
    }
};

TEST_F(Meeting, AGuestIsInvitedComesInAndLeaves) {
    server_.kind = "00000100";
    server_.calls("1001");
    const auto invited = alice_.next(CALL_E_EVT_SERVERCONF_INCOMING);
    ASSERT_TRUE(invited);
    EXPECT_EQ(server_.name, invited->as<CALL_S_SERVERCONF_INCOMING_CALL>().acConfIndex);
    ASSERT_EQ(zan_call_serverconf_accept(invited->p1), 0U);
    const auto connected = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);
    ASSERT_TRUE(connected && connected->p1 == invited->p1 && connected->p2 == 0);

    holds_and_resumes(invited->p1);
    char code[64] = "";
    // The buffer is large enough, so a refusal can't be put down to its size.
    EXPECT_NE(zan_call_serverconf_get_securitynum(invited->p1, code, sizeof code), 0U) << "it's the chairman's";
    EXPECT_EQ(zan_call_serverconf_leave(invited->p1), 0U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    expect_nothing_left();
    EXPECT_EQ(zan_call_serverconf_leave(invited->p1), uint32_t{CALL_E_ERR_CONFID_NOEXIST});
}

TEST_F(Meeting, AGuestBringsOthersToAServerWithAPassword) {
    // Set before the server calls, so that it holds for the whole conference. The invitation of
    // others then goes out under the command word "add", where other tests look for a number.
    alice_.set(CALL_D_CFG_CONF_TYPE, 1U);
    server_.kind = "00000100";
    server_.calls("1001");
    const auto invited = alice_.next(CALL_E_EVT_SERVERCONF_INCOMING);
    ASSERT_TRUE(invited);
    ASSERT_EQ(zan_call_serverconf_accept(invited->p1), 0U);
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    // 7 is the six characters of "1002pc" and the closing zero.
    ASSERT_EQ(zan_call_serverconf_add_attendee(invited->p1, 1, "1002pc", 7), 0U);
    EXPECT_EQ(line_in(server_.request("add"), "number"), "1002pc");
    // A PC client is listed by the number of its desk phone.
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1002");
}

TEST_F(Meeting, AGuestWhoEndsAConferenceWithoutANameIsOut) {
    server_.kind = "00000100";
    server_.name = "";
    server_.calls("1001");
    const auto invited = alice_.next(CALL_E_EVT_SERVERCONF_INCOMING);
    ASSERT_TRUE(invited);
    ASSERT_EQ(zan_call_serverconf_accept(invited->p1), 0U);
    ASSERT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    EXPECT_EQ(zan_call_serverconf_end(invited->p1), 0U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_END_RESULT));
    // Moves the client's timers on instead of sleeping. The server stays on the line, so it is the
    // client that must give up waiting within these 4 seconds and end the conference itself.
    timers::advance(4s);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED)) << "also when the server doesn't hang up";
    expect_nothing_left();
}

TEST_F(Meeting, AChairmanIsBroughtInAndSteersIt) {
    uint32_t conference = 0, call = 0;
    ASSERT_EQ(zan_call_serverconf_create(&conference, &call, "sip:team@company"), 0U);
    const auto connected = alice_.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT);  // nobody had to answer
    ASSERT_TRUE(connected && connected->p1 == conference && connected->p2 == 0);
    EXPECT_EQ(line_in(server_.request("241"), "group-uri"), "sip:team@company");

    // Two fields of 32 bytes lying one after the other, the second empty. The call still succeeds
    // with a count of 2, and Bob is the one who joins.
    const char numbers[2][32] = {"1002", ""};
    ASSERT_EQ(zan_call_serverconf_add_attendee(conference, 2, numbers[0], sizeof numbers[0]), 0U);
    bob_.takes_call();
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS), "1002");
    EXPECT_EQ(zan_call_serverconf_modify_right(conference, "1002", 0), 0U);
    EXPECT_EQ(line_in(server_.request("232"), "attendee-eid"), "1002");
    EXPECT_EQ(zan_call_serverconf_mute(conference, 1), 0U);
    EXPECT_EQ(zan_call_serverconf_lock(conference, 1), 0U);
    // Both requests have been made by now, so each is looked up by its command and not by being
    // the latest.
    EXPECT_EQ(line_in(server_.request("235"), "call-id"), server_.name);
    EXPECT_EQ(line_in(server_.request("237"), "call-id"), server_.name);
    holds_and_resumes(conference);
    EXPECT_EQ(zan_call_serverconf_kick_attendee(conference, "1002"), 0U);
    EXPECT_EQ(next_number(CALL_E_EVT_SERVERCONF_DROPATTENDEE_RESULT), "1002");

    EXPECT_EQ(zan_call_serverconf_end(conference), 0U);
    EXPECT_TRUE(alice_.next(CALL_E_EVT_SERVERCONF_ENDED));
    expect_nothing_left();
}

// One client makes both attempts, first let in and then refused with 403, so the first call must
// be gone before the second begins. p2 is 0 for the first and 1 for the second.
TEST(BookedMeeting, TellsOnceWhetherOneKeyWasEnough) {
    SipPhone server;
    Client alice;
    ASSERT_TRUE(alice.registers_at(server, "1001"));
    for (const bool is_let_in : {true, false}) {
        uint32_t call = 0;
        ASSERT_EQ(zan_call_serverconf_access_reservedconf(&call, "9000"), 0U);
        SipLeg leg = server.rings();
        if (is_let_in) {
            server.answers(leg);
        } else {
            server.reply(leg.last_invite, 403);
        }
        const auto told = alice.next(CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT);
        EXPECT_TRUE(told && told->p2 == (is_let_in ? 0U : 1U));
        // A refused call has ended by itself; an answered one must be hung up, or the destroy
        // event awaited below would not come.
        if (is_let_in) leg.hangs_up();
        // Reads everything up to the end of the call, to show that the result isn't told a second
        // time when the call goes.
        for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY))
            EXPECT_NE(event.id, uint32_t{CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT});
    }
}

TEST(MeetingWithoutServer, TakesNoPlace) {
    Client alice;
    uint32_t conference = 0, call = 0;
    // A failed attempt that kept its place would use them up, and a later round would report that
    // all are taken.
    for (int i = 0; i < 12; ++i)  // more than there are places
        EXPECT_NE(zan_call_serverconf_create(&conference, &call, ""), uint32_t{CALL_E_ERR_CONF_FULL});
    on_call_thread([] {
        EXPECT_TRUE(conferences::all().empty());
        EXPECT_TRUE(all_calls_free());
    });
}

TEST_F(Meeting, ACallOfTwoGetsOneConferenceForItsDocuments) {
    ASSERT_NE(conference_for_documents(), 0U);
    EXPECT_EQ(line_in(server_.request("241"), "group-uri"), "sip:team@company");
    // Leaves time for a second request to arrive; without the pause the count could be taken too
    // early and pass by luck.
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(std::ranges::count_if(server_.requests(),
                                    [](const std::string& asked) { return line_in(asked, "cmd-type") == "241"; }),
              1);
}

// Which has no other number than its desk phone.
TEST_F(Meeting, ACallWithAPcClientMayHaveDocuments) {
    server_.name = "1002pc";
    // With both off, no notice from the server names the members, so what is found below comes
    // from the client's own knowledge of the call.
    server_.announces = server_.calls_chairman = false;
    const uint32_t id = conference_for_documents();
    on_call_thread([id] {
        const conferences::Conference* conference = conferences::find(id);
        // The pointer is used on the call thread only, and the ASSERT leaves the lambda before a
        // null one is followed.
        ASSERT_TRUE(conference);
        // The far end is found without the "pc" and already counts as present, since the call with
        // him was answered before the conference was made.
        const conferences::Member* far_end = conference->members.find("1002");
        EXPECT_TRUE(far_end && far_end->enState == conferences::present);
    });
}

}  // namespace
}  // namespace zan::test
