// A program that uses the service: it sets things, asks for things, and keeps what it is told.
#pragma once

#include <chrono>
#include <cstring>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "support/addresses.h"
#include "support/patience.h"
#include "zan_call/config_ids.h"
#include "zan_call/config_records.h"
#include "zan_call/event_ids.h"

namespace zan::test {

class SipPeer;

struct Event {
    uint32_t id = 0, p1 = 0, p2 = 0;
    std::vector<std::byte> data;

    // The data as a record; all zero when there is less.
    template <typename T>
    T as() const {
        T record{};
        if (data.size() >= sizeof(T)) std::memcpy(&record, data.data(), sizeof(T));
        return record;
    }
};

// Ports for ten pairs of streams that no other test uses: they are taken on every address of the machine.
class OwnPorts {
public:
    OwnPorts();
    ~OwnPorts();
    OwnPorts(const OwnPorts&) = delete;

    CALL_S_CFG_PORT_RANGE from(uint32_t first) const { return {first + block_ * 20, first + block_ * 20 + 19}; }

private:
    uint32_t block_;
    int name_ = -1;  // that only one process can have
};

// One at a time. The service runs as long as it lives, and listens at its address.
class Client {
public:
    explicit Client(std::string address = own_address(1));
    ~Client();

    const std::string address;
    const OwnPorts own_ports;
    const CALL_S_CFG_PORT_RANGE audio_ports = own_ports.from(12000);

    // ---- Settings; the test fails when one is refused
    template <typename T>
    void set(uint32_t id, const T& value) {
        set_value(id, &value);
    }
    void set_server(uint32_t id, const std::string& host, uint32_t port = 5060);
    // Number, password and registrar of an account, switched on.
    void set_up_account(uint32_t account, const std::string& number, const std::string& password,
                        const std::string& registrar);
    void change_network(const std::string& new_address);
    // Registers this number with the password "secret", and waits until that is done. A server of the test's own learns
    // of the user first.
    bool registers_at(SipPeer& server, const std::string& number, uint32_t account = 0);
    bool registers_at(const std::string& server, const std::string& number, uint32_t account = 0);

    // ---- Events: the next one with this id; others that came before it are dropped
    std::optional<Event> next(uint32_t id, std::chrono::milliseconds limit = patience);
    bool hears_nothing_of(uint32_t id, std::chrono::milliseconds time);
    // Everything up to this event; without it at the end when it doesn't come in time.
    std::vector<Event> all_until(uint32_t id, std::chrono::milliseconds limit = patience);

    // The state and reason that the client is told next for this account.
    struct Registration {
        uint32_t state = 99, reason = 0;
        bool operator==(const Registration&) const = default;
    };
    Registration next_registration(uint32_t account = 0, std::chrono::milliseconds limit = patience);
    // Waits until the account is told to be registered.
    bool registers(uint32_t account = 0, std::chrono::milliseconds limit = patience);

private:
    void set_value(uint32_t id, const void* value);
};

// Runs on the call thread, and comes back when it is done.
void on_call_thread(const std::function<void()>& work);

void PrintTo(const Client::Registration& registration, std::ostream* out);

}  // namespace zan::test
