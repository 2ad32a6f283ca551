#include "calls/services/access_code_call.h"

#include "calls/basic/call_table.h"
#include "calls/basic/end_call.h"
#include "calls/basic/start_call.h"
#include "calls/services/features.h"
#include "calls/services/service_codes.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr size_t code_size = 256;

uint32_t prepare(uint32_t call_id, const call_s_ipt_data& request, const std::string& code) {
    if (const uint32_t result = CallBasicSaveIPTServiceData(call_id, &request)) return result;
    return CallBasicSaveCallOutInfo(call_id, CALL_E_CALL_TYPE_AUDIO, 0, code.c_str());
}

}  // namespace

std::string feature_code(uint32_t account, const call_s_ipt_data& request) {
    IptService service;
    char text[code_size] = "";
    if (CallBasicGetIPTService(request.enIPTServiceType, &service) ||
        service.build_code(account, service, request, text, sizeof(text)))
        return {};
    std::string code = text;
    const uint32_t environment = CallConfigGetNetworkEnvironment(account);
    if ((environment == 1 || environment == 6) && code.size() + 1 < code_size && !code.ends_with('#')) code += '#';
    return code;
}

uint32_t dial_feature_code(uint32_t account, const call_s_ipt_data& request, const std::string& code,
                           uint32_t* call_id) {
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    if (code.empty()) {
        LOG_ERROR("Get the service code and service right error!(enServiceCalltype = %d)", request.enIPTServiceType);
        return CALL_E_ERR_GET_IPT_SERVICE_FAILED;
    }
    if (const uint32_t result = CallBasicCreateBasicCallID(call_id, account)) {
        LOG_ERROR("Service Create Basic Call ID Error=0x%x", result);
        return result;
    }
    uint32_t result = prepare(*call_id, request, code);
    if (!result) result = CallBasicStartCall(*call_id);
    if (result) {
        LOG_ERROR("Start Service Call Error=0x%x", result);
        CallBasicEndCall(*call_id);
    }
    return result;
}

uint32_t CallServiceStartServiceCall(uint32_t account, const call_s_ipt_data* data) {
    if (!data) return CALL_E_ERR_SIPID_NOEXIST;
    uint32_t call_id = no_id;
    return dial_feature_code(account, *data, feature_code(account, *data), &call_id);
}

}  // namespace zan
