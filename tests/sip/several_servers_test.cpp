// A line with several servers: whoever calls reaches one that lives, for help above all.
#include <gtest/gtest.h>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/lines/line.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

struct SeveralServers : testing::Test {
    Telephone alice;
    SipPhone first{own_address(2)}, backup{own_address(3)};

    void SetUp() override {
        for (SipPhone* server : {&first, &backup}) server->add_user("1001", "secret");
    }
    void register_alice() {
        alice.register_line(0, "1001", {first.host, backup.host});
        ASSERT_TRUE(alice.hears("registered 0 0"));
    }
    // The call that has gone on to the backup, which may want the password first.
    SipText call_at_backup(const std::string& caller = "1001") {
        const SipText invite = backup.expect("INVITE");
        EXPECT_EQ(invite.uri(), "sip:1002@" + backup.host);
        EXPECT_EQ(uri_in(invite.header("From")), "sip:" + caller + '@' + backup.host);
        return invite;
    }
    bool hears_within(std::chrono::seconds time, const std::string& event) {
        for (; time > 0s && !alice.heard(event); time -= 5s) alice.pass(5s), backup.next(2ms);
        return alice.heard(event);
    }
    bool is_registered_at(SipPeer& server) {
        for (int i = 0; i < 300 && sip::lines[0].server.address != server.host; ++i) alice.settle(), server.next(10ms);
        return sip::lines[0].server.address == server.host;
    }
};

TEST_F(SeveralServers, TakeACallWhenTheFirstHasDied) {
    register_alice();
    first.silent = true;
    alice.call("1002");
    alice.pass(4s);
    EXPECT_TRUE(backup.hears_nothing_of("INVITE", 100ms));
    alice.pass(1s);
    call_at_backup();
    EXPECT_TRUE(is_registered_at(backup));
    EXPECT_TRUE(alice.hears("server_changed 0"));
    alice.call("1003");
    backup.expect("INVITE");
}

TEST_F(SeveralServers, TakeACallForHelpSooner) {
    register_alice();
    first.silent = true;
    alice.calls_for_help = true;
    alice.call("1002");
    alice.pass(2s);
    call_at_backup();
}

// The first only says that it tries. Some centres take their time to ring, so it's the user who gives up.
TEST_F(SeveralServers, TakeTheNextCallForHelpInTurnsUntilOneRings) {
    register_alice();
    alice.calls_for_help = true;
    const auto calls = [&](SipPhone& server, int answer, std::chrono::seconds patience) {
        alice.call("1002");
        server.reply(server.expect("INVITE"), answer);
        alice.settle();
        alice.pass(patience);
        sip::hang_up(alice.connection);
        server.expect("CANCEL");
    };
    calls(first, 100, 1s);  // by mistake
    calls(first, 100, 8s);
    calls(backup, 100, 8s);
    calls(first, 100, 8s);
    calls(backup, 180, 30s);
    calls(backup, 180, 30s);
}

// With a single server the call is refused; here the next one may let it through.
TEST_F(SeveralServers, TakeACallForHelpThatTheFirstRefuses) {
    register_alice();
    alice.calls_for_help = true;
    for (const int status : {404, 480, 503}) {
        const uint32_t call = alice.call("1002");
        first.reply(first.expect("INVITE"), status);
        backup.reply(call_at_backup(), 486);
        EXPECT_TRUE(alice.hears("ended " + std::to_string(alice.last_call) + " 486")) << call;
    }
}

// After 4 s it would have let the call through: with a backup that is down it must do so all the same.
TEST_F(SeveralServers, LeaveACallToASlowOneWhenTheOtherIsDown) {
    register_alice();
    backup.silent = true;
    alice.calls_for_help = true;
    alice.call("1002");
    const SipText invite = first.expect("INVITE");
    alice.pass(2s);
    alice.settle();
    alice.call("1003");  // while the line asks the backup
    EXPECT_EQ(first.expect("INVITE").uri(), "sip:1003@" + first.host);
    first.reply(invite, 100, "Trying");
    first.expect("CANCEL");
    first.reply(invite, 487, "Request Terminated");
    SipLeg call = first.takes_call();
    EXPECT_EQ(call.last_invite.uri(), "sip:1002@" + first.host);
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// The other needn't know her line.
TEST_F(SeveralServers, LeaveACallToASlowOneWhenTheOtherRefusesTheCaller) {
    register_alice();
    alice.calls_for_help = true;
    alice.call("1002");
    const SipText invite = first.expect("INVITE");
    alice.pass(2s);
    backup.reply(call_at_backup(), 403, "Forbidden");
    EXPECT_TRUE(alice.hears("server_changed 0"));
    first.reply(invite, 100, "Trying");
    first.expect("CANCEL");
    first.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));

    ASSERT_TRUE(is_registered_at(first));  // again: it lives
    first.silent = true;
    alice.call("1002");
    alice.pass(2s);
    backup.reply(call_at_backup(), 403, "Forbidden");
    backup.expect("ACK");
    alice.settle();
    alice.work();
    EXPECT_FALSE(alice.heard("ended 7002 403"));
    alice.pass(5s);
    EXPECT_TRUE(alice.hears("ended 7002 403"));
}

// The name of the other says nothing to anybody: there is only the slow one.
TEST_F(SeveralServers, LeaveACallToASlowOneWhenTheOtherIsUnknown) {
    alice.register_line(0, "1001", {first.host, "nobody.example"});
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.call("1002");
    SipLeg call = first.called_by(first.expect("INVITE"));
    alice.pass(5s);
    alice.pass(5s);
    first.answers(call);
    EXPECT_TRUE(alice.hears("connected 7001"));
}

// Who hears nothing tries again: the next call must go elsewhere, however soon he gives up.
TEST_F(SeveralServers, TakeTheNextCallWhenTheFirstWasGivenUpInSilence) {
    register_alice();
    first.silent = true;
    sip::hang_up(alice.call("1002"));
    alice.pass(4s);
    alice.call("1002");
    alice.pass(1s);
    call_at_backup();
    EXPECT_TRUE(is_registered_at(backup));
}

TEST_F(SeveralServers, AreNotLeftForTheSilenceOfThoseBefore) {
    register_alice();
    first.silent = true;
    sip::hang_up(alice.call("1002"));
    sip::unregister_line(0, true);
    alice.pass(2s);
    ASSERT_TRUE(alice.hears("deregistered 0 0"));
    SipPeer next(own_address(4));
    next.add_user("1001", "secret");
    alice.register_line(0, "1001", {next.host, backup.host});
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.pass(3s);
    backup.next(200ms);
    EXPECT_EQ(backup.binding("1001").asked, 0);
}

// A call that rang, or was given up at once, says nothing against its server.
TEST_F(SeveralServers, AreNotLeftWhileTheyLive) {
    register_alice();
    alice.call("1002");
    const SipText invite = first.expect("INVITE");
    first.reply(invite, 100, "Trying");
    alice.settle();
    alice.work();
    sip::hang_up(alice.connection);
    first.expect("CANCEL");
    alice.pass(10s);
    EXPECT_TRUE(backup.hears_nothing_of("REGISTER", 200ms));
}

// A backup that doesn't know the line refuses it. The first server was only slow, and still has it.
TEST_F(SeveralServers, KeepALineThatTheOthersRefuse) {
    register_alice();
    backup.register_status = 403;
    const int registrations = first.binding("1001").accepted;
    alice.call("1002");
    first.expect("INVITE");
    alice.pass(5s);
    backup.expect("INVITE");
    for (int i = 0; i < 300 && first.binding("1001").accepted == registrations; ++i) first.next(10ms);
    EXPECT_GT(first.binding("1001").accepted, registrations);
    EXPECT_TRUE(sip::lines[0].is_registered());
    EXPECT_FALSE(alice.heard("registered 0 403"));
}

// What a stranger says is no reason to stay away from her own server.
TEST_F(SeveralServers, AreAskedAgainSoonWhenTheFirstWasAwayAndTheOtherRefusesTheLine) {
    register_alice();
    first.silent = true;
    backup.register_status = 403;
    alice.pass(270s);
    for (int i = 0; i < 300 && !alice.heard("registered 0 408"); ++i) alice.pass(100ms), backup.next(10ms);
    EXPECT_TRUE(alice.hears("registered 0 408"));
    first.silent = false;
    alice.pass(10s);
    EXPECT_TRUE(alice.hears("registered 0 0"));
}

// The other needn't know the password. It isn't asked again and again: it would lock the account.
TEST_F(SeveralServers, LetTheUserInLaterWhomOnlyTheOtherRefuses) {
    backup.add_user("1001", "another");
    first.silent = true;
    alice.register_line(0, "1001", {first.host, backup.host});
    EXPECT_TRUE(hears_within(1min, "registered 0 401"));
    EXPECT_FALSE(hears_within(2h, "registered 0 0"));
    first.silent = false;
    EXPECT_TRUE(hears_within(3min, "registered 0 0"));
    EXPECT_EQ(backup.binding("1001").refused, 1);
}

TEST_F(SeveralServers, SayThatThePasswordHasChangedWhileTheFirstWasAway) {
    register_alice();
    backup.add_user("1001", "another");
    first.silent = true;
    EXPECT_TRUE(hears_within(6min, "registered 0 408"));
    EXPECT_FALSE(hears_within(2h, "registered 0 401"));
    EXPECT_LE(backup.binding("1001").refused, 2);
    first.add_user("1001", "new");
    first.silent = false;
    EXPECT_TRUE(hears_within(3min, "registered 0 401"));
}

// He mustn't try the same password again and again: the server would lock his account.
TEST_F(SeveralServers, SayThatASlowOneRefusesTheUserWhileTheOtherIsDown) {
    alice.register_line(0, "1007", {first.host, backup.host});
    const SipText login = first.expect("REGISTER");
    alice.pass(6s);
    first.reply(login, 403, "Forbidden");
    EXPECT_TRUE(alice.hears("registered 0 403"));
    alice.pass(3600s);
    EXPECT_TRUE(first.hears_nothing_of("REGISTER", 100ms));
}

// Busy and free colleagues are shown at the server where the line is, and she is shown to them there.
TEST_F(SeveralServers, TellTheLineOfItsColleaguesWhereverItIs) {
    register_alice();
    const auto expect_line_at = [&](SipPhone& server) {
        for (const char* method : {"SUBSCRIBE", "PUBLISH"}) {
            SipText request = server.expect(method);
            while (request.header("Expires") == "0") request = server.expect(method);
            server.send_back(request, server.answer_to(request, 200).set("Expires", "300").set("SIP-ETag", "1"));
            alice.settle();
        }
    };
    sip::subscribe(0, event_presence, "1002");
    sip::publish_activity(0, 2);
    expect_line_at(first);
    first.silent = true;
    alice.call("1002");
    alice.pass(5s);
    ASSERT_TRUE(is_registered_at(backup));
    alice.pass(1s);
    expect_line_at(backup);
    first.silent = false;
    sip::register_line(0);  // as call control does between two calls
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.pass(1s);
    expect_line_at(first);
}

// The server that the line has left still has it for a while. To each leads a connection, or a way through a translator
// of addresses, of its own: the caller's confirmation would be lost on the other one.
TEST_F(SeveralServers, ReachTheLineEachByItsOwnWay) {
    const auto seen_at = [](const SipText& request, const std::string& port) {
        std::string via = request.header("Via");
        const size_t begin = via.find("rport");
        return via.replace(begin, via.find(';', begin) - begin, "rport=" + port) + ";received=192.0.2.77";
    };
    const auto let_in = [&](SipPhone& server, const std::string& port) {
        for (int i = 0; i < 2; ++i) {  // the second one names the address that it sees
            const SipText request = server.expect("REGISTER");
            SipText answer = server.answer_to(request, 200).set("Contact", request.header("Contact"));
            server.send_back(request, answer.set("Via", seen_at(request, port)));
            alice.settle();
        }
    };
    alice.register_line(0, "1007", {first.host, backup.host});
    let_in(first, "61001");
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.call("1002");
    first.expect("INVITE");
    alice.pass(5s);
    SipText invite = call_at_backup("1007");
    SipText question = backup.answer_to(invite, 407).add("Proxy-Authenticate", "Digest realm=\"x\", nonce=\"1\"");
    backup.send_back(invite, question.set("Via", seen_at(invite, "61002")));
    invite = backup.expect("INVITE");
    EXPECT_EQ(uri_in(invite.header("Contact")), "sip:1007@192.0.2.77:61002");
    let_in(backup, "61002");
    ASSERT_TRUE(alice.hears("server_changed 0"));
    for (SipPhone* server : {&first, &backup}) {
        server->begins_call("sip:1007@" + alice.address, alice.address);
        ASSERT_TRUE(alice.hears("incoming_call " + std::to_string(alice.last_call + 1)));
        sip::answer_connection(alice.connection, alice.last_call);
        const std::string port = server == &first ? "61001" : "61002";
        EXPECT_EQ(uri_in(server->expect("200").header("Contact")), "sip:1007@192.0.2.77:" + port);
    }
}

TEST_F(SeveralServers, LetTheirUsersSendEachOtherOn) {
    register_alice();
    alice.on_transfer = [](uint32_t connection) { return sip::accept_transfer(connection); };
    backup.headers = {{"Via", "SIP/2.0/UDP 192.0.2.7:5060;branch=z9hG4bKcolleague"}};
    SipLeg call = backup.begins_call("sip:1001@" + alice.address, alice.address);
    ASSERT_TRUE(alice.hears("incoming_call 7001"));
    sip::answer_connection(alice.connection, alice.last_call);
    backup.is_answered(call);
    call.sends(call.request("REFER").add("Refer-To", "<sip:1003@" + backup.host + '>'));
    backup.expect("202");
}

// Her network was away for some seconds. The backup knows nobody else's colleagues.
TEST_F(SeveralServers, LeaveTheLineToASlowOneWhenTheOtherKnowsNobody) {
    register_alice();
    alice.call("1002");
    const SipText invite = first.expect("INVITE");
    alice.pass(5s);
    EXPECT_TRUE(is_registered_at(backup));
    backup.reply(call_at_backup(), 404, "Not Found");
    backup.expect("ACK");
    first.reply(invite, 100, "Trying");
    first.expect("CANCEL");
    first.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));
    EXPECT_TRUE(is_registered_at(first));
}

// After a restart everybody logs in at once.
TEST_F(SeveralServers, WaitForASlowOneToLetTheUserInWhileTheOtherIsBusy) {
    alice.register_line(0, "1007", {first.host, backup.host});
    const SipText login = first.expect("REGISTER");
    alice.pass(5s);
    backup.reply(backup.expect("REGISTER"), 503, "Service Unavailable");
    EXPECT_FALSE(alice.hears("registered 0 503", 200ms));
    first.reply(login, 200);
    EXPECT_TRUE(alice.hears("registered 0 0"));
}

// The server would lock the account of somebody who goes with his notebook from one network to the next.
TEST_F(SeveralServers, RememberThatASlowOneHasRefusedThePassword) {
    alice.register_line(0, "1007", {first.host, backup.host});
    const SipText login = first.expect("REGISTER");
    alice.pass(6s);
    backup.expect("REGISTER");
    SipText question = first.answer_to(login, 401, "Unauthorized");
    first.send_back(login, question.add("WWW-Authenticate", "Digest realm=\"a\", nonce=\"b\""));
    first.reply(first.expect("REGISTER"), 403, "Forbidden");
    EXPECT_TRUE(alice.hears("registered 0 403"));
    EXPECT_TRUE(sip::is_refused(0));
}

TEST_F(SeveralServers, TakeACallForHelpThatASlowOneRefusesAfterAll) {
    register_alice();
    alice.calls_for_help = true;
    alice.call("1002");
    const SipText invite = first.expect("INVITE");
    alice.pass(2s);
    call_at_backup();
    first.reply(invite, 100, "Trying");
    first.expect("CANCEL");
    first.reply(first.expect("INVITE"), 503, "Service Unavailable");
    backup.takes_call();
    EXPECT_TRUE(alice.hears("connected 7001"));
}

struct SeveralProxies : SeveralServers {
    SipPeer registrar{own_address(4)};

    void register_behind(const std::string& name, const std::string& number = "1001") {
        registrar.add_user("1001", "secret");
        SipAccount account = alice.account(number, {name});
        copy_text(account.proxies[0].address, first.host);
        copy_text(account.proxies[1].address, backup.host);
        sip::set_account(0, &account, false);
        sip::register_line(0);
    }
};

// The registrar lives: only calls show that its proxy doesn't. The line returns when both do.
TEST_F(SeveralProxies, TakeACallWhenTheFirstHasDied) {
    register_behind(registrar.host);
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.pass(0s);
    first.silent = true;
    alice.call("1002");
    alice.pass(5s);
    EXPECT_EQ(backup.expect("INVITE").uri(), "sip:1002@" + registrar.host);
    EXPECT_TRUE(is_registered_at(backup));

    call_control.may_return_to_first_server = [](uint32_t) { Telephone::current->write_down("may return"); };
    alice.pass(150s);
    registrar.next(200ms);
    EXPECT_FALSE(alice.heard("may return"));
    first.silent = false;
    alice.pass(150s);
    EXPECT_TRUE(alice.hears("may return"));
}

// The company's domain is no machine's name: its proxies hand the registration on.
TEST_F(SeveralProxies, TakeTheRegistrationForADomain) {
    first.silent = true;
    register_behind("company.example", "1007");
    first.next(100ms);
    alice.pass(5s);
    const SipText request = backup.expect("REGISTER");
    EXPECT_EQ(request.uri(), "sip:company.example");
    EXPECT_EQ(request.header("Supported"), "path") << "calls to her go by the proxy, too";
    backup.reply(request, 200);
    ASSERT_TRUE(alice.hears("registered 0 0"));
    alice.call("1002");
    EXPECT_EQ(backup.expect("INVITE").uri(), "sip:1002@company.example");
}

}  // namespace zan::test
