#include "support/rtp_counter.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>

#include "support/sip_peer.h"

namespace zan::test {

namespace {

void wait_a_little() {
    if (while_waiting) while_waiting();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

}  // namespace

RtpCounter::RtpCounter(std::string host, uint16_t port) : host_(std::move(host)) {
    socket_ = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    inet_pton(AF_INET, host_.c_str(), &address.sin_addr);
    EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    socklen_t size = sizeof address;
    getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
    listener_ = std::thread([this] {
        while (!stops_) {
            pollfd readable{socket_, POLLIN, 0};
            std::array<uint8_t, 2048> packet;
            if (poll(&readable, 1, 20) <= 0) continue;
            const ssize_t size = recv(socket_, packet.data(), packet.size(), 0);
            if (size < 12) continue;
            if (packet[0] >> 6 != 2) continue;
            payload_type_ = packet[1] & 0x7F;
            constexpr int sequence_set = 7;  // a whole picture begins with it
            if ((packet[12] & 0x1F) == sequence_set) ++whole_pictures_;
            if (std::count(&packet[12], &packet[size], packet[12]) < size - 12) ++voiced_packets_;
            ++packets_;
        }
    });
}

RtpCounter::~RtpCounter() {
    stops_ = true;
    listener_.join();
    if (talker_.joinable()) talker_.join();
    close(socket_);
}

bool RtpCounter::hears_type(int payload_type, std::chrono::milliseconds limit) const {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (payload_type_ != payload_type && std::chrono::steady_clock::now() < end) wait_a_little();
    return payload_type_ == payload_type;
}

bool RtpCounter::hears(int more_packets, std::chrono::milliseconds limit) const {
    const int wanted = packets_ + more_packets;
    const auto end = std::chrono::steady_clock::now() + limit;
    while (packets_ < wanted && std::chrono::steady_clock::now() < end) wait_a_little();
    return packets_ >= wanted;
}

bool RtpCounter::hears_a_voice() const {
    EXPECT_TRUE(hears(5));  // what was on its way
    const int before = voiced_packets_;
    EXPECT_TRUE(hears(10));
    return voiced_packets_ > before;
}

bool RtpCounter::hears_silence(std::chrono::milliseconds time) const {
    const auto hears_more_in = [this](std::chrono::milliseconds time) {
        const int before = packets_;
        const auto end = std::chrono::steady_clock::now() + time;
        while (std::chrono::steady_clock::now() < end) wait_a_little();
        return packets_ != before;
    };
    for (int tries = 0; tries < 20 && hears_more_in(std::chrono::milliseconds(100)); ++tries) {
    }  // what was on its way
    return !hears_more_in(time);
}

void RtpCounter::talk_to(const std::string& host, uint16_t port, uint8_t payload_type, uint8_t content) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    inet_pton(AF_INET, host.c_str(), &address.sin_addr);
    talker_ = std::thread([this, address, payload_type, content] {
        std::array<uint8_t, 172> packet{0x80, payload_type};
        std::fill(packet.begin() + 12, packet.end(), content);
        for (uint16_t number = 0; !stops_; ++number) {
            packet[2] = static_cast<uint8_t>(number >> 8);
            packet[3] = static_cast<uint8_t>(number);
            const uint32_t time = htonl(number * 160u);
            std::copy_n(reinterpret_cast<const uint8_t*>(&time), 4, packet.begin() + 4);
            sendto(socket_, packet.data(), packet.size(), 0, reinterpret_cast<const sockaddr*>(&address),
                   sizeof address);
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    });
}

}  // namespace zan::test
