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

// While one lives, a connection that this thread opens is given up when nobody has taken it after 3 seconds: some
// networks swallow them without a word, and there is another way.
class HurriedConnection {
public:
    explicit HurriedConnection(bool is_hurried);
    ~HurriedConnection();
    HurriedConnection(const HurriedConnection&) = delete;
};

// The CANCEL that the library is dealing with; its handler isn't given the message.
const ::sip_msg* cancel_in_hand();

// For sockets that are opened from now on; on the library's thread.
struct SocketOptions {
    uint8_t type_of_service = 0;
    std::string local_address;  // where connections start from
};
void set_socket_options(SocketOptions options);

// The next connection to the far end of this one starts from the same port, if that is free ...
void come_back_the_same_way(const ::tcp_conn* connection);
// ... unless somebody between them may drop all that comes from there.
void look_for_another_way(const ::sa& peer);
void forget_ways();

// An answer that is repeated keeps its datagram socket: nobody else has it.
bool still_answers_at(const std::string& address, uint16_t port);

}  // namespace zan::sip
