// What is true while no presentation can be shown: there is none to adapt.

#include "calls/media/devices.h"

namespace zan {

uint32_t CallBasicDoAuxDynamicClarityOrFluencyPolicy() { return 0; }

}  // namespace zan
