// How the sockets of the SIP library behave. For its thread.
#pragma once

#include <cstdint>

namespace zan::sip {

void set_type_of_service(uint8_t type);  // of those that are opened from now on

void leave_ipv4_alone(int descriptor);  // who listens at all addresses has another socket for that
void prepare_for_datagrams(int descriptor);
void prepare_for_stream(int descriptor);

// While one lives, a connection that this thread opens is given up when nobody has taken it after 3 seconds: some
// networks swallow them without a word, and there is another way.
class HurriedConnection {
public:
    explicit HurriedConnection(bool is_hurried);
    ~HurriedConnection();
    HurriedConnection(const HurriedConnection&) = delete;
};

}  // namespace zan::sip
