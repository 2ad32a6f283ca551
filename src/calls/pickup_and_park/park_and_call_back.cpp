#include "calls/pickup_and_park/park_and_call_back.h"

#include "calls/call_table.h"
#include "calls/feature_codes/service_codes.h"
#include "calls/outgoing/call_setup.h"
#include "calls/pickup_and_park/dialled_code.h"
#include "calls/steps/refusals.h"
#include "calls/transfer/transfer.h"
#include "common/log.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/calls.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

struct Purpose {
    Feature feature;
    ServiceRight right;
    std::string (*number)(const call_s_service_info& codes, const std::string& argument);
    ServiceAim aim = ServiceAim::ordinary;
};

Result dial_for(const Purpose& purpose, Call& call, const std::string& number, const char* argument) {
    if (purpose.feature != Feature::none) {
        call_s_ipt_data request{};
        request.enIPTServiceType = as_number(purpose.feature);
        copy_text(request.data.callback.number, argument);
        dedicate(call, request);
    }
    if (purpose.feature == Feature::cancel_call_back &&
        registered_number_is_being_called(call.account, number.c_str(), Feature::cancel_call_back)) {
        LOG_ERROR("the call-back is being cancelled already, accountID:%u", call.account);
        return 1;
    }
    return services::start_call(call, CallType::audio, number.c_str(), purpose.aim);
}

Result call_for(const Purpose& purpose, uint32_t account, const char* argument) {
    call_s_service_info codes{};
    if (const uint32_t refused = refuse_without_right(account, purpose.right, &codes)) return refused;
    const std::string number = purpose.number(codes, std::string(text_or_empty(argument)));
    const FoundCall created = services::create_call(account, 0, 0);
    if (!created) return created.error;
    return dial_or_end(*created, [&](Call& call) { return dial_for(purpose, call, number, argument); });
}

std::string activate(const call_s_service_info& codes, const std::string& argument) {
    return std::string(text_of(codes.activeaccesscode)) + "*" + argument;
}
std::string deactivate(const call_s_service_info& codes, const std::string& argument) {
    return std::string(text_of(codes.deactiveaccesscode)) + "*" + argument;
}
std::string park_at(const call_s_service_info& codes, const std::string& place) {
    return with_star(text_of(codes.activeaccesscode)) + place;
}
std::string park(const call_s_service_info& codes, const std::string&) {
    return std::string(text_of(codes.activeaccesscode));
}

constexpr Purpose registering_call_back{Feature::register_call_back, ServiceRight::call_back, activate},
    cancelling_call_back{Feature::cancel_call_back, ServiceRight::call_back, deactivate,
                         ServiceAim::beside_other_calls},
    parking{Feature::none, ServiceRight::park, park}, parking_at{Feature::none, ServiceRight::park_at_place, park_at};

Result retrieve(Call& call, CallType type, std::string_view number) {
    const config::TelephoneSystem& system = config::telephone_system(call.account);
    if (!system.retrieves_without_number && (number.empty() || type == CallType::unknown)) {
        LOG_ERROR("Invalid param, enCallType:%d, ulNetEnv:%u", as_number(type), system.number);
        return CALL_E_ERR_PARAM_ERROR;
    }
    call.feature = Feature::unpark;
    call_s_service_info codes{};
    if (const uint32_t refused = refuse_without_right(call.account, ServiceRight::park, &codes)) return refused;
    std::string dialled(text_of(codes.deactiveaccesscode));
    const bool starred = system.codes_end_with_hash && !dialled.ends_with('*');
    if (starred) dialled += '*';
    dialled += number;
    if (starred || (system.numbers_end_with_hash && !number.empty())) dialled += '#';
    return services::start_call(call, type, dialled.c_str(), ServiceAim::ordinary);
}

}  // namespace

Result services::register_call_back(uint32_t account, const char* number) {
    return config::sip_account(account) ? call_for(registering_call_back, account, number)
                                        : Result{CALL_E_ERR_PARAM_ERROR};
}

Result services::cancel_call_back(uint32_t account, const char* number) {
    return config::sip_account(account) ? call_for(cancelling_call_back, account, number)
                                        : Result{CALL_E_ERR_PARAM_ERROR};
}

Result services::park_call(Call& call) {
    const uint32_t call_id = call.id;
    call_s_service_info codes{};
    if (config::get_service_right(call.account, ServiceRight::park, &codes)) return CALL_E_ERR_PARAM_ERROR;
    if (codes.right != 1) return CALL_E_ERR_NO_SERVICE_RIGHT;
    call.parked = true;
    const uint32_t result = blind_transfer(call, codes.activeaccesscode);
    if (result && find_call(call_id)) call.parked = false;
    return result;
}

Result services::park(uint32_t account, const char* place) {
    return call_for(place && *place ? parking_at : parking, account, place);
}

Result services::retrieve_parked_call(Call& call, CallType type, const char* number) {
    return dial_or_end(call, [&](Call& c) { return retrieve(c, type, text_or_empty(number)); });
}

Result services::hunt_group_code(uint32_t account, const call_s_ipt_data& request, std::string* code) {
    if (Feature{request.enIPTServiceType} != Feature::hunt_group) return CALL_E_ERR_PARAM_ERROR;
    call_s_service_info codes{};
    if (config::get_service_right(account, ServiceRight::hunt_group, &codes)) return CALL_E_ERR_NO_SERVICE_RIGHT;
    *code = activate(codes, std::string(text_of(request.data.huntgroup.number)));
    return 0;
}

}  // namespace zan
