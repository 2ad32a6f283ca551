// What is true while nobody opens windows: a call has none to take along.

#include "absent/windows.h"

namespace zan {

uint32_t CallBasicSetVideoWNDRender(uint32_t) { return 0; }
uint32_t CallWndGetWndRender(uint32_t) { return 0; }

}  // namespace zan
