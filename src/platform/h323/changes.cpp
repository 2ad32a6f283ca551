// A running call changes: it is held, or gets a picture.

#include <utility>

#include "common/log.h"
#include "platform/h323/abilities.h"
#include "platform/h323/calls.h"
#include "platform/h323/conversions.h"
#include "platform/h323/h323_api.h"
#include "platform/h323/listeners.h"
#include "platform/h323/stack.h"

namespace zan::h323 {

namespace {

using namespace std::chrono_literals;
constexpr auto time_to_decide = 30s;  // the far end's user has 25 s

bool is_hold(CallChange change) {
    return change == CallChange::hold || change == CallChange::hold_privately || change == CallChange::hold_notified;
}

Result declare_abilities(Call& call, Change change, bool holds = false) {
    return ask_for(call, &Call::change, change, [&] { return stack.H323C_ReTCS(call.connection, 1, holds); });
}

void tell_wish(uint32_t id, CallChange wish) {
    call_thread::post([id, wish] {
        if (find_call(id)) logged(call_control.change_request(id, wish, nullptr));
    });
}

void finish_change(Call& call, uint32_t result) {
    call.patience.stop();
    const bool was_ours = call.change != Change::answers_far_end;
    // The far end still declares the picture that was refused; when it does so once more, it asks again.
    if (!was_ours && !call.both_have_picture) call.far_end_has_picture = false;
    call.change = Change::none;
    if (const auto wish = std::exchange(call.waiting_wish, std::nullopt)) tell_wish(call.id, *wish);
    call_control.change_result(call.id, result, was_ours);
}

void on_change_result(uint32_t id, uint32_t result) {
    Call* call = find_call(id);
    if (!call) return;
    if (result || call->change != Change::adds_picture || call->far_end_has_picture)
        return finish_change(*call, result);
    call->change = Change::waits_for_picture;
    call->patience.start(time_to_decide, [id] {
        if (Call* waiting = find_call(id)) finish_change(*waiting, 0);
    });
}

// Only the user can say yes to a far end that wants to show itself, and to see this side. Whoever was refused may ask
// again: he declares the same once more.
void follow_pictures(Call& call, bool had_picture, bool has_own) {
    const bool has_picture = call.far_end_has_picture;
    const bool is_wish = has_picture ? !has_own : had_picture && has_own;
    if (call.state != CallState::talking || !is_wish) return;
    const CallChange wish = has_picture ? CallChange::add_video : CallChange::remove_video;
    if (call.change == Change::none)
        tell_wish(call.id, wish);
    else if (has_picture != had_picture)  // else it's only what was asked for already
        call.waiting_wish = wish;
}

Result on_abilities_compared(uint32_t id, AbilitySet* common, const AbilitySet* local, const AbilitySet* remote,
                             uint32_t rate) {
    if (!common || !local || !remote) {
        LOG_ERROR("Invalid param, pCommonCapSet=%p, pLocalCapSet=%p, pRemoteCapSet=%p",
                  static_cast<const void*>(common), static_cast<const void*>(local), static_cast<const void*>(remote));
        return 1;
    }
    MediaComparison comparison{.theirs = streams_of(*remote), .common = streams_of(*common)};
    comparison.bandwidth = from_stack_rate(rate);
    comparison.digit_ways = 1 | static_cast<uint8_t>((common->sound.codecs >> bit_events & 1) << 5);
    comparison.digit_payload = static_cast<uint8_t>(common->sound.event_payload_type);
    call_control.capabilities_agreed(id, &comparison);
    keep_only(comparison.common, *common);

    Call* call = find_call(id);
    if (!call) return 0;
    const bool had_picture = std::exchange(call->far_end_has_picture, has_picture(*remote));
    call->both_have_picture = has_picture(*common);
    if (call->change == Change::waits_for_picture)
        finish_change(*call, 0);
    else
        follow_pictures(*call, had_picture, has_picture(*local));
    return 0;
}

}  // namespace

Result modify_connection(uint32_t connection, CallChange change) {
    Call* call = find_connection(connection);
    if (!call) return no_call;
    return declare_abilities(*call, change == CallChange::add_video ? Change::adds_picture : Change::own,
                             is_hold(change));
}

Result answer_modification(uint32_t connection) {
    Call* call = find_connection(connection);
    return call ? declare_abilities(*call, Change::answers_far_end) : no_call;
}

void listen_to_changes(StackEvents& events) {
    events.abilities_compared = on_abilities_compared;
    events.abilities_withdrawn = call_control.capabilities_withdrawn;
    events.change_result = on_change_result;
}

}  // namespace zan::h323
