// Strangers may open connections without end: the servers and the rest of the program need descriptors too.
#pragma once

struct tcp_conn;

namespace zan::sip {

bool may_connect(const ::tcp_conn* connection);  // that somebody has just opened

}  // namespace zan::sip
