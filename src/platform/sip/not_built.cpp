// Asked for, it is refused until it exists.

#include "platform/sip/sip_api.h"

namespace zan::sip {

Result send_microphone_mute_state(uint32_t, bool) { return Error::not_built; }

}  // namespace zan::sip
