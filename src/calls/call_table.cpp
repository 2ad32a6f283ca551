/*
 * Keeps every call in a table of fixed size and answers questions about them by scanning it. A
 * call's id carries its place in the low byte, so a lookup goes straight there and then compares
 * the whole id. start_call_table has to run first: before it, and after stop_call_table, lookups
 * find nothing and no call can be opened. New calls come through open_call, which applies the
 * limits, or open_another_call, which passes them by. Nothing here locks.
 */
#include "calls/call_table.h"

#include <algorithm>
#include <random>
#include "accounts/account_events.h"

#include "calls/ending/end_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/negotiation.h"
#include "calls/stages.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/event_of_call.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// Goes with a null call in FoundCall; the reason is at most in the log.
constexpr uint32_t refused = 0xFFFFFFFF;

// Never resized between start and stop, so the address of a call holds that long. The place may
// pass to another call, though, so keep the id rather than the pointer.
std::vector<Call> call_slots;

// A place stays taken while a stage of its last call is still being walked.
bool is_free(const Call& call) { return !call.in_use && call.running_stages == 0; }

// Counts the places for which is_free is false, including those of ended calls whose stages still
// run.
auto taken_places() { return std::ranges::count(call_slots, false, is_free); }

// The low byte is the place; the rest counts on from anywhere, so that an old id never leads to a new call.
uint32_t new_id(uint32_t place) {
    static uint32_t high = std::random_device()() & 0xFFFFFF00;
    // Leaves out two values of the high part, so that no id is 0 or no_id. From 0xFFFFFE00 it
    // steps over 0xFFFFFF00 and 0 to 0x100; place 3 then gets the id 0x103.
    do high += 0x100;
    while (high == 0 || high == 0xFFFFFF00);
    return high | place;
}

}  // namespace

std::span<Call> call_places() { return call_slots; }

Call* find_call(uint32_t call_id) {
    const uint32_t place = call_id & 0xFF;
    // Also catches an empty table and ids such as no_id, whose low byte is 255.
    if (place >= call_slots.size()) return nullptr;
    Call& call = call_slots[place];
    return call.in_use && call.id == call_id ? &call : nullptr;
}

Call* find_call_of_session(uint32_t session) {
    // Calls without a session hold no_id, too: without this check one of them would be found.
    if (session == no_id) return nullptr;
    return first_call([=](const Call& call) { return call.media_session == session; });
}

uint32_t account_of(uint32_t call_id) {
    if (const Call* call = find_call(call_id)) return call->account;
    LOG_WARNING("Get account id failed!");
    return 0;
}

Result start_call_table() {
    if (!call_slots.empty()) {
        LOG_ERROR("g_pstBasiCallList is already initiated");
        return CALL_E_ERR_ERROR;
    }
    call_slots.resize(call_place_count);
    return 0;
}

// Drops the records without ending the calls; every pointer to one is invalid afterwards.
void stop_call_table() { call_slots.clear(); }

// With several users open_call wants an empty table, so strangers who still ring unanswered are
// ended first.
void make_room_for_call() {
    if (!config::has_several_users()) return;
    for (Call& call : all_calls())
        if (call.is_strangers_ringing()) logged(end_call(call));
}

FoundCall open_call(uint32_t account) {
    if (config::has_several_users() && !all_calls_free()) {
        LOG_ERROR("have a call already!");
        return {nullptr, refused};
    }
    // Stops at 24 taken places; the 25th can be had only through open_another_call.
    if (has_all_calls()) return {nullptr, refused};
    return open_another_call(account);
}

bool has_all_calls() { return taken_places() >= max_call_count; }
bool has_one_call_too_many() { return taken_places() > max_call_count; }

FoundCall open_another_call(uint32_t account) {
    if (!config::media_settings_of(account)) {
        LOG_ERROR("Get local media config failed!");
        return {nullptr, refused};
    }
    const auto place = std::ranges::find_if(call_slots, is_free);
    if (place == call_slots.end()) return {nullptr, refused};

    // Whoever has a call has the telephone until then.
    const bool takes_telephone = config::has_several_users() && all_calls_free();
    // takes_telephone is worked out before this place is marked as in use; afterwards
    // all_calls_free could not be true.
    Call& call = *place;
    // Wipes what the last call left, such as its hold state, timers and numbers.
    call = {};
    call.in_use = true;
    call.id = new_id(static_cast<uint32_t>(place - call_slots.begin()));
    call.account = account;

    copy_global_capabilities(call);
    // Failures in these steps are only logged: the call is opened all the same.
    if (takes_telephone) {
        LOG_INFO("CallConfigReLoadEnvCfg [accountID %u] ", account);
        logged(account_events.takes_stacks(account));
        config::set_operating_account(account);
        logged(account_events.takes_engine(account));
    }
    LOG_INFO("Create BasicCall Block: callId:0x%x, index=%u", call.id, call.id & 0xFF);
    return {&call};
}

const Call* current_call() {
    return first_call([](const Call& call) {
        return !call.in_local_conference && (call.state == CallState::live || call.state == CallState::incoming);
    });
}

// An outgoing call for help goes before a live one, and calls for which waits() is true are passed
// over.
const Call* emergency_call() {
    const auto in_state = [](CallState state) {
        return first_call([=](const Call& call) { return call.emergency && call.state == state && !waits(call); });
    };
    const Call* placed = in_state(CallState::outgoing);
    return placed ? placed : in_state(CallState::live);
}

bool all_calls_free() {
    return !first_call([](const Call&) { return true; });
}

bool other_accounts_have_calls(uint32_t account) {
    return first_call([=](const Call& call) { return call.account != account; }) != nullptr;
}

bool no_other_call(uint32_t call_id) {
    return !first_call([=](const Call& call) { return call.id != call_id; });
}

// Calls that only dial a service's code don't count, nor does a stranger's call until it is
// answered.
bool another_call_is_busy(uint32_t call_id) {
    const Call* other = first_call([=](const Call& call) {
        return call.id != call_id && call.busy() && call.is_conversation() && !call.is_strangers_ringing();
    });
    if (other)
        LOG_INFO("call exist, callID:0x%x is in state %d, can not accept new call:0x%x", other->id,
                 as_number(other->state), call_id);
    return other != nullptr;
}

bool another_stranger_rings(uint32_t call_id) {
    return first_call([=](const Call& call) { return call.id != call_id && call.is_strangers_ringing(); });
}

// An ended call still counts until it is destroyed.
bool remote_control_call_exists() {
    return first_call([](const Call& call) {
               return call.remote_control && call.state != CallState::idle && call.state != CallState::destroyed;
           }) != nullptr;
}

// On entry count is the room in call_ids, at least 24; on return it is the number of ids written.
Result get_calls_of_account(uint32_t account, uint32_t* call_ids, uint32_t* count) {
    if (!call_ids || !count) return CALL_E_ERR_PARAM_ERROR;
    if (*count < max_call_count) {
        LOG_ERROR("*pulCnt(%u) < CALL_D_MAX_CALL_NUM(%u)", *count, max_call_count);
        return CALL_E_ERR_SYSTEM_ERROR;
    }
    *count = 0;
    // Idle calls are left out only when all 25 places are taken, as the array may have room for
    // just 24.
    const bool leaves_ids_out = has_one_call_too_many();
    for (const Call& call : all_calls())
        if (call.account == account && !(leaves_ids_out && call.state == CallState::idle))
            call_ids[(*count)++] = call.id;
    return 0;
}

size_t connected_calls() { return static_cast<size_t>(std::ranges::count_if(all_calls(), &Call::connected)); }

bool call_with_number_exists(const char* number) {
    if (!number) {
        LOG_ERROR("Invalid param, pszNumber NULL !");
        return false;
    }
    // Compares the text exactly, so another spelling of the same number isn't found. An incoming
    // call counts once it has left that state.
    return first_call([=](const Call& call) {
               return call.state != CallState::incoming && call.remote.number == number;
           }) != nullptr;
}

bool shared_line_is_in_call(uint32_t account, uint32_t line) {
    return first_call([=](const Call& call) {
        return call.account == account && call.line.is_shared && call.line.id == line && call.busy();
    });
}

bool account_is_idle(uint32_t account) {
    if (call_slots.empty()) {
        LOG_ERROR("the call list is null!!");
        return false;
    }
    // An ended call keeps the account busy until it is destroyed, while a call that only dials a
    // service's code never does.
    const bool is_busy = first_call([=](const Call& call) {
        return call.account == account && call.is_conversation() && call.state != CallState::idle &&
               call.state != CallState::destroyed;
    });
    if (is_busy) LOG_INFO("The account is busy, ulSipAccoutId = %u", account);
    return !is_busy;
}

bool is_in_remote_conference() {
    return first_call([](const Call& call) { return call.state == CallState::live && call.conference.focus; }) !=
           nullptr;
}

// A missing number gives true here, but false in call_with_number_exists. A held call to the
// number doesn't count.
bool registered_number_is_being_called(uint32_t account, const char* number, Feature feature) {
    if (!number) {
        LOG_ERROR("CallBasicSaveACBNum param error!");
        return true;
    }
    return first_call([=](const Call& call) {
               return call.account == account && call.feature == feature && call.remote.number == number &&
                      (call.state == CallState::outgoing || call.state == CallState::live);
           }) != nullptr;
}

}  // namespace zan
