/*
 * Has the telephone system park calls and call back by dialling its codes. Registering or
 * cancelling a call-back and parking at a place open a call of their own for the code, while
 * unparking dials in the call it is given; dial_or_end ends these calls if the dialling fails.
 * park_call differs: it transfers the running conversation to the code, and a failure leaves that
 * conversation alone.
 */
#include "calls/pickup_and_park/park_and_call_back.h"

#include "calls/call_table.h"
#include "calls/feature_codes/codes.h"
#include "calls/outgoing/call_setup.h"
#include "calls/pickup_and_park/dialled_code.h"
#include "calls/transfer/transfer.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

template <typename Dial>
Result in_new_call(uint32_t account, Dial dial) {
    const FoundCall created = services::create_call(account, 0, 0);
    return created ? dial_or_end(*created, dial) : Result{created.error};
}

Result dial_for(Feature feature, Call& call, const std::string& code, const char* number) {
    call_s_ipt_data request{};
    request.enIPTServiceType = as_number(feature);
    copy_text(request.data.callback.number, number);
    // Must come before start_call, whose steps look at the feature and the service data of the
    // call.
    dedicate(call, request);
    return services::start_call(call, CallType::audio, code.c_str());
}

Result switch_call_back(uint32_t account, Feature feature, const char* number) {
    if (!config::sip_account(account)) return CALL_E_ERR_PARAM_ERROR;
    std::string code;
    const bool wanted = feature == Feature::register_call_back;
    if (const Result refused = code_to_call_back(account, wanted, text_or_empty(number), &code)) return refused;
    // Asked before a call is created, so that a second cancellation while the first is still being
    // dialled leaves no trace. Registering isn't checked this way.
    if (!wanted && registered_number_is_being_called(account, code.c_str(), feature)) {
        LOG_ERROR("the call-back is being cancelled already, accountID:%u", account);
        return 1;
    }
    // The code is only borrowed by the lambda, which is enough because in_new_call runs it before
    // it returns.
    return in_new_call(account, [&](Call& call) { return dial_for(feature, call, code, number); });
}

Result unpark(Call& call, CallType type, std::string_view number) {
    const config::TelephoneSystem& system = config::telephone_system(call.account);
    // Some systems find the parked call without being told a number; with the others both the
    // number and the type of call are required.
    if (!system.unparks_without_number && (number.empty() || type == CallType::unknown)) {
        LOG_ERROR("Invalid param, enCallType:%d, ulNetEnv:%u", as_number(type), system.number);
        return CALL_E_ERR_PARAM_ERROR;
    }
    // A refusal after this needs no undoing, because unpark_call ends the call on any error.
    call.feature = Feature::unpark;
    std::string code;
    if (const Result refused = code_to_unpark(call.account, number, &code)) return refused;
    return services::start_call(call, type, code.c_str());
}

}  // namespace

Result services::register_call_back(uint32_t account, const char* number) {
    return switch_call_back(account, Feature::register_call_back, number);
}

Result services::cancel_call_back(uint32_t account, const char* number) {
    return switch_call_back(account, Feature::cancel_call_back, number);
}

Result services::park_call(Call& call) {
    const uint32_t call_id = call.id;
    std::string code;
    if (const Result refused = code_to_park(call.account, "", &code)) return refused;
    // Set before the transfer, so that whatever happens during it already finds the call marked.
    // If the transfer fails the mark is taken back, provided the call still exists.
    call.parked = true;
    const uint32_t result = blind_transfer(call, code.c_str());
    if (result && find_call(call_id)) call.parked = false;
    return result;
}

Result services::park(uint32_t account, const char* place) {
    std::string code;
    if (const Result refused = code_to_park(account, text_or_empty(place), &code)) return refused;
    return in_new_call(account, [&](Call& call) { return start_call(call, CallType::audio, code.c_str()); });
}

Result services::unpark_call(Call& call, CallType type, const char* number) {
    return dial_or_end(call, [&](Call& c) { return unpark(c, type, text_or_empty(number)); });
}

}  // namespace zan
