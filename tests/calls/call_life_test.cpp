// One call from its beginning to its end: the client hears of each step once, and the far end gets one last word.
#include <dlfcn.h>
#include <sys/socket.h>
#include <unistd.h>

#include <future>
#include <thread>

#include "calls/exchange_test.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

using CallLife = Exchange;
using Story = std::vector<uint32_t>;
// Short names for the events that make up a Story. A story holds just what hasn't been waited for
// yet: after next(ringback) the earlier outgoing is used up as well, whereas a test that waits for
// nothing finds it at the front.
constexpr uint32_t incoming = CALL_E_EVT_CALL_INCOMING, outgoing = CALL_E_EVT_CALL_OUTGOING,
                   ringback = CALL_E_EVT_CALL_RINGBACK, connected = CALL_E_EVT_CALL_CONNECTED,
                   ended = CALL_E_EVT_CALL_ENDED, destroyed = CALL_E_EVT_CALL_DESTROY;

TEST_F(CallLife, AliceCallsAndHangsUp) {
    const uint32_t call = alice_calls();
    SipLeg leg = bob.takes_call();
    // Goes round until the event has come, 10 ms at a time, so that hanging up meets a call whose
    // media is ready.
    while (alice.hears_nothing_of(CALL_E_EVT_DATA_READY, 10ms)) {
    }
    zan_call_end_call(call);
    leg.is_hung_up_on();
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
    EXPECT_EQ(end.bIsPassiveEnd, 0u);
}

// A program loads plug-ins when it likes, and on a busy machine that takes long.
TEST_F(CallLife, DoesntWaitForALibraryThatIsBeingLoaded) {
    // A line to the slow library, which learns its end of the pair from the environment variable.
    // One byte from it says that loading has begun, and one byte to it lets loading finish.
    int words[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, words), 0);
    setenv("ZAN_TEST_LOADING", std::to_string(words[1]).c_str(), 1);
    std::thread loads([] { EXPECT_TRUE(dlopen(ZAN_SLOW_LIBRARY, RTLD_NOW)) << dlerror(); });
    char word = 0;
    // Blocks until the library is in the middle of loading. From here until the byte is written
    // back, whatever needs the loader's lock would have to wait.
    ASSERT_EQ(read(words[0], &word, 1), 1);

    // Also for a thread of the client that has never asked for anything.
    auto call = std::async(std::launch::async, [this] { return alice_calls(); });
    // Two seconds are ample for a call that doesn't touch the loader; one that waits for it would
    // still be stuck, as the library is released only further down.
    EXPECT_EQ(call.wait_for(2s), std::future_status::ready);
    bob.takes_call();
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    EXPECT_TRUE(bob.media.hears(10));

    // Lets the library finish. The thread can be joined only after this, because its dlopen
    // returns no sooner.
    EXPECT_EQ(write(words[0], &word, 1), 1);
    loads.join();
}

TEST_F(CallLife, BobHangsUp) {
    SipLeg leg;
    const uint32_t call = alice_reaches(leg);
    leg.hangs_up();
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
    // Tells who hung up: 1 when the far end did, 0 when the user did.
    EXPECT_EQ(end.bIsPassiveEnd, 1u);
}

TEST_F(CallLife, BothHangUpAtOnce) {
    SipLeg leg;
    const uint32_t call = alice_reaches(leg);
    // Bob's BYE is on its way when Alice hangs up, without waiting for it to arrive. Either may
    // win, so the test asks only for a single ending and not for who caused it.
    leg.sends(leg.request("BYE"));
    zan_call_end_call(call);
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
}

TEST_F(CallLife, CallsThatNeverBeganLeaveRoomForOthers) {
    for (int i = 0; i < 30; ++i) {
        uint32_t call = CALL_D_INVALID_ID;
        ASSERT_EQ(zan_call_create_callid(0, 0, 0, &call), 0u);
        // An empty number is refused, but the call id was already given out. If each attempt kept
        // its place, thirty would be taken by the time of the real call below.
        zan_call_start_call_bycallid(call, CALL_E_CALL_TYPE_AUDIO, "");
        const auto refused = alice.next(CALL_E_EVT_CALL_STARTCALL_RESULT);
        ASSERT_TRUE(refused && refused->p2 != 0);
    }
    SipLeg leg;
    alice_reaches(leg);
}

TEST_F(CallLife, BobIsBusy) {
    const uint32_t call = alice_calls();
    bob.reply(bob.expect("INVITE"), 486, "Busy Here");
    EXPECT_EQ(rest_of(call), (Story{outgoing, ended, destroyed}));
    // The status of the SIP answer reaches the client unchanged as the reason.
    EXPECT_EQ(end.ulReasonCode, 486u);
}

TEST_F(CallLife, EndsOnceWhenNeitherProtocolReachesBob) {
    uint32_t call = CALL_D_INVALID_ID, type = CALL_E_CALL_TYPE_AUDIO;
    // The type is passed by address, and whatever stands there afterwards is used to start the
    // call.
    ASSERT_EQ(zan_call_create_callid_with_protocol(CALL_E_PROTOCOL_AUTO, &type, &call), 0u);
    zan_call_start_call_bycallid(call, type, "2001");
    bob.reply(bob.expect("INVITE"), 404, "Not Found");
    // Two attempts give two outgoing events under one id, but the call ends and is destroyed once.
    // The 404 to the first attempt must not be reported as the end.
    EXPECT_EQ(rest_of(call), (Story{outgoing, outgoing, ended, destroyed}));
    EXPECT_EQ(end.enCallState, uint32_t{CALL_E_CALL_STATE_END});
}

TEST_F(CallLife, NobodyAnswersAlice) {
    const uint32_t call = alice_calls();
    bob.rings();
    ASSERT_TRUE(alice.next(ringback));
    // The clock of the timers is moved, so no real time passes. The 91 seconds lie beyond the time
    // that a call may ring; Alice then cancels and reports a timeout as 408.
    timers::advance(91s);
    bob.expect("CANCEL");
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
    EXPECT_EQ(end.ulReasonCode, 408u);
    EXPECT_EQ(end.bIsTimeout, 1u);
}

TEST_F(CallLife, BobCallsAndAliceAnswers) {
    SipLeg leg = bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    zan_call_accept_call(call, 0);
    bob.is_answered(leg);
    ASSERT_TRUE(alice.next(connected));
    leg.hangs_up();
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
}

TEST_F(CallLife, GoesOnWhenTheTransportOfTheFirstLineChanges) {
    // The call runs on the second line, account 1, while the change below is carried out by
    // registering account 0.
    ASSERT_TRUE(alice.registers_at(bob, "1501", 1));
    uint32_t call = CALL_D_INVALID_ID;
    ASSERT_EQ(zan_call_create_callid(1, 0, 0, &call), 0u);
    zan_call_start_call_bycallid(call, CALL_E_CALL_TYPE_AUDIO, "2001");
    SipLeg leg = bob.takes_call();
    ASSERT_TRUE(alice.next(connected));
    alice.set(CALL_D_CFG_SIP_TRANS_MODE, 2u);
    // Registering the first line puts the new transport into use. The call on the other line must
    // neither end nor lose Bob's BYE.
    ASSERT_TRUE(alice.registers(0));
    leg.hangs_up();
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
    EXPECT_TRUE(alice.registers(1));
    // The second line has moved too: its new registration names tcp, and the line it belongs to.
    EXPECT_TRUE(bob.binding("1501").contact.ends_with("transport=tcp;line-of=1501"));
}

TEST_F(CallLife, NobodyAnswersBobAlsoWhenAnAnswerToSomethingElseWasGiven) {
    bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    // An answer about video isn't an answer to the call. It must not stop the clock that ends
    // unanswered calls.
    zan_call_reply_add_video(call, 1);
    timers::advance(91s);
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
    EXPECT_EQ(end.bIsTimeout, 1u);
}

// Over a satellite, or when a packet gets lost, his confirmation is long in coming.
TEST_F(CallLife, BobHearsAliceFromHerAnswerOn) {
    bob.begins_call(alice_uri(), alice.address);
    ASSERT_EQ(zan_call_accept_call(next_incoming_call(), 0), 0u);
    // Bob takes in the 200 but sends no ACK, so what he hears next can't have waited for his
    // confirmation.
    bob.expect("200");
    EXPECT_TRUE(bob.media.hears(20));
}

// His server knows who he is, and who has sent his call on.
TEST_F(CallLife, WhoHidesHimselfIsNotShown) {
    // Searches the raw bytes of the event, so a name or number is found in whichever field it
    // turns up.
    const auto shows = [](const Event& event, std::string_view secret) {
        return std::string_view(reinterpret_cast<const char*>(event.data.data()), event.data.size()).find(secret) !=
               std::string_view::npos;
    };
    alice.set(CALL_D_CFG_SIP_PAI_PRIORITY, 1u);
    // The round without hiding is the counter-check: there all three must be found, or their
    // absence in the second round would prove nothing.
    for (const bool hides : {false, true}) {
        bob.headers = {{"P-Asserted-Identity", "\"Caroline\" <sip:0307654321@example.org>"},
                       {"Diversion", std::string("<sip:0301234567@example.org>;privacy=") + (hides ? "full" : "off")}};
        if (hides) bob.headers.emplace_back("Privacy", "critical;id");
        SipLeg leg = bob.begins_call(alice_uri(), alice.address);
        const auto told = alice.next(CALL_E_EVT_CALL_INCOMING);
        ASSERT_TRUE(told);
        for (const char* secret : {"Caroline", "0307654321", "0301234567"}) EXPECT_EQ(shows(*told, secret), !hides);
        ASSERT_EQ(zan_call_end_call(told->p1), 0u);
        // The call must be gone before the next round, as a second caller hears busy while one is
        // there.
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_DESTROY));
    }
}

TEST_F(CallLife, WhoSaysNoNameIsShownByTheOneThatTheExchangeKnows) {
    bob.headers = {{"P-Asserted-Identity", "\"Robert\" <sip:peer@example.org>"}};
    SipLeg leg = bob.begins_call(alice_uri(), alice.address);
    const auto told = alice.next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(told);
    EXPECT_STREQ(told->as<CALL_S_CALL_INFO>().stCallStateInfo.acTelNum, "peer");
    EXPECT_STREQ(told->as<CALL_S_CALL_INFO>().stCallStateInfo.acDisplayName, "Robert");
}

// Plays an exchange that accepts the call and names, in its 200, who has really answered. Waiting
// for the ACK ensures that the answer has arrived before the test goes on.
void is_answered_by(const std::string& party, SipPhone& exchange) {
    const SipText invite = exchange.expect("INVITE");
    SipText answer = exchange.answer_to(invite, 200).with_body("application/sdp", exchange.description());
    exchange.send_back(invite, answer.add("P-Asserted-Identity", party));
    exchange.expect("ACK");
}

// He forwards his calls, and the exchange knows to whom.
TEST_F(CallLife, WhoAnswersInTheCalleesPlaceIsShown) {
    const std::string carol = "\"Carol\" <sip:2003@example.org>";
    const uint32_t call = alice_calls();
    is_answered_by(carol, bob);
    const auto told = alice.next(CALL_E_EVT_CALL_UPATE_REMOTEINFO);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, call);
    EXPECT_STREQ(told->as<CALL_S_CALL_INFO>().stCallStateInfo.acTelNum, "2003");
    EXPECT_STREQ(told->as<CALL_S_CALL_INFO>().stCallStateInfo.acDisplayName, "Carol");

    ASSERT_EQ(zan_call_end_call(call), 0u);
    grant(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, "*78");
    ASSERT_EQ(zan_call_set_DND_for_account(0), 0u);
    // Setting do-not-disturb dials the granted code, so the exchange sees an ordinary INVITE and
    // answers it the same way. The client didn't start this call and must not get an event about
    // it.
    is_answered_by(carol, bob);
    EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_CALL_UPATE_REMOTEINFO, 300ms)) << "the client knows of no call";
}

// The control room has a number of its own.
TEST_F(CallLife, HelpThatHasAnsweredIsNotCalledAnew) {
    const uint32_t help = alice_calls("112");
    is_answered_by("<sip:0301120@example.org>", bob);
    // By now the call carries the number 0301120 instead of 112. Recognising that help is already
    // on the line can't rest on the shown number alone.
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UPATE_REMOTEINFO));
    uint32_t again = CALL_D_INVALID_ID;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &again), 0u);
    EXPECT_NE(zan_call_emergency_call(again, "112"), 0u);
    // Holding works only on a call that still exists, which proves that the refused second attempt
    // left the first one alone.
    EXPECT_EQ(zan_call_hold_call(help), 0u) << "it goes on";
}

TEST_F(CallLife, AliceSendsBobOnToAnotherTelephone) {
    bob.begins_call(alice_uri(), alice.address);
    ASSERT_EQ(zan_call_divert_call(next_incoming_call(), "127.0.0.4"), 0u);
    // The client gave a bare address; the redirection has to carry it as a SIP URI.
    EXPECT_EQ(uri_in(bob.expect("302").header("Contact")), "sip:127.0.0.4");
}

// Its sender would believe that she has read it.
TEST_F(CallLife, ATextThatAliceIsNotShownIsRefused) {
    const auto writes = [&](const std::string& type, const std::string& text) {
        bob.send(bob.request("MESSAGE", alice_uri()).with_body(type, text), alice.address);
    };
    writes("text/plain", "I am late");
    // Plain text has no way to the client, so Bob is told with 415 that this type isn't taken. The
    // same words inside message/cpim are accepted and reported.
    bob.expect("415");
    writes("message/cpim",
           "NS: MsgExt <urn:x>\r\nMsgExt.msgType: IM\r\nMsgExt.msgSort: 1\r\ncontent-type: text/plain\r\n"
           "content-transfer-encoding: binary\r\n\r\nI am late");
    bob.expect("200");
    EXPECT_TRUE(alice.next(CALL_E_EVT_UM_MSG_NOTIFY));
}

TEST_F(CallLife, AliceRefusesBob) {
    bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    zan_call_end_call(call);
    EXPECT_GE(bob.expect("486").status(), 400);
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
}

TEST_F(CallLife, BobGivesUpBeforeAliceAnswers) {
    SipLeg leg = bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    // A CANCEL is matched to its INVITE by the headers they share, so it is made from a copy. Only
    // the method, the CSeq line and the body change; the number 1 in CSeq must be that of the
    // INVITE.
    SipText cancel = leg.last_invite;
    // INVITE has six letters, and exactly those are replaced at the beginning of the start line.
    cancel.start.replace(0, 6, "CANCEL");
    cancel.set("CSeq", "1 CANCEL").with_body("", "");
    bob.send(cancel, alice.address);
    // The INVITE gets its own final answer, 487, apart from any answer to the CANCEL.
    bob.expect("487");
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
}

TEST_F(CallLife, ASecondCallerHearsBusyWhileAliceTalks) {
    SipLeg leg;
    const uint32_t call = alice_reaches(leg);
    bob.begins_call(alice_uri(), alice.address);
    // The second caller is turned away without the client's doing. It learns of that by a separate
    // event, and the story of the first call stays as if nobody had rung.
    bob.expect("486");
    const auto refused = alice.next(CALL_E_EVT_LOCAL_END_CALL_RESULT);
    ASSERT_TRUE(refused);
    EXPECT_EQ(refused->as<CALL_S_CALL_INFO>().stCallStateInfo.ulCause, 4u);
    leg.hangs_up();
    EXPECT_EQ(rest_of(call), (Story{ended, destroyed}));
}

}  // namespace
}  // namespace zan::test
