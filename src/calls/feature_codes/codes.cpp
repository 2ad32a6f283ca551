/*
 * Puts together what an account dials to get something from the telephone system, and recognises
 * such codes in what a user dials. For features that are switched, a table gives the right whose
 * codes apply, whether the on or the off code is meant, and what follows it. read_code gets a code
 * for the account, and the functions for call-back, parking, pickup and hunt groups add stars,
 * numbers and hashes, partly by the system's settings. The other way round, dialled_digits reduces
 * a number to its bare form and switches_a_service compares that with the account's codes. No
 * state is kept between calls.
 */
#include "calls/feature_codes/codes.h"

#include <algorithm>
#include <iterator>

#include "accounts/account_rights.h"
#include "calls/call_record.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// In characters. feature_code and code_to_forward cut what is longer, group pickup leaves the
// number off, and pickup from a colleague fails.
constexpr size_t longest_code = 255;

std::string target(const FeatureCode& feature, const call_s_ipt_data& request) {
    return feature.switches_on ? std::string(text_of(request.data.forward.number)) : std::string();
}

// Switching off with limit type 0 sends the password alone. With password "1234", type 2 gives
// "1234*2", and switching off with type 0 gives "1234".
std::string password_and_limit(const FeatureCode& feature, const call_s_ipt_data& request) {
    std::string rest(text_of(request.data.barring.password));
    if (feature.switches_on || request.data.barring.limit_type != 0)
        rest += "*" + std::to_string(request.data.barring.limit_type);
    return rest;
}

using enum ForwardedWhen;
using enum ForwardedTo;

// The first row with a feature is the one that is found, so a feature belongs in here once. The on
// and off rows of a service share one right, and switches_on picks between its two codes. A
// function in the last column also makes begins_with_code accept digits behind the code.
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

// The account's code to switch this on or off. Of an account without the right it is read too.
Result read_code(uint32_t account, ServiceRight right, bool on, std::string* code) {
    call_s_service_info codes{};
    // The refusal is held back until the code is copied, because code_to_pick_up_colleague may go
    // on with the code in spite of it.
    const Result refused = refuse_without_right(account, right, &codes);
    *code = on ? text_of(codes.activeaccesscode) : text_of(codes.deactiveaccesscode);
    return refused;
}

// Never doubles the character: with '*', "*21" becomes "*21*" and "*21*" stays as it is.
void end_with(char last, std::string* code) {
    if (!code->ends_with(last)) *code += last;
}

// With these the user reaches a call: his colleague's, a parked one, or one to a short number.
constexpr ServiceRight ways_to_calls[] = {ServiceRight::group_pickup, ServiceRight::directed_pickup, ServiceRight::park,
                                          ServiceRight::park_at_place, ServiceRight::abbreviated_dialling};

bool leads_to_a_call(ServiceRight right) { return std::ranges::count(ways_to_calls, right) != 0; }

// One row with a rest is enough, so barring and forwarding to a number count for both their on and
// off codes.
bool has_more_behind_its_code(ServiceRight right) {
    return leads_to_a_call(right) || std::ranges::any_of(features, [right](const FeatureCode& feature) {
               return feature.right == right && feature.rest_of_code;
           });
}

// Colleagues' numbers may begin with the digits of a code that is whole by itself.
bool begins_with_code(std::string_view dialled, std::string_view code, ServiceRight right) {
    // Plain digits must equal such a code: with code "21", "21" matches but "2105" doesn't. A star
    // or hash in what is dialled rules out a colleague, so "*2105" does begin with "*21".
    const bool may_be_a_colleague = dialled.find_first_of("*#") == dialled.npos && !has_more_behind_its_code(right);
    return may_be_a_colleague ? dialled == code : dialled.starts_with(code);
}

}  // namespace

const FeatureCode* find_feature_code(Feature feature) {
    const auto row = std::ranges::find(features, feature, &FeatureCode::feature);
    return row == std::end(features) ? nullptr : row;
}

std::string feature_code(uint32_t account, const call_s_ipt_data& request) {
    const FeatureCode* feature = find_feature_code(Feature{request.enIPTServiceType});
    std::string code;
    // An empty code has to end it here: with the rest put behind it, a bare forwarding number or
    // password would be dialled.
    if (!feature || read_code(account, feature->right, feature->switches_on, &code) || code.empty()) return {};
    if (feature->rest_of_code) code += feature->rest_of_code(*feature, request);
    // Cut before the hash is added, so the result never exceeds the limit: 254 characters still
    // get their hash, 255 go without.
    code = code.substr(0, longest_code);
    if (config::telephone_system(account).codes_end_with_hash && code.size() < longest_code) end_with('#', &code);
    return code;
}

std::string code_to_forward(uint32_t account, const call_s_ipt_data& request) {
    const FeatureCode* feature = find_feature_code(Feature{request.enIPTServiceType});
    std::string code;
    if (!feature || read_code(account, feature->right, feature->switches_on, &code)) return {};
    // Forwarding to the mailbox and switching off need the code alone. An empty code is also
    // returned as it is, so that the target is never dialled by itself.
    if (!is_forwarding_to_number(feature->feature) || code.empty() || !feature->switches_on) return code;
    // "*21" and "1666" become "*21*1666" where the system wants the star, else "*211666". No
    // closing hash is added, unlike in feature_code.
    if (config::telephone_system(account).star_parts_code_and_number) end_with('*', &code);
    return (code += text_of(request.data.forward.number)).substr(0, longest_code);
}

Result code_to_call_back(uint32_t account, bool wanted, std::string_view number, std::string* code) {
    if (const Result refused = read_code(account, ServiceRight::call_back, wanted, code)) return refused;
    // Registering and cancelling both name the number: "*37" and "1666" give "*37*1666".
    code->append("*").append(number);
    return 0;
}

Result code_to_park(uint32_t account, std::string_view place, std::string* code) {
    // Parking at a given place is a right of its own with its own code, so an account may hold one
    // of the two and not the other.
    if (place.empty()) return read_code(account, ServiceRight::park, true, code);
    if (const Result refused = read_code(account, ServiceRight::park_at_place, true, code)) return refused;
    end_with('*', code);
    code->append(place);
    return 0;
}

Result code_to_unpark(uint32_t account, std::string_view number, std::string* code) {
    // The code that takes a call back is the off code of the right to park.
    if (const Result refused = read_code(account, ServiceRight::park, false, code)) return refused;
    const config::TelephoneSystem& system = config::telephone_system(account);
    // On a system whose codes end with a hash, "*59" and "12" give "*59*12#". A code that already
    // ends with a star isn't starred again, and then numbers_end_with_hash alone decides about the
    // hash.
    const bool starred = system.codes_end_with_hash && !code->ends_with('*');
    if (starred) *code += '*';
    code->append(number);
    if (starred || (system.numbers_end_with_hash && !number.empty())) *code += '#';
    return 0;
}

Result code_to_pick_up_group(uint32_t account, std::string_view ringing, std::string* code) {
    // Whatever the reason for the refusal, the caller gets the missing right as the answer; a code
    // that is merely empty gives 1.
    if (read_code(account, ServiceRight::group_pickup, true, code)) return CALL_E_ERR_NO_SERVICE_RIGHT;
    if (code->empty()) return 1;
    // A number that doesn't fit is left off and the code goes out alone, still with answer 0:
    // behind a code of 3 characters, 252 fit and 253 don't.
    if (code->size() + ringing.size() <= longest_code) code->append(ringing);
    return 0;
}

Result code_to_pick_up_colleague(uint32_t account, std::string_view ringing, std::string* code) {
    const config::TelephoneSystem& system = config::telephone_system(account);
    // read_code has to stand first, as it fills in the code even when pickup_is_for_all then
    // overrides the refusal.
    if (read_code(account, ServiceRight::directed_pickup, true, code) && !system.pickup_is_for_all)
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    if (code->empty()) return CALL_E_ERR_PARAM_ERROR;
    if (system.star_parts_code_and_number) end_with('*', code);
    code->append(ringing);
    // Too long is a failure here: 254 characters pass, 255 give 1.
    return code->size() < longest_code ? 0 : 1;
}

Result code_to_sign_hunt_group(uint32_t account, bool in, std::string_view group, std::string* code) {
    if (read_code(account, ServiceRight::hunt_group, in, code) || code->empty()) return CALL_E_ERR_NO_SERVICE_RIGHT;
    // The hash is added whatever the system's settings say, and nothing parts code and group:
    // "*80" and "12" give "*8012#".
    code->append(group).append("#");
    return 0;
}

// Unlike the others, short numbers can be dialled while the account is not registered.
Result code_for_abbreviation(uint32_t account, std::string_view abbreviation, std::string* code) {
    call_s_serviceright_cfg settings{};
    if (config::get_service_rights(account, &settings)) return CALL_E_ERR_PARAM_ERROR;
    if (!entry_of(ServiceRight::abbreviated_dialling, settings).right) {
        LOG_ERROR("account %u has no right to dial short numbers", account);
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    }
    *code = text_of(settings.param.abbrdial);
    // The prefix comes from the abbrdial setting and not from the codes of the right. If it is
    // empty, the abbreviation is dialled alone.
    code->append(abbreviation);
    if (config::telephone_system(account).numbers_end_with_hash) *code += '#';
    return 0;
}

// The right isn't asked for: whoever dials the code hears from the telephone system whether he may.
Result code_for_client(uint32_t account, const call_s_ipt_data& request, std::string* code) {
    if (Feature{request.enIPTServiceType} != Feature::hunt_group) return CALL_E_ERR_PARAM_ERROR;
    call_s_service_info codes{};
    if (get_service_right(account, ServiceRight::hunt_group, &codes)) return CALL_E_ERR_NO_SERVICE_RIGHT;
    *code = text_of(codes.activeaccesscode);
    // The star is put in here and no hash follows: "*80" and "12" give "*80*12".
    code->append("*").append(text_of(request.data.huntgroup.number));
    return 0;
}

std::string dialled_digits(std::string_view number) {
    // "*21*16-66;phone-context=example.org" is cut to "*21*16-66" here, and the next step drops
    // the dash: "*21*1666".
    std::string dialled(number.substr(0, number.find_first_of(";?@:")));
    // isalnum is undefined for negative values, which a plain char can have, hence the cast.
    std::erase_if(dialled, [](char c) { return !std::isalnum(static_cast<unsigned char>(c)) && c != '*' && c != '#'; });
    // If nothing but hashes is left, find_last_not_of gives npos, and npos + 1 wraps to 0, so the
    // whole text is erased. "*21#" becomes "*21".
    dialled.erase(dialled.find_last_not_of('#') + 1);
    return dialled;
}

bool switches_a_service(uint32_t account, std::string_view dialled) {
    const SipAccountSettings* own = config::sip_account(account);
    // Lengths of the longest matching codes of either sort. If "*2" switches something and "*21"
    // picks up a call, "*2105" gives 2 against 3 and counts as a call; a tie goes to the switch.
    size_t longest_switch = 0, longest_way = 0;
    // Without settings for the account the loop doesn't run, and the answer is false.
    for (uint32_t number = 0; own && is_service_right(number); ++number) {
        const ServiceRight right{number};
        const call_s_service_info& codes = entry_of(right, own->rights);
        size_t& longest = leads_to_a_call(right) ? longest_way : longest_switch;
        // The codes are reduced like a dialled number, so dialled should come in that form too: a
        // stored "*21#" is compared as "*21". A code that isn't set gives "", which may match but
        // has length 0 and changes nothing.
        for (const std::string& code :
             {dialled_digits(text_of(codes.activeaccesscode)), dialled_digits(text_of(codes.deactiveaccesscode))})
            if (begins_with_code(dialled, code, right)) longest = std::max(longest, code.size());
    }
    // The system takes the longest code for the one that is meant.
    return longest_switch && longest_switch >= longest_way;
}

void dedicate(Call& call, const call_s_ipt_data& request) {
    // The call gets its own copy, which lives on after the caller's request is gone.
    call.ipt_data = std::make_shared<const call_s_ipt_data>(request);
    call.feature = Feature{request.enIPTServiceType};
}

}  // namespace zan
