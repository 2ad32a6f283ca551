// Questions of whoever looks for a fault.

#include "calls/diagnosis/debug_commands.h"
#include "service/client_work.h"
#include "zan_call/config.h"

using namespace zan;

uint32_t zan_call_debug_command(uint32_t command, const CALL_S_DEBUG_COMMAND* param) {
    return run<run_debug_command>(command, param);
}

uint32_t zan_call_enable_test_callback(uint32_t) { return not_built(); }
