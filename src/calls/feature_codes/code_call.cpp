/*
 * Dials the code of a feature as a call of its own, and makes codes that switch the same service
 * of one account take turns. dial_feature_code opens and prepares the call, then call_out_in_turn
 * either dials it or puts its id into the waiting list. When a call with a code is destroyed, the
 * waiting ones are tried again.
 */
#include "calls/feature_codes/code_call.h"

#include <algorithm>
#include <deque>
#include <utility>

#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/feature_codes/codes.h"
#include "calls/feature_codes/features.h"
#include "calls/find_call.h"
#include "calls/outgoing/start_call.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Calls with codes, in the order of the wishes. Of two that are on their way at once, the one that switches a service
// on could arrive after the one that switches it off again.
DuringRun<std::deque<uint32_t>> waiting;

// Codes compete if they share account and service right, so switching on blocks switching off. An
// idle call counts only if it is in the waiting list; otherwise it hasn't asked to be dialled yet.
bool is_being_switched(const Call& by) {
    const FeatureCode* wish = find_feature_code(by.feature);
    return wish && first_call([&](const Call& other) {
               const FeatureCode* earlier = find_feature_code(other.feature);
               const bool is_dialled = other.state != CallState::idle || std::ranges::count(*waiting, other.id) != 0;
               return other.id != by.id && is_dialled && other.account == by.account && earlier &&
                      earlier->right == wish->right;
           });
}

void dial_waiting() {
    // The list is emptied first, so that later calls don't block earlier ones. With 5 and 7
    // waiting for the same service, 5 is dialled, and 7 then finds it on its way and is queued
    // again.
    for (const uint32_t call_id : std::exchange(*waiting, {})) {
        Call* call = find_call(call_id);
        if (!call) continue;
        if (is_being_switched(*call))
            waiting->push_back(call_id);
        else if (emergency_call() || logged(call_out(*call)))
            logged(for_call<end_call>(call_id));
    }
}

void let_next_code_go(Call& call) {
    // Posted, because the call being destroyed could still count as on its way here.
    if (find_feature_code(call.feature) && !waiting->empty()) call_thread::post(dial_waiting);
}

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::destroyed, always, in_stage<let_next_code_go>, next},
};

}  // namespace

constinit const StageTable feature_code_stages = rows;

Result call_out_in_turn(Call& call) {
    if (!is_being_switched(call)) return call_out(call);
    waiting->push_back(call.id);
    // A queued call is a success too; it may still fail when its turn comes.
    return 0;
}

Result dial_feature_code(uint32_t account, const call_s_ipt_data& request, const std::string& code, uint32_t* call_id) {
    if (!config::sip_account(account)) return CALL_E_ERR_SIPID_NOEXIST;
    if (code.empty()) {
        LOG_ERROR("Get the service code and service right error!(enServiceCalltype = %d)", request.enIPTServiceType);
        return CALL_E_ERR_GET_IPT_SERVICE_FAILED;
    }
    const FoundCall call = open_call(account);
    if (!call) {
        LOG_ERROR("Service Create Basic Call ID Error=0x%x", call.error);
        return call.error;
    }
    *call_id = call->id;
    dedicate(*call, request);
    uint32_t result = remember_callee(*call, CallType::audio, CallAim::normal, code.c_str());
    if (!result) result = call_out_in_turn(*call);
    if (result) {
        LOG_ERROR("Start Service Call Error=0x%x", result);
        // The call was opened here, so it is ended here; its id stays written for the caller.
        logged(for_call<end_call>(*call_id));
    }
    return result;
}

Result services::switch_feature(uint32_t account, const call_s_ipt_data& request) {
    uint32_t call_id = no_id;
    return dial_feature_code(account, request, feature_code(account, request), &call_id);
}

}  // namespace zan
