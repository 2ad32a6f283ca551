/*
 * Answers DNS questions on one address and port, by UDP and by TCP, from records that a test puts
 * in, and misbehaves where the test wants it. The add functions turn text into record data in wire
 * form and file it under name and type. A thread polls both sockets, lets answer_to build the
 * reply from the question's own bytes and sends it back. The test and this thread share the
 * records under a mutex and the switches as atomics, so both can change while questions come in.
 */
#include "sip/name_server.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace zan::test {

using namespace std::string_literals;

namespace {

constexpr uint16_t type_a = 1, type_aaaa = 28, type_srv = 33, type_naptr = 35;

// High byte first, as DNS wants it: 5070 becomes 0x13 0xCE.
std::string number(uint16_t value) { return {static_cast<char>(value >> 8), static_cast<char>(value)}; }
std::string counted(const std::string& text) { return static_cast<char>(text.size()) + text; }

// "one.test" becomes 3 "one" 4 "test" 0. After the last label find() returns npos, which min()
// cuts to the size, so the loop ends. An empty name gives the final zero alone.
std::string encoded(const std::string& name) {
    std::string labels;
    for (size_t begin = 0; begin < name.size();) {
        const size_t end = std::min(name.find('.', begin), name.size());
        labels += counted(name.substr(begin, end - begin));
        begin = end + 1;
    }
    return labels + '\0';
}

}  // namespace

NameServer::NameServer(const std::string& host, uint16_t port) {
    socket_ = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    inet_pton(AF_INET, host.c_str(), &address.sin_addr);
    EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    listen(listener_, 1);
    // Comes last, because run() reads both sockets without a lock.
    thread_ = std::thread([this] { run(); });
}

NameServer::~NameServer() {
    stops_ = true;
    // poll() returns after 20 ms at the latest, so the thread soon sees stops_. It must be gone
    // before the sockets that it polls are closed.
    thread_.join();
    close(socket_);
    close(listener_);
}

void NameServer::add_address(const std::string& name, const std::string& address) {
    char bytes[16];
    if (inet_pton(AF_INET, address.c_str(), bytes) == 1)
        add(name, type_a, {bytes, 4});
    else if (inet_pton(AF_INET6, address.c_str(), bytes) == 1)
        add(name, type_aaaa, {bytes, 16});
}

void NameServer::add_server(const std::string& service, uint16_t priority, const std::string& target, uint16_t port) {
    // The second number is the weight, the same for all, so that priority alone puts the servers
    // in order.
    add(service, type_srv, number(priority) + number(1) + number(port) + encoded(target));
}

void NameServer::add_service(const std::string& domain, const std::string& kind, const std::string& replacement) {
    // Order, preference, flags, service, an empty expression and the replacement. The flag "s"
    // says that the replacement is to be asked for SRV records.
    add(domain, type_naptr,
        number(10) + number(10) + counted("s") + counted(kind) + counted("") + encoded(replacement));
}

void NameServer::add(const std::string& name, uint16_t type, std::string data) {
    std::lock_guard lock(guard_);
    records_[{name, type}].push_back(std::move(data));
}

std::string NameServer::answer_to(const std::string& question, bool by_tcp) {
    std::string name;
    size_t place = 12;
    while (question[place]) {
        const auto length = static_cast<size_t>(static_cast<uint8_t>(question[place]));
        name += (name.empty() ? "" : ".") + question.substr(place + 1, length);
        place += length + 1;
    }
    const auto type = static_cast<uint16_t>(static_cast<uint8_t>(question[place + 1]) << 8 |
                                            static_cast<uint8_t>(question[place + 2]));
    std::vector<std::string> answers;
    // A cut reply has no records and carries the TC bit (0x8580 | 0x0200 = 0x8780), which sends
    // the asker to TCP.
    const bool is_cut = has_long_answers && !by_tcp;
    if (!is_cut && !refusal) {
        std::lock_guard lock(guard_);
        if (const auto found = records_.find({name, type}); found != records_.end()) {
            // The list has at least one element, since add() makes no empty ones. Turning it
            // before the copy makes a, b go out as b, a first.
            if (takes_turns) std::ranges::rotate(found->second, found->second.begin() + 1);
            answers = found->second;
        }
    }
    // place is at the zero that ends the name; with type and class that makes 5 bytes more to
    // repeat.
    std::string reply = question.substr(0, 2) + number((is_cut ? 0x8780 : 0x8580) | refusal) + number(1) +
                        number(static_cast<uint16_t>(answers.size())) + number(0) + number(0) +
                        question.substr(12, place + 5 - 12);
    // 0xC00C points back to the name at byte 12.
    for (const std::string& data : answers)
        reply += number(0xC00C) + number(type) + number(1) + number(0) + number(60) +
                 number(static_cast<uint16_t>(data.size())) + data;
    return reply;
}

void NameServer::run() {
    char buffer[1500];
    while (!stops_) {
        pollfd waiting[]{{socket_, POLLIN, 0}, {listener_, POLLIN, 0}};
        if (poll(waiting, 2, 20) <= 0) continue;
        if (waiting[1].revents) {
            const int connection = accept(listener_, nullptr, nullptr);
            const ssize_t length = recv(connection, buffer, sizeof buffer, 0);
            if (length > 19) {
                const std::string reply = answer_to({buffer + 2, static_cast<size_t>(length - 2)}, true);
                const std::string counted_reply = number(static_cast<uint16_t>(reply.size())) + reply;
                ::send(connection, counted_reply.data(), counted_reply.size(), MSG_NOSIGNAL);
            }
            close(connection);
            continue;
        }
        sockaddr_in from{};
        socklen_t size = sizeof from;
        const ssize_t length = recvfrom(socket_, buffer, sizeof buffer, 0, reinterpret_cast<sockaddr*>(&from), &size);
        if (length < 17) continue;
        // Counted before the switches are looked at, so tests can count what a silent server was
        // asked. Questions by TCP don't count.
        ++questions;
        const bool is_for_address = buffer[length - 3] == type_a || buffer[length - 3] == type_aaaa;
        if (silent || (knows_only_addresses && !is_for_address)) continue;
        const std::string reply = answer_to({buffer, static_cast<size_t>(length)}, false);
        if (is_forestalled) {
            const int forger = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
            // The last four bytes are the address of an A record. The forgery has the right ID and
            // question and goes out first, but from another socket.
            const std::string forged = reply.substr(0, reply.size() - 4) + "\xC0\x00\x02\x42"s;
            sendto(forger, forged.data(), forged.size(), 0, reinterpret_cast<const sockaddr*>(&from), size);
            close(forger);
        }
        sendto(socket_, reply.data(), reply.size(), 0, reinterpret_cast<const sockaddr*>(&from), size);
    }
}

}  // namespace zan::test
