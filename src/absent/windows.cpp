// What is true while nobody opens windows: a call has none to take along.

#include "absent/windows.h"

namespace zan {

uint32_t hand_over_windows(uint32_t) { return 0; }
uint32_t window_renderer(uint32_t) { return 0; }

}  // namespace zan
