// What a line's calls find out about its servers. The registrations hear it.
#pragma once

#include "platform/signalling/signalling_events.h"
#include "platform/sip/lines/line.h"

namespace zan::sip {

struct ServerNews {
    void (*address_is_silent)(Line& line) = unheard;                  // the one that calls go to
    void (*server_is_silent)(Line& line, uint32_t server) = unheard;  // at all of its addresses
    void (*server_answers)(Line& line, uint32_t server) = unheard;    // it was only slow
};

inline ServerNews server_news;

}  // namespace zan::sip
