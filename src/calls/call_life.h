// From the first ring to the end: the client hears of each step, then the operations that wait for it.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct Call;
struct CallEndInfo;
struct ConnectionInfo;

// Rows of the stage table.
Result tell_incoming(Call& call, const ConnectionInfo& caller);
void tell_connected(Call& call);

void tell_ringback(Call& call, uint32_t parameter, const char* preset_message);

}  // namespace zan
