#include "calls/services/special_calls.h"

#include "accounts/accounts.h"
#include "calls/basic/end_call.h"
#include "calls/engine/refusals.h"
#include "calls/engine/services.h"
#include "calls/reactions/ipt_call_reactions.h"
#include "calls/server_conference/call_conference_data.h"
#include "calls/services/call_setup.h"
#include "calls/services/ending.h"
#include "calls/services/features.h"
#include "calls/services/service_codes.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/service_rights.h"

namespace zan {

namespace {

// The own number leads to the line that is shared.
uint32_t call_shared_line(uint32_t call_id) {
    const uint32_t account = find_call(call_id)->account;
    CALL_S_CFG_SIP_ACCOUNT settings{};
    if (const uint32_t result = CallConfigGetSipAccountInfo(account, &settings)) {
        LOG_ERROR("Get SIP Account (ID=%u) Error!", account);
        return result;
    }
    const std::string number(text_of(settings.auth.number));
    return CallServiceStartCall(call_id, CallConfigIsSupportVideo(), number.c_str(), service_aim::normal);
}

}  // namespace

uint32_t CallServiceSCARetrieveCall(uint32_t call_id) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    return call_shared_line(call_id);
}

uint32_t CallServiceSCAInsertCall(uint32_t call_id) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    const uint32_t environment = CallConfigGetNetworkEnvironment(find_call(call_id)->account);
    if (environment == 1 || environment == 6) find_call(call_id)->line.in_bridge = true;
    return call_shared_line(call_id);
}

uint32_t CallServiceAbbrDialCall(uint32_t call_id, uint32_t call_type, const char* abbreviation) {
    if (!abbreviation || !*abbreviation) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    const uint32_t account = find_call(call_id)->account;
    call_s_serviceright_cfg settings{};
    if (CallConfigGetServiceCfg(account, &settings)) return CALL_E_ERR_PARAM_ERROR;
    if (!settings.rights[CALL_E_SERVICE_RIGHT_TYPE_ABBRDIAL].right) {
        LOG_ERROR("ABBR dial call  AccountID =%u has no right!", account);
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    }
    std::string number(text_of(settings.param.abbrdial));
    number += abbreviation;
    if (CallConfigGetNetworkEnvironment(account) == 9) number += '#';
    const uint32_t result = CallServiceStartCall(call_id, call_type, number.c_str(), service_aim::normal);
    if (result) CallBasicEndCall(call_id);
    return result;
}

uint32_t CallServiceStartAttendConfByOneKey(uint32_t call_id, const char* access_code) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    find_call(call_id)->enServiceCallType = 0;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    uint32_t result = access_code && *access_code ? 0 : CALL_E_ERR_PARAM_ERROR;
    if (!result) result = CallBasicSetOneKeyToConf(call_id);
    if (!result)
        result = CallServiceStartCall(call_id, CALL_E_CALL_TYPE_AUDIO, access_code, service_aim::one_key_conference);
    if (result) {
        LOG_ERROR("Start Service Call Error=0x%x", result);
        CallBasicEndCall(call_id);
    }
    return result;
}

uint32_t CallServiceHuntGroupSign(uint32_t call_id, uint32_t sign_out, const char* group) {
    if (!group || !*group) return CALL_E_ERR_PARAM_ERROR;
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_PARAM_ERROR;
    call_s_service_info codes{};
    if (refuse_without_right(call->account, CALL_E_SERVICE_RIGHT_TYPE_HUNTGROUP, &codes))
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    std::string number(sign_out ? text_of(codes.deactiveaccesscode) : text_of(codes.activeaccesscode));
    if (number.empty()) return CALL_E_ERR_NO_SERVICE_RIGHT;
    number = number + group + "#";
    return CallServiceStartCall(call_id, CALL_E_CALL_TYPE_AUDIO, number.c_str(), service_aim::normal);
}

uint32_t CallServiceStartEmergencyCall(uint32_t call_id, const char* number) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    find_call(call_id)->emergency = true;
    uint32_t state = unregistered;
    if (const uint32_t result = CallAccountGetRegisterState(find_call(call_id)->account, protocol_sip, &state)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    return CallServiceStartCall(call_id, CALL_E_CALL_TYPE_AUDIO, number,
                                state == registered ? service_aim::normal : service_aim::emergency);
}

uint32_t CallServiceStartCallWithAim(uint32_t call_id, uint32_t kind, const char* number) {
    constexpr uint32_t aims[] = {0, 9, 10};
    return CallServiceStartCall(call_id, CALL_E_CALL_TYPE_AUDIO, number, kind < std::size(aims) ? aims[kind] : 0);
}

uint32_t CallServiceSpecialCallSucc(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    IptService service;
    if (CallBasicGetIPTService(call->enServiceCallType, &service)) {
        CallServiceDispatchCallEvt(CALL_E_EVT_CALL_RINGBACK, call_id);
        return 0;
    }
    if (call->ims_result == 0) {
        ipt_service_accepted(call_id, service);
        return 0;
    }
    ipt_service_refused(call_id, service);
    return CallServiceInternalHangupCall(call_id);
}

}  // namespace zan
