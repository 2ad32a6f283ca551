/*
 * Drives the service from a test as a client program would. on_event puts what the service reports
 * into one queue that the whole process shares, and take hands it out in order to the waiting
 * functions. A Client registers that callback before it starts the service, since the end of the
 * start is itself an event, and sets ports and network only after it.
 */
#include "support/client.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <condition_variable>
#include <future>
#include <mutex>

#include "api/notification_thread.h"
#include "common/text.h"
#include "platform/call_thread/call_thread.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"
#include "zan_call/notifications.h"

namespace zan::test {

using namespace std::chrono_literals;

namespace {

std::mutex guard;
std::condition_variable news;
std::deque<Event> events;

void on_event(uint32_t id, uint32_t p1, uint32_t p2, void* data) {
    const auto* bytes = static_cast<const std::byte*>(data);
    const size_t length = data ? event_data_length() : 0;
    std::lock_guard lock(guard);
    events.push_back({id, p1, p2, {bytes, bytes + length}});
    news.notify_all();
}

// Events that are not wanted are dropped for good, so ask for events in the order in which they
// come. The deadline is fixed at the start, and dropped events don't extend it.
template <typename Wanted>
std::optional<Event> take(Wanted wanted, std::chrono::milliseconds limit) {
    std::unique_lock lock(guard);
    const auto end = std::chrono::steady_clock::now() + limit;
    for (;;) {
        while (!events.empty()) {
            Event event = std::move(events.front());
            events.pop_front();
            if (wanted(event)) return event;
        }
        // An event that came in just at the deadline is still looked at, hence the second test. A
        // limit of 0 goes through what is already there.
        if (news.wait_until(lock, end) == std::cv_status::timeout && events.empty()) return std::nullopt;
    }
}

}  // namespace

// Starts at the process id, and steps on while another holder has the block. Process 5007 tries
// block 7 first, whose audio ports are 12140 to 12159.
OwnPorts::OwnPorts() : block_(static_cast<uint32_t>(getpid()) % 1000) {
    for (;; block_ = (block_ + 1) % 1000) {
        sockaddr_un name{AF_UNIX, {}};
        // The first byte stays zero, which on Linux makes an abstract name: it leaves no file, and
        // is free again when the socket is closed.
        std::snprintf(name.sun_path + 1, sizeof name.sun_path - 1, "zan-test-ports-%u", block_);
        name_ = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        if (bind(name_, reinterpret_cast<sockaddr*>(&name), sizeof name) == 0) return;
        close(name_);
    }
}

OwnPorts::~OwnPorts() { close(name_); }

Client::Client(std::string own) : address(std::move(own)) {
    // What an earlier client left must not be taken for this one's events.
    events.clear();
    EXPECT_EQ(zan_call_register_process_notifiy(on_event), 0u);
    EXPECT_EQ(zan_call_init(), 0u);
    const auto started = next(CALL_E_EVT_CALL_INIT_FINISH);
    EXPECT_TRUE(started && started->p1 == 0);
    set(CALL_D_CFG_AUDIO_PORT_RANGE, audio_ports);
    set(CALL_D_CFG_VIDEO_PORT_RANGE, own_ports.from(34000));
    change_network(address);
}

Client::~Client() { zan_call_uninit(); }

void Client::set_value(uint32_t id, const void* value) { EXPECT_EQ(zan_call_set_cfg(id, value), 0u) << std::hex << id; }

void Client::set_server(uint32_t id, const std::string& host, uint32_t port) {
    CALL_S_CFG_SERVER server{};
    copy_text(server.address, host);
    server.port = port;
    set(id, server);
}

// The id of each setting is moved by the account: account 2 has its number under the SIP id plus
// 2. It is switched on last, with number and registrar in place.
void Client::set_up_account(uint32_t account, const std::string& number, const std::string& password,
                            const std::string& registrar) {
    CALL_S_CFG_ACCOUNT_AUTH auth{};
    copy_text(auth.number, number);
    copy_text(auth.username, number);
    copy_text(auth.password, password);
    set(CALL_D_CFG_ACCOUNT_AUTH_SIP + account, auth);
    set_server(CALL_D_CFG_SERVER_REG_PRIMARY + account, registrar);
    set(CALL_D_CFG_ACCOUNT_ENABLE_SIP + account, 1u);
}

void Client::change_network(const std::string& new_address) {
    CALL_S_CFG_NET_ADDRESS network{};
    inet_pton(AF_INET, new_address.c_str(), network.address);
    set(CALL_D_CFG_NET_NETADDRESS, network);
}

bool Client::registers_at(SipPeer& server, const std::string& number, uint32_t account) {
    server.add_user(number, "secret");
    return registers_at(server.host, number, account);
}

bool Client::registers_at(const std::string& server, const std::string& number, uint32_t account) {
    set_up_account(account, number, "secret", server);
    EXPECT_EQ(zan_call_register_for_account(account), 0U);
    return registers(account);
}

std::optional<Event> Client::next(uint32_t id, std::chrono::milliseconds limit) {
    return take([id](const Event& event) { return event.id == id; }, limit);
}

std::vector<Event> Client::all_until(uint32_t id, std::chrono::milliseconds limit) {
    std::vector<Event> heard;
    const auto end = std::chrono::steady_clock::now() + limit;
    while (heard.empty() || heard.back().id != id) {
        // The limit is for the whole list: after 300 of 1000 ms the next event has 700 left.
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        const auto event = take([](const Event&) { return true; }, std::max(left, 0ms));
        if (!event) break;
        heard.push_back(*event);
    }
    return heard;
}

bool Client::hears_nothing_of(uint32_t id, std::chrono::milliseconds time) { return !next(id, time); }

Client::Registration Client::next_registration(uint32_t account, std::chrono::milliseconds limit) {
    const auto event = take(
        [account](const Event& heard) {
            return heard.id == CALL_E_EVT_SIPACCOUNT_INFO &&
                   heard.as<CALL_S_SIPACCOUNT_INFO>().ulSipAccountID == account;
        },
        limit);
    if (!event) return {};
    const auto info = event->as<CALL_S_SIPACCOUNT_INFO>();
    return {info.enRegState, info.ulReasonCode};
}

// Waits in slices of 100 ms and passes over other states. A limit of 250 ms can take 300, as the
// third slice starts at 200.
bool Client::registers(uint32_t account, std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (std::chrono::steady_clock::now() < end)
        if (next_registration(account, 100ms).state == CALL_E_REG_STATE_REGISTERED) return true;
    return false;
}

void on_call_thread(const std::function<void()>& work) {
    std::promise<void> done;
    // The promise is kept after the work, so what the work wrote is visible to the caller once the
    // wait succeeds.
    call_thread::post([&] {
        work();
        done.set_value();
    });
    EXPECT_EQ(done.get_future().wait_for(patience), std::future_status::ready);
}

void PrintTo(const Client::Registration& registration, std::ostream* out) {
    *out << "{state " << registration.state << ", reason " << registration.reason << "}";
}

}  // namespace zan::test
