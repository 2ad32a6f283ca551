// Ends all calls of one kind. An end may take other calls along, so each place is looked at afresh.
#include <functional>

#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {
namespace {

template <typename Condition>
void end_calls(Condition condition) {
    for (Call& call : all_calls())
        if (condition(call)) logged(end_call(call));
}

}  // namespace

void end_calls_in_state(CallState state) {
    end_calls([=](const Call& call) { return call.state == state; });
}

void end_idle_calls() { end_calls_in_state(CallState::idle); }
void end_outgoing_calls() { end_calls_in_state(CallState::outgoing); }
void end_live_calls() { end_calls_in_state(CallState::live); }
void end_held_calls() { end_calls_in_state(CallState::held); }

void end_idle_calls_except(uint32_t call_id) {
    end_calls([=](const Call& call) { return call.id != call_id && call.state == CallState::idle; });
}

void end_answered_incoming_calls() { end_calls(std::mem_fn(&Call::was_just_answered)); }

void end_answered_incoming_calls_except(uint32_t call_id) {
    end_calls([=](const Call& call) { return call.id != call_id && call.was_just_answered(); });
}

bool end_a_ringing_call() {
    Call* latest = nullptr;
    for (Call& call : all_calls())
        if (call.state == CallState::incoming && !call.accepted) latest = &call;
    return latest && logged(end_call(*latest)) == 0;
}

void end_calls_of(uint32_t account, Protocol protocol) {
    LOG_INFO("end call %s accountid(%u)", protocol == Protocol::sip ? "sip" : "h323", account);
    end_calls(
        [=](const Call& call) { return call.account == account && call.protocol == protocol && !call.from_stranger; });
}

}  // namespace zan
