// What a company's telephone system does for Alice, each service from her first touch to its one result.

#include "calls/exchange_test.h"
#include "zan_call/conferences.h"
#include "zan_call/config.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

// Alice is the telephone under test and is driven through the zan_call functions, while Bob plays
// the server as well as the far ends. A step usually runs in this order: call a function, let Bob
// read and answer the SIP message, then wait for Alice's event. ASSERT guards what later lines
// build on, EXPECT what they can do without.
class TelephoneSystem : public Exchange {
protected:
    // The id comes back through the pointer. If creation fails, the check is recorded and the
    // invalid id is returned, so the test goes on and its next call gets that id. ASSERT can't
    // stand here, because it needs a function that returns void.
    uint32_t new_call(uint32_t shared_line = 0, uint32_t line = 0) {
        uint32_t call = CALL_D_INVALID_ID;
        EXPECT_EQ(zan_call_create_callid(0, shared_line, line, &call), 0u);
        return call;
    }

    // The number that the system hears, as a person would read it.
    static std::string dialled(const SipText& invite) {
        // Skips the four characters of "sip:" and takes what stands before the "@". In
        // "sip:%2366701@host" the "@" is at 12, so eight characters remain: "%2366701".
        std::string number = invite.uri().substr(4, invite.uri().find('@') - 4);
        // A "#" may not stand bare in a SIP URI, so it travels as "%23". Each round shortens the
        // text by two characters, so the loop ends: "*7280%23" becomes "*7280#". Other escapes
        // stay as they are.
        for (size_t hash; (hash = number.find("%23")) != number.npos;) number.replace(hash, 3, "#");
        return number;
    }
    // Plays one whole call from Bob's side and returns what Alice dialled for it. It waits for the
    // end of the call too, so that the next case in a loop starts without the events of this one.
    std::string talks_to() {
        SipLeg leg = bob.takes_call();
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
        leg.hangs_up();
        EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_DESTROY));
        return dialled(leg.last_invite);
    }
    // Takes one event of this kind and compares its call. If none comes, or it belongs to another
    // call, the result is false, and an event taken for the wrong call isn't put back.
    bool hears_of(uint32_t event, uint32_t call) {
        const auto told = alice.next(event);
        return told && told->p1 == call;
    }
};

TEST_F(TelephoneSystem, IsReachedByCodes) {
    // A service may have two codes, and the second is the counterpart of the first. Fetching a
    // parked call uses the second one: "#66" and the place "701" make "#66701".
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, "*66", "#66");
    grant(CALL_E_SERVICE_RIGHT_TYPE_DESIGNATE_CALLPARK, "*67");
    // Signing in to a hunt group puts the group between the code and a closing "#": "*72", "80"
    // and "#" make "*7280#". Signing out does the same with "#72".
    grant(CALL_E_SERVICE_RIGHT_TYPE_HUNTGROUP, "*72", "#72");
    grant(CALL_E_SERVICE_RIGHT_TYPE_GROUPPICKUP, "*11");
    grant(CALL_E_SERVICE_RIGHT_TYPE_ABBRDIAL, "**");
    call_s_service_param numbers{};
    copy_text(numbers.abbrdial, "**");
    alice.set(CALL_D_CFG_SERVPARAM, numbers);
    // The second number is the telephone that rings, and it is the one dialled after the pickup
    // code: "*11" and "3001" make "*113001". The first number isn't dialled.
    const CALL_S_GROUP_RING ring{"2001", "3001"};
    // The functions are stored, not run, while the table is built. So new_call makes each call
    // only when its case has its turn, and no two cases have calls open together.
    const struct {
        std::function<uint32_t()> asks;
        const char* dials;
    } cases[] = {
        {[&] { return zan_call_get_callpark(new_call(), 0, "701"); }, "#66701"},
        {[&] { return zan_call_huntgroup_signin(new_call(), "80"); }, "*7280#"},
        {[&] { return zan_call_huntgroup_signout(new_call(), "80"); }, "#7280#"},
        {[&] { return zan_call_abbrdial_Call(new_call(), 0, "5"); }, "**5"},
        {[&] { return zan_call_group_pickup_ex(new_call(), 0, &ring); }, "*113001"},
        {[&] { return zan_call_intercom_call(new_call(), "2005"); }, "2005"},
    };
    for (const auto& [asks, dials] : cases) {
        // The code only has to be accepted here. What was really dialled is seen by talks_to,
        // which also ends the call. The expected number is printed on failure to tell which case
        // it was.
        EXPECT_EQ(asks(), 0u) << dials;
        EXPECT_EQ(talks_to(), dials);
    }
}

TEST_F(TelephoneSystem, HearsWhatACodeIsAbout) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_GROUPPICKUP, "*11");
    const CALL_S_GROUP_RING ring{"2001", "3001"};
    EXPECT_EQ(zan_call_group_pickup_ex(new_call(), 0, &ring), 0u);
    SipText invite = bob.expect("INVITE");
    // The dialled code names only the ringing telephone, 3001. The caller, 2001, is told in this
    // header, as a URI at the server's host.
    EXPECT_EQ(invite.header("Call-Info"), "<sip:2001@" + bob.host + ">;purpose=pickup");
    // The refusal ends this INVITE, so the next one Bob reads belongs to the call alert.
    bob.reply(invite, 404, "Not Found");

    constexpr uint32_t call_alert_on = 51;
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALL_ALERT, "*90");
    call_s_ipt_data service{};
    service.enIPTServiceType = call_alert_on;
    // In SIP a line break ends a header. Sent as written, this text would add a header "X" of the
    // user's own making, so the two characters of the break have to go and the rest is joined
    // together.
    copy_text(service.data.callback.number, "Back at three\r\nX: y");
    ASSERT_EQ(zan_call_set_IPTservice_for_accout(0, &service), 0u);
    invite = bob.expect("INVITE");
    EXPECT_EQ(invite.header("Subject"), "Back at threeX: y") << "one header, whatever the user writes";
    bob.reply(invite, 403, "Forbidden");
}

TEST_F(TelephoneSystem, LearnsWhyACallIsRefusedAndTellsIt) {
    const SipLeg caller = bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    // The cause given by the application isn't the number on the wire: cause 2 goes out as status
    // 486 with detail=3. The second half of the test sends the same header back and expects cause
    // 2 again.
    ASSERT_EQ(zan_call_end_call_with_cause(call, 2), 0u);
    const SipText refusal = bob.expect("486");
    EXPECT_EQ(refusal.header("Reason"), "SIP;cause=486;detail=3");

    // Uses up what is left of the first call, so that its events aren't taken for those of the
    // second.
    rest_of(call);

    const uint32_t refused = alice_calls();
    const SipText invite = bob.expect("INVITE");
    SipText answer = bob.answer_to(invite, 486, "Busy Here");
    // Bob repeats the very header that Alice wrote, so this checks that she reads her own format,
    // without the test having to know more about it.
    bob.send_back(invite, answer.add("Reason", refusal.header("Reason")));
    rest_of(refused);
    // The field belongs to the fixture, not to this test, so it is read only after rest_of has
    // followed the refused call to its end.
    EXPECT_EQ(end.ulCause, 2u);
}

TEST_F(TelephoneSystem, ParksACallAtAPlaceWhileItWaits) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_DESIGNATE_CALLPARK, "*67");
    SipLeg talk;
    const uint32_t call = alice_reaches(talk);
    ASSERT_EQ(zan_call_direct_callpark(call, "701"), 0u);
    // Parking first puts the talk on hold. The same Call-ID shows that this INVITE belongs to the
    // existing call and isn't a new one.
    EXPECT_EQ(talk.is_asked("recvonly").header("Call-ID"), talk.call_id);
    // The order to park goes out as a second call of its own, which dials the code, a "*" and the
    // place: "*67", "*" and "701" make "*67*701".
    SipLeg order = bob.takes_call();
    EXPECT_EQ(dialled(order.last_invite), "*67*701");
    order.hangs_up();
    talk.hangs_up();
    // Two calls end here, the order and the talk, and their events may come in either order. If
    // the first look takes the event of the order, the second finds that of the talk.
    EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_DESTROY, call) || hears_of(CALL_E_EVT_CALL_DESTROY, call));
}

TEST_F(TelephoneSystem, CallsForHelpAlsoWithoutAnAccountAndTellsWhereItStands) {
    // Makes one emergency call, lets Bob refuse it and returns its INVITE for a look at the
    // headers. It has to wait for the end of the call, or the next emergency call would meet one
    // still open.
    const auto calls_for_help = [&] {
        const uint32_t call = new_call();
        EXPECT_EQ(zan_call_emergency_call(call, "112"), 0u);
        SipText invite = bob.expect("INVITE");
        EXPECT_EQ(dialled(invite), "112");
        bob.reply(invite, 486, "Busy Here");
        EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_DESTROY, call)) << "until then it is called already";
        return invite;
    };
    EXPECT_EQ(calls_for_help().header("P-Access-Network-Info"), "") << "nobody has asked for it";
    // Where it stands may have changed since the start.
    alice.set(CALL_D_CFG_LBS_ENABLE, 1u);
    // The two parts are joined with a colon in the header: "switch 7" and "port 3" make "switch
    // 7:port 3". They are set after the first call, so the second shows that they are read for
    // each call and not just at the start.
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_LBS_CHASSISID, "switch 7"), 0u);
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_LBS_PORTID, "port 3"), 0u);
    constexpr char place[] = "IEEE-802.3; eth-location=\"switch 7:port 3\"";
    EXPECT_EQ(calls_for_help().header("P-Access-Network-Info"), place);

    ASSERT_EQ(zan_call_deregister_for_account(0), 0u);
    // Earlier registration events may still be queued, so they are read until one says state 0.
    // Only then is it certain that the last emergency call is made without a registered account.
    while (alice.next_registration().state != 0) {
    }
    const SipText invite = calls_for_help();
    EXPECT_EQ(invite.header("Priority"), "emergency");
    EXPECT_EQ(invite.header("P-Access-Network-Info"), place);
}

// Some say it in their notices alone, and need to hear it with the hold: else nobody else can take the call over.
TEST_F(TelephoneSystem, SaysLaterOnWhichOfTheSharedLinesACallIs) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, "");
    ASSERT_EQ(zan_call_SCA_sub_state(0), 0u);
    // The notices are sent within this subscription, so it has to be there before Bob can tell
    // anything about the lines.
    const SipText states = subscribed("call-info");
    SipLeg talk = bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    ASSERT_EQ(zan_call_accept_call(call, 0), 0u);
    bob.is_answered(talk);
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));

    const std::string place = "<sip:" + bob.host + ">;appearance-index=";
    SipText news = notice_for(states);
    // The notice lists two active lines, and only the second carries the address of Bob's end of
    // this talk. Alice has to find her line by that address: taking the first active one would
    // give 1 in place of 2.
    news.add("Call-Info", place + "1;appearance-state=active;appearance-uri=\"<sip:3001@x>\"");
    news.add("Call-Info", place + "2;appearance-state=active;appearance-uri=\"<" + uri_in(talk.local) + ">\"");
    notifies(news);
    ASSERT_EQ(zan_call_hold_call(call), 0u);
    // The incoming INVITE named no line, so the 2 in the hold can only come from the notice.
    EXPECT_EQ(talk.is_asked("recvonly").header("Call-Info"), place + "2");
}

TEST_F(TelephoneSystem, KeepsColleaguesFromACallThatIsHeldPrivately) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, "");
    // These headers go into Bob's INVITE, so they must be set before begins_call. Here Alice knows
    // her line from the start and needs no notice.
    bob.headers = {{"Call-Info", "<sip:" + bob.host + ">;appearance-index=2"}};
    SipLeg talk = bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    ASSERT_EQ(zan_call_accept_call(call, 0), 0u);
    bob.is_answered(talk);
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    // Gives an empty text when the header names no state, which is how an ordinary unhold is told
    // from a private hold below.
    const auto state = [](const SipText& invite) { return value_in(invite.header("Call-Info"), "appearance-state"); };

    ASSERT_EQ(zan_call_private_hold_call(call), 0u);
    EXPECT_EQ(state(talk.is_asked("recvonly")), "held-private");
    EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_HOLD_SUCCESS, call));

    // She changes her mind before he has answered.
    ASSERT_EQ(zan_call_unhold_call(call), 0u);
    // This INVITE is left unanswered on purpose. SIP allows no second INVITE in a dialog while one
    // is open, so the private hold asked for next can't go out at once and has to be remembered.
    const SipText back = bob.expect("INVITE");
    EXPECT_EQ(state(back), "");
    ASSERT_EQ(zan_call_private_hold_call(call), 0u);
    // Only this answer closes the open INVITE and makes room for the hold. If the wish had been
    // dropped, Bob would wait in vain for the held-private state.
    bob.send_back(back, bob.answer_to(back, 200).with_body("application/sdp", bob.description()));
    EXPECT_EQ(state(talk.is_asked("recvonly")), "held-private");

    // Or while he thinks about something else.
    ASSERT_EQ(zan_call_unhold_call(call), 0u);
    talk.is_asked();
    EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_UNHOLD_SUCCESS, call));
    // The same wait, but the open INVITE is now a plain renewal and not an unhold, so the hold
    // must be remembered whatever the open one was for.
    ASSERT_EQ(zan_call_reinvite(call), 0u);
    const SipText question = bob.expect("INVITE");
    ASSERT_EQ(zan_call_private_hold_call(call), 0u);
    bob.send_back(question, bob.answer_to(question, 200).with_body("application/sdp", bob.description()));
    EXPECT_EQ(state(talk.is_asked("recvonly")), "held-private");
}

TEST_F(TelephoneSystem, LetsSeveralTelephonesShareALine) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, "");
    ASSERT_EQ(zan_call_SCA_sub_state(0), 0u);
    const SipText states = subscribed("call-info");
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CALLINFO_SUB_SUCCESS));
    SipText news = notice_for(states);
    // The quoted address holds escaped quotes and angle brackets of its own. A reader that stops
    // at the first inner quote or bracket would cut the entry short.
    news.add("Call-Info", "<sip:" + bob.host +
                              ">;appearance-index=2;appearance-state=active;appearance-uri=\"\\\"Eve\\\" "
                              "<sip:3001@x>\"");
    notifies(news);
    const auto told = alice.next(CALL_E_EVT_CALL_CALLINFO_NOTIFY);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, 1u);
    EXPECT_EQ(told->as<CALL_S_SCA_LINE_INFO>().ulAppearanceIndex, 2u);
    // The word "active" reaches the application as the number 4.
    EXPECT_EQ(told->as<CALL_S_SCA_LINE_INFO>().ulAppearanceState, 4u);

    // Alice takes the third line, and calls on it.
    ASSERT_EQ(zan_call_SCA_offhook(0, 3), 0u);
    // Before she may call on a shared line, Alice reserves it with a subscription that names its
    // index. Bob's notice confirms this, and only after the success event is the call made.
    const SipText seize = subscribed("line-seize");
    EXPECT_EQ(value_in(seize.header("Call-Info"), "appearance-index"), "3");
    notifies(notice_for(seize));
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_LINESEIZE_SUCCESS));
    // The first argument marks the call as one on a shared line and the second is the line, the
    // same 3 that was reserved. The INVITE has to name it again.
    const uint32_t own_call = new_call(1, 3);
    EXPECT_EQ(zan_call_start_call_bycallid(own_call, 0, "2001"), 0u);
    SipLeg talk = bob.takes_call();
    EXPECT_EQ(value_in(talk.last_invite.header("Call-Info"), "appearance-index"), "3");

    // Eve takes the call that waits here: its end makes the line no free one.
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    EXPECT_EQ(zan_call_hold_call(own_call), 0u);
    EXPECT_EQ(value_in(talk.is_asked("recvonly").header("Call-Info"), "appearance-index"), "3");
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    SipText taken = notice_for(states);
    notifies(taken.add("Call-Info", "<sip:" + bob.host + ">;appearance-index=3;appearance-state=active"));
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CALLINFO_NOTIFY));
    talk.hangs_up();
    // Collects what comes up to the end of the call, so the check covers the time in which a false
    // report about the line would appear.
    for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_CALL_CALLINFO_NOTIFY});

    // And one that comes in rings on its line.
    SipText invite = bob.begins_call(alice_uri(), "127.0.0.1", 9).last_invite;
    // The leg sent its own INVITE to another port, not to Alice. This copy gets the line number
    // first and is then sent to her by hand.
    invite.add("Call-Info", "<sip:" + bob.host + ">;appearance-index=2");
    bob.send(invite, alice.address);
    const auto rings = alice.next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(rings);
    EXPECT_EQ(rings->as<CALL_S_CALL_INFO>().bIsShareLine, 1u);
    EXPECT_EQ(rings->as<CALL_S_CALL_INFO>().ulSCALineID, 2u);

    // Where Eve talks, as the server said: the end of the ringing here makes the line no free one.
    SipText cancel = invite;
    // "INVITE" and "CANCEL" both have six letters, so the replacement leaves the address and
    // version in the start line untouched.
    cancel.start.replace(0, 6, "CANCEL");
    // A CANCEL must repeat the sequence number of the INVITE it stops and change only the method.
    // stoi reads the leading digits and ignores the rest, so "1 INVITE" gives "1 CANCEL". The body
    // is dropped, since a CANCEL offers no media.
    cancel.set("CSeq", std::to_string(std::stoi(invite.header("CSeq"))) + " CANCEL").with_body("", "");
    bob.send(cancel, alice.address);
    for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_CALL_CALLINFO_NOTIFY});

    // Nor does it when Alice is refused there.
    EXPECT_EQ(zan_call_start_call_bycallid(new_call(1, 2), 0, "2001"), 0u);
    bob.reply(bob.expect("INVITE"), 486, "Busy Here");
    for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_CALL_CALLINFO_NOTIFY});
}

TEST_F(TelephoneSystem, LetsHerJoinAColleagueWhoTalksOnAndLeave) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, "");
    ASSERT_EQ(zan_call_SCA_sub_state(0), 0u);
    SipText news = notice_for(subscribed("call-info"));
    notifies(news.add("Call-Info", "<sip:" + bob.host + ">;appearance-index=2;appearance-state=active"));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CALLINFO_NOTIFY));

    const uint32_t call = new_call(1, 2);
    ASSERT_EQ(zan_call_SCA_insert(call), 0u);
    bob.takes_call();
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
    // Only Alice's call ends here. The talk she joined goes on, so the line keeps the state that
    // the server gave it.
    ASSERT_EQ(zan_call_end_call(call), 0u);
    for (const Event& event : alice.all_until(CALL_E_EVT_CALL_DESTROY))
        EXPECT_NE(event.id, uint32_t{CALL_E_EVT_CALL_CALLINFO_NOTIFY}) << "the line isn't free";
}

TEST_F(TelephoneSystem, TakesACallToTheMobileTelephone) {
    SipLeg talk;
    const uint32_t call = alice_reaches(talk);
    ASSERT_EQ(zan_call_mobile_extend_call(call, "0170"), 0u);
    const SipText refer = bob.expect("REFER");
    EXPECT_NE(refer.header("Refer-To").find("0170"), std::string::npos);
    // The 202 says only that the request was taken, not that the mobile telephone has answered.
    // The result comes later in a NOTIFY, and meanwhile the call must still obey, as the hold
    // shows.
    bob.reply(refer, 202, "Accepted");
    EXPECT_EQ(zan_call_hold_call(call), 0u) << "it may ring there for a minute";
    SipText done = talk.request("NOTIFY");
    done.add("Event", "refer").add("Subscription-State", "terminated;reason=noresource");
    // The outcome is the status line in this body. The "200 OK" in it, not the reason in the
    // header, is what makes it a success.
    talk.sends(done.with_body("message/sipfrag", "SIP/2.0 200 OK\r\n"));
    EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, call));
}

TEST_F(TelephoneSystem, RecordsACall) {
    SipLeg talk;
    const uint32_t call = alice_reaches(talk);
    // The order of the cases matters. The refused "on" leaves the call unrecorded, so it can be
    // asked again. The accepted one then gives "off" something to stop.
    const struct {
        uint32_t (*asks)(uint32_t);
        const char* order;
        int answer;
        uint32_t told;
    } cases[] = {
        {zan_call_server_recordcall_on, "on", 403, CALL_E_EVT_CALL_RECORD_FAILED},
        {zan_call_server_recordcall_on, "on", 200, CALL_E_EVT_CALL_RECORD_SUCCESS},
        {zan_call_server_recordcall_off, "off", 200, CALL_E_EVT_CALL_UNRECORD_SUCCESS},
    };
    for (const auto& [asks, order, answer, told] : cases) {
        if (asks == zan_call_server_recordcall_off) {  // also while Bob waits
            ASSERT_EQ(zan_call_hold_call(call), 0u);
            // The hold has to be finished before "off" is asked, so Bob answers it and Alice hears
            // of it first. Otherwise its INVITE would still be open during the INFO.
            talk.is_asked("recvonly");
            ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
        }
        ASSERT_EQ(asks(call), 0u);
        const SipText info = bob.expect("INFO");
        EXPECT_EQ(info.header("Record"), order);
        bob.reply(info, answer);
        EXPECT_TRUE(hears_of(told, call)) << order << ' ' << answer;
    }
}

TEST_F(TelephoneSystem, RecordsACallWhileItsFarEndThinksAboutPicturesAndStopsWhenTheUserThinksBetterOfIt) {
    SipLeg talk;
    const uint32_t call = alice_reaches(talk);
    ASSERT_EQ(zan_call_add_video(call), 0u);
    // A 100 is no final answer, so the INVITE for video stays open for the rest of the test. An
    // INFO isn't bound by the rule that allows one open INVITE at a time, so recording needn't
    // wait for it.
    bob.reply(bob.expect("INVITE"), 100, "Trying");
    ASSERT_EQ(zan_call_server_recordcall_on(call), 0u);
    const SipText on = bob.expect("INFO");
    // Asked while "on" is still unanswered. The second wish mustn't be lost or cancel the first:
    // both INFOs go out, and Alice hears of the start and then of the stop.
    ASSERT_EQ(zan_call_server_recordcall_off(call), 0u);
    bob.reply(on, 200);
    EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_RECORD_SUCCESS, call));
    const SipText off = bob.expect("INFO");
    EXPECT_EQ(off.header("Record"), "off");
    bob.reply(off, 200);
    EXPECT_TRUE(hears_of(CALL_E_EVT_CALL_UNRECORD_SUCCESS, call));
}

TEST_F(TelephoneSystem, TellsOfWaitingMessagesAndRingingColleagues) {
    grant(CALL_E_SERVICE_RIGHT_TYPE_VOICE_MAIL, "");
    const SipText mailbox = subscribed("message-summary");
    // The counts stand as new/old, with the urgent ones in brackets: "2/8 (1/0)" means two new,
    // eight old and one new urgent message.
    notifies(mailbox, "Messages-Waiting: yes\r\nVoice-Message: 2/8 (1/0)\r\n", "application/simple-message-summary");
    const auto waiting = alice.next(CALL_E_EVT_SIPACCOUNT_WMI);
    ASSERT_TRUE(waiting);
    const CALL_S_MSG_SUMMARY voice = waiting->as<CALL_S_MSG_WAIT_INFO>().astSummary[0];
    EXPECT_EQ(voice.ulNewMsg, 2u);
    EXPECT_EQ(voice.ulOldMsg, 8u);
    EXPECT_EQ(voice.ulNewUrgentMsg, 1u);

    // Sends one pickup notice as the server would and waits for Alice's 200 before looking for the
    // event.
    const auto colleague = [this](const char* type) {
        bob.send(bob.request("MESSAGE", alice_uri())
                     .with_body("application/xml",
                                std::string("<group-pickup caller=\"2001\" ringing=\"3001\" type=\"") + type + "\"/>"),
                 alice.address);
        bob.expect("200");
        return alice.next(CALL_E_EVT_PICKUP_NOTIFY);
    };
    for (const char* type : {"1", "0"}) {
        const auto tip = colleague(type);
        ASSERT_TRUE(tip);
        // The type attribute arrives as p1 with its value unchanged, both for "1" and for "0".
        EXPECT_EQ(std::to_string(tip->p1), type);
        EXPECT_STREQ(tip->as<CALL_S_GROUP_RING>().ring, "3001");
    }
}

TEST_F(TelephoneSystem, ShowsWhetherColleaguesTalkAndWhenTheyAreFree) {
    ASSERT_EQ(zan_call_subscribe_contact(0, 0, "2001"), 0u);
    ASSERT_EQ(zan_call_subscribe_contact(0, 0, "2002"), 0u);
    // Declarations in one statement are carried out from left to right, so the first subscription
    // read is the one for 2001 and the second that for 2002.
    const SipText first = subscribed("dialog"), second = subscribed("dialog");
    EXPECT_NE(first.uri().find("2001"), std::string::npos);
    EXPECT_TRUE(alice.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY));
    notifies(second, "<dialog-info entity=\"sip:2002@x\"><dialog><state>confirmed</state></dialog></dialog-info>",
             "application/dialog-info+xml");
    const auto talks = alice.next(CALL_E_EVT_ONLINESTATE_NOTIFY_INFO);
    ASSERT_TRUE(talks);
    // The data may be shorter than the whole structure, so the first entry is read where it begins
    // instead of viewing the event as a full chunk. The number stands at the start of an entry.
    EXPECT_STREQ(reinterpret_cast<const char*>(talks->data.data()) + offsetof(CALL_S_ONLINE_STATE_CHUNK, astState),
                 "2002");

    ASSERT_EQ(zan_call_unsubscribe_contact(0, "2001"), 0u);
    // Unsubscribing is a SUBSCRIBE within the old dialog that lasts zero seconds. With a new
    // Call-ID the server would not connect it to the first one.
    const SipText last = subscribed("dialog");
    EXPECT_EQ(last.header("Call-ID"), first.header("Call-ID"));
    EXPECT_EQ(last.header("Expires"), "0");

    ASSERT_EQ(zan_call_subcribe_acbcall(0, 0, "2003"), 0u);
    const SipText busy = subscribed("call-completion");
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_ACBCALL_ACTIVE_SUCCESS));
    // The address contains the word "ready" while the state is queued. Searching the whole body
    // for the word would tell Alice too early, so the state line itself has to be read.
    notifies(busy, "state: queued\r\nURI: sip:ready@x\r\n", "application/call-completion");
    EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_CALL_ACBCALL_REQ, 200ms));
    notifies(busy, "state: ready\r\n", "application/call-completion");
    const auto free = alice.next(CALL_E_EVT_CALL_ACBCALL_REQ);
    ASSERT_TRUE(free);
    EXPECT_STREQ(reinterpret_cast<const char*>(free->data.data()), "2003");
    // 2003 was already reported as free, so the same news again must not cause a second request to
    // call.
    notifies(busy, "state: ready\r\n", "application/call-completion");  // as after each renewal
    EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_CALL_ACBCALL_REQ, 200ms));

    notifies(notice_for(busy).set("Subscription-State", "terminated;reason=timeout"));  // 2003 talks on and on
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_ACBCALL_TIMEOUT));
    // Reads until nothing has come for 1200 ms. A call-completion message passes only with the old
    // Call-ID, as a repeat, since a new Call-ID would mean that Alice had subscribed again.
    while (const auto message = bob.next(1200ms))  // nobody asks anew; others may repeat what they have asked
        EXPECT_TRUE(message->header("Event") != "call-completion" ||
                    message->header("Call-ID") == busy.header("Call-ID"));
}

TEST_F(TelephoneSystem, ShowsNoOldStateOfWhomItMayNotWatchAnyMore) {
    ASSERT_EQ(zan_call_subscribe_contact(0, 0, "2001"), 0u);
    const SipText lamp = subscribed("dialog");
    EXPECT_TRUE(alice.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY));
    notifies(lamp, "<dialog-info entity=\"sip:2001@x\"><dialog><state>confirmed</state></dialog></dialog-info>",
             "application/dialog-info+xml");
    EXPECT_TRUE(alice.next(CALL_E_EVT_ONLINESTATE_NOTIFY_INFO));
    call_s_contact_status colleague{0, "2001", 0};
    EXPECT_EQ(zan_call_get_contact_status(1, &colleague), 0u);
    // The unknown 2002 stands first on purpose. The function reports a failure, yet it must go on
    // and fill in 2001 behind it.
    call_s_contact_status both[] = {{0, "2002", 0}, {0, "2001", 0}};
    EXPECT_NE(zan_call_get_contact_status(2, both), 0u) << "nobody watches 2002";
    EXPECT_EQ(both[1].status, colleague.status);

    notifies(notice_for(lamp).set("Subscription-State", "terminated;reason=rejected"));
    const auto told = alice.next(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY);
    ASSERT_TRUE(told);
    // p2 is zero for a subscription that works and something else for one that failed, as here
    // after the rejection.
    EXPECT_NE(told->p2, 0u);
    // The last known state was a confirmed call. It mustn't be handed out any more, because nobody
    // keeps it up to date now.
    EXPECT_NE(zan_call_get_contact_status(1, &colleague), 0u);
}

TEST_F(TelephoneSystem, TellsOfAllColleaguesAtOnce) {
    const CALL_S_BLF_ENTRY colleagues[] = {{0, "2001", 0}, {0, "2002", 0}};
    // The list has to be set before subscribing, since its numbers travel in the body of the
    // SUBSCRIBE.
    ASSERT_EQ(zan_call_set_blflist(2, colleagues), 0u);
    ASSERT_EQ(zan_call_subscriber_RLS(0), 0u);
    const SipText list = subscribed("dialog");
    EXPECT_NE(list.header("Supported").find("eventlist"), std::string::npos);
    for (const char* number : {"2001", "2002"})
        EXPECT_NE(list.body.find("<entry uri=\"sip:" + std::string(number) + "@" + bob.host), std::string::npos);
    const auto told = alice.next(CALL_E_EVT_SUB_RLS_RESULT_NOTIFY);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p2, 0u);

    // Builds one part of the multipart body, opened by the boundary "--x" and with headers of its
    // own. The closing "--x--" is added once, after the last part.
    const auto part = [](const std::string& number, const std::string& state) {
        return "--x\r\nContent-Type: application/dialog-info+xml\r\n\r\n<dialog-info entity=\"sip:" + number +
               "@x\"><dialog><state>" + state + "</state></dialog></dialog-info>\r\n";
    };
    notifies(list,
             "--x\r\nContent-Type: application/rlmi+xml\r\n\r\n<list/>\r\n" + part("2001", "terminated") +
                 part("2002", "confirmed") + "--x--\r\n",
             "multipart/related;type=\"application/rlmi+xml\";boundary=x");
    const auto news = alice.next(CALL_E_EVT_ONLINESTATE_NOTIFY_INFO);
    ASSERT_TRUE(news);
    CALL_S_ONLINE_STATE_CHUNK chunk{};
    // Copies no more than the event holds and no more than the chunk can take. The chunk starts
    // zeroed, so entries that weren't sent stay empty.
    std::memcpy(&chunk, news->data.data(), std::min(news->data.size(), sizeof chunk));
    EXPECT_STREQ(chunk.astState[0].acNumber, "2001");
    // A dialog that is terminated means a free colleague, state 1, and a confirmed one a talking
    // colleague, state 2.
    EXPECT_EQ(chunk.astState[0].ucState, 1u);
    EXPECT_STREQ(chunk.astState[1].acNumber, "2002");
    EXPECT_EQ(chunk.astState[1].ucState, 2u);

    ASSERT_EQ(zan_call_unsubscriber_RLS(0), 0u);
    EXPECT_EQ(subscribed("dialog").header("Expires"), "0");
}

TEST_F(TelephoneSystem, LearnsWhatTheOwnerOfTheTelephoneDoes) {
    constexpr uint32_t is_busy = 2;
    // Answers a publication with a tag and a lifetime of 600 seconds. The tag is what the next
    // PUBLISH must name to refer to this state.
    const auto accepts = [this](const char* tag) {
        SipText publication = bob.expect("PUBLISH");
        SipText answer = bob.answer_to(publication, 200);
        bob.send_back(publication, answer.add("SIP-ETag", tag).set("Expires", "600"));
        return publication;
    };
    ASSERT_EQ(zan_call_publish_setting_status(0, is_busy), 0u);
    const SipText first = accepts("one");
    EXPECT_EQ(first.header("Event"), "presence");
    EXPECT_NE(first.body.find("<basic>open</basic>"), std::string::npos);
    EXPECT_NE(first.body.find("<rpid:busy"), std::string::npos);

    std::this_thread::sleep_for(200ms);  // the answer arrives
    // Moves the timers on by the whole lifetime, so the refresh must be due by now. It works only
    // if the answer has already been handled, as the timer depends on it.
    timers::advance(600s);
    SipText refresh = bob.expect("PUBLISH");
    // A refresh names the tag and carries no body, because the server still has the state.
    EXPECT_EQ(refresh.header("SIP-If-Match"), "one");
    EXPECT_EQ(refresh.body, "");
    // 412 means that the server doesn't know the tag. Refreshing again would be useless, so Alice
    // has to publish the full body anew, and gets a new tag for it.
    bob.reply(refresh, 412, "Conditional Request Failed");
    EXPECT_EQ(accepts("two").body, first.body) << "the server had forgotten it";

    std::this_thread::sleep_for(200ms);
    ASSERT_EQ(zan_call_deregister_for_account(0), 0u);
    const SipText last = bob.expect("PUBLISH");
    // The removal must name the latest tag, "two", and not the forgotten "one". The pause above
    // gives that answer time to arrive.
    EXPECT_EQ(last.header("SIP-If-Match"), "two");
    EXPECT_EQ(last.header("Expires"), "0");
}

TEST_F(TelephoneSystem, IsAskedForAddressBooksAndTheOwnMeetingRoom) {
    // Passes over INFOs about other events without answering them, and answers the first that
    // fits. If none comes, expect returns an empty message and the loop ends quietly; the missing
    // event then fails the test.
    const auto answers = [this](const char* event, const std::string& xml) {
        for (SipText info = bob.expect("INFO"); !info.start.empty(); info = bob.expect("INFO")) {
            if (info.header("Event") != event) continue;
            bob.send_back(info, bob.answer_to(info, 200).with_body("application/xml", xml));
            return;
        }
    };
    // Must be switched on before registering, because the request for the directory follows the
    // registration.
    alice.set(CALL_D_CFG_SIP_ENABLE_CORPORATE_DIRECTORY, 1u);
    ASSERT_EQ(zan_call_register_for_account(0), 0u);
    answers("corporate-directory",
            R"(<directory><server type="ftp" address="10.0.0.9" user="books" password="p"/></directory>)");
    const auto books = alice.next(CALL_E_EVT_NETADDR_NOTIFY_INFO);
    ASSERT_TRUE(books);
    EXPECT_STREQ(books->as<CALL_S_NET_ADDRESS>().acAddress, "10.0.0.9");
    timers::advance(24h);
    // This answer holds an access number and no server, so Alice gets a different event from the
    // one before. What the server sends decides which it is.
    answers("corporate-directory", R"(<directory><access number="0800"/></directory>)");
    const auto numbers = alice.next(CALL_E_EVT_ACCESSNUM_NOTIFY_INFO);
    ASSERT_TRUE(numbers) << "asked again once a day";
    EXPECT_STREQ(numbers->as<CALL_S_ACCESS_NUM>().acAccessNum, "0800");

    ASSERT_EQ(zan_call_get_vmr(0), 0u);
    answers("meeting-room", R"(<meeting-room number="8800" chair-password="1&amp;2" guest-password="3"/>)");
    const auto room = alice.next(CALL_E_EVT_VMR_NOTIFY_INFO);
    ASSERT_TRUE(room);
    EXPECT_STREQ(room->as<CALL_S_VMR_INFO>().acAccessNum, "8800");
    // The ampersand is escaped in the XML and must reach the application as a plain character.
    EXPECT_STREQ(room->as<CALL_S_VMR_INFO>().acChairmanPwd, "1&2");
}

}  // namespace
}  // namespace zan::test
