// What is true while nothing can be dialled by a click.

#include "calls/click_to_dial.h"

namespace zan {

uint32_t CallPcCtdIsCtdCall(uint32_t) { return 0; }

}  // namespace zan
