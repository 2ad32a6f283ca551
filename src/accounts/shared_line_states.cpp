// Several telephones share the lines of an account: each sees which of them are in use, and by whom.

#include <algorithm>
#include <array>
#include <vector>

#include "accounts/account_rights.h"
#include "accounts/line_record.h"
#include "accounts/line_seize.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/local_network.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/service_right.h"
#include "events/telephone_services.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Keeps the last known state of 24 shared lines per account and tells clients what changed. News
// from the server goes through on_shared_line_states, which applies it to the table and sends the
// lines that differ from a copy taken before; somebody_else_is_on answers from the same table.
// Subscribing and unsubscribing first check the registration and the subscription's present state,
// and their outcome comes back later through tell_result. When the secretary right is gone, the
// subscription and the seized lines go with it.
constexpr uint32_t lines_of_an_account = 24;
// As an index in the news this means the whole account. It can't collide with a real line, as
// those run from 1 to 24.
constexpr uint32_t every_line = 0xFFFFFFFF;
// The state of each line until the server speaks of it. It lies outside 4 to 7, so
// somebody_else_is_on takes such a line as free.
constexpr uint32_t state_not_told = 10;

using Lines = std::array<CALL_S_SCA_LINE_INFO, lines_of_an_account>;
struct LinesOfAccounts {
    std::array<Lines, account_count> states;

    LinesOfAccounts() {
        for (uint32_t account = 0; account < account_count; ++account)
            for (uint32_t index = 0; index < lines_of_an_account; ++index)
                states[account][index] = {account, index + 1, state_not_told, 0, {}, {}};
    }
};
DuringRun<LinesOfAccounts> lines_of;

// Compares whole records, text buffers to their ends included. Characters left behind a shorter
// name would count as a change, which is why apply empties a line before it copies.
bool same(const CALL_S_SCA_LINE_INFO& a, const CALL_S_SCA_LINE_INFO& b) {
    return std::ranges::equal(bytes_of(a), bytes_of(b));
}

void apply(Lines& lines, uint32_t account, std::span<const SharedLineState> news) {
    for (const SharedLineState& entry : news)
        if (entry.appearance_index == every_line && entry.state != state_not_told)
            for (CALL_S_SCA_LINE_INFO& line : lines) line.ulAppearanceState = entry.state;
    for (const SharedLineState& entry : news) {
        if (entry.appearance_index == every_line) continue;
        // Index 0 would wrap around in the subtraction below, and 25 would lie past the end. Only
        // the bad entry is dropped; the rest of the news still counts.
        if (entry.appearance_index == 0 || entry.appearance_index > lines.size()) {
            LOG_WARNING("not supported index:[%#x],ignore!", entry.appearance_index);
            continue;
        }
        CALL_S_SCA_LINE_INFO& line = lines[entry.appearance_index - 1];
        // Starts the line afresh, so an entry without a name or number removes those of the
        // previous user.
        line = {account, entry.appearance_index, entry.state, 0, {}, {}};
        std::ranges::copy(entry.display_name, line.acDisplayName);
        std::ranges::copy(entry.display_number, line.acDisplayNum);
    }
}

// Whether event 8 may be asked for or given up now, and its state.
Result read_states(uint32_t account, RegistrationState& subscription) {
    if (const uint32_t result = check_registered(account); result != 0) return result;
    return get_subscription_state(account, event_shared_lines, &subscription);
}

}  // namespace

// Either of the two rights is enough, but it must be both granted and registered. A right that
// can't be read counts as missing.
bool has_secretary_right(uint32_t account) {
    return std::ranges::any_of(
        std::array{ServiceRight::secretary, ServiceRight::secretary_station}, [account](ServiceRight right) {
            call_s_service_info service{};
            return get_service_right(account, right, &service) == 0 && service.right && service.registered;
        });
}

bool somebody_else_is_on(uint32_t account, uint32_t line, bool is_held_here) {
    constexpr uint32_t active = 4, held = 5, held_privately = 6, bridge_active = 7;
    if (account >= account_count || line == 0 || line > lines_of_an_account) return false;
    const uint32_t state = lines_of->states[account][line - 1].ulAppearanceState;
    // A call on hold here makes the line's held state our own: state 5 then gives false, while 4
    // or 7 still means somebody else.
    if (is_held_here && (state == held || state == held_privately)) return false;
    return state >= active && state <= bridge_active;
}

Result subscribe_to_shared_lines(uint32_t account) {
    RegistrationState state = unregistered;
    if (const uint32_t result = read_states(account, state); result != 0) return result;
    // A subscription that exists or is on its way counts as success, without a second request. One
    // that is just ending can't be asked for again yet.
    if (state == registering || state == registered) return 0;
    if (state == deregistering) return CALL_E_ERR_UNSUBSCRIBE_FAILED;
    return sip::subscribe(account, event_shared_lines) ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

Result unsubscribe_from_shared_lines(uint32_t account, bool force) {
    RegistrationState state = unregistered;
    const Result error = read_states(account, state);
    // The stack is told even so, and its answer is ignored. Without an error but also without a
    // subscription the caller gets 0: there was nothing to give up.
    if (error || state == unregistered) {
        (void)sip::unsubscribe(account, event_shared_lines, force);  // it may wait for a better time
        return error;
    }
    if (state == deregistering) return 0;
    if (state == registering) return CALL_E_ERR_SUBSCRIBING;
    return sip::unsubscribe(account, event_shared_lines, force) ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

// The secretary's rights are gone: so are her lines.
void refresh_shared_line_subscription(uint32_t account) {
    RegistrationState state = unregistered;
    // Without a subscription in place or under way nothing is done, and seized lines aren't
    // released here either.
    if (read_states(account, state) != 0 || (state != registering && state != registered)) return;
    if (has_secretary_right(account)) return;
    logged(sip::unsubscribe(account, event_shared_lines, true));
    release_seized_lines(account);
}

void watch_shared_lines_again(uint32_t account) {
    if (link_was_down() && has_secretary_right(account)) logged(sip::subscribe(account, event_shared_lines));
}

static void tell_result(uint32_t account, bool subscribes, RegistrationState wanted_state, uint32_t result) {
    if (check_account(account, Protocol::sip)) return;
    // Unknown equals neither wanted state, so a query that leaves it untouched is told as a
    // failure. Success needs both a result of 0 and the wanted state: result 0 while still
    // registering is a failure too.
    RegistrationState state = RegistrationState::unknown;
    logged(get_subscription_state(account, event_shared_lines, &state));
    const bool failed = state != wanted_state || result != 0;
    if (failed) LOG_ERROR("account[%u] call-info subscription, state:%u, result:%u", account, as_number(state), result);
    const auto event = subscribes
                           ? (failed ? events::line_states_subscription_failed : events::line_states_subscribed)
                           : (failed ? events::line_states_unsubscription_failed : events::line_states_unsubscribed);
    tell(event, account);
}

void on_shared_lines_subscribed(uint32_t account, uint32_t result) { tell_result(account, true, registered, result); }

void on_shared_lines_unsubscribed(uint32_t account, uint32_t result) {
    tell_result(account, false, unregistered, result);
}

void on_shared_line_states(uint32_t account, const SharedLineState* news, uint32_t count) {
    if (account >= account_count || !news) return;
    // News has arrived, so watch_shared_lines_again needn't subscribe on account of the earlier
    // break.
    forget_link_down();
    Lines& lines = lines_of->states[account];
    // A full copy, because apply changes the table in place and the comparison needs the old
    // records.
    const Lines before = lines;
    apply(lines, account, {news, count});

    std::vector<CALL_S_SCA_LINE_INFO> changed;
    for (uint32_t i = 0; i < lines.size(); ++i)
        if (!same(before[i], lines[i])) changed.push_back(lines[i]);
    // A server that repeats itself wants the client to see them all again.
    if (changed.empty()) changed.assign(lines.begin(), lines.end());
    tell(events::line_states, changed.size(), changed);
}

}  // namespace zan
