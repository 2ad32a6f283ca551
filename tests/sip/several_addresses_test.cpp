// A server's name that stands for several machines: with one of them down, calls still get through.
#include <gtest/gtest.h>

#include "common/text.h"
#include "platform/sip/lines/line.h"
#include "platform/sip/wire/resolver.h"
#include "sip/name_server.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

// One name, example.test, stands for the two machines one and two, and a name server of the test's
// own says so. The tests make one of them silent, busy or slow and look at which machine the next
// request reaches.
struct SeveralAddresses : testing::Test {
    NameServer names{own_address(8)};
    Telephone alice;
    SipPhone one{own_address(2)}, two{own_address(3)};

    SeveralAddresses() {
        // The order matters: the tests count on one being tried first.
        names.add_address("example.test", one.host);
        names.add_address("example.test", two.host);
        sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    }
    // Afterwards the line is at one, which the tests that begin with it rely on.
    void register_alice() {
        alice.register_line(0, "1001", {"example.test"});
        one.reply(one.expect("REGISTER"), 200);
        ASSERT_TRUE(alice.hears("registered 0 0"));
    }
};

TEST_F(SeveralAddresses, TakeACallWhenTheFirstIsSilent) {
    register_alice();
    alice.call("1002");
    const SipText invite = one.expect("INVITE");
    alice.pass(5s);
    SipLeg call = two.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));
    // It was only slow: nobody must ring there.
    one.reply(invite, 180, "Ringing");
    // A CANCEL may only follow a first answer, so it can't come before the late 180.
    one.expect("CANCEL");
    // Who gets both takes them for one.
    EXPECT_EQ(invite.header("CSeq"), call.last_invite.header("CSeq"));
    // Calls to her would come from there, too.
    alice.pass(5s);
    two.expect("REGISTER");
}

// A 503 is an answer: the call moves on at once, and the test lets no time pass. The line isn't
// registered, so the call needs a full address.
TEST_F(SeveralAddresses, TakeACallWhenTheFirstHasTooMuchToDo) {
    alice.call("sip:1002@example.test");
    one.reply(one.expect("INVITE"), 503, "Service Unavailable");
    two.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// Nobody listens at the first address.
TEST_F(SeveralAddresses, TakeCallsAndQuestionsWhenTheFirstRefuses) {
    names.add_address("half.test", own_address(7));
    names.add_address("half.test", two.host);
    // By TCP a machine where nobody listens refuses the connection, so there is no silence to wait
    // out.
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    alice.call("sip:1002@half.test");
    two.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));

    const SipAccount account = alice.account("1001", {"half.test"});
    sip::set_account(0, &account, false);
    // This registration only tries the account: its result comes as "server_answers", not as
    // "registered".
    sip::register_to_test_server_link(0);
    two.reply(two.expect("REGISTER"), 200);
    EXPECT_TRUE(alice.hears("server_answers 0"));
}

// The line registers at registrar, but its calls go by a proxy whose name has two addresses. Once
// a call has found the first one dead, later calls must begin at the second.
TEST_F(SeveralAddresses, OfAProxyAreNotTriedInVainForEachCall) {
    SipPeer registrar(own_address(4));
    registrar.add_user("1001", "secret");
    SipAccount account = alice.account("1001", {registrar.host});
    copy_text(account.proxies[0].address, "example.test");
    account.proxies[0].port = 5060;
    sip::set_account(0, &account, false);
    sip::register_line(0);
    ASSERT_TRUE(alice.hears("registered 0 0"));
    // Waits until the line has settled on one, for 100 turns of 5 ms at most, since the
    // subscription must begin there.
    for (int i = 0; i < 100 && sip::lines[0].server.address != one.host; ++i) one.next(5ms);
    sip::subscribe(0, event_contact, "1004");
    one.reply(one.expect("SUBSCRIBE"), 200);
    alice.settle();
    alice.call("1002");
    one.expect("INVITE");
    alice.pass(5s);
    two.takes_call();
    alice.hears("connected 7001");
    alice.pass(1s);
    // A tag in To would belong to the subscription at one, of which two knows nothing. Without it
    // this is a new one.
    EXPECT_EQ(two.expect("SUBSCRIBE").header("To").find("tag="), std::string::npos) << "her colleague's lamp follows";
    alice.pass(270s);  // she registers again
    one.hears_nothing_of("INVITE", 100ms);
    alice.call("1003");
    // No time passes for the telephone here. Had it tried one first, two would get the INVITE only
    // after some seconds of silence.
    two.expect("INVITE", 1s);
}

// Many name servers begin each answer with another address. With each refresh all that the line watches would move.
TEST_F(SeveralAddresses, AreNotTakenInTurnByALine) {
    register_alice();
    // Only now, so that the line has first registered at one.
    names.takes_turns = true;
    // If the two addresses change places with each answer, three refreshes can't all find one in
    // front.
    for (int refreshes = 0; refreshes < 3; ++refreshes) {
        alice.pass(270s);
        one.reply(one.expect("REGISTER"), 200);
        one.next(50ms);
    }
    EXPECT_TRUE(two.hears_nothing_of("REGISTER", 50ms));
}

// Colleagues' lamps would stand still until their next refresh, and hers at the colleagues'.
TEST_F(SeveralAddresses, TellTheLineOfItsColleaguesWhicheverLives) {
    // Takes the line's subscription and its own published state at the given server. Expires "0"
    // would end them instead of beginning them.
    const auto expect_line_at = [&](SipPhone& server) {
        for (const char* method : {"SUBSCRIBE", "PUBLISH"}) {
            const SipText request = server.expect(method);
            EXPECT_NE(request.header("Expires"), "0");
            // An hour is far more than the 276 seconds that the test lets pass, so what reaches
            // two comes from the move and not from a refresh that was due.
            server.send_back(request, server.answer_to(request, 200).set("Expires", "3600").set("SIP-ETag", "1"));
            alice.settle();
        }
    };
    register_alice();
    sip::subscribe(0, event_presence, "1002");
    sip::publish_activity(0, 2);
    expect_line_at(one);
    one.silent = true;
    // The registration falls due while one is silent; the five seconds below let the line give it
    // up and turn to two.
    alice.pass(270s);
    one.next(50ms);
    alice.pass(5s);
    two.reply(two.expect("REGISTER"), 200);
    alice.settle();
    alice.pass(1s);
    expect_line_at(two);
}

TEST_F(SeveralAddresses, AreRememberedWhileNoNameServerAnswers) {
    register_alice();
    names.silent = true;
    // Goes on second by second, 200 at most, and stops as soon as a REGISTER reaches one.
    for (int i = 0; i < 200 && one.hears_nothing_of("REGISTER", 1ms); ++i) alice.pass(1s);
    // The line has reported neither a lost registration nor another server.
    EXPECT_TRUE(alice.events.empty());
}

}  // namespace zan::test
