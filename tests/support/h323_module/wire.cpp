#include "support/h323_module/wire.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>

namespace zan::test {

bool Wire::open(const sockaddr_in& own, Take take) {
    close();
    socket_ = socket(AF_INET, SOCK_DGRAM, 0);
    if (bind(socket_, reinterpret_cast<const sockaddr*>(&own), sizeof own) != 0) return false;
    thread_ = std::jthread([take, socket = socket_](const std::stop_token& stop) {
        const auto message = std::make_unique<Message>();
        while (!stop.stop_requested()) {
            pollfd wait{socket, POLLIN, 0};
            if (poll(&wait, 1, 50) <= 0) continue;
            sockaddr_in from{};
            socklen_t size = sizeof from;
            const ssize_t length =
                recvfrom(socket, message.get(), sizeof *message, 0, reinterpret_cast<sockaddr*>(&from), &size);
            if (length == sizeof *message) take(*message, from);
        }
    });
    return true;
}

void Wire::close() {
    if (thread_.joinable()) {
        thread_.request_stop();
        thread_.join();
    }
    if (socket_ >= 0) ::close(socket_);
    socket_ = -1;
}

void Wire::send(const Message& message, const sockaddr_in& to) const {
    sendto(socket_, &message, sizeof message, 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
}

}  // namespace zan::test
