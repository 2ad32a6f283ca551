#include "calls/services/service_codes.h"

#include <algorithm>
#include <iterator>

#include "calls/call_record.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/service_rights.h"

namespace zan {

namespace {

constexpr size_t longest_code = 255;

uint32_t read_codes(uint32_t account, const IptService& service, call_s_service_info* codes) {
    if (const uint32_t result = CallConfigGetServiceRightInfo(account, service.ulServiceRightType, codes)) {
        LOG_ERROR("Service AccountID =%u Get SRInfo fail, Error = 0x%x", account, result);
        return result;
    }
    if (codes->right == 1) return 0;
    LOG_ERROR("Service AccountID =%u has no right: type=%d!", account, service.ulServiceRightType);
    return CALL_E_ERR_NO_SERVICE_RIGHT;
}

std::string_view code_of(const IptService& service, const call_s_service_info& codes) {
    return service.bIsActiveService ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode);
}

using Rest = std::string (*)(const IptService&, const call_s_ipt_data&);

std::string nothing(const IptService&, const call_s_ipt_data&) { return {}; }

std::string target(const IptService& service, const call_s_ipt_data& request) {
    return service.bIsActiveService ? std::string(text_of(request.data.forward.number)) : std::string();
}

std::string password_and_limit(const IptService& service, const call_s_ipt_data& request) {
    std::string rest(text_of(request.data.barring.password));
    if (service.bIsActiveService || request.data.barring.limit_type != 0)
        rest += "*" + std::to_string(request.data.barring.limit_type);
    return rest;
}

template <Rest rest>
uint32_t dial_code(uint32_t account, const IptService& service, const call_s_ipt_data& request, char* code,
                   uint32_t size) {
    call_s_service_info codes{};
    if (const uint32_t result = read_codes(account, service, &codes)) return result;
    copy_text(code, std::min<size_t>(size, longest_code + 1),
              std::string(code_of(service, codes)) + rest(service, request));
    return 0;
}

constexpr auto plain = dial_code<nothing>;
constexpr auto with_target = dial_code<target>;
constexpr auto with_password = dial_code<password_and_limit>;

const IptService services[] = {
    {33, CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, 1, plain},
    {34, CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, 0, plain},
    {42, CALL_E_SERVICE_RIGHT_TYPE_ABSENT, 1, plain},
    {43, CALL_E_SERVICE_RIGHT_TYPE_ABSENT, 0, plain},
    {ipt_register_call_back, CALL_E_SERVICE_RIGHT_TYPE_ACB, 1, plain},
    {ipt_cancel_call_back, CALL_E_SERVICE_RIGHT_TYPE_ACB, 0, plain},
    {1, CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, 1, plain},
    {2, CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, 0, plain},
    {25, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, 1, with_target},
    {26, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, 0, with_target},
    {27, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY, 1, with_target},
    {28, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY, 0, with_target},
    {29, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_NOREPLY, 1, with_target},
    {30, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_NOREPLY, 0, with_target},
    {31, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_OFFLINE, 1, with_target},
    {32, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_OFFLINE, 0, with_target},
    {17, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_UNCONDITIONAL, 1, plain},
    {18, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_UNCONDITIONAL, 0, plain},
    {19, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_ONBUSY, 1, plain},
    {20, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_ONBUSY, 0, plain},
    {21, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_NOREPLY, 1, plain},
    {22, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_NOREPLY, 0, plain},
    {23, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_OFFLINE, 1, plain},
    {24, CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_OFFLINE, 0, plain},
    {9, CALL_E_SERVICE_RIGHT_TYPE_PRIVACY, 1, plain},
    {10, CALL_E_SERVICE_RIGHT_TYPE_PRIVACY, 0, plain},
    {40, CALL_E_SERVICE_RIGHT_TYPE_DICF, 1, plain},
    {41, CALL_E_SERVICE_RIGHT_TYPE_DICF, 0, plain},
    {12, CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, 1, plain},
    {44, CALL_E_SERVICE_RIGHT_TYPE_MCID, 1, plain},
    {ipt_barring_on, CALL_E_SERVICE_RIGHT_TYPE_CALL_LIMIT, 1, with_password},
    {ipt_barring_off, CALL_E_SERVICE_RIGHT_TYPE_CALL_LIMIT, 0, with_password},
    {ipt_call_waiting_on, CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT, 1, plain},
    {ipt_call_waiting_off, CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT, 0, plain},
    {51, CALL_E_SERVICE_RIGHT_TYPE_CALL_ALERT, 1, plain},
    {52, CALL_E_SERVICE_RIGHT_TYPE_CALL_ALERT, 0, plain},
};

}  // namespace

uint32_t CallBasicGetIPTService(uint32_t ipt_type, IptService* service) {
    if (!service) return CALL_E_ERR_PARAM_ERROR;
    const auto row = std::ranges::find(services, ipt_type, &IptService::enIPTServiceType);
    if (row == std::end(services)) return CALL_E_ERR_ERROR;
    *service = *row;
    return 0;
}

uint32_t CallBasicSaveIPTServiceData(uint32_t call_id, const call_s_ipt_data* data) {
    if (!data) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    call->service.ipt_data = std::make_shared<const call_s_ipt_data>(*data);
    call->enServiceCallType = data->enIPTServiceType;
    return 0;
}

ForwardKind forward_kind_of(uint32_t ipt_type) {
    if (ipt_type < ipt_first_forward || ipt_type > ipt_last_forward) return {};
    const uint32_t place = ipt_type - ipt_first_forward;
    return {place / 2 % 4, place < 8 ? 1u : 0u, place % 2};
}

uint32_t ipt_type_of(const ForwardKind& forward) {
    if (forward.kind > 3 || forward.destination > 1 || forward.off > 1) return ipt_none;
    return ipt_first_forward + (forward.destination == 1 ? 0 : 8) + forward.kind * 2 + forward.off;
}

uint32_t service_right_of(const ForwardKind& forward) {
    if (forward.kind > 3 || forward.destination > 1) return 0xFFFFFFFF;
    return (forward.destination == 0 ? CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL
                                     : CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_UNCONDITIONAL) +
           forward.kind;
}

std::string code_to_forward(const call_s_forward_info& setting) {
    const ForwardKind forward{setting.forward_type, setting.destination_type, setting.on};
    call_s_service_info codes{};
    if (CallConfigGetServiceRightInfo(setting.account_id, service_right_of(forward), &codes) || codes.right != 1) {
        LOG_ERROR(" account %u have no forward service right!!!!!", setting.account_id);
        return {};
    }
    const bool switches_on = setting.on == 0;
    std::string code(switches_on ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode));
    if (forward.destination != 0 || code.empty() || !switches_on) return code;
    const PhoneEnvironment* environment = CallConfigGetPhoneEnv(setting.account_id);
    if (environment && environment->solution == 1 && code.back() != '*') code += '*';
    return (code += text_of(setting.number)).substr(0, longest_code);
}

}  // namespace zan
