// An emergency call leaves at once, whatever goes on. The others are held while it rings.

#include "calls/call_refusals.h"
#include "calls/call_table.h"
#include "calls/hold/hold_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/operation_kinds.h"
#include "common/account_of_call.h"
#include "common/log.h"

namespace zan {

Result services::call_for_help(Call& call, const char* number) {
    // Who rings or talks there already is somebody else.
    if (!call.emergency && call.state != CallState::idle) return refuse_in_state(call);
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
    if (create_operation(putting_aside, &operation)) return 0;
    // Who is held and being taken back waits on, here alone, when he answers.
    for (Call& other : all_calls())
        if (other.state != CallState::held && has_to_wait(other, call_id))
            logged(hold_live_call(other, operation->holding, HoldType::hold));
    if (operation->holding.empty()) destroy_operation(operation);
    return 0;
}

void keep_others_waiting() {
    const Call* help = emergency_call();
    if (!help) return;
    const auto goes_on = [help_id = help->id](const Call& call) {
        const bool talks = call.state == CallState::live && !waits(call);
        return talks && call.is_conversation() && call.media_session != no_id && has_to_wait(call, help_id);
    };
    for (Call& call : all_calls())
        if (goes_on(call)) logged(hold_silently(call));
}

}  // namespace zan
