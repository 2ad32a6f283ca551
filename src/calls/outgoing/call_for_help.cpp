// An emergency call leaves at once, whatever goes on. The others are held while it rings.

#include "calls/call_refusals.h"
#include "calls/call_table.h"
#include "calls/hold/hold_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/sent_by_others.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/operation_kinds.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/media/media_api.h"
#include "platform/timers/timers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

bool lead_to_same_place(uint32_t account, const std::string& called, std::string_view number) {
    // What was called may begin with the code that leads out of the house.
    return called.ends_with(number) || (calls_help(account, called) && calls_help(account, number));
}

// Where nothing rings after a while, another try may get further. So it may where a conversation has died.
bool gets_through(const Call& call) {
    constexpr std::chrono::seconds longest_way{10};
    if (call.connection == no_id) return false;  // whether a paired phone still carries it out can't be told at once
    const bool rings = call.state == CallState::outgoing && call.rings_there;
    return rings || timers::now() - call.went_out < longest_way;
}

bool is_called_already(const Call& call, std::string_view number) {
    const Call* first = emergency_call();
    return first && first->id != call.id && gets_through(*first) && !number.empty() &&
           lead_to_same_place(call.account, first->remote.dialled_number, number);
}

}  // namespace

// Who dials again because nobody answers yet would lose his place among those who wait.
Result services::call_for_help(Call& call, const char* number) {
    if (is_called_already(call, text_or_empty(number))) {
        LOG_WARNING("help is being called already: that call goes on");
        return CALL_E_ERR_CALL_PROHIBITED;
    }
    return call_for_help_anew(call, number);
}

Result call_for_help_anew(Call& call, const char* number) {
    // Who rings or talks there already is somebody else.
    if (!call.emergency && call.state != CallState::idle) return refuse_in_state(call);
    call.emergency = true;
    RegistrationState state{};
    if (const uint32_t result = get_registration_state(call.account, Protocol::sip, &state)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    const bool is_registered = state == RegistrationState::registered;
    return services::start_call(call, CallType::audio, number, is_registered ? CallAim::normal : CallAim::emergency);
}

Result start_call_for_help(Call& call) {
    const uint32_t call_id = call.id;
    call.went_out = timers::now();
    logged(media::switch_sound(true));  // another program may have the microphone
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
