#include "sip/name_server.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace zan::test {

namespace {

constexpr uint16_t type_a = 1, type_aaaa = 28, type_srv = 33, type_naptr = 35;

std::string number(uint16_t value) { return {static_cast<char>(value >> 8), static_cast<char>(value)}; }
std::string counted(const std::string& text) { return static_cast<char>(text.size()) + text; }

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
    thread_ = std::thread([this] { run(); });
}

NameServer::~NameServer() {
    stops_ = true;
    thread_.join();
    close(socket_);
}

void NameServer::add_address(const std::string& name, const std::string& address) {
    char bytes[16];
    if (inet_pton(AF_INET, address.c_str(), bytes) == 1)
        add(name, type_a, {bytes, 4});
    else if (inet_pton(AF_INET6, address.c_str(), bytes) == 1)
        add(name, type_aaaa, {bytes, 16});
}

void NameServer::add_server(const std::string& service, uint16_t priority, const std::string& target, uint16_t port) {
    add(service, type_srv, number(priority) + number(1) + number(port) + encoded(target));
}

void NameServer::add_service(const std::string& domain, const std::string& kind, const std::string& replacement) {
    add(domain, type_naptr,
        number(10) + number(10) + counted("s") + counted(kind) + counted("") + encoded(replacement));
}

void NameServer::add(const std::string& name, uint16_t type, std::string data) {
    std::lock_guard lock(guard_);
    records_[{name, type}].push_back(std::move(data));
}

void NameServer::run() {
    while (!stops_) {
        pollfd waiting{socket_, POLLIN, 0};
        char buffer[1500];
        sockaddr_in from{};
        socklen_t size = sizeof from;
        if (poll(&waiting, 1, 20) <= 0) continue;
        const ssize_t length = recvfrom(socket_, buffer, sizeof buffer, 0, reinterpret_cast<sockaddr*>(&from), &size);
        if (length < 17) continue;
        ++questions;
        if (silent) continue;
        std::string name;
        size_t place = 12;
        while (buffer[place]) {
            name += (name.empty() ? "" : ".") + std::string(buffer + place + 1, static_cast<size_t>(buffer[place]));
            place += static_cast<size_t>(buffer[place]) + 1;
        }
        const auto type = static_cast<uint16_t>(static_cast<uint8_t>(buffer[place + 1]) << 8 |
                                                static_cast<uint8_t>(buffer[place + 2]));
        std::vector<std::string> answers;
        {
            std::lock_guard lock(guard_);
            if (const auto found = records_.find({name, type}); found != records_.end()) answers = found->second;
        }
        std::string reply(buffer, 2);
        reply += number(0x8580) + number(1) + number(static_cast<uint16_t>(answers.size())) + number(0) + number(0);
        reply.append(buffer + 12, place + 5 - 12);
        for (const std::string& data : answers)
            reply += number(0xC00C) + number(type) + number(1) + number(0) + number(60) +
                     number(static_cast<uint16_t>(data.size())) + data;
        sendto(socket_, reply.data(), reply.size(), 0, reinterpret_cast<const sockaddr*>(&from), size);
    }
}

}  // namespace zan::test
