// Who may steer the telephone: its server does, people whose words the server only passes on don't.
#include <gtest/gtest.h>

#include <thread>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/resolver.h"
#include "sip/name_server.h"
#include "support/diary.h"
#include "support/sip_phone.h"
#include "support/telephone.h"
#include "support/tls_door.h"

namespace zan::test {

struct Senders : testing::Test {
    SipPhone server{own_address(2)};
    Telephone phone;
    // These use phone.address, so they must stay below phone: members are initialised in the order
    // of their declaration. The fixture itself opens nothing at the last three addresses.
    const std::string line = "sip:1001@" + phone.address, conferences = own_address(4), outsider = own_address(6),
                      backup = own_address(5);

    void SetUp() override {
        server.add_user("1001", "secret");
        phone.register_line(0, "1001", {server.host, backup});
        ASSERT_TRUE(phone.hears("registered 0 0"));
    }

    // Only the text of From changes here; the packet still comes from whoever sends it. The
    // default is a foreign domain, so a 200 for it can't be owed to the From.
    SipText order(const std::string& from = "1002@evil.example") const {
        SipText message = server.request("MESSAGE", line).with_body("application/xml", "<relogin/>");
        return message.set("From", "<sip:" + from + ">;tag=1");
    }
    // The random branch keeps the stations of different requests apart. What stands in more
    // follows it directly, so it has to bring its own semicolon.
    static std::string station(const std::string& host, const std::string& more = "") {
        return "SIP/2.0/UDP " + host + ":5060;branch=z9hG4bK" + random_text() + more;
    }
    // The next call has the number last_call + 1 until the telephone reports it, and last_call
    // afterwards. EXPECT stands here because ASSERT returns without a value, which a function with
    // a result doesn't allow.
    SipLeg call_of(SipPhone& caller) {
        SipLeg call = caller.begins_call(line, phone.address);
        EXPECT_TRUE(phone.hears("incoming_call " + std::to_string(phone.last_call + 1)));
        sip::answer_connection(phone.connection, phone.last_call);
        caller.is_answered(call);
        EXPECT_TRUE(phone.hears("connected " + std::to_string(phone.last_call)));
        return call;
    }
    std::string answer_to(const SipText& request) {
        server.send(request, phone.address);
        // Requests that come in between are taken out and dropped, so a test can't expect them
        // later. In "SIP/2.0 403 Forbidden" the code begins at position 8, which gives "403". The
        // five seconds begin anew with each message.
        while (const auto answer = server.next(std::chrono::seconds(5)))
            if (!answer->is_request()) return answer->start.substr(8, 3);
        return "none";
    }
};

TEST_F(Senders, SteerTheTelephoneOnlyWhenTheyAreItsServer) {
    const std::string behind = station(outsider);
    EXPECT_EQ(answer_to(order()), "200") << "nobody stands behind the server";
    EXPECT_EQ(answer_to(order().add("Via", behind)), "403");
    // Two stations in one Via line, parted by a comma, count like two lines.
    EXPECT_EQ(answer_to(order().set("Via", station(server.host) + ", " + behind)), "403");
    EXPECT_EQ(answer_to(order("1002@" + server.host).add("Via", behind)), "403") << "a colleague";
    EXPECT_EQ(answer_to(order(server.host).add("Via", behind)), "200") << "proxies let nobody else say so";
    EXPECT_EQ(answer_to(order("1001@" + server.host).add("Via", behind)), "200");
    // Those are other domains for a proxy, which asks nobody there for his password.
    EXPECT_EQ(answer_to(order("1001@" + server.host + ":5099").add("Via", behind)), "403");
    EXPECT_EQ(answer_to(order("1001@" + server.host + ";transport=udp;transport=tls").add("Via", behind)), "403");
    // The backup belongs to the account too, but the line has registered with the first server,
    // and a From in the backup's domain doesn't help.
    EXPECT_EQ(answer_to(order("1001@" + backup).add("Via", behind)), "403");
    // The whole text before the @ has to fit: 1001;as=1002 begins with the right user and is
    // refused all the same.
    EXPECT_EQ(answer_to(order("1001;as=1002@" + server.host).add("Via", behind)), "403") << "another name";
    EXPECT_EQ(answer_to(order(";as=1002@" + server.host).add("Via", behind)), "403");

    SipText notice = server.request("NOTIFY", line).add("Event", "check-sync").add("Subscription-State", "active");
    // A check-sync is an order as well, so it is refused on the same way on which the plain text
    // below gets through.
    EXPECT_EQ(answer_to(notice.add("Via", behind)), "403");
    SipText text = server.request("MESSAGE", line).with_body("text/plain", "hello");
    EXPECT_EQ(answer_to(text.add("Via", behind)), "200") << "anybody may write to the user";
}

// Servers on the way may read another sender in it than the telephone does, and ask him for no password.
TEST_F(Senders, CantPassForTheServerByWhatOthersReadOtherwise) {
    const std::string behind = station(outsider), home = "sip:1001@" + server.host;
    const auto from = [&](const std::string& text) { return order().set("From", text).add("Via", behind); };
    // The station comes after twenty long header lines. If the telephone overlooked it there, the
    // message would seem to come from the server alone and get 200, as order() does without a
    // second Via.
    SipText long_head = order();
    for (int i = 0; i < 20; ++i) long_head.add("Call-Info", "a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a,a");
    EXPECT_EQ(answer_to(long_head.add("Via", behind)), "403");
    // With two @ signs the host is the server for one reader and evil.example for another.
    EXPECT_EQ(answer_to(from('<' + home + ":5060@evil.example>;tag=1")), "403");
    // One reader takes the address in the angle brackets, another takes them for the value of x
    // and sees the sender in front.
    EXPECT_EQ(answer_to(from("sip:9@evil.example;x=<" + home + ">;tag=1")), "403");
    EXPECT_EQ(answer_to(from("\"a\\\" sip:9@evil.example;x=\" <" + home + ">;tag=1")), "403");
    // Here the brackets stand inside a quoted parameter. A reader who looks for the first bracket
    // without minding quotes finds the wrong sender.
    EXPECT_EQ(answer_to(from(home + ";x=\"<sip:9@evil.example>\";tag=1")), "403");
    // The counterpart: ordinary names, even with a comma or escaped quotes, must not cost the
    // server its say. The parentheses around '<' + home are needed, since name + '<' would only
    // move the pointer.
    for (const char* name : {"", "Alice Smith ", "\"Smith, Alice\" ", "\"Alice \\\"Al\\\" Smith\" "}) {
        EXPECT_EQ(answer_to(from(name + ('<' + home) + ">;tag=1")), "200") << name;
        EXPECT_TRUE(phone.hears("must_register_again 0"));
    }

    const std::string alice = '<' + home + ">;tag=1";
    constexpr const char* other_name_with_the_hash_of_from = "lij";
    // Each of these three carries the foreign From of order() and the right one besides: in a
    // second From, under another header name, and behind bare carriage returns that some readers
    // take for line ends.
    server.send(order().add("From", alice).add("Via", behind), phone.address);
    server.send(order().add(other_name_with_the_hash_of_from, alice).add("Via", behind), phone.address);
    server.send(order().add("X-Note", "a\r\rFrom: " + alice).add("Via", behind), phone.address);
    // answer_to() returns the first answer that arrives, whichever of the four messages it belongs
    // to, so a 200 for the first of the three would show here. The events then cover those whose
    // answers nobody has read.
    EXPECT_EQ(answer_to(order("1003@evil.example").add("Via", behind)), "403") << "the first answer";
    EXPECT_FALSE(phone.heard("must_register_again 0"));
}

// Whoever looks for the cause of a dark lamp finds it, and nobody can fill the log with it.
TEST_F(Senders, StandInTheLogOnceWhenTheyAreRefused) {
    const test::Diary diary;
    SipPeer mailbox(outsider);
    // Waiting for each 403 makes sure that all three notices were refused before the log is
    // counted.
    for (int notices = 0; notices < 3; ++notices) {
        mailbox.send(mailbox.request("NOTIFY", line).add("Event", "message-summary"), phone.address);
        mailbox.expect("403");
    }
    EXPECT_EQ(diary.lines_with("what " + outsider + " sends is refused").size(), 1U);
}

// Whoever has seen an INVITE on its way knows all that stands in a CANCEL for it.
TEST_F(Senders, GiveUpOnlyTheirOwnCalls) {
    SipPeer eavesdropper(outsider);
    const SipText invite = server.request("INVITE", line).with_body("application/sdp", server.description());
    server.send(invite, phone.address);
    ASSERT_TRUE(phone.hears("incoming_call 7001"));
    // The copy keeps the Via, Call-ID and From of the INVITE, so only the address it is sent from
    // tells the two senders apart.
    SipText cancel = invite;
    cancel.set("CSeq", "1 CANCEL").with_body("", "").start = "CANCEL " + line + " SIP/2.0";
    eavesdropper.send(cancel, phone.address);
    // He gets a 200 like the server, so the answer proves nothing; the event does. The telephone
    // gets time to work before the test states that the call goes on.
    eavesdropper.expect("200");
    phone.settle();
    phone.work();
    EXPECT_FALSE(phone.heard("ended 7001 487"));
    server.send(cancel, phone.address);
    EXPECT_TRUE(phone.hears("ended 7001 487"));
}

TEST(Server, IsKnownByAllItsAddressesWhenItsNameWasFoundLate) {
    NameServer names(own_address(8));
    names.refusal = 2;
    SipPhone server(own_address(2)), second(own_address(3));
    server.add_user("1001", "secret");
    // One name leads to two addresses, but only the first server knows the user. The order comes
    // from the second.
    for (const SipPhone* address : {&server, &second}) names.add_address("pbx.test", address->host);
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    phone.register_line(0, "1001", {"pbx.test"});
    ASSERT_TRUE(phone.hears("registered 0 503"));
    names.refusal = 0;
    // The first attempt ended with 503 because the name couldn't be found. The telephone has to
    // try again by itself within this time; no one calls register_line() a second time.
    phone.pass(std::chrono::seconds(10));
    ASSERT_TRUE(phone.hears("registered 0 0"));
    second.send(second.request("MESSAGE", "sip:1001@" + phone.address).with_body("application/xml", "<relogin/>"),
                phone.address);
    EXPECT_TRUE(phone.hears("must_register_again 0", std::chrono::seconds(5)));
}

static void next_user_comes(Telephone& phone, SipPhone& server) {
    server.add_user("1002", "secret");
    sip::unregister_line(0, false);
    ASSERT_TRUE(phone.hears("deregistered 0 0"));
    phone.register_line(0, "1002", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
}

// The silence has to end before the wait, so that a question repeated meanwhile gets its answer.
// Then work() lets the telephone deal with it, by now under the next user.
static void is_asked_again(NameServer& names, Telephone& phone) {
    names.silent = false;
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));
    phone.work();
}

TEST(Server, IsntThatOfTheNextUserWhenItsNameIsFoundLate) {
    NameServer names(own_address(8));
    names.silent = true;
    SipPhone former(own_address(2)), server(own_address(3));
    former.add_user("1001", "secret");
    names.add_address("proxy.test", former.host);
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    SipAccount account = phone.account("1001", {former.host});
    // The server is given by address and only the proxy by name. So the line registers while the
    // question for the name is still open, and the answer can come after the change of user.
    copy_text(account.proxies[0].address, "proxy.test");
    account.proxies[0].port = 5060;
    sip::set_account(0, &account, false);
    sip::register_line(0);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    next_user_comes(phone, server);
    is_asked_again(names, phone);
    // The call shows that the late answer hasn't drawn the line back to the former server, and the
    // 403 below that the former server has no say over user 1002.
    phone.call("2000");
    server.expect("INVITE");
    former.send(former.request("MESSAGE", "sip:1002@" + phone.address).with_body("application/xml", "<relogin/>"),
                phone.address);
    former.expect("403");
}

// It was away, and the telephone wanted to know whether it is back.
TEST(Server, HearsNothingOfTheNextUserWhenItsNameIsFoundLate) {
    NameServer names(own_address(8));
    names.silent = true;
    SipPhone former(own_address(2)), backup(own_address(4)), server(own_address(3));
    backup.add_user("1001", "secret");
    names.add_address("first.test", former.host);
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    phone.register_line(0, "1001", {"first.test", backup.host});
    // The first server can't be found, so the line ends up at the backup after a while.
    phone.pass(std::chrono::seconds(8));
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // The name server must still be silent here, so that the question about the first server stays
    // open until the next user has come.
    phone.pass(std::chrono::seconds(150));
    next_user_comes(phone, server);
    is_asked_again(names, phone);
    EXPECT_FALSE(former.next(std::chrono::milliseconds(200)));
}

// A telephone exchange puts Carol through without a new call.
TEST_F(Senders, TellWhoIsThereNowOnlyWhenTheyAreTheServer) {
    SipLeg call = call_of(server);
    const std::string carol = "\"Carol\" <sip:3003@example.org>";
    // The outsider comes first, so that no event from the server's own update can be taken for
    // his. Both updates get a 200; only the name in his is passed over.
    for (const bool by_outsider : {true, false}) {
        SipText update = call.request("UPDATE").add("P-Asserted-Identity", carol);
        if (by_outsider) update.add("Via", station(outsider));
        call.sends(update);
        server.expect("200");
        phone.work();
        EXPECT_EQ(phone.heard("other_party 7001 3003"), !by_outsider);
    }
}

// The server has looked it up while they talk.
TEST_F(Senders, AreNamedAsSoonAsTheServerKnowsTheName) {
    SipLeg call = call_of(server);
    const std::string bob = uri_in(call.local);
    for (const bool is_new : {true, false}) {
        call.sends(call.request("UPDATE").add("P-Asserted-Identity", "\"Bob\" <" + bob + '>'));
        server.expect("200");
        phone.work();
        // The event carries only the user part: in sip:1003@host the @ stands at 8, and substr(4,
        // 4) gives 1003. The count stays at 1 after the second update, because the same name again
        // is no news.
        EXPECT_EQ(std::ranges::count(phone.events, "other_party 7001 " + bob.substr(4, bob.find('@') - 4)), 1)
            << is_new;
    }
}

TEST_F(Senders, OfOtherDomainsAreToldWithThem) {
    const auto text = [&](const std::string& from) {
        SipText message = server.request("MESSAGE", line).with_body("text/plain", "hello");
        return message.set("From", "<sip:" + from + ">;tag=1").add("Via", station(outsider));
    };
    // A sender in the server's domain is told by his number alone. With a foreign domain the
    // number could be mistaken for a colleague's, so the domain stays.
    EXPECT_EQ(answer_to(text("1002@" + server.host)), "200");
    EXPECT_TRUE(phone.hears("text_message 0 1002"));
    EXPECT_EQ(answer_to(text("1002@evil.example")), "200");
    EXPECT_TRUE(phone.hears("text_message 0 1002@evil.example"));
}

TEST_F(Senders, HaveCallsAnsweredByThemselvesOnlyWhenTheyAreTheServer) {
    for (const bool by_outsider : {false, true}) {
        SipText invite = server.request("INVITE", line).add("Answer-Mode", "Auto");
        if (by_outsider) invite.add("Via", station(outsider));
        server.send(invite.with_body("application/sdp", server.description()), phone.address);
        ASSERT_TRUE(phone.hears("incoming_call " + std::to_string(phone.last_call + 1)));
        // The outsider's call rings like any other and only loses its automatic answer. Both calls
        // count as through_server, since the server delivers both.
        EXPECT_EQ(phone.caller.auto_answer, !by_outsider);
        EXPECT_TRUE(phone.caller.through_server);
    }
}

// A machine of its own holds the conferences; the server passes on what it says, as it does for everybody.
TEST_F(Senders, MayBeTheConferenceServerThatTheTelephoneHasAsked) {
    call_control.conference_number = [](uint32_t) { return std::string("rooms"); };
    const auto by_conference_server = [&](const std::string& more) {
        return order().add("Via", station(conferences, more));
    };
    EXPECT_EQ(answer_to(by_conference_server("")), "403") << "nobody knows it yet";
    ASSERT_EQ(sip::ask_conference_server(0, "rooms", "cmd-type=1\r\n", [](uint32_t, const std::string&) {}), 0u);
    const SipText question = server.expect("INFO");
    // The Contact in this answer is how the telephone learns the address of the conference server.
    // It must have dealt with it before the next order comes, hence settle().
    server.send_back(question, server.answer_to(question, 200).set("Contact", "<sip:rooms@" + conferences + ">"));
    phone.settle();

    EXPECT_EQ(answer_to(by_conference_server("")), "200");
    EXPECT_EQ(answer_to(by_conference_server(";received=" + conferences)), "200");
    // Only the last station behind the server may be the conference server. With another one
    // behind it, the order could come from anybody.
    EXPECT_EQ(answer_to(by_conference_server("").add("Via", station(outsider))), "403") << "it passes others on too";
    // He writes whatever he likes, but the server adds from where it came.
    EXPECT_EQ(answer_to(by_conference_server(";received=" + outsider)), "403");
    EXPECT_EQ(answer_to(by_conference_server(";received=" + conferences + ";received=" + outsider)), "403");
    // The received parameter doesn't make up for a wrong host either: both have to name the
    // conference server.
    EXPECT_EQ(answer_to(order().add("Via", station(outsider, ";received=" + conferences))), "403");
}

// Whose presence is watched tells of that. He doesn't log the user out.
TEST_F(Senders, TellOnlyWhatTheyWereAskedFor) {
    ASSERT_EQ(sip::subscribe(0, event_presence, "1002"), 0u);
    const SipText subscribe = server.expect("SUBSCRIBE");
    server.send_back(subscribe, server.answer_to(subscribe, 200).add("Expires", "300"));
    phone.settle();
    // To, From and Call-ID mirror the SUBSCRIBE, with the sides exchanged, so the notice belongs
    // to the subscription although an outsider stands behind the server.
    const auto notice = [&](const std::string& event) {
        SipText notify = server.request("NOTIFY", line).add("Via", station(outsider)).add("Event", event);
        notify.set("To", subscribe.header("From")).set("From", subscribe.header("To") + ";tag=" + server.tag);
        return notify.set("Call-ID", subscribe.header("Call-ID")).add("Subscription-State", "active");
    };
    EXPECT_EQ(answer_to(notice("presence")), "200");
    EXPECT_EQ(answer_to(notice("check-sync;reboot=true")), "489");
    // In a dialog no server asks him who he is.
    SipText as_user = notice("check-sync;reboot=true");
    // The same From lets an order through outside a dialog. Here the Call-ID still belongs to the
    // presence subscription, and that covers no other event.
    EXPECT_EQ(answer_to(as_user.set("From", "<sip:1001@" + server.host + ">;tag=1")), "489");
    EXPECT_FALSE(phone.heard("settings_changed 0 1"));
}

TEST_F(Senders, HearWhatIsSwitchedOff) {
    // Only notices are switched on; the rest keeps its default, with which texts and transfers get
    // 405. The Allow header must agree and not offer REFER.
    SipSignallingAbilities abilities;
    abilities.allows_notify = true;
    sip::set_signalling_abilities(0, &abilities);
    EXPECT_EQ(answer_to(server.request("MESSAGE", line).with_body("text/plain", "hello")), "405");
    EXPECT_EQ(answer_to(server.request("NOTIFY", line).add("Event", "check-sync")), "200");
    SipLeg call = call_of(server);
    call.sends(call.request("REFER").add("Refer-To", "<sip:1003@" + server.host + '>'));
    EXPECT_EQ(server.expect("405").header("Allow").find("REFER"), std::string::npos);
}

// Anybody on the same network can send a datagram with the server's address.
struct SendersOverTls : testing::Test {
    SipPhone server, backup{own_address(4)};
    Telephone phone;
    const Certificates certificates{server.host};
    const TlsDoor door{server.host, certificates.server};

    void SetUp() override {
        server.add_user("1001", "secret");
        sip::set_tls_root_certificate(certificates.authority.c_str());
        SipServerChoice choice;
        choice.transport = sip_tls;
        sip::set_server_choice(0, &choice);
        SipAccount account = phone.account("1001", {server.host, backup.host});
        account.servers[0].port = 5061;
        sip::set_account(0, &account, false);
        sip::register_line(0);
        ASSERT_TRUE(phone.hears("registered 0 0"));
    }
};

TEST_F(SendersOverTls, AreBelievedOnlyOverTheConnectionToTheServer) {
    phone.call("1002");
    const SipText invite = server.expect("INVITE");
    const auto order = [&] {
        return server.request("MESSAGE", "sip:1001@" + phone.address).with_body("application/xml", "<relogin/>");
    };
    server.send(order(), phone.address);
    server.expect("403");
    server.send(order(), phone.address, 5060, true);
    server.expect("403");
    // The same order was refused twice although it came from the server's address. It counts only
    // when it goes back on the way the INVITE came, which is the telephone's own connection.
    server.send_back(invite, order());
    EXPECT_TRUE(phone.hears("must_register_again 0"));
}

TEST_F(SendersOverTls, GetNoProofOfThePasswordInClear) {
    phone.call("sip:1002@" + backup.host);
    const SipText invite = backup.expect("INVITE");
    // The door stands only at the server, so this call reaches the backup without TLS. An answer
    // to the Digest question would be computed from the password, so the telephone gives up the
    // call with 407 instead.
    backup.send_back(invite,
                     backup.answer_to(invite, 407).add("Proxy-Authenticate", "Digest realm=\"x\", nonce=\"1\""));
    EXPECT_TRUE(phone.hears("ended 7001 407"));
}

}  // namespace zan::test
