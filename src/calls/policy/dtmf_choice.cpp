// How a digit travels: in the sound, as a telephone event or in the signalling.

#include "calls/policy/call_policy.h"

namespace zan {

uint32_t preferred_dtmf_method(const uint32_t (&priorities)[3], const uint32_t (&negotiated)[3]) {
    for (uint32_t wanted = 0; wanted < 3; ++wanted)
        for (uint32_t method : {dtmf_signalling, dtmf_rfc2833, dtmf_in_band})
            if (priorities[method] == wanted && negotiated[method]) return method;
    return dtmf_in_band;
}

}  // namespace zan
