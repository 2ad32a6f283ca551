/*
 * Places an emergency call of a PC from the paired desk phone, or from the PC itself when the
 * phone doesn't take it. The start stage asks the phone whether it is awake, then to call, and
 * each answer leads to the next question or to call_for_help_here. Between the steps only the
 * call's id is kept, so an answer finds the record anew. On the desk phone on_help_wanted serves
 * the second question by placing a call of its own.
 */
#include "linkage/calls_for_help.h"

#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "linkage/client_notices.h"
#include "linkage/phone_calls.h"
#include "linkage/stage_tables.h"
#include "linkage/steering.h"

namespace zan::linkage {

namespace {

bool has_no_call_yet(const Call& call) { return is_phones(call) && call.on_phone.id == 0; }

void ask_at_once(const Call& call, PartnerMessage message, void (*on_answer)(Call& call, PartnerAnswer answer)) {
    ask_partner_at_once(call.account, std::move(message),
                        [call_id = call.id, on_answer](PartnerAnswer answer, const std::string&) {
                            // The call may be gone when the answer comes, or may already have one
                            // of the phone's calls tied to it; then the answer changes nothing.
                            Call* call = find_call(call_id);
                            if (call && has_no_call_yet(*call)) on_answer(*call, answer);
                        });
}

void on_phone_has_called(Call& call, PartnerAnswer answer) {
    if (answer != PartnerAnswer::done) return call_for_help_here(call);
    tell_client(CALL_E_EVT_TO_UI_JOINT_STARTCALL,
                {.account = call.account, .call = call.id, .number = call.remote.number});
    expect_phones_call(call);
}

void on_phone_is_awake(Call& call, PartnerAnswer answer) {
    if (answer == PartnerAnswer::done && !call.on_phone.ends_soon)
        return ask_at_once(call, {.word = PartnerWord::call_for_help, .number = call.remote.number},
                           on_phone_has_called);
    tell_partner(call.account, {.word = PartnerWord::are_you_there});  // it may be gone for good
    call_for_help_here(call);
}

// It hears of the call only when it is awake: one that wakes up later would call, too.
Result let_phone_call_for_help(Call& call, const StageArgument&) {
    ask_at_once(call, {.word = PartnerWord::are_you_there}, on_phone_is_awake);
    return 0;
}

bool calls_for_help(const Call& call) { return call.emergency && is_phones(call); }

constexpr StageRow rows[] = {
    {CallStage::start, calls_for_help, let_phone_call_for_help, AfterRow::stop},
};

}  // namespace

constinit const StageTable help_stages = rows;

void call_for_help_here(Call& call) {
    // With ends_soon set no call is placed any more, neither here nor on the phone.
    if (call.on_phone.ends_soon) return remove_phone_call(call);
    if (logged(place_call_here(call))) remove_phone_call(call);
}

// The phone's client isn't asked, as it is for other calls: it could take its time, and hold others first.
PartnerAnswer on_help_wanted(uint32_t account, const PartnerMessage& message) {
    const FoundCall call = services::create_call(account, 0, 0);
    if (!call) return PartnerAnswer::busy;
    // Copied beforehand, since a failed attempt may have removed the record; only a call that
    // find_call still knows is ended.
    const uint32_t call_id = call->id;
    if (logged(call_for_help_anew(*call, message.number.c_str())) == 0) return PartnerAnswer::done;
    if (Call* left_over = find_call(call_id)) logged(end_call(*left_over));
    return PartnerAnswer::busy;
}

}  // namespace zan::linkage
