// Placing calls. The id comes first, so that the client can tell whose events arrive.

#include "api/argument_checks.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/sent_by_others.h"
#include "calls/outgoing/special_calls.h"
#include "common/log.h"
#include "common/text.h"
#include "config/pairings.h"
#include "service/client_work.h"
#include "zan_call/calls.h"

using namespace zan;

namespace {

Result hand_out(const FoundCall& call, uint32_t* call_id) {
    if (call) *call_id = call->id;
    return call.error;
}

Result create_any_call(uint32_t account, uint32_t line_type, uint32_t line, uint32_t* call_id) {
    return hand_out(services::create_call_id(account, line_type, line), call_id);
}

// Who calls for help gets a call also when there may be no other one.
Result create_call_to(const char* callee, uint32_t* call_id) {
    if (calls_help(main_account, callee)) return create_any_call(main_account, 0, 0, call_id);
    return hand_out(services::create_call(main_account, 0, 0), call_id);
}

template <auto create, typename... Arguments>
uint32_t created(const char* function, uint32_t* call_id, Arguments... arguments) {
    uint32_t id = 0;
    if (run<create>(arguments..., &id, function) != 0) {
        LOG_ERROR("call_Msg_SynSend CALL_E_MSG_CREATE_CALL fail");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    *call_id = id;
    return 0;
}

Result create_call_by_protocol(WantedCall wanted, uint32_t* call_type, uint32_t* call_id) {
    const FoundCall call = services::create_call_id(main_account, 0, 0, &wanted);
    if (!call) return call.error;
    *call_id = call->id;
    *call_type = as_number(call->type);
    return 0;
}

std::optional<Protocol> protocol_of(uint32_t client_value) {
    if (client_value == CALL_E_PROTOCOL_AUTO) return {};
    return client_value == CALL_E_PROTOCOL_H323 ? Protocol::h323 : Protocol::sip;
}

uint32_t start_as_created(uint32_t call_id, const char* number) {
    const Call* call = find_call(call_id);
    return services::start_call_for_client(call_id, call ? call->type : CallType::unknown, number, CallAim::normal);
}

Result let_server_dial(const call_s_call_params* call) {
    copy_text(config::pairings()[main_account].own_telephone, text_of(call->telnum1));
    const std::string callee(text_of(call->telnum2));
    return services::start_call_for_client(call->callid, call_type_of(call->calltype), callee.c_str(),
                                           CallAim::click_to_dial);
}

}  // namespace

uint32_t zan_call_create_callid(uint32_t accountid, uint32_t line_type, uint32_t lineid, uint32_t* callid) {
    if (!callid) return CALL_E_ERR_PARAM_ERROR;
    return created<create_any_call>(__func__, callid, accountid, line_type, lineid);
}

// Video comes back as audio when there is no room for it.
uint32_t zan_call_create_callid_with_protocol(uint32_t protocol, uint32_t* call_type, uint32_t* callid) {
    if (!call_type || !callid) {
        LOG_ERROR("Create call id failed, error %d", CALL_E_ERR_PARAM_ERROR);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const WantedCall wanted{protocol_of(protocol), call_type_of(*call_type)};
    uint32_t created = 0, possible_type = 0;
    if (const uint32_t result = run<create_call_by_protocol>(wanted, &possible_type, &created)) {
        LOG_ERROR("Create call id failed, error %u", result);
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    *callid = created;
    *call_type = possible_type;
    return 0;
}

uint32_t zan_call_start_call(uint32_t* callid, uint32_t call_type, const char* callee_number) {
    if (!check_zan_call_start_call(callid, call_type, callee_number)) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = created<create_call_to>(__func__, callid, callee_number)) return reported(result);
    return reported(zan_call_start_call_bycallid(*callid, call_type, callee_number));
}

uint32_t zan_call_start_call_bycallid(uint32_t callid, uint32_t call_type, const char* callee_number) {
    return run_later<services::start_call_for_client>(callid, call_type_of(call_type), callee_number, CallAim::normal);
}

// The call's record says whether it has video.
uint32_t zan_call_start_call_advance(uint32_t callid, const char* callee_number) {
    return run_later<start_as_created>(callid, callee_number);
}

uint32_t zan_call_start_call_ex(call_s_call_params* params) {
    if (!params) {
        LOG_ERROR("Invalid param, pstCallParams NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const std::string callee(text_of(params->telnum2));
    if (const uint32_t result = created<create_call_to>(__func__, &params->callid, callee.c_str())) return result;
    return zan_call_start_call_bycallid_ex(params);
}

uint32_t zan_call_start_call_bycallid_ex(const call_s_call_params* params) {
    return run_later<let_server_dial>(params);
}

uint32_t zan_call_anonymous_call(uint32_t* callid, const char* callee_number) {
    if (!check_zan_call_anonymous_call(callid, callee_number)) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = created<create_call_to>(__func__, callid, callee_number)) return result;
    return zan_call_anonymous_call_bycallid(*callid, callee_number);
}

uint32_t zan_call_anonymous_call_bycallid(uint32_t callid, const char* callee_number) {
    return zan_call_start_anonymous_call_bycallid(callid, as_number(CallType::audio), callee_number);
}

uint32_t zan_call_start_anonymous_call(uint32_t* callid, uint32_t call_type, const char* callee_number) {
    if (!callid || !callee_number) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = created<create_call_to>(__func__, callid, callee_number)) return result;
    return zan_call_start_anonymous_call_bycallid(*callid, call_type, callee_number);
}

uint32_t zan_call_start_anonymous_call_bycallid(uint32_t callid, uint32_t call_type, const char* callee_number) {
    return run_later<services::start_call_for_client>(callid, call_type_of(call_type), callee_number,
                                                      CallAim::anonymous);
}

uint32_t zan_call_abbrdial_Call(uint32_t callid, uint32_t call_type, const char* callee_number) {
    return run<for_call<services::dial_abbreviation>>(callid, call_type_of(call_type), callee_number);
}

uint32_t zan_call_emergency_call(uint32_t callid, const char* callee_number) {
    return run<for_call<services::call_for_help>>(callid, callee_number);
}

uint32_t zan_call_intercom_call(uint32_t callid, const char* callee_number) {
    return run<services::start_call_for_client>(callid, CallType::audio, callee_number, CallAim::intercom);
}
