// The server of a conference that this client has asked for calls, to bring it in.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_table.h"
#include "calls/incoming/answer_call.h"
#include "calls/steps/operation_kinds.h"
#include "common/text.h"
#include "conferences/conference.h"
#include "conferences/stage_tables.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"

namespace zan::conferences {

namespace {

// Its call is answered without the user: nobody else may place it.
bool may_be_the_server(const ConnectionInfo& caller) {
    if (!caller.may_be_conference) return false;
    const config::TelephoneSystem& system = config::telephone_system(caller.account);
    if (system.anyone_may_be_conference) return true;
    const std::string_view number = text_of(caller.number),
                           own = text_of(config::sip_account(caller.account)->account.auth.number);
    if (config::is_desk_phone(caller.account)) return number == own;
    return own.find(number) != own.npos || (system.names_conference_after_chairman &&
                                            number == text_or_empty(config::compatible_own_number(caller.account)));
}

bool is_awaited(const Conference* conference) { return conference->state == State::creating; }

// The conference that this client has asked for, and whose server calls now. The user may have given it up meanwhile.
const Conference* calling_conference(const ConnectionInfo& caller) {
    if (!config::sip_account(caller.account) || !may_be_the_server(caller)) return nullptr;
    std::vector<Conference*> expected = all_asked();
    std::erase_if(expected, [&](const Conference* asked) {
        if (asked->made_of_call || asked->is_for_data_of_call) return true;  // neither needs a call from its server
        const bool is_given_up = asked->state == State::unwanted || (asked->state == State::ending && asked->is_ours);
        return asked->account != caller.account || !(is_awaited(asked) || is_given_up);
    });
    std::ranges::stable_partition(expected, is_awaited);

    const std::string name = usual_name(text_of(caller.focus.conference_id));
    const auto named = std::ranges::find(expected, name, &Conference::name);
    if (!name.empty() && named != expected.end()) return *named;
    const auto meant = std::ranges::find_if(expected, [&](const Conference* asked) {
        const bool may_have_any_name = is_awaited(asked) || asked->name.empty();
        return may_have_any_name && (asked->named_after_chairman || caller.focus.is_focus);
    });
    return meant != expected.end() ? *meant : nullptr;
}

void stay_out(const OperationTarget& target, uint32_t) {
    const Conference* conference = find_by_call(target.main_call);
    if (!conference) return;
    tell_not_connected(*conference);
    close(*conference);
}

// As any call is answered. But when the others can't be held, no user is there who could try again.
const OperationKind coming_in = [] {
    OperationKind kind = answering;
    kind.give_up = stay_out;
    return kind;
}();

}  // namespace

std::optional<Result> meet_own_conference(ConnectionInfo& caller) {
    const Conference* conference = calling_conference(caller);
    caller.call_id = conference ? conference->call : 0;
    if (!conference || is_awaited(conference)) return {};
    constexpr uint32_t declined = 603;
    LOG_INFO("conference 0x%x calls, but was given up", conference->id);
    return logged(signalling::end_connection(caller.connection, caller.protocol, declined));
}

Result let_server_in(Conference& conference, Call& call, const ConnectionInfo& server) {
    const uint32_t id = conference.id, call_id = call.id;
    if (conference.state != State::creating) return CALL_E_ERR_CONF_STATE_ERROR;
    conference.timer.stop();
    end_creation(conference);
    conference.state = State::ringing;
    if (conference.name.empty()) give_name(conference, usual_name(text_of(server.focus.conference_id)));
    // A conference that is named after its chairman runs beside the other calls: they may be mixed into it.
    const uint32_t result =
        emergency_call()
            ? Result{CALL_E_ERR_SERVICE_RUNNING}
            : run_operation(coming_in, {.main_call = call_id, .holds_nobody = conference.named_after_chairman});
    if (result == 0 || !find(id)) return result;
    LOG_ERROR("the server's call 0x%x can't be answered: 0x%x", call_id, result);
    tell_not_connected(conference);
    forget(conference);
    return result;
}

}  // namespace zan::conferences
