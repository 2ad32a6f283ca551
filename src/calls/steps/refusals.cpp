/*
 * Decides whether something new may begin: 0 lets it go on, anything else is the code to refuse
 * with. Running operations are first hurried along, and only what still runs after that is a
 * reason to refuse.
 */
#include "calls/steps/refusals.h"
#include "accounts/account_rights.h"
#include "calls/call_table.h"
#include "calls/incoming/divert_call.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/operations.h"
#include "common/log.h"
#include "common/service_right.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

static Result refuse_beside(const Operation* running) {
    if (!running) return 0;
    LOG_ERROR("Operation running(type=%u)!", running->kind->number);
    return CALL_E_ERR_SERVICE_RUNNING;
}

Result finish_running_operation() {
    // Has to come first: operations that take their step here may be finished and then no longer
    // count as running.
    stop_waiting_for_answers();
    return refuse_beside(running_operation());
}

Result refuse_another_code_series() {
    if (const Result refused = finish_running_operation()) return refused;
    // Needs its own question, because running_operation passes over code series.
    return refuse_beside(running_code_series());
}

Result refuse_number(uint32_t account, Protocol protocol, const char* number) {
    if (config::refuses_number_in_call(account) && call_with_number_exists(number)) {
        LOG_ERROR("call number exist");
        return CALL_E_ERR_CALL_PROHIBITED;
    }
    if (config::refuses_own_number(account) && is_own_number(number, protocol)) {
        LOG_ERROR("call number equal to local account");
        return CALL_E_ERR_CALL_PROHIBITED;
    }
    return 0;
}

// info must not be null. It is emptied first, so nothing from an earlier account remains when
// reading fails.
Result refuse_without_right(uint32_t account, ServiceRight right, call_s_service_info* info) {
    *info = {};
    if (const uint32_t result = get_service_right(account, right, info)) {
        LOG_ERROR("service right %u of account %u can't be read, error 0x%x", as_number(right), account, result);
        // The cause itself is only in the log.
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (info->right == 1) return 0;
    LOG_ERROR("account %u has no service right %u", account, as_number(right));
    return CALL_E_ERR_NO_SERVICE_RIGHT;
}

}  // namespace zan
