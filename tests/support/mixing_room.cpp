#include "support/mixing_room.h"

#include <gtest/gtest.h>
#include <spandsp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>

#include "support/addresses.h"

namespace zan::test {

namespace {

constexpr size_t header = 12;
constexpr uint8_t a_law = 8;

}  // namespace

MixingRoom::~MixingRoom() {
    stops_ = true;
    thread_.join();
    for (const Seat& seat : seats_) close(seat.socket);
}

uint16_t MixingRoom::add_seat() {
    Seat seat;
    seat.socket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    sockaddr_in address = address_of(host_, 0);
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(seat.socket, reinterpret_cast<sockaddr*>(&address), size), 0);
    getsockname(seat.socket, reinterpret_cast<sockaddr*>(&address), &size);
    seat.port = ntohs(address.sin_port);
    std::lock_guard lock(guard_);
    seats_.push_back(seat);
    return seat.port;
}

void MixingRoom::send_to(uint16_t port, const std::string& host, uint16_t far_port) {
    std::lock_guard lock(guard_);
    for (Seat& seat : seats_)
        if (seat.port == port) seat.far_end = address_of(host, far_port);
}

void MixingRoom::remove_seat(uint16_t port) {
    std::lock_guard lock(guard_);
    std::erase_if(seats_, [port](const Seat& seat) { return seat.port == port && close(seat.socket) == 0; });
}

int MixingRoom::loudness(uint16_t port) const {
    std::lock_guard lock(guard_);
    const auto seat = std::ranges::find(seats_, port, &Seat::port);
    return seat == seats_.end() ? 0 : seat->loudness;
}

void MixingRoom::run() {
    for (auto next = std::chrono::steady_clock::now(); !stops_; std::this_thread::sleep_until(next)) {
        next += std::chrono::milliseconds(20);
        std::lock_guard lock(guard_);
        for (Seat& seat : seats_) {
            std::array<uint8_t, 2048> packet;
            while (recv(seat.socket, packet.data(), packet.size(), 0) >= static_cast<ssize_t>(header + 160)) {
                Frame frame;
                const bool by_a_law = (packet[1] & 0x7F) == a_law;
                for (size_t i = 0; i < frame.size(); ++i)
                    frame[i] = by_a_law ? alaw_to_linear(packet[header + i]) : ulaw_to_linear(packet[header + i]);
                const auto [lowest, highest] = std::ranges::minmax(frame);
                seat.loudness = std::max(-lowest, int{highest});
                seat.heard.push_back(frame);
            }
            while (seat.heard.size() > 5) seat.heard.pop_front();
        }
        mix();
    }
}

void MixingRoom::mix() {
    for (Seat& seat : seats_) {
        std::array<uint8_t, header + 160> packet{0x80, a_law};
        const uint16_t number = htons(++seat.number);
        const uint32_t time = htonl(seat.number * 160U);
        std::copy_n(reinterpret_cast<const uint8_t*>(&number), 2, packet.begin() + 2);
        std::copy_n(reinterpret_cast<const uint8_t*>(&time), 4, packet.begin() + 4);
        for (size_t i = 0; i < 160; ++i) {
            int sum = 0;
            for (const Seat& other : seats_)
                if (&other != &seat && !other.heard.empty()) sum += other.heard.front()[i];
            packet[header + i] = linear_to_alaw(std::clamp(sum, -32768, 32767));
        }
        if (seat.far_end.sin_port)
            sendto(seat.socket, packet.data(), packet.size(), 0, reinterpret_cast<const sockaddr*>(&seat.far_end),
                   sizeof seat.far_end);
    }
    for (Seat& seat : seats_)
        if (!seat.heard.empty()) seat.heard.pop_front();
}

}  // namespace zan::test
