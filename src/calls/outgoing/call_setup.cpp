#include "calls/outgoing/call_setup.h"

#include <algorithm>

#include "absent/conference.h"
#include "absent/linkage.h"
#include "accounts/accounts.h"
#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/incoming/divert_call.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr uint32_t most_digits = 255;

uint32_t set_line(CALL_S_BASIC_CALL& call, uint32_t line, uint32_t shared_line) {
    if (!CallConfigGetSipAccount(call.account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", call.account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    if (shared_line > 1) return CALL_E_ERR_PARAM_ERROR;
    call.line.ulSCALineID = line;
    call.line.bIsShareLine = shared_line;
    return 0;
}

std::string without_hyphens(std::string number) {
    const auto domain = std::ranges::find(number, '@');
    number.erase(std::remove(number.begin(), domain, '-'), domain);
    return number;
}

uint32_t refuse_call_state(const CALL_S_BASIC_CALL& call) {
    if (call.enCallState == CALL_E_CALL_STATE_IDLE) return 0;
    LOG_ERROR("Call State(%d) Error!", call.enCallState);
    return CALL_E_ERR_CALL_STATE_ERROR;
}

uint32_t find_aim(CALL_S_BASIC_CALL& call, const std::string& number, ServiceAim asked, uint32_t* aim) {
    *aim = aim_of_call(call, number.c_str(), asked);
    if (*aim == aim_ip_address && !CallConfigGetIpCallEnable(0)) {
        LOG_ERROR("not support ip call!!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    uint32_t account = 0;
    // An emergency call leaves by any account that is registered.
    if (*aim == aim_emergency && CallConfigSelectUrgencyCallAccount(0, &account) == 0 &&
        CallConfigGetSipAccount(account))
        call.account = account;
    return 0;
}

// The chairman's own conference runs beside the other calls.
uint32_t chairs_conference(const CALL_S_BASIC_CALL& call, bool* chairs) {
    *chairs = false;
    const uint32_t conference = call.service.server_conference;
    if (conference == 0 || CallConfigGetNetworkEnvironment(call.account) != 8) return 0;
    constexpr uint32_t most_conferences = 12;
    if ((conference & 0xFF) >= most_conferences) return CALL_E_ERR_PARAM_ERROR;
    const char* own_number = CallConfigGetCompatibleSelfNum(call.account);
    const std::string chairman = CallConfGetChairmanNumber(conference);
    *chairs = own_number && !chairman.empty() && std::string_view(own_number).substr(0, 32) == chairman;
    return 0;
}

}  // namespace

uint32_t CallServiceCreateCallID(uint32_t account, uint32_t shared_line, uint32_t line, CallAttributes* attributes,
                                 uint32_t* call_id) {
    if (shared_line > 1 || !call_id) {
        LOG_ERROR("Create callid param Invalid, line type: %d, pulCallID: %p", shared_line,
                  static_cast<void*>(call_id));
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (account == no_id) {
        LOG_WARNING("INAILID SipAccountID(-1)!!!!!!");
    } else if (!CallConfigGetSipAccount(account)) {
        LOG_ERROR("can not find the SIP Account(%u) Error=0x%x", account, CALL_E_ERR_SIPID_NOEXIST);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    if (CallConfigGetNetworkEnvironment(account) == 8 && CallConfigGetProductType(account) != 0 &&
        !CallBasicIsAllCallFree()) {
        LOG_ERROR("norlay uc is not support muti line call");
        return CALL_E_ERR_SERVICE_FULL;
    }
    if (attributes)
        if (const uint32_t refused = refuse_without_room(account, &attributes->call_type)) return refused;

    CallBasicMakeRoom();
    if (const uint32_t result = CallBasicCreateBasicCallID(call_id, account)) {
        LOG_ERROR("Create Basic Call ID Error=0x%x", result);
        return result;
    }
    CallBasicEndAllAswInStateCall();
    CALL_S_BASIC_CALL* call = find_call(*call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (const uint32_t result = set_line(*call, line, shared_line)) {
        LOG_ERROR("Set SipAccount Error=0x%x", result);
        CallBasicEndCall(*call_id);
        return result;
    }
    CallBasicSetBlockAtt(*call, attributes);
    constexpr uint32_t call_created = 1;
    CallLinkageJointStateNotify(*call_id, call_created, nullptr, nullptr);
    return 0;
}

uint32_t services::start_call(CALL_S_BASIC_CALL& call, uint32_t call_type, const char* number, ServiceAim asked) {
    const uint32_t call_id = call.ulCallID;
    if (call_type >= CALL_E_CALL_TYPE_BUTT || !number) {
        LOG_ERROR("Param(id=0x%x) Error!", call_id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::string dialled = number;
    if (dialled.empty() || dialled.size() > most_digits) {
        LOG_ERROR("TelNumber Length Error,len=%zu!", dialled.size());
        return CALL_E_ERR_PARAM_ERROR;
    }
    char masked[256] = "";
    LOG_INFO("Start call Begin callid[0x%x],number[%s],aim[%d] enCallType[%d]!", call_id,
             SIP_LogCallOutNumberPrint(number, masked, sizeof(masked)), static_cast<int>(asked), call_type);
    const bool filter_hyphens = CallConfigGetCallNumFilterHyphen(0) != 0;
    if (filter_hyphens) dialled = without_hyphens(std::move(dialled));
    if (dialled.empty()) return CALL_E_ERR_PARAM_ERROR;

    if (call.enCallState == CALL_E_CALL_STATE_OUT) return 0;
    if (const uint32_t refused = refuse_call_state(call)) return refused;
    uint32_t registration = 0;
    if (const uint32_t result = CallAccountGetRegisterState(0, call.enProtocol, &registration)) {
        LOG_ERROR("Get Register State Error=0x%x", result);
        return result;
    }
    call.service.strip_hyphens = filter_hyphens && registration == registered;
    if (const uint32_t refused = refuse_number(0, call.enProtocol, dialled.c_str())) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;

    CallBasicEndAllIdelStateCallExclude(call_id);
    if (asked != ServiceAim::beside_other_calls) CallBasicEndOutgoingCalls();
    uint32_t aim = 0;
    if (const uint32_t refused = find_aim(call, dialled, asked, &aim)) return refused;
    if (aim != aim_emergency && !call.emergency && call.is_conversation())
        if (const uint32_t refused = refuse_without_room(call.account, &call_type)) return refused;
    if (const uint32_t result = CallBasicSaveCallOutInfo(call, call_type, aim, dialled.c_str())) {
        LOG_ERROR("Save Error!ret[%d]Aim[%d]", result, aim);
        return result;
    }
    return run_service(CALL_E_SERVICE_NEW_CALL, {.ulMainCallID = call_id, .holds_nobody = !call.needs_hold});
}

uint32_t services::accept_call(CALL_S_BASIC_CALL& ringing, uint32_t line, uint32_t with_video) {
    const uint32_t call_id = ringing.ulCallID;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (const uint32_t refused = CallBasicSaveCallAcceptInfo(ringing, line, with_video)) return refused;
    CallBasicEndAllIdelStateCall();
    CallBasicEndOutgoingCalls();
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    bool chairs = false;
    if (const uint32_t refused = chairs_conference(*call, &chairs)) return refused;
    return run_service(CALL_E_SERVICE_ASW_CALL,
                       {.ulMainCallID = call_id, .holds_nobody = chairs || call->is_intercom()});
}

uint32_t services::divert_call(CALL_S_BASIC_CALL& call, const char* number) {
    constexpr size_t longest = 32;
    constexpr uint32_t diverted_by_user = 39;
    if (!number || std::string_view(number).size() > longest) {
        LOG_ERROR("Invalid param, pszNumber %s !", number ? "too long" : "NULL");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return CallBasicDivertCall(call, number, diverted_by_user);
}

}  // namespace zan
