#include "calls/recording.h"

#include "absent/conference.h"
#include "calls/dtmf_and_record.h"
#include "calls/find_call.h"

namespace zan {

uint32_t CallServiceRecordOn(uint32_t id, uint32_t is_conference) {
    return for_call<CallBasicRecordOn>(is_conference == 1 ? CallConfGetCallID(id) : id);
}

uint32_t CallServiceRecordOff(uint32_t id, uint32_t is_conference) {
    return for_call<CallBasicRecordOff>(is_conference == 1 ? CallConfGetCallID(id) : id);
}

}  // namespace zan
