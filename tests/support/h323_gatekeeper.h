// Where the H.323 stacks of the tests register, and ask for each other.
#pragma once

#include <map>
#include <string>

#include "support/other_process.h"

namespace zan::test {

class H323Gatekeeper {
public:
    // By name
    H323Gatekeeper(std::string address, std::map<std::string, std::string> passwords);
    ~H323Gatekeeper();

    const std::string address;
    static constexpr uint16_t port = 1719;

private:
    int socket_;
    OtherProcess process_;
};

}  // namespace zan::test
