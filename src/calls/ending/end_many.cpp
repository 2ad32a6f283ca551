// Ends all calls of one kind. An end may take other calls along, so each place is looked at afresh.
#include "calls/ending/end_call.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {
namespace {

template <typename Condition>
void end_calls(Condition condition) {
    for (CALL_S_BASIC_CALL& call : all_calls())
        if (call.in_use && condition(call)) CallBasicEndCall(call.ulCallID);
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

void CallBasicEndCallBySipAccountID(uint32_t account) {
    if (!CallConfigGetSipAccount(account)) {
        LOG_ERROR("Get SIP Account (ID=%u) Error!", account);
        return;
    }
    LOG_INFO("end call sipaccountid(%u)", account);
    end_calls([=](const CALL_S_BASIC_CALL& call) {
        return call.account == account && call.enProtocol == protocol_sip && !call.bIsIPCall;
    });
}

void CallBasicEndCallByH323AccountID(uint32_t account) {
    if (!CallConfigGetH323Account(account)) {
        LOG_ERROR("Get H323 Account (ID=%u) Error!", account);
        return;
    }
    LOG_INFO("end call h323 accountid(%u)", account);
    end_calls([=](const CALL_S_BASIC_CALL& call) {
        return call.account == account && call.enProtocol == protocol_h323 && !call.bIsIPCall;
    });
}

}  // namespace zan
