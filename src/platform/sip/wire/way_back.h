// From where our connections start. Not every server can open connections: it reaches a running call at the port from
// which ours came, as long as the next one starts there, too. For the library's thread.
#pragma once

#include <string>

#include "platform/sip/wire/library.h"

namespace zan::sip {

// The address that the Contact names, so that the far end knows its caller.
void start_connections_from(std::string address);

// The next connection to the far end of this one starts from the same port, if that is free ...
void come_back_the_same_way(const tcp_conn* connection);
// ... unless somebody between them may drop all that comes from there.
void look_for_another_way(const sa& peer);
void forget_ways();

// As the library connects, but from there.
int connect_from_known_place(tcp_conn** connection, const sa* peer, tcp_estab_h* on_open, tcp_recv_h* on_data,
                             tcp_close_h* on_close, void* context);

}  // namespace zan::sip
