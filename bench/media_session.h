// What the benchmarks of calls with pictures need of a session; they can't go on without.
#pragma once

#include <cstdlib>

#include "media/far_end.h"

inline void demand(bool is_done) {
    if (!is_done) std::abort();
}

inline uint16_t port_of(uint32_t session, zan::media::MediaType type = zan::media::main_video) {
    zan::media::MediaAddress local = zan::media::address("127.0.0.1", 0);
    demand(get_local_address(session, type, &local) == zan::media::done);
    return local.rtp_port;
}
