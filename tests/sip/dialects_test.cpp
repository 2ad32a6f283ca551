// Servers and telephones whose messages look a little different, or get lost.
#include <gtest/gtest.h>

#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

// Lets a hand-written SIP peer send unusual, repeated or incomplete messages to the telephone, and
// checks which events and replies come out. The Telephone alice is the side under test: the tests
// drive it through the sip:: functions and read its events as text with hears and heard, while the
// SipPhone bob composes the other side's messages. Most tests first bring a call to ringing or
// connected with bob_calls or bob_talks_to_alice, which rely on alice.last_call and
// alice.connection following the newest call. With a fresh telephone that call has the number
// 7001, which is why many expected texts name it outright.
struct Dialects : testing::Test {
    Telephone alice;
    SipPhone bob;

    void SetUp() override {
        const SipAccount account = alice.account("1001", {});
        sip::set_account(0, &account, false);
    }
    SipLeg bob_calls() {
        SipLeg call = bob.begins_call("sip:1001@" + alice.address, alice.address);
        // The expected number is put together before the event has come in, when last_call still
        // holds the former call, hence the + 1.
        EXPECT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        return call;
    }
    SipLeg bob_talks_to_alice() {
        SipLeg call = bob_calls();
        // Works only after bob_calls has seen the incoming_call event, because the connection and
        // the number of the call are those of the newest call.
        EXPECT_EQ(sip::answer_connection(alice.connection, alice.last_call), 0u);
        bob.is_answered(call);
        EXPECT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
        return call;
    }
    uint32_t offers(MediaDirection direction) {
        alice.offer.streams[0].direction = direction;
        // The first code that isn't 0 is handed back and no change is asked for then, so a test
        // that compares with 0u covers both steps.
        if (const uint32_t error = sip::set_offered_capabilities(alice.connection, alice.offer, false)) return error;
        return sip::modify_connection(alice.connection, CallChange::of_media);
    }
};

// Our ACK was lost on its way to the caller, who asks for it again.
TEST_F(Dialects, ConfirmAChangeAgain) {
    bob_talks_to_alice();
    ASSERT_EQ(offers(send_only), 0u);
    const SipText invite = bob.expect("INVITE");
    const SipText answer = bob.answer_to(invite, 200).with_body("application/sdp", bob.description("recvonly"));
    for (int i = 0; i < 2; ++i) {
        bob.send_back(invite, answer);
        // Each copy of the 200 must bring an ACK of its own. The method behind the number differs,
        // as in "1 INVITE" and "1 ACK", so just the first character is compared.
        EXPECT_EQ(bob.expect("ACK").header("CSeq").substr(0, 1), invite.header("CSeq").substr(0, 1));
    }
}

// He hangs up and agrees to a change at once, and repeats that until he hears from us.
TEST_F(Dialects, GetTheirAnswerConfirmedAlsoWhenTheyHungUpMeanwhile) {
    SipLeg call = bob_talks_to_alice();
    ASSERT_EQ(offers(send_only), 0u);
    const SipText invite = bob.expect("INVITE");
    // Comes between our INVITE and its answer, so that the 200 below belongs to a call which he
    // has already ended.
    call.hangs_up();
    const SipText answer = bob.answer_to(invite, 200).with_body("application/sdp", bob.description());
    bob.send_back(invite, answer);
    bob.send_back(invite, answer);
    EXPECT_EQ(bob.expect("ACK").header("CSeq").substr(0, 1), invite.header("CSeq").substr(0, 1));
}

// When they go back to a call. The server on the way doesn't know it by that.
TEST_F(Dialects, NameTheirNumberInPlaceOfTheirTelephone) {
    // Makes bob the server on the way as well. With lr the request keeps the other side's Contact
    // as its address, and the route alone brings it to bob.
    bob.headers = {{"Record-Route", "<sip:" + bob.host + ";lr>"}};
    SipLeg call = bob_talks_to_alice();
    // An UPDATE may move the far end's Contact within a call. The BYE below must be addressed to
    // the new one, peer, though it still travels by the recorded route.
    call.sends(call.request("UPDATE").set("Contact", "<sip:peer@" + bob.host + '>'));
    bob.expect("200");
    sip::hang_up(alice.connection, 0);
    EXPECT_EQ(bob.expect("BYE").uri(), "sip:peer@" + bob.host + ":5060");
}

// The hold goes out when the change before it is over, and is told as done when it has been answered itself.
TEST_F(Dialects, AreAskedForOneChangeAfterTheOther) {
    SipLeg call = bob_talks_to_alice();
    ASSERT_EQ(offers(send_and_receive), 0u);
    const SipText first = bob.expect("INVITE");
    // Returns 0 although the first INVITE is still unanswered: SIP allows one open INVITE
    // transaction at a time within a call, so the hold has to wait for the answer sent next.
    ASSERT_EQ(offers(send_only), 0u);
    bob.send_back(first, bob.answer_to(first, 200).with_body("application/sdp", bob.description()));
    const SipText second = bob.expect("INVITE");
    EXPECT_NE(second.body.find("a=sendonly"), std::string::npos);
    // The first change is answered by now, but the hold has only been sent. Telling it as done
    // here would be too early.
    EXPECT_FALSE(alice.heard("change_result 7001 0 1"));
    bob.send_back(second, bob.answer_to(second, 200).with_body("application/sdp", bob.description("recvonly")));
    EXPECT_TRUE(alice.hears("change_result 7001 0 1"));
}

// A message without a word on the session timer leaves it to whom it was, in the way that was set.
TEST_F(Dialects, DontChangeWhoKeepsTheCallAlive) {
    constexpr uint32_t by_invite = 1;
    sip::set_session_timer({.is_on = true, .update_mode = by_invite});
    // With refresher=UAS the called side, alice, has to refresh the session of 1800 seconds.
    bob.headers = {{"Supported", "timer"}, {"Allow", "INVITE, UPDATE"}, {"Session-Expires", "1800;refresher=UAS"}};
    SipLeg call = bob_talks_to_alice();
    // The second round leaves "timer" out of Supported. Both answers must still name 1800 seconds
    // and the same refresher; the lower case doesn't matter to SIP.
    for (const char* extensions : {"timer", "replaces"}) {
        call.sends(call.request("UPDATE").add("Supported", extensions).add("Allow", "INVITE, UPDATE"));
        EXPECT_EQ(bob.expect("200").header("Session-Expires"), "1800;refresher=uas");
    }
    // A refresh is due at half the interval: 1800 / 2 = 900 seconds, and 901 are just past it. It
    // must be an INVITE although bob allows UPDATE, because update_mode was set so.
    alice.pass(901s);
    bob.expect("INVITE");
}

// Numbers with a context, and servers that write down each of their own steps.
TEST_F(Dialects, TellWhoCalls) {
    // The first two fields go into the INVITE, the last two are what alice must show; an empty
    // forwarder means that the call wasn't forwarded. In the fifth row 2000 went to 3000 with
    // cause 302 and 3000 to 1001 with cause 486, so the latest forwarder, 3000, counts, and the
    // step with rc is merely the same user at his address. In the last row 1001 has mp=1, which
    // points back to 2000 and not to the busy 3000 at index 1.1.
    const struct {
        std::string from, steps, number, forwarder;
    } calls[] = {
        {"1002;phone-context=pbx.test", "", "1002", ""},
        {"1002", "<sip:1001@pbx.test>;index=1, <sip:1001@192.0.2.1>;index=1.1", "1002", ""},
        {"1002", "<sip:2000@pbx.test?Reason=SIP%3Bcause%3D302>;index=1, <sip:1001@pbx.test>;index=1.1", "1002", "2000"},
        // The number that was dialled from outside
        {"1002", "<sip:+493012341001@pbx.test>;index=1, <sip:1001@pbx.test>;index=1.1;mp=1", "1002", ""},
        // Forwarded twice, and from a number that was dialled from outside
        {"1002",
         "<sip:+493012342000@pbx.test>;index=1, <sip:2000@pbx.test>;index=1.1;mp=1, <tel:3000;cause=302>;index=1.2;"
         "mp=1.1, <sip:1001@pbx.test;cause=486>;index=1.3;mp=1.2, <sip:1001@192.0.2.1>;index=1.3.1;rc=1.3",
         "1002", "3000"},
        // Busy where it went first, so that somebody else has decided
        {"1002",
         "<sip:2000@pbx.test>;index=1, <sip:3000@pbx.test?Reason=Q.850%3Bcause%3D17>;index=1.1;mp=1, "
         "<sip:1001@pbx.test;cause=486>;index=1.2;mp=1",
         "1002", "2000"},
    };
    for (const auto& [from, steps, number, forwarder] : calls) {
        SipText invite = bob.request("INVITE", "sip:1001@" + alice.address);
        invite.set("From", "<sip:" + from + "@pbx.test>;tag=1").add("History-Info", steps);
        bob.send(invite.with_body("application/sdp", bob.description()), alice.address);
        ASSERT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        EXPECT_EQ(alice.caller.number, number);
        EXPECT_EQ(alice.caller.forwarder.from_number, forwarder) << steps;
        EXPECT_EQ(alice.caller.is_forwarded, !forwarder.empty());
        // Ends the call before the next row, which counts on from last_call again.
        sip::hang_up(alice.connection);
    }
}

TEST_F(Dialects, MayWriteNamesInLatin1OrCutThemAnywhere) {
    for (const auto& [written, name] : {std::pair{"Zo\u00eb M\u00fcller", "Zo\u00eb M\u00fcller"},
                                        {"Zo\xEB M\xFCller", "Zo\u00eb M\u00fcller"},
                                        {"Ren\xE9", "Ren\u00e9"},
                                        {"Andr\xE9\xE9", "Andr\u00e9\u00e9"},
                                        {"Zo\u00eb M\xC3", "Zo\u00eb M"},
                                        {"\u674e\xE5\xB0", "\u674e"}}) {
        SipText invite = bob.request("INVITE", "sip:1001@" + alice.address);
        invite.set("From", std::string("\"") + written + "\" <sip:bob@pbx.test>;tag=1");
        bob.send(invite.with_body("application/sdp", bob.description()), alice.address);
        ASSERT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        EXPECT_STREQ(alice.caller.display_name, name);
        sip::hang_up(alice.connection);
    }
}

TEST_F(Dialects, TellWhichWayACallHasCome) {
    SipText invite = bob.request("INVITE", "sip:1001@" + alice.address);
    // The cause=302 on the second step makes this a forwarding, and its mp=1 names the step it
    // came from, 2000. Alice must tell it apart from the incoming call, as an event of its own.
    invite.add("History-Info", "<sip:2000@pbx.test>;index=1, <sip:1001@pbx.test;cause=302>;index=2;mp=1");
    bob.send(invite.with_body("application/sdp", bob.description()), alice.address);
    ASSERT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
    EXPECT_TRUE(alice.hears("forwarded " + std::to_string(alice.last_call) + " 1001 from 2000"));
}

TEST_F(Dialects, TellWhereACallWasForwardedAndNotHowItsNumberWasRewritten) {
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Each use sends another 180 to the same INVITE, so the history can change while it rings.
    const auto rings = [&](const std::string& steps) {
        bob.send_back(invite, bob.answer_to(invite, 180).add("History-Info", steps));
    };
    // The second step has mp=1 but no cause: 030123 was only written as +4930123. Nothing but the
    // ringing may be told.
    rings("<sip:030123@pbx.test>;index=1, <sip:+4930123@pbx.test>;index=1.1;mp=1");
    ASSERT_TRUE(alice.hears("ringing 7001 180"));
    EXPECT_TRUE(alice.events.empty());
    // With cause=408, no answer in time, the same form of history is a forwarding from 2000 to
    // 3000.
    rings("<sip:2000@pbx.test>;index=1, <sip:3000@pbx.test;cause=408>;index=1.1;mp=1");
    EXPECT_TRUE(alice.hears("forwarded 7001 3000 from 2000"));
}

TEST_F(Dialects, MayTellALongWayOfACall) {
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Goes out on a 180, so the long header must be read before anybody has answered.
    bob.send_back(invite, bob.answer_to(invite, 180).add("History-Info", long_history()));
    EXPECT_TRUE(alice.hears("forwarded 7001 3000 from 449"));
}

TEST_F(Dialects, SendNobodyToAHalfAddress) {
    SipLeg call = bob_talks_to_alice();
    // The 300 characters behind gr= make the address too long to keep whole. A shortened one would
    // lead elsewhere, so the request is refused and alice isn't even asked.
    call.sends(call.request("REFER").add("Refer-To", "<sip:carol@" + bob.host + ";gr=" + std::string(300, 'f') + '>'));
    bob.expect("400");
    EXPECT_FALSE(alice.heard("transfer_request 7001 1"));
}

// To the SIP library these look like To and Call-ID.
TEST_F(Dialects, MaySayMoreInHeadersOfTheirOwn) {
    const auto with_more = [](SipText text) {
        // The quoted comma must not split the value in two.
        return text.add("ms-client-diagnostics", "52001;reason=\"a, b\"").add("DC-Info", "1");
    };
    SipLeg call = bob_talks_to_alice();
    ASSERT_EQ(offers(send_only), 0u);
    const SipText invite = bob.expect("INVITE");
    // Tried on a response and, below, on a request. If the extra headers were taken for To or
    // Call-ID, neither would match the call, and the ACK or the 200 would fail to come.
    bob.send_back(invite, with_more(bob.answer_to(invite, 200).with_body("application/sdp", bob.description())));
    bob.expect("ACK");
    call.sends(with_more(call.request("BYE")));
    bob.expect("200");
    EXPECT_TRUE(alice.hears("ended 7001 0"));
}

// No Contact, and something behind the end of the message.
TEST_F(Dialects, MayBeSloppy) {
    SipText invite = bob.request("INVITE", "sip:1001@" + alice.address).with_body("application/sdp", bob.description());
    std::erase_if(invite.headers, [](const auto& header) { return header.first == "Contact"; });
    // The added word lies beyond Content-Length and must be ignored.
    bob.send_raw(invite.text() + "more", alice.address);
    ASSERT_TRUE(alice.hears("incoming_call 7001"));
    sip::answer_connection(alice.connection, 7001);
    // Put together by hand from the INVITE that was sent raw, because begins_call would send one
    // of its own.
    SipLeg call{&bob, invite, invite.header("Call-ID"), invite.header("From"), "", "", 1, alice.address, 5060, {}};
    bob.is_answered(call);
    ASSERT_TRUE(alice.hears("connected 7001"));
    sip::hang_up(alice.connection);
    // Without a Contact, the address in From is all that is left to send the BYE to.
    EXPECT_EQ(bob.expect("BYE").uri(), uri_in(invite.header("From")));
}

// Nobody looks the name up: better no call than one in which the far end hears nothing.
TEST_F(Dialects, MayGiveNoNameForTheAddressOfTheirSound) {
    std::string named = bob.description();
    // "c=IN IP4 " has 9 characters, so + 9 points at the address itself and only that is replaced.
    named.replace(named.find("c=IN IP4 " + bob.host) + 9, bob.host.size(), "media.test");
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    bob.send_back(invite, bob.answer_to(invite, 200).with_body("application/sdp", named));
    // His 200 has already set up the call, so it can't be refused any more and has to be ended
    // with a BYE.
    bob.expect("BYE");
    EXPECT_TRUE(alice.hears("ended 7001 488"));
}

}  // namespace zan::test
