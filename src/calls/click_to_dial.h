// Calls that a server places between two phones on a click.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallPcCtdIsCtdCall(uint32_t call_id);

}  // namespace zan
