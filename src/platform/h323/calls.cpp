#include "platform/h323/calls.h"

#include <algorithm>
#include <map>

#include "common/text.h"
#include "platform/h323/conversions.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/stack.h"
#include "platform/sip/sip_api.h"

namespace zan::h323 {

namespace {

std::map<uint32_t, Call> calls;  // by connection

// The stack knows fewer ways to refuse a call than SIP does.
uint32_t refusal_of(uint32_t status) {
    constexpr uint32_t busy = 0, declined = 1, other = 3;
    return status == 486 ? busy : status == 603 ? declined : other;
}

Result end_in_stack(const Call& call, uint32_t refusal) {
    switch (call.state) {
        case CallState::prepared:
            return stack.H323C_ReleaseCall(call.connection);
        case CallState::calling:
            return stack.H323C_CancelCall(call.connection, 0);
        case CallState::offered:
            return stack.H323C_RejectCall(call.connection, refusal_of(refusal));
        case CallState::talking:
            return stack.H323C_EndCall(call.connection, 0);
    }
    return no_call;
}

// An address, or the name that a gatekeeper knows. The stack has a port of its own for both.
void fill_callee(std::string_view number, CallStart& start) {
    HostPort parts;
    const bool is_host = number.find('@') == number.npos && !sip::parse_host_port(std::string(number).c_str(), &parts);
    const std::string_view callee = is_host ? text_of(parts.host) : number;
    if (const auto address = address_in(callee))
        start.address = to_stack(*address);
    else
        copy_text(start.alias, callee);
}

}  // namespace

Call& new_call(uint32_t connection, uint32_t id, CallState state) {
    calls.erase(connection);
    Call& call = calls[connection];
    call.id = id;
    call.connection = connection;
    call.state = state;
    return call;
}

Call* find_connection(uint32_t connection) {
    const auto found = calls.find(connection);
    return found == calls.end() ? nullptr : &found->second;
}

Call* find_call(uint32_t id) {
    const auto found = std::ranges::find_if(calls, [id](const auto& entry) { return entry.second.id == id; });
    return found == calls.end() ? nullptr : &found->second;
}

void forget_call(uint32_t connection) { calls.erase(connection); }
void forget_calls() { calls.clear(); }

Result create_connection(uint32_t call, uint32_t account, uint32_t* connection) {
    uint32_t created = 0;
    if (const Result error = stack.H323C_CreateCall(call, account, &created)) return error;
    *connection = created & 0xFFFF;
    new_call(*connection, call, CallState::prepared);
    return 0;
}

Result set_call_of_connection(uint32_t connection, uint32_t id) {
    if (Call* call = find_connection(connection)) call->id = id;
    return stack.H323C_SyncAppCallIndex(connection, id);
}

Result start_connection(uint32_t connection, const CallDestination* destination) {
    Call* call = find_connection(connection);
    if (!call || !destination) return no_call;
    CallStart start;
    start.bandwidth = to_stack_rate(destination->bandwidth);
    fill_callee(text_of(destination->number), start);
    start.type = destination->is_video ? over_ip : of_telephone;
    return ask_for(*call, &Call::state, CallState::calling, [&] { return stack.H323C_StartCall(connection, &start); });
}

Result answer_connection(uint32_t connection, uint32_t id) {
    Call* call = find_connection(connection);
    if (!call) return no_call;
    return ask_for(*call, &Call::state, CallState::talking, [&] { return stack.H323C_AcceptCall(id, connection, 0); });
}

Result hang_up(uint32_t connection, const Refusal& refusal) {
    const Call* call = find_connection(connection);
    if (!call) return no_call;
    const Result result = end_in_stack(*call, refusal.status);
    forget_call(connection);
    return result;
}

}  // namespace zan::h323
