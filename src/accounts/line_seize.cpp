/*
 * Seizes shared lines by subscribing to an event of the SIP stack, releases them by unsubscribing,
 * and tells the client how it ended. The set of wanted lines links the requests with the answers
 * that come later: an answer for a line that has left the set leads to its release. While an
 * account logs out to come back, new wishes just wait in the set until seize_lines_again takes
 * them up. The stack's registration states serve for seizures too, so a registered line is a
 * seized one.
 */
#include "accounts/line_seize.h"

#include <set>
#include <utility>

#include "accounts/line_record.h"
#include "accounts/shared_lines.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/telephone_system.h"
#include "events/telephone_services.h"
#include "platform/signalling/subscribed_event.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr uint32_t no_line_id = 0xFFFFFFFF;

using Line = std::pair<uint32_t, uint32_t>;  // account, line
DuringRun<std::set<Line>> wanted;            // by the client: seized, or as soon as that is possible

Result seize_state(uint32_t account, uint32_t line, RegistrationState& state) {
    return sip::get_line_seize_state(account, event_line_seize, line, &state);
}

Result seize(uint32_t account, uint32_t line) { return sip::subscribe(account, event_line_seize, nullptr, line); }

// The wish is erased first and stays erased even if the unsubscribing fails.
Result release(uint32_t account, uint32_t line, bool force) {
    wanted->erase({account, line});
    return sip::unsubscribe(account, event_line_seize, force, nullptr, line);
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

// A wish enters the set only when the line is seized, is being seized, or will be once the account
// is back; a refused request leaves no new entry.
Result seize_line(uint32_t account, uint32_t line) {
    if (const uint32_t result = check_line(account, line); result != 0) return result;
    if (const LineRecord& own = line_record(account, Protocol::sip); own.is_leaving && own.wants_login) {
        wanted->insert({account, line});  // the account is back in a moment
        return 0;
    }
    if (const uint32_t result = check_registered(account); result != 0) return result;
    RegistrationState state = unregistered;
    if (const uint32_t result = seize_state(account, line, state); result != 0) return result;

    const bool at_any_time = line >= 2 && config::telephone_system(account).seizes_further_lines_again;
    if (!at_any_time) {
        // A release under way can't be turned round, so the client gets an error and has to ask
        // again.
        if (state == deregistering) return CALL_E_ERR_UNSUBSCRIBE_FAILED;
        if (state == registering || state == registered) {
            // Nothing is sent, but the wish has to be entered again. Seize, release and seize in
            // quick succession find the line still registering: the release erased the wish, and
            // without this insert on_line_seize_subscribed would give the line back.
            wanted->insert({account, line});
            return 0;
        }
    }
    const Result result = seize(account, line);
    if (!result) wanted->insert({account, line});
    return result;
}

Result release_line(uint32_t account, uint32_t line) {
    if (const uint32_t result = check_line(account, line); result != 0) return result;
    return unsubscribe_from_line_seize(account, line, false);
}

// A wish is withdrawn before anything else is checked, so it is gone even when the account turns
// out to be unregistered and an error is returned.
Result unsubscribe_from_line_seize(uint32_t account, uint32_t line, bool force) {
    const bool was_wanted = wanted->erase({account, line}) != 0;
    // Erasing is all it takes here, because seize_lines_again goes by the set and will no longer
    // find this line.
    if (was_wanted && line_record(account, Protocol::sip).is_leaving) return 0;
    if (const uint32_t result = check_registered(account); result != 0) return result;
    // Starting from unknown lets a query that fails without setting the state fall through to the
    // release instead of passing for one of the states below.
    RegistrationState state = RegistrationState::unknown;
    logged(seize_state(account, line, state));
    // One that is still being seized is released as soon as it is.
    if (state == deregistering || state == registering) return 0;
    const Result result = release(account, line, force);
    // A line that wasn't seized counts as released, whatever the unsubscribing returned.
    return state == unregistered ? Result() : result;  // it may begin anew in a moment
}

void leave_line_to_colleague(uint32_t account, uint32_t line) {
    wanted->erase({account, line});
    (void)sip::forget_line_seize(account, line);  // who has only joined him never seized it
}

void release_seized_lines(uint32_t account) {
    // The loop runs over a copy because release erases from the set itself, which would invalidate
    // the iterator in use.
    const std::set<Line> all = *wanted;
    for (const auto& [owner, line] : all)
        if (owner == account) logged(release(account, line, true));
}

void seize_lines_again(uint32_t account) {
    const std::set<Line> all = *wanted;
    for (const auto& [owner, line] : all) {
        RegistrationState state = RegistrationState::unknown;
        // A line whose state can't be read, or that isn't unregistered, is passed over and keeps
        // its wish.
        if (owner != account || seize_state(account, line, state) || state != unregistered) continue;
        // The order matters: without a registration no subscription is attempted. Either failure
        // ends the wish and is told to the client.
        if (!is_registered(account) || seize(account, line)) {
            wanted->erase({account, line});
            tell_client(account, line, true, true);
        }
    }
}

// Nothing is sent to the server and the client hears nothing; just the wishes go.
void forget_seized_lines(uint32_t account) {
    std::erase_if(*wanted, [account](const Line& line) { return line.first == account; });
}

void on_line_seize_subscribed(uint32_t account, uint32_t line, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    RegistrationState state = RegistrationState::unknown;
    logged(seize_state(account, line, state));
    if (state == registered && result == 0) {
        // The client gave the line up while it was being seized, so it is released by force now. A
        // success isn't told from here; on_line_seized does that.
        if (!wanted->contains({account, line})) logged(release(account, line, true));
        return;
    }
    // A failed seizure isn't tried again by itself, so its wish must not stay behind for
    // seize_lines_again.
    wanted->erase({account, line});
    tell_client(account, line, true, true);
}

void on_line_seized(uint32_t account, uint32_t line, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    RegistrationState state = RegistrationState::unknown;
    if (seize_state(account, line, state) != 0) return;
    // The notice may overtake the server's answer.
    const bool is_seized = state == registered || state == registering;
    tell_client(account, line, true, !is_seized || result != 0);
}

void on_line_seize_unsubscribed(uint32_t account, uint32_t line, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    RegistrationState state = RegistrationState::unknown;
    logged(seize_state(account, line, state));
    // Both must agree for a success: a result of 0 with the state still registered is told as a
    // failed release.
    tell_client(account, line, false, state != unregistered || result != 0);
}

}  // namespace zan
