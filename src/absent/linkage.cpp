// What is true while no desk phone can be paired: it carries no call and needs no report.

#include "absent/linkage.h"
#include "zan_call/errors.h"

namespace zan {

static constexpr uint32_t refused = CALL_E_ERR_OPERATION_ERROR;

uint32_t is_joint_call(uint32_t) { return 0; }
uint32_t offer_to_paired_phone(uint32_t, const ConnectionInfo*, const CALL_S_CALL_INFO*) { return refused; }
uint32_t paired_phone_is_calling(uint32_t) { return 0; }
uint32_t rings_on_paired_phone(const ConnectionInfo*) { return 0; }

void forget_joint_call(uint32_t) {}
uint32_t tell_paired_phone(uint32_t, uint32_t, const char*, const void*) { return refused; }
uint32_t tell_paired_phone_state(uint32_t, uint32_t, const char*) { return refused; }
uint32_t report_log_on(uint32_t) { return 0; }

}  // namespace zan
