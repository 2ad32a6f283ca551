// Ends all calls of one kind. An end may take other calls along, so each place is looked at afresh.
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {
namespace {

template <typename Condition>
void end_calls(Condition condition) {
    for (CALL_S_BASIC_CALL& call : all_calls())
        if (condition(call)) CallBasicEndCall(call);
}

bool answered_but_not_connected(const CALL_S_BASIC_CALL& call) {
    return call.enCallState == CALL_E_CALL_STATE_IN && call.accepted;
}

}  // namespace

void CallBasicEndCallByState(uint32_t state) {
    if (state > CALL_E_CALL_STATE_END) {
        LOG_ERROR("state error[%u]", state);
        return;
    }
    end_calls([=](const CALL_S_BASIC_CALL& call) { return call.enCallState == state; });
}

void CallBasicEndAllIdelStateCall() { CallBasicEndCallByState(CALL_E_CALL_STATE_IDLE); }
void CallBasicEndOutgoingCalls() { CallBasicEndCallByState(CALL_E_CALL_STATE_OUT); }
void CallBasicEndLiveCalls() { CallBasicEndCallByState(CALL_E_CALL_STATE_LIVE); }
void CallBasicEndHeldCalls() { CallBasicEndCallByState(CALL_E_CALL_STATE_HOLD); }

void CallBasicEndAllIdelStateCallExclude(uint32_t call_id) {
    end_calls([=](const CALL_S_BASIC_CALL& call) {
        return call.ulCallID != call_id && call.enCallState == CALL_E_CALL_STATE_IDLE;
    });
}

void CallBasicEndAllAswInStateCall() { end_calls(answered_but_not_connected); }

void CallBasicEndAllAswInStateCallExclude(uint32_t call_id) {
    end_calls(
        [=](const CALL_S_BASIC_CALL& call) { return call.ulCallID != call_id && answered_but_not_connected(call); });
}

void end_calls_of(uint32_t account, uint32_t protocol) {
    LOG_INFO("end call %s accountid(%u)", protocol == protocol_sip ? "sip" : "h323", account);
    end_calls([=](const CALL_S_BASIC_CALL& call) {
        return call.account == account && call.enProtocol == protocol && !call.bIsIPCall;
    });
}

}  // namespace zan
