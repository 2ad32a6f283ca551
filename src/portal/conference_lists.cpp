/*
 * Fetches the lists of booked conferences page by page and leaves each page as a private file.
 * begin() checks the request and chooses the server, then fetch_page() has a worker ask for one
 * page, and take_page() adds it to `received` on the call thread and asks for the next. The end of
 * a fetch is reported through its `end` function, which for a client's request tells the events.
 * The settings are read before the worker starts, so that it needs nothing but the Fetch.
 */
#include "portal/conference_lists.h"

#include <array>
#include <filesystem>
#include <memory>
#include <optional>
#include <random>
#include <sstream>
#include <utility>

#include "common/account_of_call.h"
#include "common/answer_soon.h"
#include "common/device_path.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/private_file.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "config/telephone_system.h"
#include "events/accounts.h"
#include "platform/http/http.h"
#include "platform/sip/sip_api.h"
#include "portal/attempt_settings.h"
#include "portal/conference_page.h"
#include "portal/servers.h"
#include "portal/worker.h"
#include "zan_call/errors.h"

namespace zan::portal {

namespace {

using namespace std::chrono_literals;

constexpr uint32_t last_page = 100;  // however many there are

struct Received {
    uint32_t count = 0;
    std::string files;  // each ends with ';'
};
// Grows with each page of an account until tell_list() or forget_conferences() takes it out.
DuringRun<std::array<Received, account_count>> received;
// Set while a fetch that a client asked for is running, so that there is one at a time.
// fetch_all_conferences() doesn't touch it.
DuringRun<std::optional<uint32_t>> fetched_for;

// Everything that the thread which asks has to know.
struct Fetch {
    uint32_t account = 0;
    uint32_t page_size = largest_page, page = 1;
    ListServer kind = ListServer::portal;
    Servers servers;
    std::string path, user;
    http::Credentials own;
    // False also when some pages did arrive; those stay in `received`.
    std::function<void(bool complete)> end;

    Fetch() = default;
    Fetch(const Fetch&) = delete;
    Fetch& operator=(const Fetch&) = delete;
    // Copies are forbidden, so this wipes the one password that the fetch holds.
    ~Fetch() { crypto::wipe(own.password); }
};
using FetchPointer = std::shared_ptr<Fetch>;

// ---- Away from the call thread

void remove_page(const std::string& name) {
    // Errors are ignored: a file that is gone already is just as good.
    std::error_code error;
    std::filesystem::remove(device_path(name), error);
}

struct Page {
    uint32_t error = 0;
    PageOfConferences conferences{};
    std::string file{};  // goes with the page when nobody takes it

    explicit Page(uint32_t error) : error(error) {}
    Page(const PageOfConferences& conferences, std::string file) : conferences(conferences), file(std::move(file)) {}
    Page(const Page&) = delete;
    Page& operator=(const Page&) = delete;
    // Removes the file of a page whose result is thrown away or finds no room in the list.
    ~Page() {
        if (!file.empty()) remove_page(file);
    }
};
using PagePointer = std::shared_ptr<Page>;

// Page files hold the passwords of conferences, and pages of one list must not meet in one file.
std::string save_page(uint32_t account, std::string_view reply) {
    std::random_device random;
    for (int tries = 0; tries < 10; ++tries) {
        // The low byte is the account, the 20 bits above it are random: 0x12345678 for account 3
        // becomes 0x02345603, so the name is "/var/36984323.xml".
        const std::string name = "/var/" + std::to_string((random() & 0x0FFFFF00) | account) + ".xml";
        const std::string path = device_path(name);
        std::error_code error;
        if (std::filesystem::exists(path, error)) continue;
        // An empty name means failure, here as after ten names that were taken.
        return write_private_file(path, reply) ? name : "";
    }
    return {};
}

PagePointer ask(const Fetch& fetch, const Address& server, const std::stop_token& stop) {
    const std::string body = ask_for_page(fetch.kind, fetch.user, fetch.page_size, fetch.page);
    const http::Reply reply =
        http::post({.url = url(server, fetch.path), .body = body, .credentials = [&fetch] { return fetch.own; }}, stop);
    // The codes decide what ask_again_and_again() does: a timeout leads to the backup at once, the
    // next two are tried again, and the others below are final.
    if (reply.outcome == http::Outcome::no_contact) return std::make_shared<Page>(uint32_t{CALL_E_ERR_AA_TIMEOUT});
    if (reply.outcome == http::Outcome::too_long) return std::make_shared<Page>(uint32_t{CALL_E_ERR_AA_UNKNOWN_ERROR});
    if (reply.outcome != http::Outcome::answered) return std::make_shared<Page>(uint32_t{CALL_E_ERR_AA_CONNECT_ERROR});
    const auto conferences = read_page(fetch.kind, reply.text);
    if (!conferences) return std::make_shared<Page>(uint32_t{CALL_E_ERR_GET_CONFLIST_FAILED});
    // Saved only once it could be read, and as the server sent it.
    std::string file = save_page(fetch.account, reply.text);
    if (file.empty()) return std::make_shared<Page>(uint32_t{CALL_E_ERR_SYSTEM_ERROR});
    return std::make_shared<Page>(*conferences, std::move(file));
}

// A server that can't be reached gets three tries; one that says nothing is left at once for its backup.
PagePointer ask_again_and_again(const Fetch& fetch, const std::stop_token& stop) {
    // A copy, so a change to the backup holds for this page only; the next page begins with the
    // fetch's own choice again.
    Servers servers = fetch.servers;
    const int most_tries = fetch.kind == ListServer::portal ? 3 : 1;
    for (int tries = 1;; ++tries) {
        PagePointer page = ask(fetch, servers.active(), stop);
        const uint32_t error = page->error;
        const bool may_pass = error == CALL_E_ERR_AA_CONNECT_ERROR || error == CALL_E_ERR_AA_UNKNOWN_ERROR;
        const bool is_silent = error == CALL_E_ERR_AA_TIMEOUT;
        // Success ends here too, as its error is 0.
        if ((!may_pass && !is_silent) || stop.stop_requested()) return page;
        LOG_ERROR("AA Request GetCONF LIST fail, Tty order = %d, Error=%#x", tries, error);
        if (is_silent || tries == most_tries) {
            if (servers.uses_backup || servers.backup.host.empty()) return page;
            servers.uses_backup = true;
            // The loop makes it 1, so the backup gets its full number of tries. If both portals
            // refuse, that is six requests with four pauses of 2 s, none of them at the change.
            tries = 0;
        } else if (!pause(2s, stop)) {
            return page;
        }
    }
}

// ---- On the call thread

void take_page(const FetchPointer& fetch, Page& page);

void fetch_page(const FetchPointer& fetch) {
    const bool posted = ask_for_user(fetch->account, Concern::conferences, [fetch](const std::stop_token& stop) {
        // The outer function runs on the worker; the one it returns carries the page back to the
        // call thread. Both hold the fetch, which keeps it alive in between.
        return [fetch, page = ask_again_and_again(*fetch, stop)] { take_page(fetch, *page); };
    });
    // Nothing will call back, so the fetch has to end here.
    if (!posted) fetch->end(false);
}

void take_page(const FetchPointer& fetch, Page& page) {
    if (page.error != 0) {
        LOG_ERROR("ServiceRightGetConfList AccountID = %#x  fail! %#x", fetch->account, page.error);
        return fetch->end(false);
    }
    constexpr size_t room_for_files = 1280;
    Received& all = (*received)[fetch->account];
    all.count += page.conferences.count;
    // The 1 is for the ';', and "less than" leaves a byte for a final zero. With 1250 characters
    // held, a name of 20 makes 1271 and fits. The exchange empties page.file, or the page would
    // remove a file that is now listed. A page that doesn't fit still counts in all.count.
    if (all.files.size() + page.file.size() + 1 < room_for_files) all.files += std::exchange(page.file, {}) + ';';
    LOG_INFO("conf list Conf Total Count: %u, rev Count: %u", page.conferences.total, all.count);

    // With 50 to a page and 120 in total, page 2 reaches 100 and page 3 reaches 150, so 3 is the
    // last. 64 bits keep the product from overflowing.
    const bool is_last = uint64_t{fetch->page} * fetch->page_size >= page.conferences.total;
    if (is_last || fetch->page >= last_page) return fetch->end(true);
    ++fetch->page;
    fetch_page(fetch);
}

bool find_portal(Fetch& fetch) {
    if (!config::telephone_system(fetch.account).has_portal) {
        LOG_ERROR("net env err!");
        return false;
    }
    const auto primary = read_address(conference_settings()->portal);
    const auto backup = read_address(conference_settings()->portal_backup);
    if (!primary || !backup) return false;
    // With an empty primary host the backup is used from the start. Both settings have to be
    // readable, though, even the one that isn't used.
    fetch.servers = {*primary, *backup, primary->host.empty()};
    fetch.path = "/Xandport/client/getConfList.action";
    // A secure server has to name its port; one without it rules out the whole fetch, even if it
    // is only the backup.
    const auto lacks_port = [](const Address& server) { return server.secure && server.port == 0; };
    return !fetch.servers.active().host.empty() && !lacks_port(*primary) && !lacks_port(*backup);
}

bool find_conference_agent(Fetch& fetch) {
    const ConferenceSettings& settings = *conference_settings();
    // No backup is set, so with the single try for this kind a failure is final.
    fetch.servers.primary = {std::string(text_of(settings.app_agent_address)), settings.app_agent_port,
                             settings.list_http_mode == 1};
    fetch.path = "/appServer/appserver/getConfList.action";
    return !fetch.servers.primary.host.empty();
}

// Every refusal goes through `end`, which may therefore run before this returns.
void begin(uint32_t account, uint32_t page_size, uint32_t page, std::function<void(bool complete)> end) {
    constexpr uint32_t conferences_of_portal = 1;
    const auto fetch = std::make_shared<Fetch>();
    fetch->account = account;
    fetch->page_size = page_size;
    fetch->page = page;
    fetch->end = std::move(end);
    const SipAccountSettings* own = config::sip_account(account);
    if (!own || page == 0 || page_size == 0 || page_size > largest_page) {
        LOG_ERROR("ServiceRightGetConfList param error");
        return fetch->end(false);
    }
    char user[sizeof(own->account.auth.username)] = {};
    logged(sip::account_of_uri(own->account.auth.username, user, sizeof(user)));
    fetch->user = text_of(user).substr(0, text_of(user).find('@'));
    fetch->own = stored_credentials();
    const bool at_portal = conference_settings()->type == conferences_of_portal;
    fetch->kind = at_portal ? ListServer::portal : ListServer::conference_agent;
    if (!(at_portal ? find_portal(*fetch) : find_conference_agent(*fetch))) {
        LOG_ERROR("no server knows the conferences of account %u", account);
        return fetch->end(false);
    }
    fetch_page(fetch);
}

void tell_list(uint32_t account, bool complete) {
    constexpr uint32_t failed = 1;
    // Taking the list out lets the next fetch count from zero; forget_conferences() no longer
    // knows these files. The account may be out of range here, as begin() reports refused requests
    // this way, too.
    const Received all = account < account_count ? std::exchange((*received)[account], {}) : Received{};
    // Part of a list is told like a whole one. Only a failure without any conference is told as
    // such, while a complete list may be empty.
    if (!complete && all.count == 0)
        tell(events::booked_conferences_failed, failed, account);
    else
        tell(events::booked_conferences, 0, account, all.count, all.files.c_str());
}

}  // namespace

// 1 means that another fetch is still running. 0 says only that this one was taken on: wrong
// arguments are told by the event, too.
Result fetch_conferences(uint32_t account, uint32_t page_size, uint32_t first_page) {
    if (*fetched_for) {
        LOG_WARNING("GetConfList is doing");
        return 1;
    }
    *fetched_for = account;
    // fetched_for has to be set before this: begin() may call the function at once, and a mark set
    // afterwards would block all later fetches.
    begin(account, page_size, first_page, [account](bool complete) {
        fetched_for->reset();
        tell_list(account, complete);
    });
    return 0;
}

void fetch_all_conferences() {
    // The client isn't told; the pages wait in `received`.
    for (uint32_t account = 0; account < account_count; ++account)
        if (is_registered(account)) begin(account, largest_page, 1, [](bool) {});
}

void forget_conferences(uint32_t account) {
    // Lets a new fetch begin, but doesn't stop one that is under way.
    if (*fetched_for == account) fetched_for->reset();
    const std::string names = std::exchange((*received)[account], {}).files;
    if (names.empty()) return;
    // Holds its own copy of the names, as it may still run after this function has returned.
    const auto remove = [names] {
        std::istringstream files(names);
        for (std::string name; std::getline(files, name, ';');) remove_page(name);
        return true;
    };
    if (!answer_soon(remove)) LOG_WARNING("the lists of conferences are removed later: the disk doesn't answer");
}

}  // namespace zan::portal
