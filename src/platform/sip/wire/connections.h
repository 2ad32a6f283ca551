// The connections by which our requests go. Who waits for an answer must hear when one ends, also before anything has
// come on it, and so must the registrations that were accepted there. For the library's thread.
#pragma once

#include <string>

#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/library.h"

namespace zan::sip {

// Of a connection that is being opened, under the library's record of it: what to call in place of `on_open`.
tcp_estab_h* watch_from_the_start(void* connection, const sa& peer, const std::string& server_name,
                                  tcp_estab_h* on_open, tcp_close_h* on_close);

// Some servers end the connection with their answer, and the password for them is already on its way.
void connection_has_answered(const sip_msg* answer);

// Until the next acceptance with this Call-ID.
void watch_registration(const std::string& call_id, const sip_msg* acceptance, OnConnectionLost on_lost);

void forget_connections();

}  // namespace zan::sip
