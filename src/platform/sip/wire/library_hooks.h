// Where the library is made to do what it doesn't do by itself. The linker sends its calls through these functions.
#pragma once

#include <string>

struct sa;
struct sip_msg;
struct tcp_conn;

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

// The address that the Contact names, so that the far end knows its caller.
void start_connections_from(std::string address);

// The next connection to the far end of this one starts from the same port, if that is free ...
void come_back_the_same_way(const ::tcp_conn* connection);
// ... unless somebody between them may drop all that comes from there.
void look_for_another_way(const ::sa& peer);
void forget_ways();

// An answer that is repeated keeps its datagram socket: nobody else has it.
bool still_answers_at(const std::string& address, uint16_t port);

}  // namespace zan::sip
