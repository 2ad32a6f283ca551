/*
 * Plays whole SIP calls over local addresses between the stack and scripted far ends, and checks
 * both sides of each step. A test drives the stack through the sip functions with
 * alice.connection, or lets a far end send something. It then compares the messages that reach
 * that far end, and the reports that Alice gets as strings, with what it expects. Waits of seconds
 * or minutes are made by alice.pass instead of being sat out, so a timer has to be running before
 * time is moved on. The fixture brings a call to the point where most tests begin.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <malloc.h>

#include "common/text.h"
#include "support/clocks.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

// Alice is the stack, Bob somebody else's telephone, which she calls directly or which calls her.
struct Call : testing::Test {
    // Two values name a call: alice.connection is what the sip functions take, alice.last_call is
    // the number found in the reports. Both belong to the latest call, so a test with two calls
    // must save the first connection before it places the second. Numbers begin at 7001 in each
    // test.
    Telephone alice;
    SipPhone bob;

    SipLeg alice_calls_bob() {
        alice.call(bob.host, CallAim::ip_address);
        SipLeg call = bob.takes_call();
        // The number is taken from last_call, so the helper also works for a call that isn't the
        // first of its test.
        EXPECT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
        return call;
    }
    // She asks him by UPDATE, each minute, whether he is still there.
    SipLeg alice_calls_bob_for_a_while() {
        // The timer has to be set before the call, since the INVITE carries it. A refresh is due
        // at half the interval, after 60 of the 120 seconds, which is why the tests that use this
        // pass 61 seconds at a time.
        sip::set_session_timer({.is_on = true, .expires = 120});
        alice.call(bob.host, CallAim::ip_address);
        SipLeg call = bob.rings();
        EXPECT_EQ(call.last_invite.header("Session-Expires"), "120");
        // The answer is put together by hand for its two extra headers: refresher=uac leaves the
        // asking to Alice, who placed the call, and UPDATE in Allow tells her that he understands
        // that method.
        bob.send_back(call.last_invite, bob.answer_to(call.last_invite, 200)
                                            .add("Session-Expires", "120;refresher=uac")
                                            .add("Allow", "INVITE, BYE, UPDATE")
                                            .with_body("application/sdp", bob.description()));
        // The number is fixed, so this helper fits only the first call of a test.
        EXPECT_TRUE(alice.hears("connected 7001"));
        return call;
    }
    SipLeg bob_calls_alice() {
        const SipAccount account = alice.account("1001", {});
        // The account has to be in place before the INVITE arrives, because that is addressed to
        // 1001.
        sip::set_account(0, &account, false);
        SipLeg call = bob.begins_call("sip:1001@" + alice.address, alice.address);
        // The text is built before hears runs, while last_call still names the call before. The
        // new one gets the next number, so the first call of a test is awaited as 7001.
        EXPECT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        return call;
    }
    void expect_no_call_left() {
        // The stack gets a turn first to finish what the last message set off; a connection that
        // is merely about to go would otherwise count as left over.
        alice.work();
        EXPECT_EQ(sip::connection_exists(alice.connection), 0u);
    }
};

TEST_F(Call, ReachesAnotherTelephoneAndEnds) {
    alice.call(bob.host, CallAim::ip_address);
    EXPECT_TRUE(alice.events.empty());  // never from inside the operation

    SipLeg call = bob.rings();
    ASSERT_TRUE(alice.hears("ringing 7001 180"));
    bob.answers(call);
    for (const char* event : {"capabilities_agreed 7001", "may_open_channels 7001", "channel_opened 0 0",
                              "channel_opened 0 1", "connected 7001"})
        ASSERT_TRUE(alice.hears(event));
    // The channel opened last is the one she sends on. The second number in the channel reports is
    // 0 for listening and 1 for sending, and the loop above has waited for both.
    const media::ChannelRecord& sending = alice.channels.back();
    // Addresses are compared, not contents: the record has to point at the very entry that
    // codec_named returns.
    EXPECT_EQ(sending.audio_parameters.codec, &codec_named("G711A"));
    EXPECT_EQ(sending.audio_parameters.remote_address.rtp_port, bob.media.port());
    EXPECT_EQ(sending.audio_parameters.telephone_event_payload_type, 101u);

    // The call is answered, so no response is left that could carry the 486. Bob sees an ordinary
    // hanging up.
    sip::hang_up(alice.connection, 486);
    call.is_hung_up_on();
    // She ended the call herself, so she isn't told of the end. A report with status 0 comes when
    // the far end hangs up.
    EXPECT_FALSE(alice.heard("ended 7001 0"));
    expect_no_call_left();
}

TEST_F(Call, IsPlacedWhateverTheTimeOfDayIsSetTo) {
    // Set forward, a timer that followed the time of day would run out at once; set back, it would
    // be due an hour late. Either way Bob wouldn't get the repeated INVITE in time.
    for (const std::chrono::hours change : {1h, -1h}) {
        SCOPED_TRACE(change.count());
        bob.silent = true;
        alice.call(bob.host, CallAim::ip_address);
        // SIP repeats an unanswered INVITE over UDP after half a second. After 200 ms the first
        // one has gone unheard and the repetition is still to come, so the change falls between
        // the two.
        std::this_thread::sleep_for(200ms);
        time_of_day_is_changed(change);
        bob.silent = false;  // and hears the repetition
        SipLeg call = bob.takes_call();
        ASSERT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
        call.hangs_up();
        ASSERT_TRUE(alice.hears("ended " + std::to_string(alice.last_call) + " 0"));
    }
}

// His server has just started again, and he has no connection to it yet. Or he has no network, and it asks in vain.
TEST_F(Call, IsOverAlsoForAFarEndThatCantBeReachedForAMoment) {
    alice_calls_bob();
    sip::hang_up(alice.connection, 486);
    // The first three answers each bring another BYE, though not at once: 50 ms stay quiet, and it
    // comes after the three seconds that are passed. The 200 settles the matter, and the same
    // three seconds then bring nothing.
    for (const int status : {477, 503, 408, 200}) {
        bob.reply(bob.expect("BYE"), status, "");
        EXPECT_TRUE(bob.hears_nothing_of("BYE", 50ms));
        alice.pass(3s);
    }
    EXPECT_TRUE(bob.hears_nothing_of("BYE", 100ms));
}

TEST_F(Call, IsTakenAndEndedByTheCaller) {
    SipLeg call = bob_calls_alice();
    EXPECT_STREQ(alice.caller.number, "peer");
    // The INVITE came straight from Bob, without a server in between.
    EXPECT_EQ(alice.caller.through_server, 0u);
    sip::alert_connection(alice.connection, 7001, false, nullptr);
    bob.expect("180");
    // Answering returns 0 when it was possible. The channels are reported only now, because
    // alerting alone sent Bob a plain 180.
    ASSERT_EQ(sip::answer_connection(alice.connection, 7001), 0u);
    bob.is_answered(call);
    for (const char* event : {"may_open_channels 7001", "channel_opened 0 0", "channel_opened 0 1", "connected 7001"})
        ASSERT_TRUE(alice.hears(event));
    call.hangs_up();
    ASSERT_TRUE(alice.hears("ended 7001 0"));
    expect_no_call_left();
}

TEST_F(Call, TellsWhyItWasForwardedAndWhetherItMayBeAgain) {
    // A forwarding is the last one allowed when its counter has reached the limit: 2 of 2 is, 1 of
    // 2 isn't, and without these parameters nothing is claimed. The reason comes from the
    // Diversion text, or from the cause inside a History-Info entry, where 503 gives 3. A missing
    // reason gives 0.
    struct {
        const char *header, *value;
        uint32_t reason;
        bool was_last;
    } const cases[] = {
        {"Diversion", "<sip:carol@example.org>;reason=user-busy;counter=2;limit=2", 1, true},
        {"Diversion", "<sip:carol@example.org>;reason=no-answer;counter=1;limit=2", 2, false},
        {"Diversion", "<sip:carol@example.org>", 0, false},
        {"History-Info", "<sip:carol@example.org>;index=1, <sip:dave@example.org;cause=503>;index=2", 3, false}};
    for (const auto& one : cases) {
        SipText invite = bob.request("INVITE", "sip:1001@" + alice.address).add(one.header, one.value);
        bob.send(invite.with_body("application/sdp", bob.description()), alice.address);
        // The calls of earlier rounds are neither answered nor refused here, so the number has to
        // be counted on from last_call.
        ASSERT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        EXPECT_EQ(alice.caller.forwarder.reason, one.reason) << one.value;
        EXPECT_EQ(alice.caller.forwarder.was_last, one.was_last) << one.value;
    }
}

TEST_F(Call, TellsWhoCallsAndHow) {
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, false);
    SipText invite = bob.request("INVITE", "sip:1001@" + alice.address);
    invite.add("Alert-Info", "chime").add("User-Agent", "Bobphone/2.1").add("Diversion", "<sip:carol@example.org>");
    // The additional m=video line is all that makes this a video call; is_video below depends on
    // it.
    bob.send(invite.with_body("application/sdp", bob.description() + "m=video 4002 RTP/AVP 96\r\n"), alice.address);
    ASSERT_TRUE(alice.hears("incoming_call 7001"));
    const ConnectionInfo& told = alice.caller;
    EXPECT_EQ(told.protocol, Protocol::sip);
    EXPECT_EQ(told.transport, sip_udp);
    EXPECT_EQ(told.alert_type, 7u);
    EXPECT_STREQ(told.other_alert, "chime");
    // User-Agent is split at the slash, "Bobphone/2.1" into product and version.
    EXPECT_STREQ(told.remote_product, "Bobphone");
    EXPECT_STREQ(told.remote_version, "2.1");
    EXPECT_STREQ(told.forwarder.from_number, "carol");
    EXPECT_EQ(told.is_video, 1u);
    // The address is stored with its first byte first, so a loopback address shows 127 here.
    EXPECT_EQ(told.remote_address.address[0], 127);
}

// Call control hears of each end exactly once, with the status that tells why.
TEST_F(Call, EndsBeforeItIsAnswered) {
    struct {
        int status;
        std::string event;
    } const refusals[] = {{486, "486"}, {404, "404"}, {603, "603"}, {480, "480"}};
    for (const auto& [status, event] : refusals) {
        alice.call(bob.host, CallAim::ip_address);
        bob.reply(bob.expect("INVITE"), status, "No");
        // A refusal has to be confirmed as well, or the far end would go on repeating it.
        bob.expect("ACK");
        EXPECT_TRUE(alice.hears("ended " + std::to_string(alice.last_call) + ' ' + event));
        expect_no_call_left();
    }
}

TEST_F(Call, IsGivenUpWhileItRings) {
    alice.call(bob.host, CallAim::ip_address);
    SipLeg call = bob.rings();
    // The ringing must have been heard before she gives up, because SIP allows a CANCEL only after
    // some provisional response has come.
    ASSERT_TRUE(alice.hears("ringing 7001 180"));
    sip::hang_up(alice.connection, 486);
    // CANCEL and INVITE are separate transactions with an answer each: the 200 belongs to the
    // CANCEL, the 487 ends the INVITE. The ACK that follows is for the 487.
    bob.reply(bob.expect("CANCEL"), 200);
    bob.reply(call.last_invite, 487, "Request Terminated");
    bob.expect("ACK");
    expect_no_call_left();
}

// The answer and the CANCEL cross: Bob's phone must not stay in a call with nobody.
TEST_F(Call, IsHungUpWhenItWasAnsweredTooLate) {
    alice.call(bob.host, CallAim::ip_address);
    SipLeg call = bob.rings();
    ASSERT_TRUE(alice.hears("ringing 7001 180"));
    sip::hang_up(alice.connection, 486);
    bob.expect("CANCEL");
    // A CANCEL has no effect on an INVITE that already has its final answer, so this 200 is valid
    // and has set up a call. She must confirm it first, which stops its repetition, and then end
    // the call with a BYE, without telling call control that it was ever connected.
    bob.send_back(call.last_invite,
                  bob.answer_to(call.last_invite, 200).with_body("application/sdp", bob.description()));
    bob.expect("ACK");
    bob.expect("BYE");
    EXPECT_FALSE(alice.heard("connected 7001"));
}

TEST_F(Call, IsMissedWhenTheCallerGivesUp) {
    SipLeg call = bob_calls_alice();
    sip::alert_connection(alice.connection, 7001, false, nullptr);
    bob.expect("180");
    // A CANCEL must match the INVITE it is meant for, so it starts as a copy of it. "INVITE" has
    // six letters, which are replaced in the start line; the sequence number stays 1 and only the
    // method changes; the body is dropped.
    SipText cancel = call.last_invite;
    cancel.start.replace(0, 6, "CANCEL");
    cancel.set("CSeq", "1 CANCEL").add("Reason", "Q.850;cause=26");
    // It is this second Reason that says somebody else took the call. It has to be found although
    // one of another kind was added before it.
    cancel.add("Reason", "SIP;cause=200;text=\"Call completed elsewhere\"");
    bob.send(cancel.with_body("", ""), alice.address);
    // The 487 answers the INVITE, and the same status appears in the report of the end.
    bob.expect("487");
    ASSERT_TRUE(alice.hears("answered_elsewhere 7001"));
    ASSERT_TRUE(alice.hears("ended 7001 487"));
}

TEST_F(Call, IsRefusedForTheReasonGiven) {
    for (const uint32_t status : {486, 603, 403, 404}) {
        bob_calls_alice();
        // Nothing has been answered yet, so here the status given to hang_up is itself the
        // response that Bob receives.
        sip::hang_up(alice.connection, status);
        bob.expect(std::to_string(status));
    }
    // With this set, the refusal comes from the way the incoming call report is answered, without
    // any hang_up from the test.
    alice.answer_to_calls = 1;  // call control doesn't want it
    bob_calls_alice();
    bob.expect("486");
}

// A BYE must not overtake the caller's ACK. When that never comes, he has to be told all the same.
TEST_F(Call, IsHungUpBeforeTheCallerHasConfirmedTheAnswer) {
    for (const bool confirms : {true, false}) {
        SipLeg call = bob_calls_alice();
        sip::answer_connection(alice.connection, alice.last_call);
        const SipText answer = bob.expect("200");
        sip::hang_up(alice.connection, 486);
        // He hasn't confirmed the 200 yet, so the BYE is held back although the user has already
        // hung up.
        EXPECT_TRUE(bob.hears_nothing_of("BYE", 50ms));
        // The leg dates from before the answer. Her tag and her contact address are known only
        // from the 200, and without them an ACK from Bob wouldn't belong to this call.
        call.remote = answer.header("To");
        call.target = uri_in(answer.header("Contact"));
        if (confirms) call.confirms(answer);
        // SIP gives up waiting for the ACK after 64 times half a second, that is 32 seconds.
        // Twelve steps of 4 seconds make 48, which is enough; one big step wouldn't do, as each
        // repetition has to run before the next is timed.
        for (int i = 0; i < 12 && !confirms; ++i) alice.pass(4s);  // each repetition starts the next
        call.is_hung_up_on();
        expect_no_call_left();
    }
}

// Early media and answers that must be confirmed, from two telephones at once; the second one is picked up.
TEST_F(Call, RingsAtSeveralTelephones) {
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Makes one INVITE look as if it had reached several telephones: each tag in To stands for a
    // dialog of its own. A sequence number makes the response one that must be confirmed by PRACK;
    // an empty one leaves that out, as for the final answers.
    const auto answer_from = [&](const std::string& tag, int status, const std::string& sequence) {
        SipText answer = bob.answer_to(invite, status);
        answer.set("To", invite.header("To") + ";tag=" + tag).with_body("application/sdp", bob.description());
        if (!sequence.empty()) answer.add("Require", "100rel").add("RSeq", sequence);
        bob.send_back(invite, answer);
    };
    answer_from("kitchen", 183, "11");
    const SipText first = bob.expect("PRACK");
    // RAck repeats the RSeq of the response, 11, followed by the number and method of the INVITE
    // it answers.
    EXPECT_EQ(first.header("RAck"), "11 1 INVITE");
    bob.reply(first, 200);
    answer_from("office", 183, "50");
    const SipText second = bob.expect("PRACK");
    // The second telephone has a dialog and a sequence of its own, so its PRACK has to carry the
    // tag of the office, not that of the kitchen.
    EXPECT_NE(second.header("To").find("office"), std::string::npos);
    bob.reply(second, 200);
    ASSERT_TRUE(alice.hears("may_open_channels 7001"));  // she hears what the far end plays

    answer_from("office", 200, "");
    EXPECT_NE(bob.expect("ACK").header("To").find("office"), std::string::npos);
    ASSERT_TRUE(alice.hears("connected 7001"));
    // The kitchen answers too late, when the office already has the call. Its 200 still has to be
    // confirmed and then ended by a BYE in its own dialog, while the connection with the office
    // lives on.
    answer_from("kitchen", 200, "");
    bob.expect("ACK");
    EXPECT_NE(bob.expect("BYE").header("To").find("kitchen"), std::string::npos);
    EXPECT_EQ(sip::connection_exists(alice.connection), 1u);
}

// The description came with the ringing; the answer needn't repeat it.
TEST_F(Call, RemembersWhatWasSaidWhileItRang) {
    // With early channels off, the description in the 183 must be kept but not acted on: no
    // channel may open before the answer.
    sip::set_early_channels(false);
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Because this response is sent reliably, its description already counts as the answer to the
    // offer. That is why the final 200 may come without one.
    bob.send_back(invite, bob.answer_to(invite, 183)
                              .add("Require", "100rel")
                              .add("RSeq", "1")
                              .with_body("application/sdp", bob.description()));
    bob.reply(bob.expect("PRACK"), 200);
    ASSERT_TRUE(alice.hears("ringing 7001 183"));
    EXPECT_FALSE(alice.heard("may_open_channels 7001"));
    // This 200 has no body. The channels that open now can only come from the description
    // remembered from the 183.
    bob.reply(invite, 200);
    EXPECT_TRUE(alice.hears("channel_opened 0 1"));
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// To each number in turn until somebody is there. Who is busy may say where he is, but that leads nowhere else.
TEST_F(Call, FollowsARedirection) {
    SipPhone carol(own_address(4)), dave(own_address(5));
    // Refuses or redirects one INVITE with the given contact, and waits for the ACK so that the
    // next telephone is looked at only when this one is finished.
    const auto answer = [](SipPhone& phone, int status, const std::string& contact) {
        const SipText invite = phone.expect("INVITE");
        phone.send_back(invite, phone.answer_to(invite, status).set("Contact", contact));
        phone.expect("ACK");
    };
    const std::string to_carol = "<sip:carol@" + carol.host + '>', to_dave = "<sip:dave@" + dave.host + '>';
    for (const bool is_there : {true, false}) {
        alice.call(bob.host, CallAim::ip_address);
        // Carol stands second but is tried first: without a q value a contact counts as 1, and
        // Dave has 0.2. Her 486 then leads on to Dave, the contact that remains from the
        // redirection.
        answer(bob, 302, (to_dave + ";q=0.2,").append(to_carol));
        // The contact in a 486 isn't followed. If it were, Carol would be called again, which the
        // last check of the test would notice.
        answer(carol, 486, to_carol);
        if (is_there)
            dave.takes_call();
        else
            answer(dave, 486, to_dave);
        // When nobody is there, the status of the last one tried is reported.
        EXPECT_TRUE(alice.hears((is_there ? "connected " : "ended ") + std::to_string(alice.last_call) +
                                (is_there ? "" : " 486")));
    }
    EXPECT_TRUE(carol.hears_nothing_of("INVITE", 50ms));
}

// The one before may have got the key by a way that nobody else could read.
TEST_F(Call, HasANewKeyForEachWhomItIsSentTo) {
    constexpr uint32_t always = 1;
    sip::set_srtp_type(always);
    SipPhone carol(own_address(4));
    alice.call(bob.host, CallAim::ip_address);
    const SipText first = bob.expect("INVITE");
    bob.send_back(first, bob.answer_to(first, 302).set("Contact", "<sip:carol@" + carol.host + '>'));
    // Cuts out the text from "inline:" to the end of its line, or gives an empty text if the
    // description has no key.
    const auto key_in = [](const SipText& invite) {
        const size_t key = invite.body.find("inline:");
        return key == std::string::npos ? "" : invite.body.substr(key, invite.body.find('\r', key) - key);
    };
    const std::string key = key_in(first), next_key = key_in(carol.expect("INVITE"));
    // Both keys must be there before they are compared: a single missing one would also count as
    // different.
    EXPECT_FALSE(key.empty() || next_key.empty());
    EXPECT_NE(key, next_key);
}

TEST_F(Call, IsntPlacedWithoutEndForWhoWantsLongerSessionsEachTime) {
    sip::set_session_timer({.is_on = true, .expires = 120});
    alice.call(bob.host, CallAim::ip_address);
    // She starts with 120 seconds and is told 201, 202, 203 and 204 in turn, each time more than
    // she has just offered. She follows three times; the fourth refusal ends the call with its
    // status.
    for (int wishes = 1; wishes <= 4; ++wishes) {
        const SipText invite = bob.expect("INVITE");
        bob.send_back(invite, bob.answer_to(invite, 422).add("Min-SE", std::to_string(200 + wishes)));
        bob.expect("ACK");
    }
    EXPECT_TRUE(alice.hears("ended 7001 422"));
}

TEST_F(Call, IsHeldAndResumedByBothSides) {
    SipLeg call = alice_calls_bob();
    alice.offer.streams[0].direction = send_only;
    // The new offer has to be set before the change is asked for, since it is what the INVITE will
    // carry.
    sip::set_offered_capabilities(alice.connection, alice.offer, false);
    ASSERT_EQ(sip::modify_connection(alice.connection, CallChange::hold), 0u);
    EXPECT_NE(call.is_asked("recvonly").body.find("a=sendonly"), std::string::npos);
    ASSERT_TRUE(alice.hears("channel_closed 0 0"));  // she listens no more
    // In a change result the number after the call is the status, 0 for success. The last one is 1
    // when she asked for the change and 0 when Bob did.
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));

    alice.offer.streams[0].direction = send_and_receive;
    sip::set_offered_capabilities(alice.connection, alice.offer, false);
    sip::modify_connection(alice.connection, CallChange::resume);
    call.is_asked();
    ASSERT_TRUE(alice.hears("change_result 7001 0 1"));

    // Bob now says that he only sends, so her answer has to be the counterpart, recvonly. His
    // holding is reported as change 6 and his resuming as 7.
    EXPECT_NE(call.holds().body.find("a=recvonly"), std::string::npos);
    ASSERT_TRUE(alice.hears("change_request 7001 6"));
    ASSERT_TRUE(alice.hears("change_result 7001 0 0"));
    EXPECT_NE(call.resumes().body.find("a=sendrecv"), std::string::npos);
    ASSERT_TRUE(alice.hears("change_request 7001 7"));
    ASSERT_TRUE(alice.hears("change_result 7001 0 0"));

    // An old telephone holds by an address that nobody has.
    std::string old = bob.description();
    old.replace(old.find("c=IN IP4 " + bob.host) + 9, bob.host.size(), "0.0.0.0");
    call.asks_for(old);
    EXPECT_TRUE(alice.hears("change_request 7001 6"));
}

TEST_F(Call, SurvivesBothSidesAskingAtOnce) {
    SipLeg call = alice_calls_bob();
    sip::modify_connection(alice.connection, CallChange::of_media);
    const SipText ours = bob.expect("INVITE");
    // Her own INVITE is still unanswered, so his must be refused with 491; two offers can't be
    // negotiated at the same time.
    EXPECT_EQ(call.asks_for(bob.description()).status(), 491);
    bob.reply(ours, 491, "Request Pending");
    // The 491 has to be dealt with before time moves, or the wait that it starts wouldn't have
    // begun. By the SIP rules whoever placed the call waits between 2.1 and 4 seconds, the other
    // side at most 2, so that they don't collide again.
    alice.settle();
    alice.pass(4s);  // she has called, and waits longer
    ASSERT_TRUE(alice.hears("may_ask_again 7001"));
    sip::modify_connection(alice.connection, CallChange::of_media);
    call.is_asked();
    EXPECT_TRUE(alice.hears("change_result 7001 0 1"));
}

TEST_F(Call, LetsTheUserThinkAboutAPicture) {
    SipLeg call = alice_calls_bob();
    // Returning 0 leaves his question open until accept_modification. Meanwhile a change of her
    // own is turned down with wrong_state.
    alice.on_change = [](uint32_t) { return 0u; };  // the answer comes later
    call.sends(call.request("INVITE").with_body("application/sdp", bob.description() + "m=video 4002 RTP/AVP 34\r\n"));
    ASSERT_TRUE(alice.hears("change_request 7001 1"));
    EXPECT_EQ(sip::modify_connection(alice.connection, CallChange::hold), sip::wrong_state);
    sip::accept_modification(alice.connection);
    const SipText answer = bob.expect("200");
    // Port 0 declines the picture, but the line has to stay: an answer must have as many media
    // lines as the offer.
    EXPECT_NE(answer.body.find("m=video 0"), std::string::npos);  // this phone has no camera
    call.confirms(answer);
    EXPECT_TRUE(alice.hears("change_result 7001 0 0"));
}

TEST_F(Call, IsAskedWhatItCanDo) {
    SipLeg call = alice_calls_bob();
    // An INVITE without a description asks her to make the offer. It goes out in the 200, his
    // answer comes back in the ACK, and so the change has its result only after the ACK.
    call.sends(call.request("INVITE"));
    ASSERT_TRUE(alice.hears("change_request 7001 12"));
    const SipText offer = bob.expect("200");
    EXPECT_NE(offer.body.find("m=audio"), std::string::npos);
    SipText ack = call.request("ACK").with_body("application/sdp", bob.description());
    bob.send(ack, alice.address);
    EXPECT_TRUE(alice.hears("change_result 7001 0 0"));
}

TEST_F(Call, IsSentOnToSomeoneElse) {
    SipLeg call = alice_calls_bob();
    TransferInfo transfer;
    transfer.type = TransferType::blind;
    std::snprintf(transfer.destination.number, sizeof transfer.destination.number, "sip:carol@%s",
                  own_address(4).c_str());
    ASSERT_EQ(sip::transfer_connection(alice.connection, &transfer), 0u);
    const SipText refer = bob.expect("REFER");
    EXPECT_EQ(uri_in(refer.header("Refer-To")), "sip:carol@" + own_address(4));
    bob.reply(refer, 202, "Accepted");
    ASSERT_TRUE(alice.hears("transfer_accepted 7001"));
    // The REFER was merely accepted by the 202. How the new call went is told by the status line
    // in the body of this NOTIFY, and its 200 becomes the result 0.
    SipText progress = call.request("NOTIFY").add("Event", "refer").add("Subscription-State", "terminated");
    call.sends(progress.with_body("message/sipfrag", "SIP/2.0 200 OK\r\n"));
    EXPECT_TRUE(alice.hears("transfer_result 7001 0"));
}

// Her user holds the call and transfers it at once.
TEST_F(Call, IsSentOnAsSoonAsTheFarEndListens) {
    alice_calls_bob();
    TransferInfo transfer;
    copy_text(transfer.destination.number, "sip:carol@" + own_address(4));
    ASSERT_EQ(sip::transfer_connection(alice.connection, &transfer), 0u);
    // A 491 means "not now", so the REFER is sent again half a second later. The second and third
    // are such repetitions; after the third refusal the transfer is forgotten before the time has
    // passed, and no fourth may come.
    for (int times = 1; times <= 3; ++times) {
        bob.reply(bob.expect("REFER"), 491, "Request Pending");
        alice.settle();
        if (times == 3) sip::forget_transfer(alice.connection);  // she has thought better of it
        alice.pass(500ms);
    }
    EXPECT_TRUE(bob.hears_nothing_of("REFER", 100ms));
}

// She has taken him back meanwhile. He is slow, and only now refuses what she asked first.
TEST_F(Call, IsSentOnToWhomItsUserHasNamedLast) {
    alice_calls_bob();
    const auto sends_on_to = [&](const std::string& user) {
        TransferInfo transfer;
        copy_text(transfer.destination.number, "sip:" + user + '@' + own_address(4));
        EXPECT_EQ(sip::transfer_connection(alice.connection, &transfer), 0u);
        return bob.expect("REFER");
    };
    // Bob keeps this first REFER unanswered. His late 491 belongs to a transfer that was
    // forgotten, so it must repeat neither that one nor the one to Dave, not even after the half
    // second in which a repetition would be due.
    const SipText first = sends_on_to("carol");
    sip::forget_transfer(alice.connection);
    bob.reply(sends_on_to("dave"), 202, "Accepted");
    ASSERT_TRUE(alice.hears("transfer_accepted 7001"));
    bob.reply(first, 491, "Request Pending");
    EXPECT_TRUE(bob.hears_nothing_of("REFER", 100ms));
    alice.pass(500ms);
    EXPECT_TRUE(bob.hears_nothing_of("REFER", 100ms));
}

TEST_F(Call, TakesThePlaceOfAnother) {
    SipLeg to_bob = alice_calls_bob();
    // Saved because the call to Carol replaces alice.connection. The transfer is asked for on the
    // call with Bob and names the one with Carol as the call to be replaced.
    const uint32_t first = alice.connection;
    SipPhone carol(own_address(4));
    alice.call(carol.host, CallAim::ip_address);
    SipLeg to_carol = carol.takes_call();
    ASSERT_TRUE(alice.hears("connected 7002"));

    TransferInfo transfer;
    transfer.type = TransferType::attended;
    transfer.replaced_connection = alice.connection;
    ASSERT_EQ(sip::transfer_connection(first, &transfer), 0u);
    const std::string target = uri_in(bob.expect("REFER").header("Refer-To"));
    // The new caller has to present the Call-ID and tags of the call with Carol. The leg is seen
    // from her side, so its local tag is the one that Carol gave.
    EXPECT_NE(target.find("?Replaces=" + to_carol.call_id), std::string::npos);
    EXPECT_NE(target.find(value_in(to_carol.local, "tag")), std::string::npos);
}

TEST_F(Call, GoesWhereTheFarEndSendsIt) {
    SipLeg call = alice_calls_bob();
    const uint32_t first = alice.connection;
    SipPhone carol(own_address(4));
    alice.on_transfer = [&](uint32_t connection) {
        // She agrees first and then places the call that carries the transfer out, all from inside
        // the report. This makes alice.connection the call to Carol, hence the saved copy above.
        sip::accept_transfer(connection);
        alice.call("sip:carol@" + carol.host, CallAim::blind_transfer);
        return 0u;
    };
    call.sends_on_to("sip:carol@" + carol.host);
    EXPECT_TRUE(alice.hears("transfer_request 7001 1"));
    carol.takes_call();
    std::string last;
    // Several NOTIFYs may tell of the progress before the one with the final 200. Each is
    // answered, and an empty start line, meaning that nothing more came, ends the loop instead of
    // hanging.
    while (last.find("200 OK") == last.npos) {
        const SipText notify = bob.expect("NOTIFY");
        if (notify.start.empty()) break;
        last = notify.body;
        bob.reply(notify, 200);
    }
    EXPECT_NE(last.find("SIP/2.0 200 OK"), std::string::npos);
    // A transfer that worked doesn't end the call with Bob by itself.
    EXPECT_EQ(sip::connection_exists(first), 1u);
}

TEST_F(Call, LeavesNoQuestionOpenWhenItEnds) {
    SipLeg call = alice_calls_bob();
    alice.on_transfer = [](uint32_t) { return 0u; };  // the answer comes later
    // The number 50 marks this request, so that the 487 below can be told to belong to the REFER
    // and not to the INVITE.
    bob.send(call.request("REFER").add("Refer-To", "<sip:carol@" + own_address(4) + '>').set("CSeq", "50 REFER"),
             alice.address);
    ASSERT_TRUE(alice.hears("transfer_request 7001 1"));
    sip::hang_up(alice.connection);
    EXPECT_EQ(bob.expect("487").header("CSeq"), "50 REFER");
}

TEST_F(Call, NoticesThatTheFarEndHasVanished) {
    alice_calls_bob_for_a_while();
    alice.pass(61s);
    const SipText refresh = bob.expect("UPDATE");
    // The refresh only asks whether he is there; without a description nothing is negotiated anew.
    EXPECT_TRUE(refresh.body.empty());
    bob.send_back(refresh, bob.answer_to(refresh, 200).add("Session-Expires", "120;refresher=uac"));
    while (sip::connection_exists(alice.connection) && bob.hears_nothing_of("BYE", 50ms) &&
           !alice.heard("change_result 7001 0 1"))
        break;
    alice.work();
    alice.pass(61s);
    // With 481 he says that he knows no such call. Call control is told 408, whatever status the
    // refresh got, and a BYE is sent all the same.
    bob.reply(bob.expect("UPDATE"), 481, "Gone");
    EXPECT_TRUE(alice.hears("ended 7001 408"));
    bob.expect("BYE");
}

// Many telephones know nothing of session timers. Whoever is called by one must notice, too, that it is gone.
TEST_F(Call, FromATelephoneWithoutTimersEndsWhenThatHasVanished) {
    sip::set_session_timer({.is_on = true, .expires = 120});
    // Has to be set before he calls, so that his INVITE already names UPDATE. It has no
    // Session-Expires, so the timer comes from her side alone, and she does the asking although
    // she was called.
    bob.headers = {{"Allow", "INVITE, BYE, UPDATE"}};
    SipLeg call = bob_calls_alice();
    sip::answer_connection(alice.connection, alice.last_call);
    bob.is_answered(call);
    ASSERT_TRUE(alice.hears("connected 7001"));
    alice.pass(61s);
    bob.reply(bob.expect("UPDATE"), 481, "Gone");
    EXPECT_TRUE(alice.hears("ended 7001 408"));
}

// Else the line is busy for half a minute after a sleep during which the call has ended.
TEST_F(Call, IsAskedForOnceMoreWhenItsConnectionHasEnded) {
    SipPhone server(own_address(2));
    server.add_user("1001", "secret");
    const SipServerChoice by_tcp{.transport = sip_tcp};
    // The transport is chosen before the line registers, so that registration and call share a TCP
    // connection to the server.
    sip::set_server_choice(0, &by_tcp);
    alice.register_line(0, "1001", {server.host});
    ASSERT_TRUE(alice.hears("registered 0 0"));
    sip::set_session_timer({.is_on = true, .expires = 120});
    alice.call("1002");
    SipLeg call = server.rings();
    server.send_back(call.last_invite, server.answer_to(call.last_invite, 200)
                                           .add("Allow", "INVITE, BYE, UPDATE")
                                           .set("Contact", "<sip:1002@" + server.host + ";transport=tcp>")
                                           .with_body("application/sdp", server.description()));
    ASSERT_TRUE(alice.hears("connected 7001"));
    alice.pass(61s);
    // Left unanswered. When the connection ends under it, the same question has to arrive again
    // over a new one instead of being counted as a failure; only the 481 to the second one ends
    // the call.
    server.expect("UPDATE");
    server.drop_connections();
    server.reply(server.expect("UPDATE"), 481, "Gone");
    EXPECT_TRUE(alice.hears("ended 7001 408"));
}

// The user goes from one network to another while somebody calls. The program must outlive that.
TEST_F(Call, MayBeRefusedWhenItsConnectionHasEndedAfterAMove) {
    // glibc then overwrites each freed block with a pattern, so reading through a stale pointer
    // yields rubbish rather than the old contents. The setting holds for the whole process,
    // including tests that run later.
    mallopt(M_PERTURB, 0xA5);  // what is used after its end is seen at once
    SipText invite = bob.request("INVITE", "sip:1001@" + alice.address).with_body("application/sdp", bob.description());
    bob.send(invite, alice.address, 5060, true);
    ASSERT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
    LocalAddress moved{};
    moved.has_ipv4 = true;
    moved.port = 5060;
    inet_pton(AF_INET, own_address(11).c_str(), &moved.ipv4);
    // The order matters: first the stack moves to another address while the call is unanswered,
    // then the connection that brought the INVITE ends, and only then is the call refused. The
    // refusal can no longer go back the way the call came.
    ASSERT_EQ(sip::set_local_address(&moved, false), 0u);
    alice.settle();
    bob.drop_connections();
    bob.next(200ms);
    sip::hang_up(alice.connection);
    // Whatever arrives isn't looked at. What counts is that the stack gets through this and keeps
    // no connection.
    bob.next(200ms);
    expect_no_call_left();
}

// A server between them may be down, while they still hear each other.
TEST_F(Call, ForHelpIsntEndedBecauseNobodyAnswers) {
    // Set before the call is placed, because it is a property of that call.
    alice.calls_for_help = true;
    alice_calls_bob_for_a_while();
    // Three rounds of 61 seconds are longer than the 120 seconds of the session, so the call
    // outlives its expiry. A 408 says only that nobody answered on the way; the 481 afterwards
    // comes from someone who doesn't know the call, and that ends even this one.
    for (int times = 0; times < 3; ++times) {
        alice.pass(61s);
        bob.reply(bob.expect("UPDATE"), 408, "Request Timeout");
        EXPECT_TRUE(bob.hears_nothing_of("BYE", 100ms));
        alice.work();
    }
    alice.pass(61s);
    bob.reply(bob.expect("UPDATE"), 481, "Gone");
    EXPECT_TRUE(alice.hears("ended 7001 408"));
}

// Some telephones repeat their description only to show that they are there.
TEST_F(Call, IsntDisturbedByARefresh) {
    SipLeg call = alice_calls_bob();
    const std::string same = bob.description();
    // The first repetition is still reported as a change. The second is identical to it and has to
    // be answered with 200, but without any report to call control.
    call.asks_for(same);
    ASSERT_TRUE(alice.hears("change_result 7001 0 0"));
    EXPECT_EQ(call.asks_for(same).status(), 200);
    alice.work();
    EXPECT_TRUE(alice.events.empty());
}

TEST_F(Call, GoesOnAsBeforeWhenAChangeIsRefused) {
    SipLeg call = alice_calls_bob();
    const std::string same = bob.description();
    call.asks_for(same);
    ASSERT_TRUE(alice.hears("change_result 7001 0 0"));
    alice.offer.streams[0].direction = send_only;
    // The hold is offered but refused with 488, so this direction must not stay in force.
    sip::set_offered_capabilities(alice.connection, alice.offer, false);
    sip::modify_connection(alice.connection, CallChange::hold);
    bob.reply(bob.expect("INVITE"), 488, "Not Acceptable Here");
    ASSERT_TRUE(alice.hears("change_result 7001 488 1"));
    // He repeats his description, and her answer shows what she goes by: sendrecv, as before the
    // attempt, and not the sendonly that he refused.
    EXPECT_NE(call.asks_for(same).body.find("a=sendrecv"), std::string::npos);
}

TEST_F(Call, WontBeAskedEveryFewSeconds) {
    SipLeg call = alice_calls_bob();
    call.sends(call.request("UPDATE").add("Session-Expires", "1;refresher=uas"));
    // 90 seconds is the shortest session that the standard for session timers allows. A wish for
    // one second is refused, and Min-SE tells him what he may ask for.
    EXPECT_EQ(bob.expect("422").header("Min-SE"), "90");
}

TEST_F(Call, AsksForAKeyFrameAndIsAskedForOne) {
    SipLeg call = alice_calls_bob();
    sip::request_key_frame(alice.connection, media::main_video);
    const SipText info = bob.expect("INFO");
    bob.reply(info, 200);
    // He sends her own request back to her, so what she writes she must also be able to read.
    call.sends("INFO", info.header("Content-Type"), info.body);
    EXPECT_TRUE(alice.hears("whole_picture_request 7001 1"));
    // A well-formed body that names no request. It must not upset the stack, which still has to
    // answer the next INFO, whose content type it doesn't know, with 415.
    call.sends("INFO", info.header("Content-Type"), "<media_control><vc_primitive/></media_control>");
    call.sends(call.request("INFO").with_body("application/unheard-of", "?"));
    bob.expect("415");
}

TEST_F(Call, IsNotRecordedForTheFarEnd) {
    SipLeg call = alice_calls_bob();
    call.sends(call.request("INFO").add("Record", "on"));
    bob.expect("501");
}

// The caller wants to be sure that its user hears that it rings.
TEST_F(Call, RingsReliablyWhenTheCallerWantsIt) {
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, false);
    SipText invite = bob.request("INVITE", "sip:1001@" + alice.address).add("Require", "100rel");
    bob.send(invite.with_body("application/sdp", bob.description()), alice.address);
    ASSERT_TRUE(alice.hears("incoming_call 7001"));
    sip::alert_connection(alice.connection, 7001, false, nullptr);
    const SipText ringing = bob.expect("180");
    // A reliable response is repeated after half a second until it is confirmed. The repetition
    // keeps its RSeq; a new number would make it another response.
    alice.pass(600ms);
    EXPECT_EQ(bob.expect("180").header("RSeq"), ringing.header("RSeq"));  // nobody confirmed it yet
    // The leg is put together by hand because the INVITE was sent without begins_call. Bob is the
    // caller, so From is his side; To is taken from the 180, since only there does it have her
    // tag.
    SipLeg call{&bob,
                invite,
                invite.header("Call-ID"),
                invite.header("From"),
                ringing.header("To"),
                uri_in(ringing.header("Contact")),
                1,
                alice.address,
                5060,
                {}};
    call.sends(call.request("PRACK").add("RAck", ringing.header("RSeq") + " 1 INVITE"));
    // The method is checked because the INVITE will get a 200 of its own later.
    EXPECT_EQ(bob.expect("200").method(), "PRACK");
    sip::answer_connection(alice.connection, 7001);
    bob.is_answered(call);
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// Carol has been told by Bob to take his place.
TEST_F(Call, IsTakenOverBySomeoneElse) {
    SipLeg call = alice_calls_bob();
    SipPhone carol(own_address(4));
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, false);
    const auto replacing = [&](const std::string& theirs) {
        SipText invite = carol.request("INVITE", "sip:1001@" + alice.address);
        // The tags are named from Alice's point of view: to-tag is hers, from-tag is Bob's. The
        // leg is seen from his side, so hers is found in remote and his in local.
        invite.add("Replaces", call.call_id + ";to-tag=" + value_in(call.remote, "tag") + ";from-tag=" + theirs);
        carol.send(invite.with_body("application/sdp", carol.description()), alice.address);
        return SipLeg{&carol,
                      invite,
                      invite.header("Call-ID"),
                      invite.header("From"),
                      invite.header("To"),
                      "sip:1001@" + alice.address,
                      1,
                      alice.address,
                      5060,
                      {}};
    };
    // Call-ID and to-tag are right, but one wrong tag is enough for a 481. Call control hears
    // nothing of it, so the next attempt still gets the number 7002.
    replacing("guessed");
    carol.expect("481");
    SipLeg taking_over = replacing(value_in(call.local, "tag"));
    ASSERT_TRUE(alice.hears("incoming_call 7002"));
    EXPECT_EQ(alice.caller.is_replacing, 1u);
    EXPECT_EQ(alice.caller.replaced_call, 7001u);
    sip::answer_connection(alice.connection, 7002);
    carol.is_answered(taking_over);
    ASSERT_TRUE(alice.hears("connected 7002"));
    EXPECT_TRUE(alice.hears("replaced 7001"));
}

TEST_F(Call, EndsWhenNobodyConfirmsTheAnswer) {
    bob_calls_alice();
    sip::answer_connection(alice.connection, 7001);
    bob.expect("200");
    alice.pass(600ms);
    bob.expect("200");  // once more
    // The wait for the ACK ends after 32 seconds, and 40 steps of one second go beyond that. Small
    // steps let each repetition of the 200 be sent and the next one be timed.
    for (int i = 0; i < 40; ++i) alice.pass(1s);
    EXPECT_TRUE(alice.hears("ended 7001 408"));
    bob.expect("BYE");
}

TEST_F(Call, CanBeEndedFromInsideEveryReport) {
    for (const std::string report : {"ringing", "capabilities_agreed", "may_open_channels", "channel_opened",
                                     "connected", "change_request", "channel_changed", "change_result"}) {
        // Hangs up from within the report itself, while the stack is still in the middle of what
        // it reports. Reports carry numbers after the name, so only the beginning is compared. The
        // function refers to the loop's own variable and is therefore removed before each round
        // ends.
        alice.while_told = [&](const std::string& event) {
            if (event.starts_with(report)) sip::hang_up(alice.connection, 486);
        };
        alice.call(bob.host, CallAim::ip_address);
        const SipText invite = bob.expect("INVITE");
        bob.send_back(invite, bob.answer_to(invite, 183).with_body("application/sdp", bob.description()));
        alice.work();
        // In some rounds she has already hung up while it rang, and this answer crosses her
        // CANCEL. It is confirmed and ended by a BYE like the others, so one check below serves
        // all rounds.
        bob.send_back(invite, bob.answer_to(invite, 200).with_body("application/sdp", bob.description()));
        // Bob is the one called here, so the sides are the other way round: To with his tag is
        // local and From is remote.
        SipLeg call{&bob,
                    invite,
                    invite.header("Call-ID"),
                    invite.header("To") + ";tag=" + bob.tag,
                    invite.header("From"),
                    uri_in(invite.header("Contact")),
                    1,
                    alice.address,
                    5060,
                    {}};
        // These reports come only from a change during the call. The ACK is taken first, and then
        // his sendonly offer sets the change off.
        if (report == "change_request" || report == "channel_changed" || report == "change_result") {
            bob.expect("ACK");
            call.asks_for(bob.description("sendonly"));
        }
        bob.reply(bob.expect("BYE"), 200);
        EXPECT_EQ(sip::connection_exists(alice.connection), 0u) << report;
        alice.while_told = nullptr;
        alice.events.clear();
    }
    // The same for calls that come.
    for (const std::string report :
         {"incoming_call", "capabilities_agreed", "may_open_channels", "channel_opened", "connected"}) {
        alice.while_told = [&](const std::string& event) {
            if (event.starts_with(report)) sip::hang_up(alice.connection, 486);
        };
        SipLeg call = bob_calls_alice();
        // In the round for incoming_call she has hung up before it can be answered. Answering then
        // fails and Bob gets 486; in the others he gets his answer and a BYE.
        if (sip::answer_connection(alice.connection, alice.last_call) == 0) {
            bob.is_answered(call);
            bob.reply(bob.expect("BYE"), 200);
        } else {
            bob.expect("486");
        }
        EXPECT_EQ(sip::connection_exists(alice.connection), 0u) << report;
        alice.while_told = nullptr;
        alice.events.clear();
    }
}

TEST_F(Call, RefusesWhatCantBeDialled) {
    // A line break would start a header of its own in the INVITE, a space would split its start
    // line, and the others name nobody to call. The number 0 says that no call was placed, and Bob
    // must not hear an INVITE.
    for (const std::string number : {"12\r\nEvil: yes", "", "a b", "sip:"}) {
        EXPECT_EQ(alice.call(number), 0u) << number;
        sip::hang_up(alice.connection, 486);
    }
    EXPECT_TRUE(bob.hears_nothing_of("INVITE", 50ms));
}

}  // namespace zan::test
