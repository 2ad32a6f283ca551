// An emergency call leaves at once, whatever goes on. The others are held while it rings, and whoever doesn't want to
// be held is put aside here.

#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/operation_kinds.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

void all_wait(Operation& operation, uint32_t) {
    destroy_operation(&operation);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
}

void put_aside(Operation& operation, uint32_t call_id) {
    if (for_call<hold_silently>(call_id) == 0)
        logged(add_call(&operation.holding, call_id));
    else if (operation.holding.empty())
        destroy_operation(&operation);
}

constexpr OperationRow others_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, end_operation},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_wait},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, put_aside},
};
constexpr OperationKind holding_others{.number = 2, .rows = others_rows, .lets_others_start = true};

}  // namespace

Result services::call_for_help(Call& call, const char* number) {
    call.emergency = true;
    RegistrationState state{};
    if (const uint32_t result = get_registration_state(call.account, Protocol::sip, &state)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    const bool is_registered = state == RegistrationState::registered;
    return start_call(call, CallType::audio, number, is_registered ? CallAim::normal : CallAim::emergency);
}

Result start_call_for_help(Call& call) {
    const uint32_t call_id = call.id;
    if (const uint32_t result = call_out(call)) return result;
    Operation* operation = nullptr;
    if (create_operation(holding_others, &operation)) return 0;
    for (Call& other : all_calls())
        if (has_to_wait(other, call_id)) logged(hold_live_call(other, &operation->holding, HoldType::hold));
    if (operation->holding.empty()) destroy_operation(operation);
    return 0;
}

}  // namespace zan
