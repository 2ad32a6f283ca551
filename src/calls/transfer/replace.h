// One call takes the place of another: the last step of somebody's attended transfer.
#pragma once

#include <cstdint>

namespace zan {

struct ServiceKind;
extern const ServiceKind replacing, accepting_replacement;

namespace services {

// By their ids: either may have gone since the far end asked.
uint32_t place_replacing_call(uint32_t replaced_call, uint32_t replacing_call);
uint32_t accept_replacing_call(uint32_t replaced_call, uint32_t replacing_call);  // as the other was answered

}  // namespace services

}  // namespace zan
