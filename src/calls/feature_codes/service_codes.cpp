#include "calls/feature_codes/service_codes.h"

#include <algorithm>
#include <iterator>

#include "calls/call_record.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"
#include "zan_call/service_rights.h"

namespace zan {

namespace {

constexpr size_t longest_code = 255;

std::string target(const FeatureCode& feature, const call_s_ipt_data& request) {
    return feature.switches_on ? std::string(text_of(request.data.forward.number)) : std::string();
}

std::string password_and_limit(const FeatureCode& feature, const call_s_ipt_data& request) {
    std::string rest(text_of(request.data.barring.password));
    if (feature.switches_on || request.data.barring.limit_type != 0)
        rest += "*" + std::to_string(request.data.barring.limit_type);
    return rest;
}

constexpr Feature forward(uint32_t place) { return Feature{as_number(Feature::first_forward) + place}; }

constexpr FeatureCode features[] = {
    {Feature::secretary_on, CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, true, nullptr},
    {Feature::secretary_off, CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, false, nullptr},
    {Feature::absent_on, CALL_E_SERVICE_RIGHT_TYPE_ABSENT, true, nullptr},
    {Feature::absent_off, CALL_E_SERVICE_RIGHT_TYPE_ABSENT, false, nullptr},
    {Feature::register_call_back, CALL_E_SERVICE_RIGHT_TYPE_ACB, true, nullptr},
    {Feature::cancel_call_back, CALL_E_SERVICE_RIGHT_TYPE_ACB, false, nullptr},
    {Feature::do_not_disturb_on, CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, true, nullptr},
    {Feature::do_not_disturb_off, CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB, false, nullptr},
    {forward(8), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, true, target},
    {forward(9), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, false, target},
    {forward(10), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY, true, target},
    {forward(11), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY, false, target},
    {forward(12), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_NOREPLY, true, target},
    {forward(13), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_NOREPLY, false, target},
    {forward(14), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_OFFLINE, true, target},
    {forward(15), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_OFFLINE, false, target},
    {forward(0), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_UNCONDITIONAL, true, nullptr},
    {forward(1), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_UNCONDITIONAL, false, nullptr},
    {forward(2), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_ONBUSY, true, nullptr},
    {forward(3), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_ONBUSY, false, nullptr},
    {forward(4), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_NOREPLY, true, nullptr},
    {forward(5), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_NOREPLY, false, nullptr},
    {forward(6), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_OFFLINE, true, nullptr},
    {forward(7), CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDINGTOVOICEMAILBOX_OFFLINE, false, nullptr},
    {Feature::privacy_on, CALL_E_SERVICE_RIGHT_TYPE_PRIVACY, true, nullptr},
    {Feature::privacy_off, CALL_E_SERVICE_RIGHT_TYPE_PRIVACY, false, nullptr},
    {Feature::dicf_on, CALL_E_SERVICE_RIGHT_TYPE_DICF, true, nullptr},
    {Feature::dicf_off, CALL_E_SERVICE_RIGHT_TYPE_DICF, false, nullptr},
    {Feature::park, CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, true, nullptr},
    {Feature::trace_malicious_call, CALL_E_SERVICE_RIGHT_TYPE_MCID, true, nullptr},
    {Feature::barring_on, CALL_E_SERVICE_RIGHT_TYPE_CALL_LIMIT, true, password_and_limit},
    {Feature::barring_off, CALL_E_SERVICE_RIGHT_TYPE_CALL_LIMIT, false, password_and_limit},
    {Feature::call_waiting_on, CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT, true, nullptr},
    {Feature::call_waiting_off, CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT, false, nullptr},
    {Feature::call_alert_on, CALL_E_SERVICE_RIGHT_TYPE_CALL_ALERT, true, nullptr},
    {Feature::call_alert_off, CALL_E_SERVICE_RIGHT_TYPE_CALL_ALERT, false, nullptr},
};

}  // namespace

const FeatureCode* find_feature_code(Feature feature) {
    const auto row = std::ranges::find(features, feature, &FeatureCode::feature);
    return row == std::end(features) ? nullptr : row;
}

std::string feature_code(uint32_t account, const call_s_ipt_data& request) {
    const FeatureCode* feature = find_feature_code(Feature{request.enIPTServiceType});
    if (!feature) return {};
    call_s_service_info codes{};
    if (const uint32_t result = config::get_service_right(account, feature->right, &codes)) {
        LOG_ERROR("Service AccountID =%u Get SRInfo fail, Error = 0x%x", account, result);
        return {};
    }
    if (codes.right != 1) {
        LOG_ERROR("Service AccountID =%u has no right: type=%d!", account, feature->right);
        return {};
    }
    std::string code(feature->switches_on ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode));
    if (feature->rest_of_code) code += feature->rest_of_code(*feature, request);
    code = code.substr(0, longest_code);
    const bool needs_hash = config::telephone_system(account).codes_end_with_hash && !code.ends_with('#');
    if (needs_hash && code.size() < longest_code) code += '#';
    return code;
}

void dedicate(Call& call, const call_s_ipt_data& request) {
    call.service.ipt_data = std::make_shared<const call_s_ipt_data>(request);
    call.feature = Feature{request.enIPTServiceType};
}

ForwardKind forward_kind_of(Feature feature) {
    if (!is_forwarding(feature)) return {};
    const uint32_t place = as_number(feature) - as_number(Feature::first_forward);
    return {place / 2 % 4, place < 8 ? 1u : 0u, place % 2};
}

Feature feature_of(const ForwardKind& forward) {
    if (forward.kind > 3 || forward.destination > 1 || forward.off > 1) return Feature::unknown;
    return zan::forward((forward.destination == 1 ? 0 : 8) + forward.kind * 2 + forward.off);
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
    if (config::get_service_right(setting.account_id, service_right_of(forward), &codes) || codes.right != 1) {
        LOG_ERROR(" account %u have no forward service right!!!!!", setting.account_id);
        return {};
    }
    const bool switches_on = setting.on == 0;
    std::string code(switches_on ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode));
    if (forward.destination != 0 || code.empty() || !switches_on) return code;
    if (config::telephone_system(setting.account_id).star_parts_code_and_number && code.back() != '*') code += '*';
    return (code += text_of(setting.number)).substr(0, longest_code);
}

}  // namespace zan
