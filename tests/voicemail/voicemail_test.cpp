// The messages of a mailbox: what its server is asked, and what the client hears and finds.

#include <sys/stat.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "common/text.h"
#include "support/client.h"
#include "support/http_server.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"
#include "zan_call/service_rights.h"

#include <gtest/gtest.h>

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// "a%26b" as the server understands it.
std::string decoded(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] == '%') {
            // For "%26" it reads "26" as hexadecimal, 38, which is '&', and the loop then skips
            // both digits. A plus sign stays as it is, not turned into a space.
            result += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
            i += 2;
        } else {
            result += text[i];
        }
    return result;
}

// Splits at '&' before it decodes, so an encoded one stays inside its value: "to=20%26to%3D30"
// gives "20&to=30". Sent unencoded it would make a second "to", and emplace would report the
// duplicate.
std::map<std::string, std::string> query_of(const HttpRequest& request) {
    std::map<std::string, std::string> query;
    std::istringstream pairs(request.path.substr(request.path.find('?') + 1));
    for (std::string pair; std::getline(pairs, pair, '&');)
        EXPECT_TRUE(query.emplace(pair.substr(0, pair.find('=')), decoded(pair.substr(pair.find('=') + 1))).second);
    return query;
}

// One client with an account at an exchange, and two HTTP servers for its mailbox. A test changes
// what the primary answers by assigning reply, which the handler reads at each request. The client
// is optional so that the constructor can prepare directories, environment and log before it
// begins, and the destructor can end it before the log is read.
class Voicemail : public testing::Test {
protected:
    static constexpr auto list_file = "/var/visualvoicemaillist.xml";

    Voicemail() {
        std::filesystem::create_directories(root + "/var");
        setenv("ZAN_CALL_ROOT", root.c_str(), 1);
        zan_call_log_start(7, 10000, 1, (root + "/log").c_str());
        alice.emplace();
        exchange.add_user("+861001", "secret");
        alice->set(CALL_D_CFG_ENV_SOLUTION, 1u);
        alice->set_up_account(0, "+861001", "secret", exchange.host);
        alice->set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_VVM), call_s_service_info{1, 1, "", ""});
        call_s_service_param numbers{};
        // If this weren't encoded, it would slip a parameter of its own into the request.
        copy_text(numbers.voicemailnumber, "7&delType=1");
        copy_text(numbers.voicemailspin, "pin>>>?");  // Base64 with a plus sign
        alice->set(CALL_D_CFG_SERVPARAM, numbers);
        alice->set_server(CALL_D_CFG_SERVER_DRELM_PRIMARY, primary.host, primary.port);
        alice->set_server(CALL_D_CFG_SERVER_DRELM_BACKUP, backup.host, backup.port);
    }
    // Runs after each test: the client ends and the log stops before the file is read, and the
    // directory goes last. An empty log would make the search for the PIN pointless, so that is a
    // failure too.
    ~Voicemail() override {
        alice.reset();
        zan_call_log_stop();
        const std::string log = text_of_file(root + "/log/zan_call.log");
        EXPECT_FALSE(log.empty());
        // Looks for the PIN in clear and in Base64. The second piece stops before the plus sign,
        // so it also matches where that is written as "%2B".
        for (const char* pin : {"pin>>", "cGluPj4"}) EXPECT_EQ(log.find(pin), log.npos);
        std::filesystem::remove_all(root);
    }

    static std::string text_of_file(const std::string& path) {
        std::ifstream file(path);
        return {std::istreambuf_iterator(file), {}};
    }

    const std::string root = testing::TempDir() + "voicemail" + std::to_string(getpid());
    std::string reply = http_reply("<root><return>0</return><list/></root>");
    HttpServer primary{[this](const HttpRequest&) { return reply; }};
    // Its list differs from the primary's, so the saved file shows which server answered.
    HttpServer backup{[](const HttpRequest&) { return http_reply("<root><return>0</return><backup/></root>"); },
                      own_address(6)};
    SipPeer exchange;
    std::optional<Client> alice;
};

TEST_F(Voicemail, AListIsSavedForTheClientAlone) {
    const call_s_vvm_query_msg query{0, 20, 0, "m&1"};
    // Zero only says that the request was taken; how it ended comes later as an event.
    ASSERT_EQ(zan_call_VVM_query(&query), 0u);
    const auto told = alice->next(CALL_E_EVT_VVM_DOWNLOAD_SUCCESS_NOTIFY);
    ASSERT_TRUE(told);
    // The event carries the identifier from the query, so the client can tell which query it
    // belongs to.
    EXPECT_STREQ(reinterpret_cast<const char*>(told->data.data()), "m&1");

    const auto request = primary.next();
    ASSERT_TRUE(request);
    EXPECT_TRUE(request->path.starts_with("/adk/services/messaging/getmsginfo?"));
    // The whole map is compared, so a parameter too many fails as well. The PIN arrives as Base64
    // with its plus sign intact: "pin" is "cGlu", ">>>" is "Pj4+" and "?" is "Pw==".
    const std::map<std::string, std::string> expected{
        {"mailBoxNum", "7&delType=1"}, {"password", "cGluPj4+Pw=="}, {"previd", "m&1"}, {"limit", "20"}};
    EXPECT_EQ(query_of(*request), expected);

    EXPECT_EQ(text_of_file(root + list_file), "<root><return>0</return><list/></root>");
    struct stat file{};
    ASSERT_EQ(stat((root + list_file).c_str(), &file), 0);
    // The mask drops the file type and leaves the permissions: reading and writing for the owner,
    // nothing for others.
    EXPECT_EQ(file.st_mode & 0777, 0600u);
}

TEST_F(Voicemail, TheBackupServerStandsInAndABadListReplacesNoGoodOne) {
    reply = http_reply("sorry", "503 Service Unavailable");
    const call_s_vvm_query_msg query{0, 20, 0, ""};
    ASSERT_EQ(zan_call_VVM_query(&query), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DOWNLOAD_SUCCESS_NOTIFY));
    EXPECT_EQ(text_of_file(root + list_file), "<root><return>0</return><backup/></root>");

    // A refusal, XML that breaks off, an empty body and plain text. The backup would still give a
    // good list, so the failure event also shows that it doesn't stand in for these, unlike after
    // the 503.
    for (const char* bad : {"<root><return>1</return></root>", "<root>", "", "no xml"}) {
        reply = http_reply(bad);
        ASSERT_EQ(zan_call_VVM_query(&query), 0u);
        EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DOWNLOAD_FAIL_NOTIFY)) << bad;
    }
    // The list saved before the four bad answers must still be there, whole.
    EXPECT_EQ(text_of_file(root + list_file), "<root><return>0</return><backup/></root>");
}

TEST_F(Voicemail, MessagesAreForwardedAndDeleted) {
    const call_s_vvm_fwd_msg forward{0, "m1", "20&to=30"};
    ASSERT_EQ(zan_call_VVM_forward(&forward), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_FORWARD_SUCCESS_NOTIFY));
    auto query = query_of(*primary.next());
    // Forwarding names the account's own number here, not the voicemail number that the list query
    // sends.
    EXPECT_EQ(query["mailBoxNum"], "+861001");
    EXPECT_EQ(query["to"], "20&to=30");

    // The second field becomes delType: 0 deletes the message that is named, 1 deletes all. Each
    // has its own success event.
    const call_s_vvm_del_msg one{0, 0, "m1"}, all{0, 1, ""};
    ASSERT_EQ(zan_call_VVM_delete(&one), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DELETE_SUCCESS_NOTIFY));
    query = query_of(*primary.next());
    EXPECT_EQ(query["delType"], "0");
    EXPECT_EQ(query["messageID"], "m1");
    ASSERT_EQ(zan_call_VVM_delete(&all), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DELETEALL_SUCCESS_NOTIFY));
    EXPECT_EQ(query_of(*primary.next())["delType"], "1");
}

TEST_F(Voicemail, AServerThatRefusesIsNotTakenForOneThatObeys) {
    // The server does answer, but a return other than 0 inside the XML has to count as a failure.
    reply = http_reply("<root><return>5</return></root>");
    const call_s_vvm_fwd_msg forward{0, "m1", "20"};
    ASSERT_EQ(zan_call_VVM_forward(&forward), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_FORWARD_FAIL_NOTIFY));
    const call_s_vvm_del_msg one{0, 0, "m1"};
    ASSERT_EQ(zan_call_VVM_delete(&one), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DELETE_FAIL_NOTIFY));
}

TEST_F(Voicemail, WithoutAServerTheClientHearsSo) {
    // The fixture sets 1. With 2 the query is still taken, and the failure comes as an event.
    alice->set(CALL_D_CFG_ENV_SOLUTION, 2u);
    const call_s_vvm_query_msg query{0, 20, 0, ""};
    ASSERT_EQ(zan_call_VVM_query(&query), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DOWNLOAD_FAIL_NOTIFY));
}

TEST_F(Voicemail, WithoutTheRightNobodyIsAsked) {
    // An empty entry takes back the right that the fixture gave.
    alice->set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_VVM), call_s_service_info{});
    const call_s_vvm_del_msg all{0, 1, ""};
    ASSERT_EQ(zan_call_VVM_delete(&all), 0u);
    EXPECT_TRUE(alice->next(CALL_E_EVT_VVM_DELETEALL_FAIL_NOTIFY));
    // Counted after the failure event, when the operation is over; neither server may have had a
    // request.
    EXPECT_EQ(primary.count() + backup.count(), 0);
}

}  // namespace
}  // namespace zan::test
