// Strangers' packets are thrown away by the system, before they cost anything or take the room of others.
#pragma once

#include <array>

#include "platform/media/rtp/endpoint.h"

namespace zan::media {

struct Admission {
    bool is_restricted = false;
    std::array<Endpoint, 2> sources{};  // port 0: any port of that address

    bool operator==(const Admission&) const = default;
};

// For a UDP socket. A system that can't do this lets everything through: who reads the packets looks again.
void admit(int socket, const Admission& admission);

}  // namespace zan::media
