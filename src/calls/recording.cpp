#include "calls/recording.h"

#include "absent/conference.h"
#include "calls/dtmf_and_record.h"
#include "calls/find_call.h"

namespace zan::services {

Result record_on(uint32_t id, uint32_t is_conference) {
    return for_call<zan::record_on>(is_conference == 1 ? call_of_conference(id) : id);
}

Result record_off(uint32_t id, uint32_t is_conference) {
    return for_call<zan::record_off>(is_conference == 1 ? call_of_conference(id) : id);
}

}  // namespace zan::services
