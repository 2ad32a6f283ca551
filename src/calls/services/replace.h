// One call takes the place of another: the last step of somebody's attended transfer.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallServiceStartReplaceCall(uint32_t refer_call, uint32_t replacing_call);
uint32_t CallServiceAcceptReplaceCall(uint32_t replaced_call, uint32_t replacing_call);

}  // namespace zan
