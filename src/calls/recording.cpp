#include "calls/recording.h"

#include "calls/dtmf_and_record.h"
#include "calls/find_call.h"
#include "conferences/conferences.h"

namespace zan::services {

Result record_on(uint32_t id, uint32_t is_conference) {
    return for_call<zan::record_on>(is_conference == 1 ? conferences::call_of(id) : id);
}

Result record_off(uint32_t id, uint32_t is_conference) {
    return for_call<zan::record_off>(is_conference == 1 ? conferences::call_of(id) : id);
}

}  // namespace zan::services
