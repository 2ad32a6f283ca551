// Decides what the library's parser gets to read: nothing that could hold its thread up, and nothing that others on the
// way may have read otherwise.
#pragma once

struct mbuf;
struct sip_msg;

namespace zan::sip {

int read_message(::sip_msg** message, ::mbuf* buffer);  // answers as the parser does

}  // namespace zan::sip
