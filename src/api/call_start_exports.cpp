// Placing calls. The id comes first, so that the client can tell whose events arrive.

#include "api/argument_checks.h"
#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/calls.h"

using namespace zan;

uint32_t zan_call_create_callid(uint32_t accountid, uint32_t line_type, uint32_t lineid, uint32_t* callid) {
    if (!callid) return CALL_E_ERR_PARAM_ERROR;
    const Answer answer = request(CALL_E_MSG_CREATE_CALL, {accountid, line_type, lineid});
    if (answer.result != 0) {
        LOG_ERROR("call_Msg_SynSend CALL_E_MSG_CREATE_CALL fail");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    *callid = answer.message.p1();
    return 0;
}

// Video comes back as audio when there is no room for it.
uint32_t zan_call_create_callid_with_protocol(uint32_t protocol, uint32_t* call_type, uint32_t* callid) {
    if (!call_type || !callid) {
        LOG_ERROR("Create call id failed, error %d", CALL_E_ERR_PARAM_ERROR);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t wanted[] = {protocol, *call_type};
    const Answer answer = request(CALL_E_MSG_CREATE_CALL, {}, rows(wanted, 2));
    if (answer.result != 0) {
        LOG_ERROR("Create call id failed, error %u", answer.result);
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    *callid = answer.message.p1();
    *call_type = answer.message.p2();
    return 0;
}

uint32_t zan_call_start_call(uint32_t* callid, uint32_t call_type, const char* callee_number) {
    if (!check_zan_call_start_call(callid, call_type, callee_number)) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = zan_call_create_callid(0, 0, 0, callid)) return reported(result);
    return reported(zan_call_start_call_bycallid(*callid, call_type, callee_number));
}

uint32_t zan_call_start_call_bycallid(uint32_t callid, uint32_t call_type, const char* callee_number) {
    return post(CALL_E_MSG_START_CALL, {callid, call_type}, callee_number);
}

// The call's record says whether it has video.
uint32_t zan_call_start_call_advance(uint32_t callid, const char* callee_number) {
    return post(CALL_E_MSG_START_CALL, {callid, CALL_E_CALL_TYPE_BUTT, 1}, callee_number);
}

uint32_t zan_call_start_call_ex(call_s_call_params* params) {
    if (!params) {
        LOG_ERROR("Invalid param, pstCallParams NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (const uint32_t result = zan_call_create_callid(0, 0, 0, &params->callid)) return result;
    return zan_call_start_call_bycallid_ex(params);
}

uint32_t zan_call_start_call_bycallid_ex(const call_s_call_params* params) {
    return post(CALL_E_MSG_START_CALL_EX, {}, params);
}

uint32_t zan_call_anonymous_call(uint32_t* callid, const char* callee_number) {
    if (!check_zan_call_anonymous_call(callid, callee_number)) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = zan_call_create_callid(0, 0, 0, callid)) return result;
    return zan_call_anonymous_call_bycallid(*callid, callee_number);
}

uint32_t zan_call_anonymous_call_bycallid(uint32_t callid, const char* callee_number) {
    return post(CALL_E_MSG_ANONYMOUS_CALL, {callid}, callee_number);
}

uint32_t zan_call_start_anonymous_call(uint32_t* callid, uint32_t call_type, const char* callee_number) {
    if (!callid || !callee_number) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = zan_call_create_callid(0, 0, 0, callid)) return result;
    return zan_call_start_anonymous_call_bycallid(*callid, call_type, callee_number);
}

uint32_t zan_call_start_anonymous_call_bycallid(uint32_t callid, uint32_t call_type, const char* callee_number) {
    return post(CALL_E_MSG_ANONYMOUS_CALL, {callid, call_type}, callee_number);
}

uint32_t zan_call_abbrdial_Call(uint32_t callid, uint32_t call_type, const char* callee_number) {
    return ask(CALL_E_MSG_ABBRDIAL_CALL, {callid, call_type}, callee_number);
}

uint32_t zan_call_emergency_call(uint32_t callid, const char* callee_number) {
    return ask(CALL_E_MSG_EMERGENCY_CALL, {callid}, callee_number);
}

uint32_t zan_call_intercom_call(uint32_t callid, const char* callee_number) {
    return ask(CALL_E_MSG_INTERCOM_CALL, {callid}, callee_number);
}
