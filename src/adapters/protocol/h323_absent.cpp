// No H.323 stack is loaded: whatever needs one says so.

#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"

namespace zan::signalling {

// Logs which entry was wanted and hands back the answer that the caller chose, so each operation
// can have its own result without a stack.
Result h323_missing(const char* entry, uint32_t answer) {
    LOG_ERROR("function: [%s] not found", entry);
    return answer;
}

Result load_h323_stack() {
    LOG_ERROR("load h323 lib %s fail.", "libzan_call_h323.so");
    return refused;
}

#pragma GCC diagnostic ignored "-Wunused-parameter"
// Each line of the list becomes a function that ignores its arguments.
#define H323_OPERATION(operation, entry, without_stack, ...) \
    uint32_t operation(__VA_ARGS__) { return h323_missing(#entry, without_stack); }
#include "adapters/protocol/h323_operations.def"
#undef H323_OPERATION

}  // namespace zan::signalling
