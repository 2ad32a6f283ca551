#include "calls/transfer/replace.h"

#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/ending/end_many.h"
#include "calls/find_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

Result place(const OperationTarget& target) { return for_call<call_out>(target.second_call); }
Result answer(const OperationTarget& target) { return for_call<accept_call>(target.second_call); }
void drop_replacing_call(const OperationTarget& target, uint32_t) { hang_up_later(target.second_call); }

void replaced_call_ended(Operation& operation, uint32_t) { operation.main_call = no_id; }

void replacing_call_ended(Operation& operation, uint32_t) {
    operation.second_call = no_id;
    destroy_operation(&operation);
}

void replaced(Operation& operation, uint32_t call_id) {
    const OperationTarget target = operation;
    if (target.replaces_conferee) logged(for_call<leave_local_conference>(target.main_call));
    hang_up_later(target.main_call);
    destroy_operation(&operation);
    if (!target.replaces_conferee) return;
    if (const uint32_t result = for_call<join_local_conference>(call_id))
        LOG_ERROR("join local conf error callid(0x%x) Error=0x%x", call_id, result);
}

// Whatever the far end wants: a call for help isn't given up for it.
Result refuse_others_steps() {
    const auto calls_for_help = [](const Call& call) { return call.emergency && call.state == CallState::outgoing; };
    return first_call(calls_for_help) ? Result{CALL_E_ERR_SERVICE_RUNNING} : refuse_while_operation_runs();
}

constexpr OperationRow replacing_call_rows[] = {
    {CALL_E_EVT_CALL_CONNECTED, Party::second_call, replaced},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, replaced_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::second_call, replacing_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

}  // namespace

constinit const OperationKind replacing{.number = 6,
                                        .first = &all_others,
                                        .step = place,
                                        .ends_with_step = false,
                                        .give_up = drop_replacing_call,
                                        .rows = replacing_call_rows};
constinit const OperationKind accepting_replacement{.number = 7,
                                                    .first = &all_others,
                                                    .step = answer,
                                                    .ends_with_step = false,
                                                    .give_up = drop_replacing_call,
                                                    .rows = replacing_call_rows};

Result place_replacing_call(uint32_t replaced_call, uint32_t replacing_call) {
    // With automatic BYE the transferred call has gone already.
    if (!config::refer_ends_call(main_account))
        if (const FoundCall replaced = look_up(replaced_call); !replaced) return replaced.error;
    if (const FoundCall replacing = look_up(replacing_call); !replacing) return replacing.error;
    if (const uint32_t refused = refuse_others_steps()) return refused;
    end_idle_calls(replacing_call);
    end_answered_incoming_calls();
    end_outgoing_calls();

    const Call* replaced = find_call(replaced_call);
    const bool in_conference = replaced && is_in_local_conference(*replaced);
    if (in_conference) logged(expect_another_conferee());
    return run_operation(replacing, {.main_call = replaced_call,
                                     .second_call = replacing_call,
                                     .holds_nobody = in_conference,
                                     .replaces_conferee = in_conference});
}

Result accept_replacing_call(const Call& replaced, const Call& incoming) {
    const uint32_t replaced_call = replaced.id, replacing_call = incoming.id;
    if (const uint32_t refused = refuse_others_steps()) return refused;
    end_idle_calls();
    end_answered_incoming_calls(replacing_call);
    end_outgoing_calls();
    if (!find_call(replaced_call)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    logged(for_call<remember_answer>(replacing_call, replaced.line.id, replaced.belongs_with_pictures()));
    return run_operation(accepting_replacement, {.main_call = replaced_call, .second_call = replacing_call});
}

}  // namespace zan
