/*
 * Turns a request for a feature into the text that is dialled for it, and ties a call to such a
 * request. The feature is looked up in a constant table, which names the right that holds its
 * codes, says whether the on or the off code is wanted, and may add a function for what follows
 * the code. feature_code and code_to_forward then read the account's right, take the code and
 * complete it by the telephone system's settings. Both answer "" if the feature isn't in the table
 * or the account lacks the right.
 */
#include "calls/feature_codes/service_codes.h"

#include <algorithm>
#include <iterator>

#include "calls/call_record.h"
#include "common/log.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// In characters; both functions that build a code cut it to this length.
constexpr size_t longest_code = 255;

// Only switching on names a number; the code that switches off goes without.
std::string target(const FeatureCode& feature, const call_s_ipt_data& request) {
    return feature.switches_on ? std::string(text_of(request.data.forward.number)) : std::string();
}

std::string password_and_limit(const FeatureCode& feature, const call_s_ipt_data& request) {
    std::string rest(text_of(request.data.barring.password));
    // The limit type is left out only when barring is switched off with type 0: password "1234"
    // then stays "1234", while type 3 gives "1234*3".
    if (feature.switches_on || request.data.barring.limit_type != 0)
        rest += "*" + std::to_string(request.data.barring.limit_type);
    return rest;
}

using enum ForwardedWhen;
using enum ForwardedTo;

// Lookup takes the first row that matches, so a feature should have one row. Both directions of a
// service name the same right, and switches_on chooses between its two codes. Where the last
// column is null, nothing but the code is dialled, apart from a closing hash.
constexpr FeatureCode features[] = {
    {Feature::secretary_on, ServiceRight::secretary, true, nullptr},
    {Feature::secretary_off, ServiceRight::secretary, false, nullptr},
    {Feature::absent_on, ServiceRight::absent, true, nullptr},
    {Feature::absent_off, ServiceRight::absent, false, nullptr},
    {Feature::register_call_back, ServiceRight::call_back, true, nullptr},
    {Feature::cancel_call_back, ServiceRight::call_back, false, nullptr},
    {Feature::do_not_disturb_on, ServiceRight::do_not_disturb, true, nullptr},
    {Feature::do_not_disturb_off, ServiceRight::do_not_disturb, false, nullptr},
    {feature_of({always, number, true}), ServiceRight::forward_always, true, target},
    {feature_of({always, number, false}), ServiceRight::forward_always, false, target},
    {feature_of({busy, number, true}), ServiceRight::forward_on_busy, true, target},
    {feature_of({busy, number, false}), ServiceRight::forward_on_busy, false, target},
    {feature_of({no_reply, number, true}), ServiceRight::forward_no_reply, true, target},
    {feature_of({no_reply, number, false}), ServiceRight::forward_no_reply, false, target},
    {feature_of({offline, number, true}), ServiceRight::forward_offline, true, target},
    {feature_of({offline, number, false}), ServiceRight::forward_offline, false, target},
    {feature_of({always, mailbox, true}), ServiceRight::voicemail_always, true, nullptr},
    {feature_of({always, mailbox, false}), ServiceRight::voicemail_always, false, nullptr},
    {feature_of({busy, mailbox, true}), ServiceRight::voicemail_on_busy, true, nullptr},
    {feature_of({busy, mailbox, false}), ServiceRight::voicemail_on_busy, false, nullptr},
    {feature_of({no_reply, mailbox, true}), ServiceRight::voicemail_no_reply, true, nullptr},
    {feature_of({no_reply, mailbox, false}), ServiceRight::voicemail_no_reply, false, nullptr},
    {feature_of({offline, mailbox, true}), ServiceRight::voicemail_offline, true, nullptr},
    {feature_of({offline, mailbox, false}), ServiceRight::voicemail_offline, false, nullptr},
    {Feature::privacy_on, ServiceRight::privacy, true, nullptr},
    {Feature::privacy_off, ServiceRight::privacy, false, nullptr},
    {Feature::refuse_forwarded_on, ServiceRight::refuse_forwarded_calls, true, nullptr},
    {Feature::refuse_forwarded_off, ServiceRight::refuse_forwarded_calls, false, nullptr},
    {Feature::park, ServiceRight::park, true, nullptr},
    {Feature::trace_malicious_call, ServiceRight::trace_malicious_call, true, nullptr},
    {Feature::barring_on, ServiceRight::barring, true, password_and_limit},
    {Feature::barring_off, ServiceRight::barring, false, password_and_limit},
    {Feature::call_waiting_on, ServiceRight::call_waiting, true, nullptr},
    {Feature::call_waiting_off, ServiceRight::call_waiting, false, nullptr},
    {Feature::call_alert_on, ServiceRight::call_alert, true, nullptr},
    {Feature::call_alert_off, ServiceRight::call_alert, false, nullptr},
};

}  // namespace

const FeatureCode* find_feature_code(Feature feature) {
    const auto row = std::ranges::find(features, feature, &FeatureCode::feature);
    // Points into the constant table, so callers may keep it and must not free it.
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
    // Reading the right can succeed for an account that doesn't have it, so the value is checked
    // as well; only 1 counts.
    if (codes.right != 1) {
        LOG_ERROR("Service AccountID =%u has no right: type=%u!", account, as_number(feature->right));
        return {};
    }
    std::string code(feature->switches_on ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode));
    if (feature->rest_of_code) code += feature->rest_of_code(*feature, request);
    // The rest is cut together with the code, before the hash is considered.
    code = code.substr(0, longest_code);
    const bool needs_hash = config::telephone_system(account).codes_end_with_hash && !code.ends_with('#');
    // The hash is added only where there is room: 254 characters become 255, while 255 stay
    // without. A code that already ends with a hash gets no second one.
    if (needs_hash && code.size() < longest_code) code += '#';
    return code;
}

void dedicate(Call& call, const call_s_ipt_data& request) {
    // A copy shared by pointer: the caller's request may go away while the call still needs it.
    call.service.ipt_data = std::make_shared<const call_s_ipt_data>(request);
    call.feature = Feature{request.enIPTServiceType};
}

std::string code_to_forward(uint32_t account, const call_s_ipt_data& request) {
    const FeatureCode* feature = find_feature_code(Feature{request.enIPTServiceType});
    call_s_service_info codes{};
    // The order matters: the feature must be known before its right is read, and the right must be
    // read before its value counts. All three failures share one log line.
    if (!feature || config::get_service_right(account, feature->right, &codes) || codes.right != 1) {
        LOG_ERROR(" account %u have no forward service right!!!!!", account);
        return {};
    }
    std::string code(feature->switches_on ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode));
    // A number follows only when forwarding to a number is switched on. Returning an empty code
    // here also keeps back() below from being called on an empty string.
    if (!is_forwarding_to_number(feature->feature) || code.empty() || !feature->switches_on) return code;
    // With the star wanted, "*21" and "*21*" both lead to "*21*1666" for the number "1666".
    if (config::telephone_system(account).star_parts_code_and_number && code.back() != '*') code += '*';
    return (code += text_of(request.data.forward.number)).substr(0, longest_code);
}

}  // namespace zan
