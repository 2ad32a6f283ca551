// The connections by which our requests go. Who waits for an answer must hear when one ends, also before anything has
// come on it, and so must the registrations that were accepted there. For the library's thread.
#pragma once

#include <string>

#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/library.h"

namespace zan::sip {

// Of a connection that is being opened, under the library's record of it: what to call in place of `on_open`.
tcp_estab_h* watch_from_the_start(void* connection, const sa& peer, tcp_estab_h* on_open);

void remember_wire(const sa& peer, const tcp_conn* connection);

// Nobody has answered there. A server, or what stands before it, may have forgotten one connection and serve others.
void leave_silent_connection(const sa& peer);

// Some servers end the connection with their answer, and the password for them is already on its way.
void connection_has_answered(const sip_msg* answer);

// Until the next acceptance with this Call-ID.
void watch_registration(const std::string& call_id, const sip_msg* acceptance, OnConnectionLost on_lost);

// Closes all ports, and the connections that nobody needs any more.
void stop_listening();
void keep_needed_connections(const hash* all);  // of the library, which is about to forget them

void forget_connections();

}  // namespace zan::sip
