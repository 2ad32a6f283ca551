// The numbers under which a floor control server knows a participant, and what that may ask for.
#pragma once

#include <cstdint>

namespace zan::bfcp {

struct Seat {
    uint32_t conference = 0;
    uint16_t user = 0;
    uint16_t floor = 0;
    bool operator==(const Seat&) const = default;
};

}  // namespace zan::bfcp
