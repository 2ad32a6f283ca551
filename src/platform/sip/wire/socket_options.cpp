#include "platform/sip/wire/socket_options.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace zan::sip {

namespace {

uint8_t type_of_service = 0;
thread_local bool is_in_a_hurry = false;

void set(int descriptor, int level, int option, int value) {
    setsockopt(descriptor, level, option, &value, sizeof value);
}

void mark_packets(int descriptor) {
    set(descriptor, IPPROTO_IP, IP_TOS, type_of_service);
    set(descriptor, IPPROTO_IPV6, IPV6_TCLASS, type_of_service);
}

// A far end, or a translator of addresses on the way, that has forgotten the connection says nothing: it is asked now
// and then, and who doesn't answer in time is gone.
void notice_silent_end(int descriptor) {
    set(descriptor, SOL_SOCKET, SO_KEEPALIVE, 1);
    set(descriptor, IPPROTO_TCP, TCP_KEEPIDLE, 60);  // s
    set(descriptor, IPPROTO_TCP, TCP_KEEPINTVL, 5);  // s
    set(descriptor, IPPROTO_TCP, TCP_KEEPCNT, 2);
    if (is_in_a_hurry)
        set(descriptor, IPPROTO_TCP, TCP_SYNCNT, 1);  // holds only without the next one
    else
        set(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, 10000);  // ms
}

}  // namespace

void set_type_of_service(uint8_t type) { type_of_service = type; }

void leave_ipv4_alone(int descriptor) { set(descriptor, IPPROTO_IPV6, IPV6_V6ONLY, 1); }

void prepare_for_datagrams(int descriptor) {
    set(descriptor, SOL_SOCKET, SO_RCVBUF, 1 << 20);  // room for bursts
    mark_packets(descriptor);
}

void prepare_for_stream(int descriptor) {
    mark_packets(descriptor);
    set(descriptor, IPPROTO_TCP, TCP_NODELAY, 1);
    notice_silent_end(descriptor);
}

HurriedConnection::HurriedConnection(bool is_hurried) { is_in_a_hurry = is_hurried; }
HurriedConnection::~HurriedConnection() { is_in_a_hurry = false; }

}  // namespace zan::sip
