#include "calls/ending/end_call.h"

#include "accounts/shared_lines.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_timers.h"
#include "calls/call_tone.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/ending.h"
#include "calls/find_call.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "common/account_of_call.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/telephone_services.h"

namespace zan {
namespace {

constexpr uint32_t busy = 486, timed_out = 408, given_up = 487;
constexpr uint32_t refusals[] = {busy, busy, 603, 480, 404, 403};  // by the causes that clients and settings know
constexpr uint32_t details[] = {0, 0, 3, 4, 1, 0, 0};              // by the reasons that clients know

uint32_t refusal_of(const Call& call) {
    // Somebody else may have asked for it, and hears why it came to nothing.
    if (call.state == CallState::outgoing) return call.end.timed_out ? timed_out : given_up;
    if (call.end.refusal) return call.end.refusal;
    if (call.protocol != Protocol::sip) return busy;
    const uint32_t cause = config::sip_reject_type(call.account);
    return cause < std::size(refusals) ? refusals[cause] : busy;
}

// Nobody talked here any more, or yet: a colleague has taken the call, or was on the line first. He also stays there
// when the user has only joined him.
bool is_left_to_colleague(const Call& call) {
    const bool waited = call.state == CallState::held;
    const bool had_the_line = call.state == CallState::live && (!call.line.joins_talk || call.line.in_bridge);
    return call.busy() && !had_the_line && somebody_else_is_on(call.account, call.line.id, waited);
}

void publish_free_line(const Call& call) {
    if (!call.busy() || config::telephone_system(call.account).tells_free_lines) return;
    constexpr uint32_t idle = 0, bridged = 7;
    const auto publish = [&call](uint32_t state) {
        CALL_S_SCA_LINE_INFO line{};
        line.ulSipAccountID = call.account;
        line.ulAppearanceIndex = call.line.id;
        line.ulAppearanceState = state;
        tell(events::line_states, 1, {&line, 1});
    };
    publish(idle);
    if (call.state == CallState::live && call.line.in_bridge) publish(bridged);
}

}  // namespace

Result end_call(Call& call) {
    const uint32_t call_id = call.id;
    if (run_stage(call, CallStage::before_end)) return 0;
    // Whoever hears of the end may want to end the call too.
    if (call.end.running) return 0;
    call.end.running = true;

    leave_local_conference(call);
    stop_conversation(call);
    call.end.by_peer = false;
    const uint32_t result = run_stage(call, CallStage::end);
    if (!find_call(call_id)) return 0;
    if (result) {
        LOG_ERROR("CallBasicExcuteStage CALL_E_CALL_STAGE_END fail, callID:0x%x", call_id);
        call.end.running = false;
        return result;
    }
    release_shared_line(call);
    call.state = CallState::ended;
    report_end(call, {call.end.timed_out ? 408u : 0u, 0, 0});
    if (find_call(call_id)) destroy_call(call);
    return 0;
}

void hang_up_later(uint32_t call_id) {
    call_thread::post([call_id] {
        if (Call* call = find_call(call_id)) logged(end_call(*call));
    });
}

void stop_conversation(Call& call) {
    call_thread::stop(call.timers.qos_report);
    stop_watching_for_silence(call);
    stop_call_tone(call);
}

void release_shared_line(const Call& call) {
    if (!call.line.is_shared) return;
    const bool is_left = is_left_to_colleague(call);
    // That a colleague has taken a call that waited, some servers say only after its end.
    const bool may_be_left = call.end.by_peer && call.state == CallState::held;
    // A server that is told of the release takes the line for free.
    if (is_left || may_be_left)
        leave_line_to_colleague(call.account, call.line.id);
    else
        logged(unsubscribe_from_line_seize(call.account, call.line.id, true));
    if (!is_left) publish_free_line(call);
}

void report_end(Call& call, const CallEndInfo& end) { logged(run_stage(call, CallStage::ended, &end)); }

static void end_ordinary_call(Call& call) {
    if (call.connection != no_id)
        logged(signalling::end_connection(call.connection, call.protocol, {refusal_of(call), call.end.refusal_detail}));
}

Result set_end_reason(Call& call, uint32_t cause, uint32_t reason) {
    if (call.protocol == Protocol::h323 && reason >= 100)
        signalling::set_non_standard_end_reason(call.connection, reason);
    if (cause >= 1 && cause < std::size(refusals)) call.end.refusal = refusals[cause];
    if (call.protocol == Protocol::sip && reason < std::size(details)) call.end.refusal_detail = details[reason];
    return 0;
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::end, always, in_stage<end_ordinary_call>, next},
};

constinit const StageTable ending_stages = rows;

}  // namespace zan
