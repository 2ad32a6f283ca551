// Where the pictures of calls are shown.
#pragma once

#include <cstdint>

namespace zan {

// A new call takes the windows that are open; at its end they are given back.
uint32_t CallWndSaveCallRenders(uint32_t call_id);
void CallWndRestoreCallRenders(uint32_t call_id);

// The picture of a replaced call passes to the call that replaces it.
uint32_t CallWndCoverOnOpenChannel(uint32_t call_id);

// Hands a call's windows to the media engine.
uint32_t CallBasicSetVideoWNDRender(uint32_t call_id);

// What the client draws into; 0: nothing is open. Types: 0 remote, 1 local.
uint32_t CallWndGetWndRender(uint32_t window_type);

}  // namespace zan
