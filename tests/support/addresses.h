// Tests run side by side: each process has loopback addresses of its own.
#pragma once

#include <netinet/in.h>

#include <string>

namespace zan::test {

// 127.x.y.last, the same for the whole process.
std::string own_address(int last = 1);

sockaddr_in address_of(const std::string& host, uint16_t port);

}  // namespace zan::test
