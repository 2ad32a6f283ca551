/*
 * Derives loopback addresses from the process id, and turns host and port into a socket address.
 */
#include "support/addresses.h"

#include <arpa/inet.h>
#include <unistd.h>

namespace zan::test {

std::string own_address(int last) {
    // 127.0.y.z is left to programs started by hand.
    const int process = static_cast<int>(getpid());
    // Process 1000 gets 127.4.232.last: 1 + 3 % 254 is 4, and 1000 & 255 is 232.
    return "127." + std::to_string(1 + (process >> 8) % 254) + "." + std::to_string(process & 255) + "." +
           std::to_string(last);
}

sockaddr_in address_of(const std::string& host, uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    inet_pton(AF_INET, host.c_str(), &address.sin_addr);
    return address;
}

}  // namespace zan::test
