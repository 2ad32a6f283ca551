// No tone can be played yet, and so none is to be stopped.

#include "service/signal_tone.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallMainPlaySignaltone(uint32_t, uint32_t) { return CALL_E_ERR_MEDIA_ERROR; }
uint32_t CallMainStopPlaytone() { return 0; }

}  // namespace zan
