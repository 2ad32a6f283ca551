#include "calls/ending/end_many.h"

#include <cstring>

#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "platform/sip/sip_api.h"

namespace zan {
namespace {

// An end may take other calls along, so each place is looked at afresh.
template <typename Condition>
void end_calls(Condition condition) {
    for (Call& call : all_calls())
        if (condition(call)) logged(end_call(call));
}

template <typename Condition>
bool end_last_call(Condition condition) {
    Call* last = nullptr;
    for (Call& call : all_calls())
        if (condition(call)) last = &call;
    return last && logged(end_call(*last)) == 0;
}

void end_calls_in_state(CallState state) {
    end_calls([=](const Call& call) { return call.state == state; });
}

}  // namespace

void end_idle_calls(uint32_t except) {
    // A code that waits for its turn is nothing that the user could have forgotten to dial.
    end_calls(
        [=](const Call& call) { return call.id != except && call.state == CallState::idle && call.is_conversation(); });
}

void end_outgoing_calls() { end_calls_in_state(CallState::outgoing); }

bool end_a_ringing_call() {
    return end_last_call([](const Call& call) { return call.state == CallState::incoming && !call.answered; });
}

bool end_a_conversation() {
    const auto end_one_in = [](CallState state) {
        return end_last_call([=](const Call& call) { return call.state == state && !call.emergency; });
    };
    return end_one_in(CallState::held) || end_one_in(CallState::live);
}

void end_calls_of(uint32_t account, Protocol protocol) {
    LOG_INFO("end call %s accountid(%u)", protocol == Protocol::sip ? "sip" : "h323", account);
    end_calls([=](const Call& call) {
        // Nobody needs to be logged in to call for help, and somebody else may have sent him away.
        const bool needs_login = !call.from_stranger && !call.emergency;
        return call.account == account && call.protocol == protocol && needs_login;
    });
}

void end_operations_and_calls() {
    destroy_all_operations();
    for (const CallState state :
         {CallState::idle, CallState::incoming, CallState::outgoing, CallState::held, CallState::live})
        end_calls_in_state(state);
}

bool runs_over(const Call& call, bool ipv6) {
    // What the user's other telephone has goes on without this one's network.
    if (call.connection == no_id && call.state != CallState::idle) return false;
    char address[64] = "";  // none yet: IPv4, as a rule
    if (call.protocol == Protocol::sip && call.connection != no_id)
        logged(sip::get_local_address_of_connection(call.connection, address, sizeof address));
    return (std::strchr(address, ':') != nullptr) == ipv6;
}

void end_calls_over(bool ipv6) {
    const auto is_lost = [ipv6](const Call& call) {
        return call.state != CallState::destroyed && runs_over(call, ipv6);
    };
    if (!first_call(is_lost)) return;
    destroy_all_operations();
    for (const CallState state :
         {CallState::idle, CallState::incoming, CallState::outgoing, CallState::held, CallState::live})
        end_calls([&](const Call& call) { return call.state == state && is_lost(call); });
}

}  // namespace zan
