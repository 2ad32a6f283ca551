#include "calls/feature_codes/code_call.h"

#include "calls/call_table.h"
#include "calls/ending/end_call.h"
#include "calls/feature_codes/codes.h"
#include "calls/feature_codes/features.h"
#include "calls/outgoing/start_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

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
    if (!result) result = call_out(*call);
    if (result) {
        LOG_ERROR("Start Service Call Error=0x%x", result);
        logged(for_call<end_call>(*call_id));
    }
    return result;
}

Result services::switch_feature(uint32_t account, const call_s_ipt_data& request) {
    uint32_t call_id = no_id;
    return dial_feature_code(account, request, feature_code(account, request), &call_id);
}

}  // namespace zan
