#include "accounts/line_seize.h"

#include <set>
#include <utility>

#include "accounts/line_record.h"
#include "accounts/shared_lines.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/telephone_system.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr uint32_t no_line_id = 0xFFFFFFFF;

using Line = std::pair<uint32_t, uint32_t>;  // account, line
DuringRun<std::set<Line>> seized;            // or being seized
DuringRun<std::set<Line>> to_release;        // as soon as they are seized

Result seize_state(uint32_t account, uint32_t line, RegistrationState& state) {
    return sip::get_line_seize_state(account, signalling::event_line_seize, line, &state);
}

Result release(uint32_t account, uint32_t line, bool force) {
    to_release->erase({account, line});
    seized->erase({account, line});
    return sip::unsubscribe(account, signalling::event_line_seize, force, &line);
}

Result check_line(uint32_t account, uint32_t line) {
    if (line == no_line_id) {
        LOG_ERROR("Invalid param, ulLineID:0x%x", line);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return check_account(account, Protocol::sip);
}

void tell_client(uint32_t account, uint32_t line, bool seizes, bool failed) {
    // Servers end the seizing when the call comes that it was for.
    if (seizes && failed && shared_line_is_in_call(account, line)) return;
    const auto event = seizes ? (failed ? events::line_seize_failed : events::line_seized)
                              : (failed ? events::line_release_failed : events::line_released);
    tell(event, account, line);
}

}  // namespace

Result check_registered(uint32_t account) {
    RegistrationState state = unregistered;
    if (const uint32_t result = get_registration_state(account, Protocol::sip, &state); result != 0) return result;
    return state == registered ? 0 : CALL_E_ERR_UNREGISTERED;
}

Result seize_line(uint32_t account, uint32_t line) {
    if (const uint32_t result = check_line(account, line); result != 0) return result;
    if (const uint32_t result = check_registered(account); result != 0) return result;
    RegistrationState state = unregistered;
    if (const uint32_t result = seize_state(account, line, state); result != 0) return result;

    const bool at_any_time = line >= 2 && config::telephone_system(account).seizes_further_lines_again;
    if (!at_any_time) {
        if (state == registering || state == registered) return 0;
        if (state == deregistering) return CALL_E_ERR_UNSUBSCRIBE_FAILED;
    }
    const uint32_t result = sip::subscribe(account, signalling::event_line_seize, &line);
    if (result == 0) seized->insert({account, line});
    return result;
}

Result release_line(uint32_t account, uint32_t line) {
    if (const uint32_t result = check_line(account, line); result != 0) return result;
    return unsubscribe_from_line_seize(account, line, false);
}

Result unsubscribe_from_line_seize(uint32_t account, uint32_t line, bool force) {
    if (const uint32_t result = check_registered(account); result != 0) return result;
    RegistrationState state = RegistrationState::unknown;
    logged(seize_state(account, line, state));
    if (state == deregistering) return 0;
    if (state == unregistered) {
        (void)release(account, line, force);  // it may begin anew in a moment
        return 0;
    }
    if (state == registering) {
        to_release->insert({account, line});
        return 0;
    }
    return release(account, line, force);
}

void release_seized_lines(uint32_t account) {
    const std::set<Line> all = *seized;
    for (const auto& [owner, line] : all)
        if (owner == account) logged(release(account, line, true));
}

void on_line_seize_subscribed(uint32_t account, uint32_t line, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    RegistrationState state = RegistrationState::unknown;
    logged(seize_state(account, line, state));
    if (state == registered && result == 0) {
        if (to_release->contains({account, line})) logged(release(account, line, true));
        return;
    }
    to_release->erase({account, line});
    seized->erase({account, line});
    tell_client(account, line, true, true);
}

void on_line_seized(uint32_t account, uint32_t line, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    RegistrationState state = RegistrationState::unknown;
    if (seize_state(account, line, state) != 0) return;
    tell_client(account, line, true, state != registered || result != 0);
}

void on_line_seize_unsubscribed(uint32_t account, uint32_t line, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    RegistrationState state = RegistrationState::unknown;
    logged(seize_state(account, line, state));
    tell_client(account, line, false, state != unregistered || result != 0);
}

}  // namespace zan
