// A user types a number and a password, and the portal knows all the rest.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <future>
#include <mutex>

#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/diary.h"
#include "support/portal.h"
#include "support/sip_peer.h"
#include "support/tls_door.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"
#include "zan_call/notifications.h"
#include "zan_call/portal_records.h"
#include "zan_call/service_rights.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

constexpr uint32_t with_portal = 1;

// Joins a client, a portal and a SIP registrar. The user types door-secret, and the portal answers
// with sip-secret for the registrar, so a test can see which password went where. Tests change
// login_info or instead on the portal before a login to change what it says.
class Login : public testing::Test {
protected:
    void SetUp() override {
        registrar_.add_user("1001", "sip-secret");
        portal_.login_info = login_info("1001", "sip-secret", registrar_.host);
        client_.set(CALL_D_CFG_ENV_SOLUTION, with_portal);
        use_portal(CALL_D_CFG_SERVER_AA_PRIMARY, portal_);
    }

    void use_portal(uint32_t id, const Portal& portal) {
        client_.set_server(id, "http://" + portal.server.host, portal.server.port);
    }
    uint32_t log_in(const char* password = "door-secret") { return zan_call_authorize_account("1001", "", password); }

    // Waits of the service pass quickly.
    std::optional<Event> hears_in_the_end(uint32_t event) {
        // Each round waits up to 100 ms of real time and then moves the service's timers on by one
        // second. A wait of a minute in the service so takes about six seconds here.
        for (int i = 0; i < 60; ++i) {
            if (const auto heard = client_.next(event, 100ms)) return heard;
            timers::advance(1s);
        }
        return {};
    }
    // Gives the error of a failed login, or 0 if no failure was told in that time.
    uint32_t failure() {
        const auto heard = hears_in_the_end(CALL_E_EVT_CALL_AUTHORIZE_FAILED);
        return heard ? heard->p1 : 0;
    }

    // Reads the account back through the public interface, so a test sees what the service has
    // kept and not what the portal sent. The struct starts zeroed, which leaves its texts empty if
    // the read fails.
    CALL_S_CFG_ACCOUNT_AUTH stored() const {
        CALL_S_CFG_ACCOUNT_AUTH own{};
        EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_ACCOUNT_AUTH_SIP, &own, sizeof own), 0u);
        return own;
    }

    // Members go in reverse order: the client ends first, while the portal, the registrar and the
    // diary are still there for it.
    Diary diary_;
    SipPeer registrar_;
    Portal portal_;
    Client client_;
};

TEST_F(Login, RegistersWithWhatThePortalSays) {
    // These values are followed to where they end up: funcId 1 as the first service right, sPIN as
    // the voicemail PIN and sStaffID in the event for the client.
    portal_.login_info += "<funcId>1</funcId><sPIN>4711</sPIN><confpwd>room-secret</confpwd><sStaffID>7</sStaffID>";
    portal_.server_parameters =
        "<root><srv><param id='acb'><a>1</a><b>2</b><list><one callee='1002' bTime='9'/></list></param></srv></root>";
    EXPECT_EQ(log_in(), 0u);
    // Keeps all events of the login, because the order of the configuration parts and the absence
    // of secrets are checked over the whole run.
    const std::vector<Event> heard = client_.all_until(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT, 10s);
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard.back().id, uint32_t{CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT});
    EXPECT_EQ(registrar_.binding("1001").accepted, 1);
    EXPECT_STREQ(stored().username, ("1001@" + registrar_.host).c_str());
    // The question mark shows whether the address was really written: only a successful read turns
    // it into an empty text.
    CALL_S_CFG_SERVER second{.address = "?", .port = 0};
    zan_call_get_cfg(CALL_D_CFG_SERVER_REG_BACKUP1, &second, sizeof second);
    EXPECT_STREQ(second.address, "") << "the portal names one alone";

    call_s_service_param numbers{};
    call_s_service_info abbreviated_dial{};
    zan_call_get_cfg(CALL_D_CFG_SERVPARAM, &numbers, sizeof numbers);
    zan_call_get_cfg(CALL_D_CFG_SERVRIGHT_FIRST, &abbreviated_dial, sizeof abbreviated_dial);
    EXPECT_STREQ(numbers.voicemailspin, "4711");
    EXPECT_EQ(abbreviated_dial.right, 1u);

    std::vector<uint32_t> parts;
    for (const Event& event : heard) {
        if (event.id == CALL_E_EVT_NEW_CONFIG) parts.push_back(event.p2);
        // Takes the data with its full size, so a secret behind a null byte is found as well.
        const std::string data(reinterpret_cast<const char*>(event.data.data()), event.data.size());
        for (const char* secret : {"door-secret", "sip-secret", "room-secret", "4711"})
            EXPECT_EQ(data.find(secret), std::string::npos) << event.id << ' ' << secret;
        if (event.id == CALL_E_EVT_NEW_CONFIG && event.p2 == 1) {
            const auto said = event.as<SR_S_AA_NEW_CONFIG>().stResult;
            EXPECT_STREQ(said.stRights.acStaffID, "7");
            EXPECT_STREQ(said.stCallBacks.astEntry[0].acCallee, "1002");
        }
    }
    // p2 says which part of the configuration an event brings, and the client gets them in this
    // order.
    EXPECT_EQ(parts, (std::vector<uint32_t>{3, 1, 5}));
    for (const char* secret : {"door-secret", "sip-secret", "room-secret", "4711"}) EXPECT_FALSE(diary_.has(secret));
}

TEST_F(Login, FindsThePortalWhosePortStandsBehindItsAddress) {
    const std::string address = portal_.server.host + ':' + std::to_string(portal_.server.port);
    // Two ports are given: the real one behind the address and 80 beside it. The one in the
    // address has to win, or the login would not reach this portal.
    client_.set_server(CALL_D_CFG_SERVER_AA_PRIMARY, "http://" + address, 80);
    EXPECT_EQ(log_in(), 0u);
    EXPECT_TRUE(hears_in_the_end(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    EXPECT_EQ(portal_.logins(), 1);
}

TEST_F(Login, TellsAWrongPasswordAndTakesTheRightOneAtOnce) {
    // The call just starts the login, so it returns 0 for a wrong password too. The refusal comes
    // as an event.
    EXPECT_EQ(log_in("wrong"), 0u);
    EXPECT_EQ(failure(), uint32_t{CALL_E_ERR_AA_PASSWORD_WRONG});
    EXPECT_EQ(portal_.refused(), 1);
    EXPECT_EQ(log_in(), 0u);
    EXPECT_TRUE(client_.registers());
}

TEST_F(Login, CanBeTriedAgainAfterTheSipServerRefused) {
    // The portal accepts the user but hands out a SIP password that the registrar doesn't know.
    // The login so gets past the portal and fails at the registration.
    portal_.login_info = login_info("1001", "outdated", registrar_.host);
    EXPECT_EQ(log_in(), 0u);
    EXPECT_NE(failure(), 0u);
    portal_.login_info = login_info("1001", "sip-secret", registrar_.host);
    EXPECT_EQ(log_in(), 0u);
    EXPECT_TRUE(client_.registers());
    EXPECT_TRUE(diary_.has("the line of account 0 is shut down: the server refuses its registration"));
}

TEST_F(Login, ThatIsTypedAgainMeanwhileCountsWithItsOwnPassword) {
    portal_.server.silent = true;
    EXPECT_EQ(log_in("wrong"), 0u);
    // Waits until the first question has arrived, so the wrong password is already in use when the
    // right one is typed.
    portal_.server.next();
    EXPECT_EQ(log_in(), 0u);
    portal_.server.silent = false;
    // Both logins come to their own end: the first is refused, and the second registers.
    EXPECT_EQ(failure(), uint32_t{CALL_E_ERR_AA_PASSWORD_WRONG});
    EXPECT_TRUE(client_.registers());
}

TEST_F(Login, ThatFollowsAnotherBeginsWhenAllIsToldOfTheFirst) {
    portal_.server.silent = true;
    EXPECT_EQ(log_in(), 0u);
    portal_.server.next();
    EXPECT_EQ(log_in("wrong"), 0u);
    portal_.server.silent = false;
    EXPECT_TRUE(hears_in_the_end(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    EXPECT_TRUE(client_.next(CALL_E_EVT_NEW_CONFIG));
    EXPECT_TRUE(client_.next(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT));
    // The second login fails with its wrong password, but that may be told only after the success,
    // the configuration and the service rights of the first.
    EXPECT_EQ(failure(), uint32_t{CALL_E_ERR_AA_PASSWORD_WRONG});
}

TEST_F(Login, WorksAfterALogoutInTheMiddleOfAnotherOne) {
    EXPECT_EQ(log_in(), 0u);
    ASSERT_TRUE(client_.next(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT));
    registrar_.add_user("1002", "sip-secret");
    portal_.login_info = login_info("1002", "sip-secret", registrar_.host);
    EXPECT_EQ(log_in(), 0u);
    // Waits up to 500 * 10 ms, five seconds, until the portal has seen the second login.
    for (int tries = 0; tries < 500 && portal_.logins() < 2; ++tries) std::this_thread::sleep_for(10ms);
    std::this_thread::sleep_for(100ms);  // the first number is still on its way out
    // The logout falls in the middle of the change from 1001 to 1002. The login after it must
    // neither get stuck behind the broken one nor lose its registration to it.
    EXPECT_EQ(zan_call_deregister_for_account(0), 0u);
    EXPECT_EQ(log_in(), 0u);
    for (int tries = 0; tries < 500 && portal_.logins() < 3; ++tries) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(portal_.logins(), 3);
    EXPECT_TRUE(hears_in_the_end(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    EXPECT_NE(registrar_.binding("1002").contact, "");
}

TEST_F(Login, DoesNotWaitForOneThatWasGivenUpByALogout) {
    Portal hangs(own_address(7));
    hangs.server.silent = true;
    use_portal(CALL_D_CFG_SERVER_AA_PRIMARY, hangs);
    EXPECT_EQ(log_in(), 0u);
    hangs.server.next();
    // The first portal stays silent to the end, so the next login can succeed only if the logout
    // has really dropped the open one and freed its turn.
    EXPECT_EQ(zan_call_deregister_for_account(0), 0u);
    use_portal(CALL_D_CFG_SERVER_AA_PRIMARY, portal_);
    EXPECT_EQ(log_in(), 0u);
    EXPECT_TRUE(client_.registers());
}

TEST_F(Login, TellsNothingMoreAfterALogout) {
    std::promise<void> logged_out;
    // Logs out from inside the portal's answer to getSrvParam. This fixes the moment: the success
    // is told already, and the service rights are still to come. For other requests the empty
    // optional leaves the answer to the portal.
    portal_.instead = [&](const HttpRequest& request) -> std::optional<std::string> {
        if (request.path.find("getSrvParam") == std::string::npos) return {};
        EXPECT_TRUE(client_.next(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
        EXPECT_EQ(zan_call_deregister_for_account(0), 0u);
        logged_out.set_value();
        return http_reply("<root/>");
    };
    EXPECT_EQ(log_in(), 0u);
    // The silence counts from the logout on, so the test waits for it first. This also keeps the
    // promise alive until the handler has used it.
    logged_out.get_future().wait();
    EXPECT_TRUE(client_.hears_nothing_of(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT, 500ms));
}

TEST_F(Login, AsksTheBackupWhenThePortalIsGone) {
    // Nobody answers here, so the login has to go on to the backup, which is the usual portal of
    // these tests.
    client_.set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(9), 1);
    use_portal(CALL_D_CFG_SERVER_AA_BACKUP, portal_);
    EXPECT_EQ(log_in(), 0u);
    EXPECT_TRUE(hears_in_the_end(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    EXPECT_EQ(portal_.logins(), 1);
}

TEST_F(Login, WithoutAnyPortalRegistersWithWhatTheUserTyped) {
    client_.set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(9), 1);
    client_.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, registrar_.host);
    // There is no portal to translate the password, so the user types the one that the registrar
    // knows.
    EXPECT_EQ(log_in("sip-secret"), 0u);
    EXPECT_TRUE(hears_in_the_end(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS));
    // Loading what no portal said must not wipe out what is stored.
    EXPECT_TRUE(client_.next(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT));
    EXPECT_STREQ(stored().number, "1001");
    EXPECT_STREQ(stored().password, "sip-secret");
    CALL_S_CFG_SERVER server{};
    zan_call_get_cfg(CALL_D_CFG_SERVER_REG_PRIMARY, &server, sizeof server);
    EXPECT_EQ(server.address, registrar_.host);
}

TEST_F(Login, AtABadPortalFailsClearlyAndChangesNothing) {
    // Makes a handler that gives a fixed answer to requests whose path contains the text and
    // leaves the others to the portal. An empty text is found in every path, so the case that
    // closes early spoils the first request already.
    const auto whenever = [](const char* path, std::string answer) {
        return [=](const HttpRequest& request) {
            return request.path.find(path) == std::string::npos ? std::nullopt : std::optional(answer);
        };
    };
    // Puts a plain text into the form that a real login reply has for this request. What is wrong
    // then lies in the text itself, and the login gets as far as reading its XML.
    const auto login = [&](const std::string& plain) {
        return [this, plain](const HttpRequest& request) -> std::optional<std::string> {
            if (request.path.find("login.action") == std::string::npos) return {};
            return http_reply(portal_.text_for(request, plain));
        };
    };
    // Entities that build on each other: b stands for eight times the ten letters of a, 80 in all,
    // and further levels would multiply that again. A reply with such declarations has to end as a
    // parse error.
    const std::string lol = "<!DOCTYPE r [<!ENTITY a 'aaaaaaaaaa'><!ENTITY b '&a;&a;&a;&a;&a;&a;&a;&a;'>]>";
    // The error shows how far the login came. Without a usable number from getRandom it is
    // RANDOM_FAILED, with a body that can't be unpacked it is the general ERROR, and with a body
    // that unpacks to the wrong text it is PARSE_XML_FAILED.
    const struct {
        const char* portal;
        decltype(portal_.instead) instead;
        uint32_t error;
    } cases[] = {
        {"closes early", whenever("", ""), CALL_E_ERR_AA_RANDOM_FAILED},
        {"other text", whenever("getRandom", http_reply("<html>Welcome</html>")), CALL_E_ERR_AA_RANDOM_FAILED},
        {"endless number",
         whenever("getRandom", http_reply("<root><return>0</return><r>" + std::string(500, '1') + "</r></root>")),
         CALL_E_ERR_AA_RANDOM_FAILED},
        {"endless reply", whenever("login", http_reply(std::string(70000, '<'))), CALL_E_ERR_AA_UNKNOWN_ERROR},
        {"locked", whenever("login", http_reply("<root><return>-5</return></root>")), CALL_E_ERR_AA_ACCOUNT_LOCKED},
        {"wrong length", whenever("login", http_reply("<root><return>0</return><body>QUJD</body></root>")),
         CALL_E_ERR_ERROR},
        {"no Base64", whenever("login", http_reply("<root><return>0</return><body>%%%%</body></root>")),
         CALL_E_ERR_ERROR},
        {"another XML", login("<return>0</return><somebody/>"), CALL_E_ERR_AA_PARSE_XML_FAILED},
        {"no XML", login("</nothing"), CALL_E_ERR_AA_PARSE_XML_FAILED},
        {"entities", login(lol + "<return>0</return><logininfo><sFullNumber></sFullNumber></logininfo>"),
         CALL_E_ERR_AA_PARSE_XML_FAILED},
    };
    // An older account with another number and password, so each case can show that a failed login
    // overwrites neither.
    client_.set_up_account(0, "1009", "old-secret", own_address(8));
    // All cases use the same client, so each one also needs the failure before it to leave the way
    // open for another login.
    for (const auto& [name, instead, error] : cases) {
        portal_.instead = instead;
        EXPECT_EQ(log_in(), 0u) << name;
        EXPECT_EQ(failure(), error) << name;
        EXPECT_STREQ(stored().number, "1009") << name;
        EXPECT_STREQ(stored().password, "old-secret") << name;
    }
}

TEST_F(Login, TellsNothingToAPortalWithTheWrongCertificate) {
    // The certificate is made out for address 6 but shown at the portal's address. Its authority
    // is accepted through ZAN_CALL_PORTAL_CA, so the name is the one thing that doesn't fit.
    const Certificates of_somebody(own_address(6));
    const TlsDoor door(portal_.server.host, of_somebody.server, 8443, portal_.server.port);
    setenv("ZAN_CALL_PORTAL_CA", of_somebody.authority.c_str(), 1);
    client_.set_server(CALL_D_CFG_SERVER_AA_PRIMARY, "https://" + portal_.server.host, 8443);
    client_.set_up_account(0, "1009", "old-secret", own_address(8));
    EXPECT_EQ(log_in(), 0u);
    EXPECT_EQ(failure(), uint32_t{CALL_E_ERR_AA_RANDOM_FAILED});
    // The connection has to break off during the TLS handshake, before any request gets through
    // the door.
    EXPECT_EQ(portal_.server.count(), 0);
    EXPECT_TRUE(diary_.has("no alternative certificate subject name matches"));
    EXPECT_STREQ(stored().password, "old-secret");
}

TEST_F(Login, CanBeCancelledAtAnyMoment) {
    portal_.server.silent = true;
    EXPECT_EQ(log_in(), 0u);
    portal_.server.next();
    EXPECT_EQ(zan_call_cancel_login(), 0u);
    portal_.server.silent = false;
    // An hour is meant to set off any timer that the cancelled login left behind. The count of 1
    // then shows that the portal wasn't asked again, and the registrar must not have been asked at
    // all.
    timers::advance(1h);
    EXPECT_TRUE(client_.hears_nothing_of(CALL_E_EVT_CALL_AUTHORIZE_SUCCESS, 500ms));
    EXPECT_EQ(portal_.server.count(), 1);
    EXPECT_EQ(registrar_.binding("1001").asked, 0);

    // The account can register by itself afterwards, and stays so.
    client_.set_up_account(0, "1001", "sip-secret", registrar_.host);
    EXPECT_EQ(zan_call_register_for_account(0), 0u);
    EXPECT_TRUE(client_.registers());
    EXPECT_EQ(zan_call_reload_serviceright(), 0u);
    EXPECT_TRUE(client_.next(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT));
    EXPECT_STREQ(stored().password, "sip-secret");
}

TEST_F(Login, CancelledWhileItRegistersStaysOut) {
    SipPeer slow(own_address(7));
    portal_.login_info = login_info("1001", "sip-secret", slow.host);
    EXPECT_EQ(log_in(), 0u);
    const SipText asked = slow.expect("REGISTER");
    // The REGISTER is out but not answered when the login is cancelled. Its 200 arrives afterwards
    // and binds the number for 300 seconds, so the client has to take this binding back.
    EXPECT_EQ(zan_call_cancel_login(), 0u);
    SipText accepted = slow.answer_to(asked, 200);
    accepted.set("Contact", asked.header("Contact") + ";expires=300");
    slow.send_back(asked, accepted);
    // A repeated REGISTER keeps its CSeq, while a new one has a higher number. The loop passes
    // over the repeats until the one that signs off arrives.
    SipText left = slow.expect("REGISTER");
    while (left.header("CSeq") == asked.header("CSeq")) left = slow.expect("REGISTER");  // it was sent twice
    // SIP lets a client sign off in two ways, with an Expires header of 0 or with expires=0 at its
    // contact. Either will do.
    EXPECT_TRUE(left.header("Expires") == "0" || left.header("Contact").ends_with("expires=0")) << left.text();
    slow.reply(left, 200);
    EXPECT_FALSE(client_.registers(0, 500ms));
}

TEST_F(Login, DoesNotHoldUpTheEndOfTheService) {
    portal_.server.silent = true;
    EXPECT_EQ(log_in(), 0u);
    portal_.server.next();
    const auto begin = std::chrono::steady_clock::now();
    // The request to the silent portal is still open here. The end of the service has to break it
    // off instead of waiting for its timeout.
    EXPECT_EQ(zan_call_uninit(), 0u);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
}

TEST_F(Login, DoesNotWaitForASlowMailbox) {
    SipPeer mailbox(own_address(7));  // takes the question, and never answers
    client_.set_server(CALL_D_CFG_SERVER_DRELM_PRIMARY, mailbox.host, mailbox.port);
    client_.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_VVM), call_s_service_info{1, 1, "", ""});
    const call_s_vvm_query_msg query{0, 20, 0, ""};
    // The mailbox is asked first, so its question is still open when the login begins, and the
    // login must not queue up behind it.
    ASSERT_EQ(zan_call_VVM_query(&query), 0u);
    ASSERT_EQ(log_in(), 0u);
    EXPECT_TRUE(client_.registers(0, 15s));
}

TEST_F(Login, OfAUserWithSeveralNumbersBringsThemAll) {
    // Does two things: it makes the number known to the registrar and returns its login info. Each
    // number used with a portal below has to go through it, or its registration would be refused.
    const auto number = [this](const std::string& number) {
        registrar_.add_user(number, "sip-secret");
        return login_info(number, "sip-secret", registrar_.host, "<ucAccount>anna</ucAccount>");
    };
    portal_.number = "anna";
    // Closing and reopening the element between the two numbers makes two entries out of one text.
    portal_.login_info = number("1001") + "</logininfo><logininfo>" + number("1002");
    portal_.more = "<numberinfo><NumberList>'1003','1004'</NumberList></numberinfo>";
    // The keys of the desk phone decide the order. Key 1 has 1002, so that number becomes account
    // 0 although the login info names 1001 first.
    portal_.device =
        "<root><device><line><key>1</key><Number>1002</Number></line>"
        "<line><key>2</key><Number>1001</Number></line></device></root>";
    const std::string others = number("1003") + "</logininfo><logininfo>" + number("1004");
    portal_.instead = [&](const HttpRequest& request) -> std::optional<std::string> {
        if (request.path.find("getSrvParam") != std::string::npos && element(request.body, "user") == "1004")
            return http_reply(
                "<root><srv><param id='acb'><a>1</a><b>2</b><l><c callee='1002'/></l></param></srv></root>");
        // The numbers from NumberList come back in the query as they stand, quotes included. Only
        // this query gets the details of 1003 and 1004.
        if (element(request.body, "queryNumber") != "'1003','1004'") return {};
        return http_reply(portal_.text_for(request, "<return>0</return><logininfo>" + others + "</logininfo>"));
    };
    client_.set(CALL_D_CFG_LOGIN_ACCESS_TYPE, 1u);
    EXPECT_EQ(zan_call_authorize_account("anna", "", "door-secret"), 0u);
    const auto wants_call_back = [](const Event& event) {
        // The accounts are 1002, 1001, 1003 and 1004, so the call-back list of 1004 is told for
        // account 3. It has one callee, and so p2 is 1.
        return event.id == CALL_E_EVT_CALL_ACB_LIST_NOTIFY && event.p1 == 3 && event.p2 == 1;
    };
    EXPECT_EQ(std::ranges::count_if(client_.all_until(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT, 10s), wants_call_back), 1);
    EXPECT_STREQ(stored().number, "1002");  // the first line of the desk phone
    EXPECT_GE(registrar_.binding("1002").accepted, 1);
    // The client switches on those that it shows.
    for (uint32_t account = 1; account < 4; ++account) {
        // The settings of the accounts follow one another, so the id for account 2 is the first id
        // plus 2.
        client_.set(CALL_D_CFG_ACCOUNT_ENABLE_SIP + account, 1u);
        EXPECT_TRUE(client_.registers(account)) << account;
    }
    for (const char* other : {"1001", "1003", "1004"}) EXPECT_GE(registrar_.binding(other).accepted, 1) << other;

    // She logs in again while the portal is down, and later while it answers the first question alone.
    const auto logs_in_and_keeps = [&](const char* what) {
        EXPECT_EQ(zan_call_authorize_account("anna", "", "door-secret"), 0u) << what;
        EXPECT_TRUE(hears_in_the_end(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT)) << what;
        // Leaves time for a sign-off that comes late. Without it the bindings could be looked at
        // while they are still there.
        std::this_thread::sleep_for(300ms);
        for (const char* own : {"1001", "1002", "1003", "1004"})
            EXPECT_NE(registrar_.binding(own).contact, "") << what << ' ' << own;
    };
    client_.set(CALL_D_CFG_LOGIN_PREACCCOUNT, "anna");
    client_.set(CALL_D_CFG_LOGIN_PREPASSWORD, "door-secret");
    client_.set_server(CALL_D_CFG_SERVER_AA_PRIMARY, own_address(9), 1);
    logs_in_and_keeps("no portal");
    use_portal(CALL_D_CFG_SERVER_AA_PRIMARY, portal_);
    portal_.instead = [&](const HttpRequest& request) -> std::optional<std::string> {
        // The empty text below is an answer with nothing in it, while the empty optional here
        // leaves the answer to the portal. So the login goes through, but the query for 1003 and
        // 1004 fails, and their registrations must survive that.
        if (element(request.body, "queryNumber").empty()) return {};
        return "";
    };
    logs_in_and_keeps("half a portal");

    // The next user has one number: nobody else's callers reach him.
    portal_.number = "zoe";
    portal_.login_info = number("1009");
    // Without this the portal would go on naming the further numbers and the desk phone of the
    // user before.
    portal_.more = portal_.device = "";
    portal_.instead = nullptr;
    EXPECT_EQ(zan_call_authorize_account("zoe", "", "door-secret"), 0u);
    EXPECT_FALSE(client_.all_until(CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT, 15s).empty());
    for (const char* former : {"1001", "1002", "1003", "1004"}) EXPECT_EQ(registrar_.binding(former).contact, "");
    EXPECT_NE(registrar_.binding("1009").contact, "");
}

TEST_F(Login, FindsTheNumberOfADirectoryAccount) {
    portal_.directory =
        "<message><head><retcode>0</retcode></head><body><params><sipeid>1001</sipeid>"
        "<eidpwd>sip-secret</eidpwd></params></body></message>";
    EXPECT_EQ(zan_call_authorize_ad_account("anna@company", "door-secret"), 0u);
    const auto found = client_.next(CALL_E_EVT_AD_AUTH_RESULT);
    ASSERT_TRUE(found);
    EXPECT_STREQ(found->as<CALL_S_AD_AUTH_RESULT>().acSipNumber, "1001");
    // The directory needs the password in the request, so it is looked for there. In the diary it
    // must not appear.
    EXPECT_EQ(element(portal_.server.next()->body, "pwd"), "door-secret");

    portal_.directory = "<message><head><retcode>1</retcode></head></message>";
    EXPECT_EQ(zan_call_authorize_ad_account("anna@company", "wrong"), 0u);
    EXPECT_EQ(client_.next(CALL_E_EVT_AD_AUTH_RESULT)->p1, uint32_t{CALL_E_ERR_AD_AUTH_FAILED});
    // Finds any text with this word in it, so door-secret and sip-secret are both covered.
    EXPECT_FALSE(diary_.has("secret"));
}

}  // namespace
}  // namespace zan::test
