// A SIP server or telephone that tests script: it listens at its own address over UDP and TCP, keeps what comes until
// the test asks for it, and registers users whose digest is right.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

#include "support/addresses.h"
#include "support/patience.h"
#include "support/sip_text.h"

namespace zan::test {

// Called again and again while a peer waits. A test that plays the call thread itself does its work here.
extern std::function<void()> while_waiting;

class SipPeer {
public:
    explicit SipPeer(std::string host = own_address(2), uint16_t port = 5060);
    ~SipPeer();

    const std::string host;
    const uint16_t port;

    // ---- As a registrar
    void add_user(const std::string& name, const std::string& password);
    struct Binding {
        std::string contact;  // where the user is reached; empty after a deregistration
        int accepted = 0;     // REGISTERs with the right digest
        int refused = 0;      // with a wrong one
        int asked = 0;        // without any: they were challenged
    };
    Binding binding(const std::string& name) const;
    std::atomic<int> seconds_granted = 300;
    std::atomic<int> register_status = 200;     // what a right REGISTER gets
    std::atomic<int> reminders = 0;             // of the way to the phone: datagrams without a message
    std::atomic<bool> silent = false;           // dead, as far as others can see
    std::atomic<bool> hangs_up_by_tcp = false;  // as soon as it has answered
    void drop_connections();                    // as a server does that starts again
    void forget_connections();                  // without a word, as a translator of addresses does
    void swallow_connections();                 // those to come, as some firewalls do

    // ---- By hand
    // The next message with this method ("INVITE") or status ("200"); others that came before it are dropped. The test
    // fails when none comes in time.
    SipText expect(const std::string& method_or_status, std::chrono::milliseconds limit = patience);
    std::optional<SipText> next(std::chrono::milliseconds limit);
    bool hears_nothing_of(const std::string& method, std::chrono::milliseconds time);

    // An answer with the headers that it must repeat, a Contact and a To tag.
    SipText answer_to(const SipText& request, int status, const std::string& reason = "OK") const;
    void reply(const SipText& request, int status, const std::string& reason = "OK");
    void send_back(const SipText& message, const SipText& answer);  // the way that `message` came

    // A request outside of calls, with all that it needs.
    SipText request(const std::string& method, const std::string& uri) const;
    void send(const SipText& message, const std::string& host, uint16_t port = 5060, bool by_tcp = false);
    void send_raw(std::string_view bytes, const std::string& host, uint16_t port = 5060);

    std::string tag = random_text();

private:
    struct Way {
        int socket = -1;
        bool is_stream = false;
        std::string host;
        uint16_t port = 0;
        std::string unread;
    };

    void run();
    void read_datagram();
    bool read_stream(Way& way);
    void arrived(SipText message);
    bool handle_register(const SipText& message);
    void write(const Way& way, std::string_view bytes);

    int datagrams_ = -1, listener_ = -1;
    std::atomic<bool> stops_ = false;
    mutable std::mutex guard_;
    std::condition_variable news_;
    std::deque<SipText> messages_;
    std::map<int, Way> ways_;
    int last_way_ = 0;
    std::map<std::string, std::string> passwords_;
    std::map<std::string, Binding> bindings_;
    std::string nonce_ = random_text(20);
    std::thread thread_;
};

}  // namespace zan::test
