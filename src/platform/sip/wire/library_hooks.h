// Where the library is made to do what it doesn't do by itself. The linker sends its calls through these functions.
#pragma once

#include <string>

#include "platform/sip/wire/datagram_sockets.h"

struct sip_msg;

namespace zan::sip {

// While one lives, a TLS connection that this thread opens accepts only a certificate with this name.
class ExpectedServer {
public:
    explicit ExpectedServer(const std::string& name);
    ~ExpectedServer();
    ExpectedServer(const ExpectedServer&) = delete;
};
const std::string* expected_server();

// The CANCEL that the library is dealing with; its handler isn't given the message.
const ::sip_msg* cancel_in_hand();

}  // namespace zan::sip
