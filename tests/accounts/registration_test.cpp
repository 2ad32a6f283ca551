// An account logs in at a server that verifies its password, stays there, and comes back after trouble.

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include "accounts/registration.h"
#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;
using Registration = Client::Registration;

// Takes the telephone's accounts through whole logins against SIP servers that the test plays,
// using the client's calls and the events that come back. A SipPeer answers by itself from its
// list of users and records what it accepted, refused and has bound; with a SlowRegistrar the test
// answers each REGISTER by hand. The telephone's timers are moved on by timers::advance instead of
// being waited for, and short real pauses let messages travel. Registration events are read in
// order, so a test names the states that it expects one after another.
constexpr Registration unregistered{CALL_E_REG_STATE_UNREGISTER}, registering{CALL_E_REG_STATE_REGISTERING},
    registered{CALL_E_REG_STATE_REGISTERED}, deregistering{CALL_E_REG_STATE_DEREGISTERING};

TEST(Account, LogsInAndOut) {
    SipPeer server;
    server.add_user("1001", "secret");
    Client client;
    client.set_up_account(0, "1001", "secret", server.host);

    EXPECT_EQ(zan_call_register("1001", "1001", "secret"), 0u);
    EXPECT_EQ(client.next_registration(), registering);
    EXPECT_EQ(client.next_registration(), registered);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    EXPECT_EQ(server.binding("1001").accepted, 1);
    EXPECT_EQ(server.binding("1001").refused, 0);

    EXPECT_EQ(zan_call_deregister("1001"), 0u);
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    // An empty contact means that the server has no registration left. The client's event alone
    // wouldn't show that the logout got there.
    EXPECT_EQ(server.binding("1001").contact, "");
}

TEST(Account, OfEachOfSeveralUsersIsItsOwn) {
    SipPeer server;
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0u);
    const std::pair<uint32_t, const char*> users[] = {{0, "1001"}, {1, "1002"}};
    for (const auto& [account, number] : users) {
        // The passwords differ, so a login with the other account's password would be refused.
        server.add_user(number, std::string("secret of ") + number);
        client.set_up_account(account, number, std::string("secret of ") + number, server.host);
        EXPECT_EQ(zan_call_register_for_account(account), 0u) << number;
        EXPECT_TRUE(client.registers(account)) << number;
    }
    EXPECT_EQ(zan_call_deregister_for_account(1), 0u);
    EXPECT_EQ(client.next_registration(1), deregistering);
    EXPECT_EQ(client.next_registration(1), unregistered);
    EXPECT_EQ(server.binding("1002").contact, "");
    EXPECT_NE(server.binding("1001").contact, "") << "the other one stays";
}

TEST(Account, ThatIsGivenBackLeavesItsServerBeforeTheNextUserComes) {
    SipPeer server;
    server.add_user("1001", "secret");
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0u);
    ASSERT_EQ(zan_call_get_no_use_account_id(CALL_E_PROTOCOL_SIP), 0u);
    client.set_up_account(0, "1001", "secret", server.host);
    zan_call_register_for_account(0);
    ASSERT_TRUE(client.registers());
    // Account 0 is taken now, so 1 is offered. At the end 0 must be on offer again.
    ASSERT_EQ(zan_call_get_no_use_account_id(CALL_E_PROTOCOL_SIP), 1u);

    EXPECT_EQ(zan_call_release_account_by_id(0, CALL_E_PROTOCOL_SIP), 0u);
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    EXPECT_EQ(server.binding("1001").contact, "");
    // The empty job is a meeting point with the call thread before the free number is asked for
    // again.
    on_call_thread([] {});
    EXPECT_EQ(zan_call_get_no_use_account_id(CALL_E_PROTOCOL_SIP), 0u);
}

TEST(Account, ThatIsGivenBackWhileItsServerIsAwayLeavesItLater) {
    SipPeer server;
    server.add_user("1001", "secret");
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0u);
    ASSERT_TRUE(client.registers_at(server, "1001"));
    server.silent = true;
    Registration failed;
    // The telephone gets up to 1000 s of its own time, in steps of 10 s, to notice that its server
    // is silent. The first event with a reason ends the loop.
    for (int i = 0; i < 100 && !failed.reason; ++i) {
        timers::advance(10s);
        failed = client.next_registration(0, 100ms);
    }
    // 408 is SIP's code for a request that timed out.
    ASSERT_EQ(failed, (Registration{unregistered.state, 408}));
    EXPECT_EQ(zan_call_release_account_by_id(0, CALL_E_PROTOCOL_SIP), 0u);
    server.silent = false;
    // The account has been given back and the client does nothing more, so the telephone itself
    // must repeat the logout until the server has heard it.
    for (int i = 0; i < 100 && !server.binding("1001").contact.empty(); ++i) {
        timers::advance(1s);
        std::this_thread::sleep_for(20ms);
    }
    EXPECT_EQ(server.binding("1001").contact, "");
}

TEST(Account, TellsThatThePasswordIsWrongAndDoesNotSendItAgain) {
    SipPeer server;
    server.add_user("1001", "secret");
    Client client;
    client.set_up_account(0, "1001", "wrong", server.host);

    EXPECT_EQ(zan_call_register_for_account(0), 0u);
    EXPECT_EQ(client.next_registration(), registering);
    const Registration refused = client.next_registration();
    EXPECT_EQ(refused.state, unregistered.state);
    EXPECT_TRUE(refused.reason == 401 || refused.reason == 403) << refused.reason;
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_FAILED));
    // In an hour of the telephone's time no new attempt is made: no event comes, and the server
    // still counts one refusal.
    timers::advance(1h);
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, 300ms));
    EXPECT_EQ(server.binding("1001").refused, 1);
}

// It was changed at the server while a notebook was on its way between two networks, which goes on all day.
TEST(Account, IsntLockedByItsOldPasswordWhenTheNetworkChanges) {
    SipPeer server;
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));
    // The server has a new password from here on, while the telephone keeps the old one and learns
    // of it only when it registers from the next address.
    server.add_user("1001", "new");
    client.change_network(own_address(9));
    // Starting from registering makes the loop run at least once. It passes over the states on the
    // way and stops at the first that is neither registering nor registered.
    Registration state = registering;
    while (state == registering || state == registered) state = client.next_registration();
    EXPECT_EQ(state, (Registration{unregistered.state, 401}));
    const int refused = server.binding("1001").refused;
    EXPECT_EQ(refused, 1);
    // One more change of network mustn't send the refused password again, so both the events and
    // the server's count stand still.
    client.change_network(own_address(10));
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, 300ms));
    EXPECT_EQ(server.binding("1001").refused, refused);
}

TEST(Account, IsNotRegisteredWithoutANumberServerOrNetwork) {
    Client client;
    client.set(CALL_D_CFG_ACCOUNT_ENABLE_SIP, 1u);
    // The server is checked before the number: both are missing here, and the server is what the
    // error names. Once a server is set, the error is about the account.
    EXPECT_EQ(zan_call_register_for_account(0), uint32_t{CALL_E_ERR_SIP_SERVER_ERROR});
    // The error is returned and also comes as the reason of an event.
    EXPECT_EQ(client.next_registration(), (Registration{unregistered.state, CALL_E_ERR_SIP_SERVER_ERROR}));
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, own_address(2));
    EXPECT_EQ(zan_call_register_for_account(0), uint32_t{CALL_E_ERR_ACCOUNT_INFO_ERROR});
    // Accounts run from 0 to 23, so 24 is the first number out of range.
    EXPECT_EQ(zan_call_register_for_account(24), uint32_t{CALL_E_ERR_PARAM_ERROR});
}

TEST(Account, RegistersWithAWholeAddressAsItsNumberAndThePortBehindThatOfItsServer) {
    SipPeer server(own_address(2), 5070);
    server.add_user("1001", "secret");
    Client client;
    client.set_up_account(0, "", "", server.host + ":5070");
    // The number is a whole SIP address here. The binding under 1001 and the start of the contact
    // show that its user part alone is used.
    EXPECT_EQ(zan_call_register("sip:1001@pbx.example:5070", "1001", "secret"), 0u);
    ASSERT_TRUE(client.registers());
    EXPECT_EQ(server.binding("1001").accepted, 1);
    EXPECT_TRUE(server.binding("1001").contact.starts_with("sip:1001@")) << server.binding("1001").contact;
}

TEST(Account, MovesToANewServerWhileItIsRegistered) {
    SipPeer old_server(own_address(2)), new_server(own_address(3));
    new_server.add_user("1001", "secret");
    Client client;
    ASSERT_TRUE(client.registers_at(old_server, "1001"));

    // The same value once more changes nothing.
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, old_server.host);
    // No event within this time means that the account wasn't logged out and in again for nothing.
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, 200ms));

    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, new_server.host);
    // The account leaves the old server before it appears at the new one, and the client sees each
    // state of the move.
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    ASSERT_TRUE(client.registers());
    EXPECT_EQ(old_server.binding("1001").contact, "");
    EXPECT_EQ(new_server.binding("1001").accepted, 1);
    CALL_S_CFG_SERVER stored{};
    zan_call_get_cfg(CALL_D_CFG_SERVER_REG_PRIMARY, &stored, sizeof(stored));
    EXPECT_EQ(stored.address, new_server.host);
}

TEST(Account, MovesAwayFromADeadServerToo) {
    SipPeer old_server(own_address(2)), new_server(own_address(3));
    new_server.add_user("1001", "secret");
    Client client;
    ASSERT_TRUE(client.registers_at(old_server, "1001"));

    // The old server won't answer the logout, so the move has to go on without it. The longer
    // limit below leaves time for that.
    old_server.silent = true;
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, new_server.host);
    ASSERT_TRUE(client.registers(0, 10s));
    EXPECT_EQ(new_server.binding("1001").accepted, 1);
}

TEST(Account, LogsInWithNewCredentialsWhileTheOldOnesHold) {
    SipPeer server;
    server.add_user("1002", "other");
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));

    EXPECT_EQ(zan_call_register("1002", "1002", "other"), 0u);
    ASSERT_TRUE(client.registers());
    // The former user's registration must be gone as well. A login as 1002 that left 1001 bound
    // would keep his calls coming here.
    EXPECT_EQ(server.binding("1001").contact, "");
    EXPECT_EQ(server.binding("1002").accepted, 1);
}

// A server that takes its time: the test answers for it.
struct SlowRegistrar : SipPeer {
    using SipPeer::SipPeer;

    // In SIP a REGISTER that expires after 0 seconds takes a registration back; 300 is the time
    // that the telephone asks for when it logs in.
    SipText next_logout() { return next_register("0"); }
    SipText next_login() { return next_register("300"); }

private:
    // REGISTERs with another time are passed over. When expect comes back with something that
    // isn't a request, the loop ends and the caller gets that.
    SipText next_register(const std::string& seconds) {
        SipText request = expect("REGISTER");
        while (request.is_request() && request.header("Expires") != seconds) request = expect("REGISTER");
        return request;
    }
};

struct AccountAtASlowServer : testing::Test {
    SlowRegistrar server;
    Client client;

    // Stops while the login is unanswered, so that a test can choose the reply. is_registered goes
    // on from there with a 200.
    void logs_in(const char* password = "secret") {
        client.set_up_account(0, "1001", password, server.host);
        ASSERT_EQ(zan_call_register_for_account(0), 0u);
    }
    void is_registered() {
        logs_in();
        server.reply(server.next_login(), 200);
        ASSERT_TRUE(client.registers());
    }
};

TEST_F(AccountAtASlowServer, OfTheNextUserIsHisOwnWhenTheOneBeforeIsStillLoggingOut) {
    is_registered();
    ASSERT_EQ(zan_call_deregister("1001"), 0u);
    // The next user logs in while the logout of the one before is unanswered. His login must wait
    // for that and then carry his own number, as the To headers show.
    ASSERT_EQ(zan_call_register("1009", "zoe", "pw"), 0u);

    const SipText logout = server.next_logout();
    EXPECT_NE(logout.header("To").find("1001"), std::string::npos);
    server.reply(logout, 200);
    const SipText login = server.next_login();
    EXPECT_NE(login.header("To").find("1009"), std::string::npos) << login.text();
    server.reply(login, 200);
    EXPECT_TRUE(client.registers());
}

// It is busy for a moment, and goes on sending his calls.
TEST_F(AccountAtASlowServer, CanBeCalledWhenThatDoesntRenewItsRegistration) {
    is_registered();
    ASSERT_EQ(zan_call_register_for_account(0), 0u);
    // The server fails to renew the registration but still has the one from before. The client
    // hears of the 503, and a call that the server sends must ring all the same.
    server.reply(server.next_login(), 503);
    EXPECT_EQ(client.next_registration(), registering);
    EXPECT_EQ(client.next_registration().reason, 503U);
    server.send(server.request("INVITE", "sip:1001@" + client.address), client.address);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_INCOMING));
}

// He has logged out, and the client was told so. Another one has his line by the time the server hears of it.
TEST(Account, OfAFormerUserIsLeftWithHisOwnPasswordHoweverLate) {
    SipPeer server;
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));
    server.add_user("1009", "another");
    // From here on the logout of 1001 gets no answer. The client is told that he is out, but the
    // server still has his contact.
    server.silent = true;
    ASSERT_EQ(zan_call_deregister("1001"), 0u);
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    ASSERT_EQ(zan_call_register("1009", "1009", "another"), 0u);
    EXPECT_EQ(client.next_registration(), registering);

    SipPeer caller(own_address(3));
    caller.send(caller.request("INVITE", "sip:1001@" + client.address), client.address);
    // A call for the former user is turned away with 480, temporarily unavailable, and doesn't
    // ring at the user who has the line now.
    caller.expect("480");
    server.silent = false;
    ASSERT_TRUE(client.registers());
    // The server is back, and the logout of 1001 is still owed to it. The loop allows about 10 s
    // of real time for that.
    for (int i = 0; i < 100 && !server.binding("1001").contact.empty(); ++i) std::this_thread::sleep_for(100ms);
    EXPECT_EQ(server.binding("1001").contact, "");
    // No refusal means that the late logout was sent with the password of 1001 and not with that
    // of 1009.
    EXPECT_EQ(server.binding("1001").refused, 0);
}

// His former place belongs to somebody else by then.
TEST(Account, OfAUserWhoIsBackAtAnotherPlaceStaysHisOwn) {
    SipPeer server;
    Client client;
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0u);
    ASSERT_TRUE(client.registers_at(server, "1001"));
    server.silent = true;
    ASSERT_EQ(zan_call_deregister("1001"), 0u);
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    server.silent = false;

    // The same user logs in on account 1 while the server still has his contact from account 0,
    // which goes to 1009 next.
    ASSERT_TRUE(client.registers_at(server, "1001", 1));
    server.add_user("1009", "another");
    client.set_up_account(0, "1009", "another", server.host);
    ASSERT_EQ(zan_call_register_for_account(0), 0u);
    ASSERT_TRUE(client.registers(0));
    const int before = server.binding("1001").accepted;
    // A login asks for 300 s, so the registration of 1001 is due for renewal within these 270 s.
    // The count must grow, and a renewal with the password of 1009 would show up as a refusal.
    timers::advance(270s);
    for (int i = 0; i < 100 && server.binding("1001").accepted == before; ++i) server.next(10ms);
    EXPECT_GT(server.binding("1001").accepted, before);
    EXPECT_EQ(server.binding("1001").refused, 0);
}

// The server hears of his logout only now: that mustn't cost him his new registration.
TEST_F(AccountAtASlowServer, OfAUserWhoIsBackStaysWithHim) {
    is_registered();
    ASSERT_EQ(zan_call_deregister("1001"), 0u);
    const SipText logout = server.next_logout();
    timers::advance(2s);
    ASSERT_EQ(zan_call_register("1001", "1001", "secret"), 0u);
    const SipText login = server.next_login();
    // With the same Call-ID and a higher CSeq the server can tell that the login is the later of
    // the two, even if the logout reaches it afterwards.
    EXPECT_EQ(login.header("Call-ID"), logout.header("Call-ID"));
    EXPECT_GT(std::stoi(login.header("CSeq")), std::stoi(logout.header("CSeq")));
    server.reply(login, 200);
    ASSERT_TRUE(client.registers());
    // The answer to the logout comes last, so the server may have dropped the registration after
    // accepting it. The telephone has to log in once more.
    server.reply(logout, 200);
    server.next_login();
}

TEST_F(AccountAtASlowServer, LeavesEveryAddressAtWhichItMayBeCalled) {
    is_registered();
    client.change_network(own_address(9));
    server.next_login();  // nobody answers it
    ASSERT_EQ(zan_call_deregister("1001"), 0u);

    const SipText logout = server.next_logout();
    // The server has the first address, and may have taken the second from the login that wasn't
    // answered. The logout therefore names both, each with an expiry of 0.
    EXPECT_EQ(logout.count("Contact"), 2) << logout.text();
    for (const std::string& contact : logout.all("Contact")) EXPECT_EQ(value_in(contact, "expires"), "0");
}

TEST_F(AccountAtASlowServer, GetsInWithACorrectedPasswordWhateverTheFirstOneGets) {
    logs_in("wrong");
    const SipText wrong = server.next_login();
    // The corrected password is sent before the server has answered the wrong one.
    ASSERT_EQ(zan_call_register("1001", "1001", "right"), 0u);
    const SipText corrected = server.next_login();
    // This refusal belongs to the first attempt. Arriving late, it mustn't end the login that is
    // under way with the right password.
    server.reply(wrong, 403, "Forbidden");
    server.reply(corrected, 200);
    EXPECT_TRUE(client.registers());
}

TEST_F(AccountAtASlowServer, GetsInThoughABackupWasAskedMeanwhile) {
    SipPeer backup(own_address(3));  // says nothing
    client.set_server(CALL_D_CFG_SERVER_REG_BACKUP1, backup.host);
    logs_in();
    const SipText login = server.next_login();
    // After 6 s without an answer the backup is asked as well, while the request to the first
    // server stays open and its late 200 still counts.
    timers::advance(6s);
    backup.expect("REGISTER");
    server.reply(login, 200);
    ASSERT_TRUE(client.registers());
    ASSERT_EQ(zan_call_deregister("1001"), 0u);
    // The logout goes to the server that let the account in, not to the silent backup.
    server.next_logout();
}

TEST_F(AccountAtASlowServer, GetsInThoughABackupDoesntKnowIt) {
    SipPeer backup(own_address(3));
    client.set_server(CALL_D_CFG_SERVER_REG_BACKUP1, backup.host);
    logs_in();
    const SipText login = server.next_login();
    timers::advance(5s);
    // The backup refuses while the first server hasn't answered yet. The client mustn't hear of a
    // failure until that one has decided.
    backup.reply(backup.expect("REGISTER"), 403, "Forbidden");
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_CALL_AUTHORIZE_FAILED, 200ms));
    server.reply(login, 200);
    EXPECT_TRUE(client.registers());
}

TEST(Account, ThatIsSwitchedOffStaysOut) {
    SipPeer server;
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));

    // Switching the account off logs it out without a call to deregister.
    client.set(CALL_D_CFG_ACCOUNT_ENABLE_SIP, 0u);
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, 300ms));
    uint32_t enabled = 1;
    zan_call_get_cfg(CALL_D_CFG_ACCOUNT_ENABLE_SIP, &enabled, sizeof(enabled));
    EXPECT_EQ(enabled, 0u);
    // A login on an account that is switched off is turned down with 1.
    EXPECT_EQ(zan_call_register_for_account(0), 1u);
}

TEST(Account, ThatLogsOutDuringAChangeStaysOutAndKeepsTheChange) {
    SipPeer old_server(own_address(2)), new_server(own_address(3));
    Client client;
    ASSERT_TRUE(client.registers_at(old_server, "1001"));

    // The second change comes right after the first, so the account is still leaving the old
    // server when it learns of its final one.
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, own_address(4));
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, new_server.host);
    EXPECT_EQ(zan_call_deregister_for_account(0), 0u);
    EXPECT_EQ(client.next_registration(), deregistering);
    EXPECT_EQ(client.next_registration(), unregistered);
    // The new server hears nothing, for the user has logged out meanwhile. The setting is kept
    // nevertheless for his next login.
    EXPECT_FALSE(new_server.next(300ms));
    CALL_S_CFG_SERVER stored{};
    zan_call_get_cfg(CALL_D_CFG_SERVER_REG_PRIMARY, &stored, sizeof(stored));
    EXPECT_EQ(stored.address, new_server.host);
}

struct AccountWithBackup : testing::Test {
    SipPeer first{own_address(2)}, backup{own_address(3)};
    Client client;

    // The place of the server that the account is registered at next.
    int next_server(std::chrono::milliseconds limit = 5s) {
        // Events with other states are passed over. When none comes within the limit the result is
        // -1, which the tests below read as no new registration. The limit holds for each event,
        // not for the whole search.
        while (const auto event = client.next(CALL_E_EVT_SIPACCOUNT_INFO, limit))
            if (const auto info = event->as<CALL_S_SIPACCOUNT_INFO>(); info.enRegState == registered.state)
                return info.ucSrvIndex;
        return -1;
    }

    // Brings the account to the point where the backup is asked. Whether it gets in there depends
    // on the password that the backup knows.
    void finds_its_backup(const char* password_there = "secret") {
        first.silent = true;
        first.add_user("1001", "secret");
        backup.add_user("1001", password_there);
        client.set_up_account(0, "1001", "secret", first.host);
        client.set_server(CALL_D_CFG_SERVER_REG_BACKUP1, backup.host);
        zan_call_register_for_account(0);
        EXPECT_EQ(client.next_registration(), registering);
        // The telephone gets some real time to send its first REGISTER before its clock jumps 6 s
        // ahead.
        std::this_thread::sleep_for(100ms);
        timers::advance(6s);
    }
};

TEST_F(AccountWithBackup, ReturnsToItsFirstServerWhenThatIsBack) {
    finds_its_backup();
    ASSERT_EQ(next_server(), 1);
    timers::advance(150s);
    // The first server is still silent, so the account has nowhere to return to.
    EXPECT_EQ(next_server(300ms), -1);  // not yet

    first.silent = false;
    int server = -1;
    // The first server is looked for at intervals, so up to ten minutes pass in steps of one until
    // the account turns up there.
    for (int minutes = 0; minutes < 10 && server != 0; ++minutes) {
        timers::advance(60s);
        server = next_server(300ms);
    }
    EXPECT_EQ(server, 0);
    EXPECT_NE(first.binding("1001").contact, "");
}

TEST_F(AccountWithBackup, StaysThereWhenItIsSetTo) {
    client.set(CALL_D_CFG_ENV_DISASTER_RECOVERY_MODE, 1u);
    finds_its_backup();
    ASSERT_EQ(next_server(), 1);
    first.silent = false;
    // Counted before the ten minutes, to show that the account renewed its registration at the
    // backup during them and didn't merely keep quiet.
    const int refreshed = backup.binding("1001").accepted;
    for (int minutes = 0; minutes < 10; ++minutes) {
        timers::advance(60s);
        EXPECT_EQ(next_server(100ms), -1);
    }
    EXPECT_GT(backup.binding("1001").accepted, refreshed);
    EXPECT_EQ(first.binding("1001").accepted, 0);
}

TEST_F(AccountWithBackup, GetsInWhenItsFirstServerIsBackThoughTheBackupHasRefusedIt) {
    // The backup knows another password, so it answers with a refusal while the first server is
    // silent.
    finds_its_backup("another");
    EXPECT_EQ(client.next_registration(), (Registration{unregistered.state, 401}));
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_FAILED));
    first.silent = false;
    std::this_thread::sleep_for(100ms);
    timers::advance(10s);
    EXPECT_EQ(next_server(), 0);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    // One refusal in all: the backup wasn't asked again with the password that it had turned down.
    EXPECT_EQ(backup.binding("1001").refused, 1);
}

TEST(Account, ReturnsWhenItsServerDoes) {
    SipPeer server;
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));

    server.silent = true;
    Registration lost;
    // The loss shows when a renewal goes unanswered, and that may take several minutes of the
    // telephone's time.
    for (int minutes = 0; minutes < 20 && lost.state != unregistered.state; ++minutes) {
        timers::advance(60s);
        lost = client.next_registration(0, 100ms);
    }
    EXPECT_EQ(lost.state, unregistered.state);

    server.silent = false;
    bool back = false;
    // Nobody asks for a login here. The telephone must go on trying by itself and find the server
    // again.
    for (int minutes = 0; minutes < 20 && !back; ++minutes) {
        timers::advance(60s);
        back = client.registers(0, 200ms);
    }
    EXPECT_TRUE(back);
}

TEST(Account, ThatStartsBeforeItsServerIsRegisteredAsSoonAsThatIsThere) {
    SipPeer server;
    server.add_user("1001", "secret");
    // The server answers but can't register anybody yet. Unlike a wrong password, a 503 is a
    // reason to try again without the user.
    server.register_status = 503;
    Client client;
    client.set_up_account(0, "1001", "secret", server.host);
    zan_call_register_for_account(0);
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_FAILED));
    server.register_status = 200;
    std::this_thread::sleep_for(100ms);
    // The next attempt must fall within these 10 s, though the client was told of a failure
    // before.
    timers::advance(10s);
    EXPECT_TRUE(client.registers());
    EXPECT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
}

TEST(Account, TwentyFourRegisterSideBySide) {
    SipPeer server;
    Client client;
    // The accounts are all set up before the first one logs in, so that the logins run side by
    // side.
    for (uint32_t account = 0; account < 24; ++account) {
        const std::string number = std::to_string(2000 + account);
        server.add_user(number, "secret" + number);
        client.set_up_account(account, number, "secret" + number, server.host);
    }
    for (uint32_t account = 0; account < 24; ++account) EXPECT_EQ(zan_call_register_for_account(account), 0u);

    CALL_S_SIPACCOUNT_INFO accounts[24];
    const auto registered_accounts = [&] {
        // The count is passed by pointer, so it is set afresh to the number of places in the array
        // for each call.
        uint32_t count = 24;
        zan_call_get_account_info(accounts, &count);
        return std::ranges::count(accounts, uint32_t{CALL_E_REG_STATE_REGISTERED}, &CALL_S_SIPACCOUNT_INFO::enRegState);
    };
    for (int tries = 0; tries < 100 && registered_accounts() < 24; ++tries) std::this_thread::sleep_for(50ms);
    EXPECT_EQ(registered_accounts(), 24);
    // The entries follow the account numbers: account 23 was given the number 2000 + 23.
    EXPECT_STREQ(accounts[23].acTelNum, "2023");
}

TEST(Account, RegistersAgainAtItsNewAddress) {
    SipPeer server;
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1001"));
    // Waiting for this event too makes sure that the first login is over before the network
    // changes.
    ASSERT_TRUE(client.next(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));

    client.change_network(own_address(9));
    ASSERT_TRUE(client.registers());
    EXPECT_NE(server.binding("1001").contact.find(own_address(9)), std::string::npos) << server.binding("1001").contact;
}

TEST(Account, SentAwayByItsServerStaysAwayUntilItsUserLogsIn) {
    SipPeer server;
    Client client;
    ASSERT_TRUE(client.registers_at(server, "1002", 1));

    // on_log_out is run on the call thread, as if the server had sent the account away.
    on_call_thread([] { on_log_out(1); });
    EXPECT_TRUE(client.next(CALL_E_EVT_FORCEUNREG_INFO));
    EXPECT_EQ(client.next_registration(1), deregistering);
    EXPECT_EQ(client.next_registration(1), unregistered);
    EXPECT_TRUE(client.hears_nothing_of(CALL_E_EVT_SIPACCOUNT_INFO, 500ms));
    EXPECT_EQ(server.binding("1002").contact, "");

    // But whoever logs in as soon as he hears of it is logged in.
    ASSERT_EQ(zan_call_register_for_account(1), 0u);
    ASSERT_TRUE(client.registers(1));
    on_call_thread([] { on_log_out(1); });
    ASSERT_TRUE(client.next(CALL_E_EVT_FORCEUNREG_INFO));
    // The user logs in again after the notice but before the logout is over. The logout is still
    // finished first, and then his wish is carried out without another call.
    ASSERT_EQ(zan_call_register_for_account(1), 0u);
    EXPECT_EQ(client.next_registration(1), deregistering);
    EXPECT_EQ(client.next_registration(1), unregistered);
    EXPECT_TRUE(client.registers(1));
}

}  // namespace
}  // namespace zan::test
