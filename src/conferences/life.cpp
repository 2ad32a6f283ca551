// How a conference begins and ends.

#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/ending/end_many.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "calls/steps/tell_operations.h"
#include "common/text.h"
#include "conferences/join_information.h"
#include "conferences/server.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/conferences.h"
#include "zan_call/event_ids.h"

namespace zan::conferences {

namespace {

using std::chrono::seconds;

constexpr uint32_t failed = 1;
// Creation allows the server 15 seconds to call. Once it has accepted an end, its call has 3
// seconds to go before the conference is closed on this side anyway.
constexpr seconds until_server_calls{15}, until_call_ends{3};

using namespace operation_rows;

// While the server creates a conference, no other call begins.
constexpr OperationRow creation_rows[] = {
    {CALL_E_EVT_SERVERCONF_CREATE_RESULT, Party::main_call, end_operation},
    {CALL_E_EVT_SERVERCONF_CONNECT_RESULT, Party::main_call, end_operation},
    {CALL_E_EVT_SERVERCONF_END_RESULT, Party::main_call, end_operation},
};
// Sending the request doesn't finish this operation: it stays open until one of the events above
// arrives. Its main_call holds the id of the conference, not of a call, and end_creation() reports
// the event under that same id.
constexpr OperationKind creation{.number = 12, .ends_with_step = false, .rows = creation_rows};

// For a conference made of a call, conference.call is the user's own call, so its being live says
// nothing about whether the server has called. Such a conference therefore counts as not yet with
// its server.
bool is_with_server(const Conference& conference) {
    const Call* call = conference.made_of_call ? nullptr : find_call(conference.call);
    return call && (call->state == CallState::incoming || call->state == CallState::live);
}

// One timer serves all waits of a conference, so the state it is in when the timer fires decides
// what was being waited for.
void on_time_out(uint32_t id) {
    Conference* conference = find(id);
    if (!conference) return;
    switch (conference->state) {
        case State::reserved:
            return;
        case State::creating:
            if (conference->is_for_data_of_call) {
                // No call from the server is due here, only its answer to the creation. If that
                // has come, the time-out has no effect.
                if (!conference->was_created) on_not_created(*conference, failed);
                return;
            }
            LOG_WARNING("the server has never called for conference 0x%x", id);
            // Giving up comes last because both steps before it still read the conference.
            end_creation(*conference);
            tell_not_connected(*conference);
            return give_up(*conference);
        case State::ringing:
        case State::ending:
            // The event takes its id from the parameter, since the conference has been closed by
            // then.
            close(*conference);
            tell(events::server_conference_ended, id);
            return;
        case State::running:
            // While running, the timer only serves to repeat an attempt to tell the address.
            return tell_own_address(*conference);
        case State::unwanted:
            return;
    }
}

// Looked up one by one: with a conference others may end.
template <typename Act>
void with_each(Act act) {
    std::vector<uint32_t> ids;
    for (const Conference* conference : all()) ids.push_back(conference->id);
    for (const uint32_t id : ids)
        if (const Conference* conference = find(id)) act(*conference);
}

// Running conferences go on. Only those that still wait for their server make way for the new one.
void end_others_that_wait(uint32_t id) {
    with_each([id](const Conference& other) {
        if (other.id != id && (other.state == State::creating || other.state == State::ringing)) logged(end(other.id));
    });
}

}  // namespace

// The callback carries the id and not a reference: the conference may be gone when the time is up,
// and on_time_out() then finds nothing and returns.
void wait(Conference& conference, seconds time) {
    conference.timer.start(time, [id = conference.id] { on_time_out(id); });
}

void end_call_if_any(uint32_t call_id) {
    if (Call* call = find_call(call_id)) logged(end_call(*call));
}

// ---- Creation

std::string server_number(uint32_t account) {
    return config::telephone_system(account).names_conference_after_chairman
               ? config::conference_control_number(account)
               : "lunqorin";
}

// Opens a conference around a call that exists already. On failure the call is left alone, because
// only the caller knows whose it is: reserve() has opened it for this purpose and ends it, while
// create_from_call() got it from outside.
Opened reserve_for(Call& call) {
    constexpr uint32_t one_at_a_time = 3;
    const SipAccountSettings* settings = config::sip_account(call.account);
    if (!settings) return {nullptr, CALL_E_ERR_SIPID_NOEXIST};
    if (config::conferences()->type == one_at_a_time && any_is_active()) return {nullptr, CALL_E_ERR_SERVICE_FULL};
    const Opened opened = open(call.account, call.id);
    if (!opened.conference) return opened;
    Conference& conference = *opened.conference;
    attach(conference, call);
    conference.is_ours = true;
    conference.chairman = text_of(settings->account.auth.number);
    if (!config::telephone_system(call.account).names_conference_after_chairman) return opened;
    conference.named_after_chairman = true;
    // A compatible own number, if one is configured, takes precedence over the number the account
    // authenticates with. The check on who may call as the server accepts this same number.
    if (const std::string_view own = text_or_empty(config::compatible_own_number(call.account)); !own.empty())
        conference.chairman = own;
    return opened;
}

// Both ids are written only on success. On failure the call opened here is ended again, so nothing
// is left for the caller to tidy up.
Result reserve(uint32_t account, uint32_t* id, uint32_t* call_id) {
    if (!config::sip_account(account)) return CALL_E_ERR_SIPID_NOEXIST;
    const FoundCall call = open_call(account);
    if (!call) return call.error;
    const Opened opened = reserve_for(*call);
    if (!opened.conference) {
        logged(end_call(*call));
        return opened.error;
    }
    *id = opened.conference->id;
    *call_id = call->id;
    return 0;
}

// Works once per reservation. Any refusal leaves the conference reserved, and it is up to the
// caller to give it up, as convene() does. The state changes to creating only when the request has
// been accepted, and the wait for the server's call starts with it.
Result create(uint32_t id, const char* group_uri) {
    return with(id, [=](Conference& conference) -> Result {
        if (conference.state != State::reserved) return CALL_E_ERR_CONF_STATE_ERROR;
        if (const uint32_t refused = finish_running_operation()) return refused;
        end_others_that_wait(id);
        conference.type = config::conferences()->type;  // it may have been changed since
        // The operation begins before the request is sent, so a request that is refused has to end
        // it again, or it would go on blocking other calls.
        if (const uint32_t refused = run_operation(creation, {.main_call = id})) return refused;
        if (const uint32_t refused = server_of(conference).create(conference, group_uri)) {
            end_creation(conference);
            return refused;
        }
        conference.state = State::creating;
        conference.is_being_created = true;
        wait(conference, until_server_calls);
        return 0;
    });
}

// If reserve() refuses, there is nothing to undo. If create() refuses, the conference is given up,
// though both ids stay filled in, so the caller must go by the result.
Result convene(uint32_t account, const char* group_uri, uint32_t* id, uint32_t* call_id) {
    if (const Result refused = reserve(account, id, call_id)) return refused;
    const Result refused = create(*id, group_uri);
    if (const Conference* left_over = find(*id); refused && left_over) give_up(*left_over);
    return refused;
}

// Starts the 15 seconds afresh: if the creation is confirmed after 10, the server may take until
// second 25 to call. Nothing is changed when its call is already there or the conference is past
// creating.
void expect_call(Conference& conference) {
    if (conference.state != State::creating || is_with_server(conference)) return;
    if (conference.made_of_call && conference.was_created)
        conference.timer.stop();  // the server may move the call when somebody else is invited
    else
        wait(conference, until_server_calls);
}

// A reserved conference has sent no request yet. Ringing and running ones still count, since the
// server's call may arrive before its answer to the creation.
bool awaits_creation(const Conference& conference) {
    return conference.is_ours && !conference.was_created && conference.state != State::reserved &&
           conference.state != State::ending;
}

// was_created has to be set first, because expect_call() reads it to decide between stopping the
// timer and restarting it. If the call has ended in the meantime, the confirmed creation is
// reported as a failure instead.
void on_created(Conference& conference) {
    conference.was_created = true;
    conference.is_being_created = false;
    if (!find_call(conference.call)) return on_not_created(conference, CALL_E_ERR_CALLID_NOEXIT_ERROR);
    expect_call(conference);
    CALL_S_SERVERCONF_CREATE_RESULT created{conference.id, 0, conference.media, {}};
    copy_text(created.acPassCode, conference.pass_code);
    tell(events::server_conference_created, conference.id, 0, created);
    end_creation(conference);
}

// The id is copied first because it is still needed after the conference has been given up.
void on_not_created(Conference& conference, uint32_t refusal) {
    const uint32_t id = conference.id;
    conference.is_being_created = false;
    end_creation(conference);
    give_up(conference);
    tell(events::server_conference_not_created, id, refusal);
}

// Ends the creation operation by reporting the event it listens for, whether the creation went
// well or not. The outcome for the client is told separately.
void end_creation(const Conference& conference) { tell_operations(CALL_E_EVT_SERVERCONF_CREATE_RESULT, conference.id); }

void tell_not_connected(const Conference& conference) {
    tell(events::server_conference_connected, conference.id, failed, {conference.id, conference.call, failed, 0, 0});
}

// ---- End

Result end(uint32_t id) {
    return with(id, [](Conference& conference) -> Result {
        // A second request is refused while the first is under way, so the server is asked only
        // once.
        if (conference.state == State::ending) return CALL_E_ERR_ERROR;
        if (conference.state == State::creating) end_creation(conference);
        conference.state = State::ending;
        // The server has no name for it, or none yet, which a request could carry.
        if (conference.name.empty()) {
            // Treated as if the server had agreed, so that closing and events follow the usual
            // path.
            on_end_result(conference, 0);
            return 0;
        }
        // A guest ends it for himself.
        const Result refused =
            conference.is_ours ? server_of(conference).end(conference) : Result{CALL_E_ERR_OPERATION_ERROR};
        // The others go on, but this side is out, and hears it.
        if (refused) logged(leave(conference.id));
        // A guest gets the error back even though his own call has been ended by leave().
        return refused;
    });
}

// For a conference whose name arrives only after the user has given it up. The name is stored
// before the request, which needs it. The conference then stays until on_end_result() hears that
// the server has agreed.
void end_unwanted(Conference& conference, const std::string& name) {
    conference.is_being_created = false;
    if (name.empty()) return forget(conference);
    LOG_INFO("conference 0x%x was given up before it was there", conference.id);
    conference.name = name;
    logged(server_of(conference).end(conference));
}

// The client hears of the result first and of the end second. With refusal 0 and a live call, the
// second event is held back, and on_time_out() sends it if the call outlasts the 3 seconds. With a
// refusal, no call or an unfinished creation, the conference is closed and both events follow at
// once. An unwanted conference causes no events.
void on_end_result(Conference& conference, uint32_t refusal) {
    if (conference.state == State::unwanted) {
        // A server that doesn't end it may still call.
        if (refusal == 0) forget(conference);
        return;
    }
    // Copied because the conference may be closed before the events are told.
    const uint32_t id = conference.id;
    const Call* call = find_call(conference.call);
    // The server hangs up when everybody has left.
    const bool goes_on = refusal == 0 && call && call->state != CallState::idle && !conference.is_being_created;
    goes_on ? wait(conference, until_call_ends) : close(conference);
    tell(events::server_conference_end_result, id, refusal);
    if (!goes_on) tell(events::server_conference_ended, id);
}

Result leave(uint32_t id) {
    return with(id, [](Conference& conference) -> Result {
        if (conference.state == State::creating) end_creation(conference);
        const uint32_t id = conference.id, call_id = conference.call;
        // Other calls may be mixed into such a conference, so they end with it. The ids were
        // copied before this step, and afterwards call and conference are looked up anew.
        if (conference.named_after_chairman) end_calls_beside(conference);
        // The end of its call ends the conference here.
        if (Call* call = find_call(call_id)) return end_call(*call);
        if (find(id)) forget(conference);
        return 0;
    });
}

void leave_all() {
    with_each([](const Conference& conference) { logged(leave(conference.id)); });
}

static void end_or_leave(const Conference& conference) {
    logged(conference.is_ours ? end(conference.id) : leave(conference.id));
}

void end_all() { with_each(end_or_leave); }

// A conference that has no call counts as one over IPv4: it ends when ipv6 is false and stays when
// it is true.
void end_those_over(bool ipv6) {
    with_each([ipv6](const Conference& conference) {
        const Call* call = find_call(conference.call);
        if (call ? runs_over(*call, ipv6) : !ipv6) end_or_leave(conference);
    });
}

}  // namespace zan::conferences
