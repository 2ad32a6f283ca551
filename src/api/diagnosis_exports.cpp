#include "calls/diagnosis/debug_commands.h"
#include "common/log.h"
#include "service/client_work.h"
#include "zan_call/config.h"

using namespace zan;

uint32_t zan_call_debug_command(uint32_t command, const CALL_S_DEBUG_COMMAND* param) {
    return run<run_debug_command>(command, param);
}

uint32_t zan_call_enable_test_callback(uint32_t) { return not_built(); }

uint32_t zan_call_register_capture_screen_func(CALL_FN_CAPTURE_SCREEN function) {
    if (!function) {
        LOG_ERROR("Invalid param, capture_screen_func NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return zan_call_set_cfg(CALL_D_CFG_DATA_CAPTURE_FUNC, &function);
}
