// An emergency call leaves at once, whatever goes on. The others are held while it rings, and whoever doesn't want to
// be held is put aside here.

#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/service_kinds.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace service_rows;

void all_wait(CallService& service, uint32_t) {
    destroy_service(&service);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
}

void put_aside(CallService& service, uint32_t call_id) {
    if (for_call<hold_silently>(call_id) == 0)
        logged(add_call(&service.holding, call_id));
    else if (service.holding.empty())
        destroy_service(&service);
}

constexpr ServiceRow others_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, end_service},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_wait},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, put_aside},
};
constexpr ServiceKind holding_others{.number = 2, .rows = others_rows, .lets_others_start = true};

}  // namespace

Result services::call_for_help(Call& call, const char* number) {
    call.emergency = true;
    RegistrationState state{};
    if (const uint32_t result = get_registration_state(call.account, Protocol::sip, &state)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    const bool is_registered = state == RegistrationState::registered;
    return start_call(call, CallType::audio, number, is_registered ? ServiceAim::ordinary : ServiceAim::emergency);
}

Result services::start_call_for_help(Call& call) {
    const uint32_t call_id = call.id;
    if (const uint32_t result = call_out(call)) return result;
    CallService* service = nullptr;
    if (create_service(holding_others, &service)) return 0;
    for (Call& other : all_calls())
        if (has_to_wait(other, call_id)) logged(hold_live_call(other, &service->holding, HoldType::hold));
    if (service->holding.empty()) destroy_service(service);
    return 0;
}

}  // namespace zan
