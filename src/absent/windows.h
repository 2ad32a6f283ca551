// Where the pictures of calls are shown.
#pragma once

#include <cstdint>

namespace zan {

// Hands a call's windows to the media engine.
uint32_t hand_over_windows(uint32_t call_id);

// What the client draws into; 0: nothing is open. Types: 0 remote, 1 local.
uint32_t window_renderer(uint32_t window_type);

}  // namespace zan
