#include "calls/services/recording.h"

#include "calls/basic/call_lookup.h"
#include "calls/basic/dtmf_and_record.h"
#include "conference/conference.h"

namespace zan {

uint32_t CallServiceRecordOn(uint32_t id, uint32_t is_conference) {
    return for_call<CallBasicRecordOn>(is_conference == 1 ? CallConfGetCallID(id) : id);
}

uint32_t CallServiceRecordOff(uint32_t id, uint32_t is_conference) {
    return for_call<CallBasicRecordOff>(is_conference == 1 ? CallConfGetCallID(id) : id);
}

}  // namespace zan
