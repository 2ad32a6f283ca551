/*
 * These tests let a telephone register at servers played in the same process and look at both
 * ends: the events that the telephone reports, and the binding that the server holds for a number.
 * phone.pass moves the telephone's time forward, so an hour costs nothing, while the calls on the
 * server wait in real time for what arrives. Tests therefore take turns between the two: time
 * makes something due, and the server then has to be run to receive and answer it. Transport and
 * account are set before the line registers or calls.
 */
#include <gtest/gtest.h>

#include "common/text.h"
#include "common/text_page.h"
#include "platform/sip/lines/line.h"
#include "platform/sip/registrations/registration.h"
#include "support/clocks.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

TEST(Registration, ProvesThePasswordAndEndsWithTheLine) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    ASSERT_EQ(phone.register_line(0, "1001", {server.host}), 0u);
    EXPECT_TRUE(phone.events.empty());  // never from inside the operation
    ASSERT_TRUE(phone.hears("registered 0 0"));
    EXPECT_EQ(server.binding("1001").accepted, 1);
    // The parameter "line-of" marks the contact as that of this user.
    // BringsNobodyTheCallsOfWhoHadHisPort shows what depends on it.
    EXPECT_EQ(server.binding("1001").contact, "sip:1001@" + phone.address + ":5060;line-of=1001");

    sip::unregister_line(0, false);
    ASSERT_TRUE(phone.hears("deregistered 0 0"));
    EXPECT_EQ(server.binding("1001").contact, "");
}

TEST(Registration, IsFoundInTheDiagnosisWithTheReasonWhyItFailed) {
    SipPeer server;
    server.add_user("1001", "secret");
    server.add_user("1002", "another");
    Telephone phone;
    for (const uint32_t line : {0, 1}) phone.register_line(line, line ? "1002" : "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    ASSERT_TRUE(phone.hears("registered 1 401"));
    TextPage page;
    sip::print_state(page);
    const std::string healthy = "State=registered, Server=" + server.host + ":5060, Transport=0, Failure=0";
    // A line that was refused has no server any more, hence the empty name and port 0, but it
    // keeps the reason.
    for (const std::string& state : {healthy, std::string("State=idle, Server=:0, Transport=0, Failure=401")})
        EXPECT_NE(page.text().find(state), std::string::npos) << page.text();
}

// The server would lock the account of somebody who goes with his notebook from one network to the next.
TEST(Registration, IsntAskedForAgainElsewhereWithARefusedPassword) {
    SipPeer server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    // The password changes at the server while the line is registered. The next refresh within the
    // 300 seconds finds that out.
    server.add_user("1001", "new");
    phone.pass(300s);
    ASSERT_TRUE(phone.hears("registered 0 401"));
    EXPECT_TRUE(sip::is_refused(0));
    // `asked` counts attempts, so even one that is refused again would show after register_again.
    const int asked = server.binding("1001").asked;
    sip::register_again();
    server.next(200ms);
    EXPECT_EQ(server.binding("1001").asked, asked);
    // The refusal holds for the password that was refused and not for the line: with a new one the
    // line may try again, though nothing has been sent yet.
    phone.password = "new";
    EXPECT_FALSE(sip::is_refused(0));
}

// A server that was away for a moment hears everything that was said meanwhile, in any order.
TEST(Registration, IsntAskedForAnyMoreByWhoHasLoggedOut) {
    SipPeer server;
    Telephone phone;
    phone.register_line(0, "1007", {server.host});
    // This REGISTER gets no answer, so the telephone would go on repeating it when the user logs
    // out.
    server.expect("REGISTER");
    sip::unregister_line(0, false);
    while (server.expect("REGISTER").header("Expires") != "0") continue;
    // Over UDP the standard repeats a request after 0.5 seconds and again one second later, so 1.7
    // seconds would catch both repetitions of the old REGISTER. Anything that still comes must be
    // a logout, with Expires 0.
    const auto end = std::chrono::steady_clock::now() + 1700ms;
    while (std::chrono::steady_clock::now() < end) {
        const auto late = server.next(100ms);
        EXPECT_TRUE(!late || late->header("Expires") == "0");
    }
}

// Only so does it come back to a server that has started again: over UDP nothing else shows that.
TEST(Registration, IsRenewedEachMinuteForWhoWatchesNothing) {
    SipPeer server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    // Gives the number of registrations since the start, not within `time`. A SUBSCRIBE has to be
    // answered here, or the line couldn't take it as a sign that the server lives.
    const auto registrations_after = [&](std::chrono::seconds time) {
        phone.pass(time);
        while (const auto request = server.next(50ms))
            if (request->method() == "SUBSCRIBE") server.reply(*request, 200);
        return server.binding("1001").accepted;
    };
    EXPECT_EQ(registrations_after(59s), 1);
    EXPECT_EQ(registrations_after(1s), 2);
    EXPECT_EQ(registrations_after(60s), 3);
    sip::subscribe(0, event_message_summary);
    // From now on the SUBSCRIBE each minute does the service of the renewal, so the count stays at
    // 3. The 4 comes 150 seconds after the third registration, when half of its 300 seconds are
    // over and the ordinary refresh is due.
    EXPECT_EQ(registrations_after(0s), 3);
    EXPECT_EQ(registrations_after(60s), 3) << "the server has been asked for the messages instead";
    EXPECT_EQ(registrations_after(60s), 3);
    EXPECT_EQ(registrations_after(30s), 4);
}

TEST(Registration, IsRefreshedInTimeWithoutANewEvent) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    // By TCP there is no renewal each minute, so what is counted below are the ordinary refreshes.
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // 140 seconds are just short of half the time granted, so no refresh may have come yet.
    phone.pass(140s);
    server.next(50ms);
    EXPECT_EQ(server.binding("1001").accepted, 1);
    for (int i = 0; i < 500 && server.binding("1001").accepted < 4; ++i) {
        phone.pass(10s);
        server.next(10ms);
    }
    EXPECT_EQ(server.binding("1001").accepted, 4);
    // The refreshes succeeded silently: the user was told once that the line is registered, and
    // that event has been taken above.
    EXPECT_FALSE(phone.heard("registered 0 0"));
}

// The server may name all telephones of the user, each with its own time; or one alone, by an address of its own.
TEST(Registration, LastsAsLongAsTheServerGrants) {
    SipPeer server;
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    const std::string other = "<sip:1001@192.0.2.9>;expires=";
    for (const bool is_alone : {false, true}) {
        const SipText request = server.expect("REGISTER");
        // The text goes on behind "expires=": the other telephone has 3000 seconds and ours has
        // 60. If the telephone took the first number, it wouldn't ask again within the 31 seconds
        // below.
        const std::string and_ours = "3000,<" + uri_in(request.header("Contact")) + ">;expires=60";
        // In the second round the answer names one contact that isn't ours, with 60 seconds. As it
        // stands alone, it must be meant for us.
        server.send_back(request, server.answer_to(request, 200).set("Contact", other + (is_alone ? "60" : and_ours)));
        server.next(50ms);
        // Half of 60 seconds is 30, so a refresh is due by 31. That is also well before the
        // renewal each minute, which could otherwise hide a wrong time.
        phone.pass(31s);
    }
    server.expect("REGISTER");
}

TEST(Registration, IsRenewedWhenTheMachineHasSlept) {
    SipPeer server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    // phone.pass isn't used here: the sleep alone has to bring the second registration, as soon as
    // the telephone works again.
    machine_sleeps(60s);
    for (int i = 0; i < 1000 && server.binding("1001").accepted < 2; ++i) {
        phone.work();
        server.next(10ms);
    }
    EXPECT_EQ(server.binding("1001").accepted, 2);
}

// Firewalls let calls in only from whom the telephone has spoken to within the last half minute.
TEST(Registration, KeepsTheWayInOpen) {
    SipPeer server, proxy(own_address(3));
    server.add_user("1001", "secret");
    Telephone phone;
    SipAccount account = phone.account("1001", {server.host});
    // The proxy is on the way for calls and has to be kept open too, though the line registers at
    // the server.
    copy_text(account.proxies[0].address, proxy.host);
    sip::set_account(0, &account, false);
    sip::register_line(0);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    for (int reminders = 1; reminders <= 3; ++reminders) {
        // 20 seconds leave a margin within the half minute. A reminder is counted when the peer
        // runs, so both get their turn each time.
        phone.pass(20s);
        for (SipPeer* peer : {&server, &proxy}) {
            peer->next(50ms);
            EXPECT_EQ(peer->reminders, reminders);
        }
    }
    sip::unregister_line(0, false);
    ASSERT_TRUE(phone.hears("deregistered 0 0"));
    phone.pass(20s);
    server.next(50ms);
    // After the line has ended there is nothing to keep open, so the count stays where it was.
    EXPECT_EQ(server.reminders, 3);
}

TEST(Registration, ComesBackWhenTheServerHasSaid) {
    SipPeer server;
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    const SipText request = server.expect("REGISTER");
    // The header may have a remark behind the number, which must not spoil it. 99 seconds are too
    // early and the hundredth is right.
    server.send_back(request, server.answer_to(request, 503).add("Retry-After", "100 (in maintenance)"));
    ASSERT_TRUE(phone.hears("registered 0 503"));
    phone.pass(99s);
    EXPECT_TRUE(server.hears_nothing_of("REGISTER", 50ms));
    phone.pass(1s);
    server.expect("REGISTER");
}

TEST(Registration, NamesAServerThatHasAnIPv6Number) {
    Telephone phone;
    const SipAccount account = phone.account("1001", {"fd00::2"});
    sip::set_account(0, &account, false);
    // An IPv6 number has colons itself, so an address in SIP needs brackets around it, or its end
    // would be read as a port. Nothing is sent here; the texts come from the account alone.
    EXPECT_EQ(sip::lines[0].server_uri(0), "sip:[fd00::2]");
    EXPECT_EQ(sip::lines[0].appearance(1), "<sip:[fd00::2]>;appearance-index=1");
}

// The first server is dead, the second refuses all service, the third takes the line; later that one dies too.
TEST(Registration, MovesToAServerThatLives) {
    SipPeer dead(own_address(2)), overloaded(own_address(3)), good(own_address(4));
    // Silence has to be waited out, while the second server answers 503 at once. Both must lead on
    // to the third within the 100 seconds of the loop.
    dead.silent = true;
    overloaded.add_user("1001", "secret");
    overloaded.register_status = 503;
    good.add_user("1001", "secret");
    Telephone phone;
    phone.register_line(0, "1001", {dead.host, overloaded.host, good.host});
    for (int i = 0; i < 100 && !phone.heard("registered 0 0"); ++i) {
        phone.pass(1s);
        good.next(5ms);
    }
    ASSERT_TRUE(phone.hears("registered 0 0"));
    uint32_t server = 0;
    sip::get_registration_state(0, nullptr, &server);
    // The servers are counted from 0, so 2 is the third. That the line passed two others on its
    // first way isn't a change of server.
    EXPECT_EQ(server, 2u);
    EXPECT_FALSE(phone.heard("server_changed 0"));

    // The first server comes to life before the third one falls silent, so there is one that can
    // take the line over. The second still refuses.
    dead.add_user("1001", "secret");
    dead.silent = false;
    good.silent = true;
    for (int i = 0; i < 200 && !phone.heard("server_changed 0"); ++i) {
        phone.pass(1s);
        dead.next(5ms);
    }
    EXPECT_TRUE(phone.hears("server_changed 0"));  // another server has the line,
    EXPECT_FALSE(phone.heard("registered 0 0"));   // which never was without one
}

TEST(Registration, NeverSendsARefusedPasswordAgain) {
    SipPeer server;
    server.add_user("1001", "another");
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 401"));
    // An hour is long enough for any refresh or later attempt to come due, and the server must
    // still have refused just once.
    phone.pass(3600s);
    server.next(50ms);
    EXPECT_EQ(server.binding("1001").refused, 1);
}

// It has just started, and doesn't know all its users yet.
TEST(Registration, ComesBackAfterARefusalToWhomTheServerHadLetIn) {
    SipPeer server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    server.register_status = 403;
    // The refresh falls into these 270 seconds and meets the 403.
    phone.pass(270s);
    ASSERT_TRUE(phone.hears("registered 0 403"));
    server.register_status = 200;
    // The next attempt comes 300 seconds after the refusal: nothing after 299, and success with
    // one more.
    phone.pass(299s);
    EXPECT_TRUE(phone.events.empty());
    phone.pass(1s);
    ASSERT_TRUE(phone.hears("registered 0 0"));

    phone.password = "wrong";
    // Registering with another password begins a new login. That the server had let the line in
    // before doesn't count for it, so its 401 is final, even after an hour.
    sip::register_line(0);
    ASSERT_TRUE(phone.hears("registered 0 401"));
    phone.pass(3600s);
    server.next(50ms);
    EXPECT_EQ(server.binding("1001").refused, 1) << "that is another login";
}

TEST(Registration, ComesBackWhenTheServerDoes) {
    SipPeer server;
    server.add_user("1001", "secret");
    server.register_status = 503;
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 503"));
    // One attempt falls into each 151 seconds. `accepted` goes up although the answer is 503, so
    // it counts the requests whose password was right, not the successes.
    for (int tries = 2; tries <= 8; ++tries) {
        phone.pass(151s);  // rarely enough
        server.next(50ms);
        EXPECT_EQ(server.binding("1001").accepted, tries);
    }
    EXPECT_TRUE(phone.events.empty());  // still down: nothing new
    server.register_status = 200;
    phone.pass(151s);
    EXPECT_TRUE(phone.hears("registered 0 0"));

    // It had only started again, or couldn't just then.
    for (const int moment : {503, 480}) {
        server.register_status = moment;
        phone.pass(151s);
        ASSERT_TRUE(phone.hears("registered 0 " + std::to_string(moment)));
        server.register_status = 200;
        phone.pass(10s);
        EXPECT_TRUE(phone.hears("registered 0 0"));
    }
}

TEST(Registration, EndsAlsoWhenTheServerIsDead) {
    SipPeer server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    server.silent = true;
    // Nobody will confirm the logout, so the telephone has to give up by itself. Two seconds must
    // do, and the user hears a plain success.
    sip::unregister_line(0, true);
    phone.pass(2s);
    EXPECT_TRUE(phone.hears("deregistered 0 0"));
}

TEST(Registration, WorksForAllLinesAtOnce) {
    SipPeer server;
    Telephone phone;
    for (uint32_t line = 0; line < sip_line_count; ++line) {
        const std::string number = std::to_string(2000 + line);
        server.add_user(number, "secret");
        ASSERT_EQ(phone.register_line(line, number, {server.host}), 0u);
    }
    // Events may come in any order, so the loop waits for their number and the names are compared
    // after it.
    for (int i = 0; i < 500 && phone.events.size() < sip_line_count; ++i) server.next(10ms);
    for (uint32_t line = 0; line < sip_line_count; ++line)
        EXPECT_TRUE(phone.heard("registered " + std::to_string(line) + " 0"));
}

TEST(Registration, GoesByTcpWhenTheLineSaysSo) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    SipServerChoice service;
    service.transport = sip_tcp;
    sip::set_server_choice(0, &service);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // The contact must say "transport=tcp", or the server would send calls over UDP.
    EXPECT_EQ(server.binding("1001").contact, "sip:1001@" + phone.address + ":5060;transport=tcp;line-of=1001");

    // The connection has to have lasted a while for its end to mean something. One that ends right
    // with the answer is no reason to renew, see IsntRenewedForEveryConnectionThatEnds.
    phone.pass(10s);
    server.drop_connections();
    // The telephone's time stands still in this loop, so a refresh can't be what raises the count.
    for (int i = 0; i < 300 && server.binding("1001").accepted < 2; ++i) server.next(10ms);
    EXPECT_EQ(server.binding("1001").accepted, 2);  // at once, not with the next refresh
}

// Over UDP nothing does: there the line asks each minute whether the server still knows what it wants to be told of.
TEST(Registration, ShowsByItsConnectionThatTheServerHasStartedAgain) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    sip::subscribe(0, event_message_summary);
    server.reply(server.expect("SUBSCRIBE"), 200);
    ASSERT_TRUE(phone.hears("messages_subscribed 0 0"));
    // Over UDP a SUBSCRIBE would have come in each of these two minutes. Here it comes when the
    // connection is lost, together with a new registration.
    phone.pass(60s);
    phone.pass(60s);
    EXPECT_TRUE(server.hears_nothing_of("SUBSCRIBE", 100ms));
    server.drop_connections();
    server.expect("SUBSCRIBE");
    EXPECT_EQ(server.binding("1001").accepted, 2);
}

// Whoever writes to the user can send what the telephone and its server would divide in different ways, and again as
// soon as she is back.
TEST(Registration, IsRenewedSoonWhenAMessageHasCostTheConnection) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    phone.call("1002");
    const SipText invite = server.expect("INVITE");
    // The MESSAGE goes back on the connection that the INVITE came by. The empty line inside the
    // note ends the headers early for one reader and not for another, so the two could disagree on
    // where the next message begins.
    server.send_back(invite, server.request("MESSAGE", "sip:1001@" + phone.address).add("X-Note", "a\n\nb"));
    server.next(200ms);
    // The line comes back after a moment, not in the same instant, so one second has to pass for
    // the telephone.
    phone.pass(1s);
    for (int i = 0; i < 300 && server.binding("1001").accepted < 2; ++i) server.next(10ms);
    EXPECT_EQ(server.binding("1001").accepted, 2);
}

TEST(Registration, TakesTheWayForCallsAlongWhenItEnds) {
    SipPeer server, next_server(own_address(3));
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));

    SipServerChoice service;
    service.transport = sip_tls;
    sip::set_server_choice(0, &service);
    // The line was registered by UDP before the user chose TLS. The call must rather fail than
    // take the way that is still known.
    phone.call("1002");
    EXPECT_TRUE(server.hears_nothing_of("INVITE", 200ms)) << "in clear, though the user wants TLS";

    service.transport = sip_udp;
    sip::set_server_choice(0, &service);
    // Logging out must forget the way too. With the new account the call goes to the next server,
    // though the line hasn't registered there.
    sip::unregister_line(0, false);
    ASSERT_TRUE(phone.hears("deregistered 0 0"));
    const SipAccount account = phone.account("1001", {next_server.host});
    sip::set_account(0, &account, false);
    phone.call("1002");
    next_server.expect("INVITE");
}

TEST(Registration, SurvivesAConnectionThatIsForgottenOnTheWay) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    SipServerChoice service;
    service.transport = sip_tcp;
    sip::set_server_choice(0, &service);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // The telephone isn't told, so it still takes the connection for a good one and sends the
    // INVITE into it. That takes longer to find out than an orderly end, hence 20 seconds.
    server.forget_connections();
    phone.call("2001");
    server.expect("INVITE", 20s);
    // Finding the connection dead has to renew the registration as well as save the call.
    for (int i = 0; i < 500 && server.binding("1001").accepted < 2; ++i) server.next(10ms);
    EXPECT_EQ(server.binding("1001").accepted, 2);
}

// Several things depend on the connection, and each hears that it has ended.
TEST(Registration, SaysACallOnceMoreWhenItsConnectionHasEnded) {
    SipPeer server;
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    // Both lines go by one transport to one server. When the connection ends, the registrations
    // and the call are all told, yet the INVITE may be repeated once and not once for each of
    // them.
    for (uint32_t line = 0; line < 2; ++line) {
        server.add_user(std::to_string(1000 + line), "secret");
        sip::set_server_choice(line, &by_tcp);
        phone.register_line(line, std::to_string(1000 + line), {server.host});
        ASSERT_TRUE(phone.hears("registered " + std::to_string(line) + " 0"));
    }
    phone.call("1002");
    server.expect("INVITE");
    server.drop_connections();
    server.expect("INVITE");
    EXPECT_TRUE(server.hears_nothing_of("INVITE", 300ms)) << "a server refuses what comes twice";
}

// As a server does that only starts, or a balancer of load that has nobody behind it.
TEST(Registration, LeavesAtOnceWhoEndsTheConnectionWithoutAnAnswer) {
    SipPeer server, backup(own_address(3));
    backup.add_user("1001", "secret");
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host, backup.host});
    server.expect("REGISTER");
    // The REGISTER was received but not answered. The end of the connection counts as a failure at
    // once, so the backup gets the line without any time passing for the telephone.
    server.drop_connections();
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

TEST(Registration, ComesBackToWhoEndsTheConnectionWithoutAnAnswer) {
    SipPeer server;
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host});
    server.expect("REGISTER");
    server.drop_connections();
    // With no other server to go to, the user hears 503, the same as when a server refuses.
    ASSERT_TRUE(phone.hears("registered 0 503"));
    phone.pass(9s);
    EXPECT_TRUE(server.hears_nothing_of("REGISTER", 100ms)) << "not sooner than to who refuses connections";
    server.add_user("1001", "secret");
    // The pause is 10 seconds: nothing after 9, and the attempt with the tenth.
    phone.pass(1s);
    ASSERT_TRUE(phone.hears("registered 0 0"));

    phone.pass(10s);
    server.silent = true;  // it starts again
    // The server hears and doesn't answer, and each round ends the connection again, until the
    // telephone gives up and says so.
    for (int i = 0; i < 500 && !phone.heard("registered 0 503"); ++i) server.drop_connections(), server.next(10ms);
    ASSERT_TRUE(phone.hears("registered 0 503"));
    server.silent = false;
    // The second failure has the same pause of 10 seconds as the first, although the line had been
    // registered in between.
    phone.pass(10s);
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

// Her far end may have no other way to her than the connection that she had opened when they began to talk.
TEST(Registration, ComesBackAtOnceAndTheSameWayForWhoIsInACall) {
    SipPhone server;
    server.add_user("1001", "secret");
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    phone.call("1002");
    const SipLeg call = server.takes_call();
    ASSERT_TRUE(phone.hears("connected 7001"));

    server.drop_connections();  // a few moments after it has opened
    // Outside a call so young a connection wouldn't be replaced at once. Here it must be, since
    // requests in the call may depend on it.
    for (int i = 0; i < 300 && server.binding("1001").accepted < 2; ++i) server.next(10ms);
    EXPECT_EQ(server.binding("1001").accepted, 2);
    // Now each answer ends the connection. If every end led to a new registration, this would go
    // round for ever, so one more is the most that is allowed.
    server.hangs_up_by_tcp = true;
    server.drop_connections();
    EXPECT_FALSE(server.next(500ms));
    EXPECT_LE(server.binding("1001").accepted, 3) << "some servers end each connection with their answer";
    server.hangs_up_by_tcp = false;
    sip::hang_up(phone.connection);
    // The same port on the telephone's side shows that the new connection was opened from where
    // the old one was, so the far end sees the address it knows.
    EXPECT_EQ(server.expect("BYE").from_port, call.last_invite.from_port);
}

// He has talked on meanwhile, and the telephone has tried again and again.
TEST(Registration, ComesBackSoonAfterACallWithoutItsServer) {
    SipPhone server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    phone.call("1002");
    const SipLeg call = server.takes_call();
    ASSERT_TRUE(phone.hears("connected 7001"));
    server.register_status = 503;
    for (int tries = 0; tries < 10; ++tries) {
        // The first 60 seconds bring the renewal that fails. The nine times 3 seconds after it
        // give the telephone room to try again during the call, 87 seconds in all.
        phone.pass(tries ? 3s : 60s);
        server.next(50ms);
    }
    ASSERT_TRUE(phone.hears("registered 0 503"));
    sip::hang_up(phone.connection);
    server.reply(server.expect("BYE"), 200);
    server.next(50ms);
    phone.pass(3s);
    server.next(50ms);
    server.register_status = 200;
    // The failures during the call mustn't have stretched the pause: once the call is over, 10
    // seconds are enough to come back.
    phone.pass(10s);
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

// Some servers end each connection with their answer.
TEST(Registration, IsntRenewedForEveryConnectionThatEnds) {
    SipPeer server;
    server.add_user("1001", "secret");
    server.hangs_up_by_tcp = true;
    Telephone phone;
    SipServerChoice service;
    service.transport = sip_tcp;
    sip::set_server_choice(0, &service);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    EXPECT_FALSE(server.next(200ms));
    EXPECT_EQ(server.binding("1001").accepted, 1);
    // This takes effect with the next answer. That one comes within the 30 seconds below, long
    // before the first time granted would need it.
    server.seconds_granted = 20;
    phone.pass(30s);  // it may have started again all the same
    EXPECT_FALSE(server.next(200ms));
    EXPECT_EQ(server.binding("1001").accepted, 2);
    // With 20 seconds granted, half the time is 10, so the refresh is due now.
    phone.pass(10s);
    EXPECT_FALSE(server.next(200ms));
    EXPECT_EQ(server.binding("1001").accepted, 3) << "the server has forgotten the line by the next time";
}

// What the others have said by then is lost with it.
TEST(Registration, OfSeveralLinesBeginsAndEndsWhereEachAnswerEndsTheirConnection) {
    SipPeer server;
    server.hangs_up_by_tcp = true;
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    constexpr uint32_t lines = 3;
    for (uint32_t line = 0; line < lines; ++line) {
        server.add_user(std::to_string(1000 + line), "secret");
        sip::set_server_choice(line, &by_tcp);
        phone.register_line(line, std::to_string(1000 + line), {server.host});
    }
    // Waits until there are as many events as lines and clears them at the end. Otherwise the
    // registrations would already fill the count when the logouts are awaited.
    const auto all_hear = [&](const char* event) {
        for (int i = 0; i < 500 && phone.events.size() < lines; ++i) server.next(10ms);
        for (uint32_t line = 0; line < lines; ++line)
            EXPECT_TRUE(phone.heard(event + std::to_string(line) + " 0")) << line;
        phone.events.clear();
    };
    all_hear("registered ");
    // All logouts are said before any is answered, so the answer to the first ends the connection
    // while the others are under way. Each must still reach the server, as the empty contacts
    // show.
    for (uint32_t line = 0; line < lines; ++line) sip::unregister_line(line, false);
    all_hear("deregistered ");
    for (uint32_t line = 0; line < lines; ++line)
        EXPECT_EQ(server.binding(std::to_string(1000 + line)).contact, "") << line;
}

// Behind a translator of addresses the server sees another address than the phone has, and now and then a new one:
// calls must be sent there, and nowhere else.
TEST(Registration, TellsTheAddressThatTheServerSees) {
    SipPeer server, proxy(own_address(3));
    Telephone phone;
    SipAccount account = phone.account("1001", {server.host});
    copy_text(account.proxies[0].address, proxy.host);
    sip::set_account(0, &account, false);
    sip::register_line(0);
    const auto seen_at = [&](const SipText& request, int port) {
        SipText answer = server.answer_to(request, 200).set("Contact", request.header("Contact"));
        std::string via = answer.header("Via");
        via.replace(via.find("rport=5060"), 10, "rport=" + std::to_string(port));
        via.replace(via.find("received="), 9 + phone.address.size(), "received=192.0.2.77");
        server.send_back(request, answer.set("Via", via));
    };
    // Makes one text of all contacts in a request, each as its address and its seconds. The first
    // character, '<', and everything from ";line-of" on are left out.
    const auto contacts = [](const SipText& request) {
        std::string text;
        for (const std::string& contact : request.all("Contact"))
            text += contact.substr(1, contact.find(";line-of=1001>") - 1) + ' ' + value_in(contact, "expires") + ' ';
        return text;
    };
    const std::string inside = "sip:1001@" + phone.address + ":5060", outside = "sip:1001@192.0.2.77:";
    seen_at(server.expect("REGISTER"), 61234);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    SipText request = server.expect("REGISTER");
    // One request does both: it enters the address seen outside for 300 seconds and takes the
    // inner one out with 0. Otherwise calls would go to an address that nobody outside can reach.
    EXPECT_EQ(contacts(request), outside + "61234 300 " + inside + " 0 ");
    seen_at(request, 61234);
    // The same port is seen again, so all is settled and no further REGISTER may follow, neither
    // now nor 20 seconds later.
    EXPECT_TRUE(server.hears_nothing_of("REGISTER", 200ms));
    phone.pass(20s);
    EXPECT_TRUE(server.hears_nothing_of("REGISTER", 50ms));

    phone.pass(300s);
    request = server.expect("REGISTER");
    EXPECT_EQ(contacts(request), outside + "61234 300 ");
    seen_at(request, 61235);
    request = server.expect("REGISTER");
    // The refresh was seen at 61235, so the new port is entered and 61234 removed. When the
    // correction is seen at yet another one, the telephone stops, or it would register without
    // end.
    EXPECT_EQ(contacts(request), outside + "61235 300 " + outside + "61234 0 ");
    seen_at(request, 61236);  // a new one each time: that can't be followed
    EXPECT_TRUE(server.hears_nothing_of("REGISTER", 200ms));
}

// The connection was lost, and has another port outside from now on. Nobody listens at the former one.
TEST(Registration, TellsTheNewPortOfItsConnectionBehindATranslatorOfAddresses) {
    SipPhone server;
    Telephone phone;
    const SipServerChoice by_tcp{.transport = sip_tcp};
    sip::set_server_choice(0, &by_tcp);
    phone.register_line(0, "1001", {server.host});
    // Answers two requests: the first still has the address that the telephone knew, and the
    // second has the one it learnt from the answer. The contact of the second is given back.
    const auto contact_when_seen_at = [&](const std::string& port) {
        SipText request;
        for (int answers = 0; answers < 2; ++answers) {
            request = server.expect("REGISTER");
            SipText answer = server.answer_to(request, 200).set("Contact", request.header("Contact"));
            const std::string via = answer.header("Via");
            // Everything from ";rport" on is replaced by what the server claims to see.
            answer.set("Via", via.substr(0, via.find(";rport")) + ";received=192.0.2.77;rport=" + port);
            server.send_back(request, answer);
        }
        const std::string contact = uri_in(request.header("Contact"));
        return contact.substr(0, contact.find(";line-of=1001"));
    };
    EXPECT_EQ(contact_when_seen_at("61234"), "sip:1001@192.0.2.77:61234;transport=tcp");
    phone.call("1002");
    server.takes_call();
    ASSERT_TRUE(phone.hears("connected 7001"));
    phone.pass(10s);
    server.drop_connections();
    // The new connection shows another port, and the contact must follow it to 61235 although the
    // inner address is the same.
    const std::string contact = contact_when_seen_at("61235");
    int told = 0;
    EXPECT_EQ(contact, "sip:1001@192.0.2.77:61235;transport=tcp");

    // Who is in a call with her couldn't hang up any more. But he needn't like to be asked.
    for (int times = 0; times < 20; ++times) {
        if (const auto request = server.next(50ms); request && request->method() == "INVITE") {
            EXPECT_EQ(uri_in(request->header("Contact")), contact);
            // If the far end is asked in the first round it refuses with 488, and later it answers
            // 408. Neither may end the call, though a 408 inside a call often does.
            server.reply(*request, times ? 408 : 488, "");
            ++told;
        }
        phone.pass(10s);
    }
    // At least one attempt must tell him the new address, and in 20 rounds of 10 seconds there
    // must be fewer than 10, so the telephone neither keeps silent nor pesters him.
    EXPECT_TRUE(told > 0 && told < 10) << told;
    EXPECT_EQ(sip::connection_exists(phone.connection), 1u);
}

// Ann's telephone has died, and the next one on the machine gets its port. Her server doesn't know that yet.
TEST(Registration, BringsNobodyTheCallsOfWhoHadHisPort) {
    SipPhone server(own_address(2));
    for (const char* number : {"1001", "1002"}) server.add_user(number, "secret");
    // A telephone that takes the call for its own says 486, as set here; one that doesn't know the
    // user in the address says 480. The Call-ID shows that the answer belongs to this invitation
    // and not to an earlier one.
    const auto calls = [&](const std::string& uri, const char* answer) {
        Telephone::current->answer_to_calls = 1;  // 486
        const SipText invite = server.request("INVITE", uri).with_body("application/sdp", server.description());
        server.send(invite, own_address(1));
        EXPECT_EQ(server.expect(answer).header("Call-ID"), invite.header("Call-ID")) << uri;
    };
    std::string ann;
    // Each telephone ends with its round and the next gets the same address and port. Ann's first
    // contact, kept in `ann`, must fail while 1002 is there and work again once 1001 is back.
    for (const std::string number : {"1001", "1002", "1001"}) {
        Telephone phone;
        phone.register_line(0, number, {server.host});
        ASSERT_TRUE(phone.hears("registered 0 0"));
        if (ann.empty()) ann = server.binding("1001").contact;
        calls(ann, number == "1001" ? "486" : "480");
        // This address has a foreign number and no "line-of", so it says nothing about another
        // user and the call is let in.
        calls("sip:0307654321@" + phone.address, "486");  // some servers write the address themselves
    }
}

TEST(Registration, FollowsTheTelephoneToANewAddress) {
    SipPeer server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    LocalAddress address;
    address.has_ipv4 = true;
    const std::string moved = own_address(11);
    // The four numbers go into the bytes of the address in the order in which they are written,
    // the first at the lowest place in memory, whatever the byte order of the machine.
    sscanf(moved.c_str(), "%hhu.%hhu.%hhu.%hhu", reinterpret_cast<uint8_t*>(&address.ipv4),
           reinterpret_cast<uint8_t*>(&address.ipv4) + 1, reinterpret_cast<uint8_t*>(&address.ipv4) + 2,
           reinterpret_cast<uint8_t*>(&address.ipv4) + 3);
    address.port = 5060;
    // The line has to register from the new address by itself; neither register_line nor the
    // telephone's clock helps it here.
    ASSERT_EQ(sip::set_local_address(&address, 0), 0u);
    for (int i = 0; i < 300 && server.binding("1001").accepted < 2; ++i) server.next(10ms);
    EXPECT_EQ(server.binding("1001").contact, "sip:1001@" + moved + ":5060;line-of=1001");
}

}  // namespace zan::test
