// What is true while no presentation can be shown: there is none to adapt.

#include "calls/media/devices.h"

namespace zan {

uint32_t follow_presentation_policy() { return 0; }

}  // namespace zan
