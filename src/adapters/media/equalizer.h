// How the sound is tuned for each loudspeaker, earpiece and headset.
#pragma once

#include <cstdint>

namespace zan {

// Hands the engine what belongs to this output route.
void equalize_route(uint32_t route);

}  // namespace zan
