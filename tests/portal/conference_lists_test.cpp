// The conferences that are booked for a user come in pages, each in a file for the client.

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "accounts/registration.h"
#include "support/client.h"
#include "support/http_server.h"
#include "support/portal.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"
#include "zan_call/conferences.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Runs a client against an HTTP server that makes up its pages from total. A test sets total, asks
// for a list and waits with next_list for the event that names the files. The process id in the
// directory's name keeps test processes that run side by side apart.
class ConferenceLists : public testing::Test {
protected:
    ConferenceLists() {
        std::filesystem::create_directories(root + "/var");
        setenv("ZAN_CALL_ROOT", root.c_str(), 1);
        // The client is an optional so that it can start here, when its directory and
        // ZAN_CALL_ROOT are in place.
        alice.emplace();
        alice->set(CALL_D_CFG_ENV_SOLUTION, 1u);
        alice->set(CALL_D_CFG_CONF_TYPE, 1u);
        alice->set_up_account(0, "sip:1001@company", "secret", own_address(2));
        alice->set_server(CALL_D_CFG_SERVER_AA_PRIMARY, server.host, server.port);
    }
    ~ConferenceLists() override {
        // The client has to end while its directory still exists.
        alice.reset();
        std::filesystem::remove_all(root);
    }

    // Gives as many conferences as are left for the page. With 25 in total and 10 a page, page 3
    // has 25 - 20 = 5 left and gets 5. Behind the last page the rest is zero or negative, and the
    // list stays empty. The count names the whole total on each page. Both numbers must stand in
    // the request, as std::stoi throws on an empty text.
    std::string page(const HttpRequest& request) const {
        const int size = std::stoi(element(request.body, "pageSize")),
                  number = std::stoi(element(request.body, "currentPage"));
        const int left = total - size * (number - 1);
        std::string reply = "<root><return>0</return><count>" + std::to_string(total) + "</count><list>";
        for (int i = 0; i < std::min(left, size); ++i) reply += "<summary><strSubject>talk</strSubject></summary>";
        return http_reply(reply + "</list></root>");
    }

    struct List {
        // Stays 99 when no event came, so silence can't be taken for the results 0 or 1 that the
        // tests expect.
        uint32_t result = 99;
        std::vector<std::string> files;
    };
    // Waits for the event and cuts its data at the semicolons into file names, which are relative
    // to root. The data is read as a C string, so it has to end with a null byte.
    List next_list(std::chrono::milliseconds limit = 5s) {
        const auto told = alice->next(CALL_E_EVT_GET_MEETING_CONF_XML_RESULT, limit);
        if (!told) return {};
        List list{told->p1, {}};
        std::istringstream names(told->data.empty() ? "" : reinterpret_cast<const char*>(told->data.data()));
        for (std::string name; std::getline(names, name, ';');) list.files.push_back(name);
        return list;
    }

    SipPeer exchange;
    const std::string root = testing::TempDir() + "conferences" + std::to_string(getpid());
    int total = 25;
    // The handler reads total, so the server is declared after it and is gone before it.
    HttpServer server{[this](const HttpRequest& request) { return page(request); }};
    std::optional<Client> alice;
};

TEST_F(ConferenceLists, ComePageByPageFromTheOneThatWasAskedFor) {
    // Starts at page 2 of 25 conferences, 10 a page. That leaves pages 2 and 3, hence two files
    // and two questions.
    ASSERT_EQ(zan_call_get_conf_list_for_account(0, 10, 2), 0u);
    const List list = next_list();
    EXPECT_EQ(list.result, 0u);
    ASSERT_EQ(list.files.size(), 2u);
    EXPECT_NE(list.files[0], list.files[1]);
    for (const std::string& file : list.files) {
        // Nobody but the owner may read the files, since the lists hold passwords.
        const auto rights = std::filesystem::status(root + file).permissions();
        EXPECT_EQ(rights, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write) << file;
    }
    EXPECT_EQ(element(server.next()->body, "strUserId"), "1001");
    EXPECT_EQ(element(server.next()->body, "currentPage"), "3");
    EXPECT_EQ(server.count(), 2);
}

TEST_F(ConferenceLists, AnEndlessListEnds) {
    // At 10 a page this would take 200 million questions. The client stops after 100 and still
    // tells success.
    total = 2'000'000'000;
    ASSERT_EQ(zan_call_get_conf_list_for_account(0, 10, 1), 0u);
    EXPECT_EQ(next_list(60s).result, 0u);
    EXPECT_EQ(server.count(), 100);
}

TEST_F(ConferenceLists, OfAllAccountsAreToldWithTheNextOne) {
    total = 1;
    ASSERT_TRUE(alice->registers_at(exchange, "1001"));
    ASSERT_EQ(zan_call_get_all_conf_list(), 0u);
    ASSERT_TRUE(server.next());
    // The list for all accounts is fetched without an event. Its file is told with the next
    // answer, so that one names two files: this one and its own.
    EXPECT_TRUE(alice->hears_nothing_of(CALL_E_EVT_GET_MEETING_CONF_XML_RESULT, 200ms));
    ASSERT_EQ(zan_call_get_conf_list_for_account(0, 10, 1), 0u);
    EXPECT_EQ(next_list().files.size(), 2u);
}

// Their passwords stand in the list. The next user's question needn't wait.
TEST_F(ConferenceLists, AreOnlyForTheUserWhoAsked) {
    constexpr uint32_t further_line = 1;
    const struct {
        const char* way;
        std::function<void()> leave;
    } ways[] = {
        {"he logs out", [] { EXPECT_EQ(zan_call_deregister_for_account(further_line), 0u); }},
        {"his server sends him away", [] { on_call_thread([] { on_log_out(further_line); }); }},
        {"somebody else takes the account",
         [&] { alice->set_up_account(further_line, "1003", "secret", exchange.host); }},
        {"the portal takes the line from him", [] { on_call_thread([] { empty_account(further_line); }); }},
    };
    for (const auto& [way, leave] : ways) {
        SCOPED_TRACE(way);
        ASSERT_TRUE(alice->registers_at(exchange, "1002", further_line));
        // With a silent server the question stays open, so the user leaves after asking and before
        // any list arrives.
        server.silent = true;
        ASSERT_EQ(zan_call_get_conf_list_for_account(further_line, 10, 1), 0u);
        ASSERT_TRUE(server.next());
        leave();
        total = 1;
        server.silent = false;
        EXPECT_TRUE(alice->hears_nothing_of(CALL_E_EVT_GET_MEETING_CONF_XML_RESULT, 500ms));
        // A list that nobody is told of must not stay behind as a file either.
        EXPECT_TRUE(std::filesystem::is_empty(root + "/var"));
        ASSERT_EQ(zan_call_get_conf_list_for_account(0, 10, 1), 0u);
        // One file and not two: the next answer must not bring along what was meant for the user
        // who left.
        EXPECT_EQ(next_list().files.size(), 1u);
        // Takes this question off the server's queue. Otherwise the next round would find it there
        // and let its user leave before his own question has arrived.
        ASSERT_TRUE(server.next());
        std::filesystem::remove_all(root + "/var");
        std::filesystem::create_directories(root + "/var");
    }
}

TEST_F(ConferenceLists, AFailureIsToldAndTheNextListIsFetched) {
    total = 0;
    ASSERT_EQ(zan_call_get_conf_list_for_account(0, 10, 1), 0u);
    // No conferences at all counts as a failure, not as an empty list.
    EXPECT_EQ(next_list().result, 1u);
    // The call itself returns 0 even for a page that is too long. The failure comes later, with
    // the event.
    ASSERT_EQ(zan_call_get_conf_list_for_account(0, 11, 1), 0u);
    EXPECT_EQ(next_list().result, 1u) << "a page can't be so long";
    total = 1;
    ASSERT_EQ(zan_call_get_conf_list_for_account(0, 10, 1), 0u);
    EXPECT_EQ(next_list().files.size(), 1u);
}

}  // namespace
}  // namespace zan::test
