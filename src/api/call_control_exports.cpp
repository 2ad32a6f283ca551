// Answering, ending, holding and transferring calls, and what is sent within them.

#include "api/argument_checks.h"
#include "calls/call_tone.h"
#include "calls/changes/change_notices.h"
#include "calls/dtmf.h"
#include "calls/ending/end_call.h"
#include "calls/ending/end_many.h"
#include "calls/find_call.h"
#include "calls/hold/hold.h"
#include "calls/incoming/answer_call.h"
#include "calls/incoming/divert_call.h"
#include "calls/incoming/intercom.h"
#include "calls/transfer/transfer.h"
#include "events/calls.h"
#include "service/client_work.h"
#include "zan_call/calls.h"

using namespace zan;

namespace {

constexpr uint32_t ended_by_the_user = 7;

// These are told of a failure by an event.

Result hang_up(uint32_t call_id, uint32_t reason) {
    constexpr uint32_t no_cause = 6;
    logged(for_call<set_end_reason>(call_id, no_cause, reason));
    const uint32_t result = for_call<end_call>(call_id);
    if (result) tell(events::call_end_failed, call_id, result);
    return result;
}

// Without its call a far end would wait for somebody who can't hang up any more.
Result end_or_destroy(Call& call) {
    if (call.connection != no_id) return end_call(call);
    destroy_call(call);
    return 0;
}

Result divert(uint32_t call_id, const char* number) {
    const uint32_t result = for_call<services::divert>(call_id, number);
    if (result) tell(events::call_divert_failed, call_id, result);
    return result;
}

Result divert_to_voicemail(uint32_t call_id, const char* number) {
    const uint32_t result = for_call<services::divert>(call_id, number);
    if (result) tell(events::one_key_to_voicemail_refused, call_id, result);
    return result;
}

}  // namespace

uint32_t zan_call_alerting_call(uint32_t callid) { return run<for_call<alert_caller>>(callid); }

uint32_t zan_call_accept_call(uint32_t callid, uint32_t is_video) {
    return reported(zan_call_accept_call_with_lineid(callid, 0, is_video));
}

uint32_t zan_call_accept_call_with_lineid(uint32_t callid, uint32_t lineid, uint32_t is_video) {
    return run<for_call<services::answer>>(callid, lineid, is_video);
}

uint32_t zan_call_answer_intercom_call(uint32_t callid) { return run<for_call<services::pick_up_intercom>>(callid); }

uint32_t zan_call_end_call(uint32_t callid) {
    return reported(zan_call_end_call_with_cause(callid, ended_by_the_user));
}

uint32_t zan_call_end_call_with_cause(uint32_t callid, uint32_t cause) { return run_later<hang_up>(callid, cause); }

uint32_t zan_call_set_end_call_reason(uint32_t callid, uint32_t reason, uint32_t value) {
    return run<for_call<set_end_reason>>(callid, reason, value);
}

uint32_t zan_call_end_allcall() { return run<end_operations_and_calls>(); }

uint32_t zan_call_hold_call(uint32_t callid) { return reported(run<for_call<services::hold>>(callid, HoldType::hold)); }

uint32_t zan_call_unhold_call(uint32_t callid) {
    return reported(run<for_call<services::resume>>(callid, HoldType::resume));
}

uint32_t zan_call_private_hold_call(uint32_t callid) {
    return run<for_call<services::hold>>(callid, HoldType::hold_privately);
}

uint32_t zan_call_pnotification_holdcall(uint32_t callid) {
    return run<for_call<services::hold>>(callid, HoldType::hold_privately_notified);
}

uint32_t zan_call_pnotification_unholdcall(uint32_t callid) {
    return run<for_call<services::resume>>(callid, HoldType::resume_notified);
}

uint32_t zan_call_reinvite(uint32_t callid) { return run_later<for_call<modify_or_tell>>(callid); }

uint32_t zan_call_blind_transfer(uint32_t callid, const char* transto_number) {
    return run<for_call<services::blind_transfer>>(callid, transto_number, false);
}

uint32_t zan_call_consult_transfer(uint32_t callid, uint32_t transto_callid) {
    return run<for_call<services::attended_transfer>>(callid, transto_callid);
}

uint32_t zan_call_divert_call(uint32_t callid, const char* divert_number) {
    return run_later<divert>(callid, divert_number);
}

uint32_t zan_call_onekey_transferto_VM(uint32_t callid, const char* vm_number, uint32_t is_picked) {
    if (!vm_number) return 1;
    return is_picked == 1 ? run<for_call<services::blind_transfer>>(callid, vm_number, true)
                          : run<divert_to_voicemail>(callid, vm_number);
}

uint32_t zan_call_mobile_extend_call(uint32_t callid, const char* mobile_number) {
    return run<for_call<services::extend_to_mobile>>(callid, mobile_number);
}

uint32_t zan_call_send_DTMF(uint32_t callid, uint32_t tone) { return run<for_call<send_dtmf>>(callid, tone); }

uint32_t zan_call_play_signaltone(uint32_t callid, uint32_t tone) {
    return run<for_call<start_call_tone>>(callid, tone);
}

uint32_t zan_call_stop_signaltone(uint32_t callid) { return run<for_call<stop_call_tone>>(callid); }

uint32_t zan_call_ctd_destroy_call(uint32_t callid) { return run<for_call<end_or_destroy>>(callid); }
