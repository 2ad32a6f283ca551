#include "calls/services/pickup_and_park.h"

#include "calls/basic/call_table.h"
#include "calls/basic/end_call.h"
#include "calls/engine/refusals.h"
#include "calls/services/call_setup.h"
#include "calls/services/service_codes.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/calls.h"
#include "zan_call/errors.h"
#include "zan_call/service_rights.h"

namespace zan {

namespace {

constexpr size_t longest_number = 255;

uint32_t end_on_failure(uint32_t call_id, uint32_t result) {
    if (result && find_call(call_id)) CallBasicEndCall(call_id);
    return result;
}

std::string with_star(std::string_view code) {
    std::string text(code);
    if (!text.ends_with('*')) text += '*';
    return text;
}

// ---- Pickup

uint32_t start_pickup(uint32_t call_id, uint32_t call_type, const std::string& number, std::string_view caller) {
    if (caller.empty()) return CallServiceStartCall(call_id, call_type, number.c_str(), service_aim::normal);
    find_call(call_id)->pickup_caller_number = caller;
    return CallServiceStartCall(call_id, call_type, number.c_str(), service_aim::pickup);
}

uint32_t pick_up_in_group(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    const uint32_t account = find_call(call_id)->account;
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    find_call(call_id)->enServiceCallType = ipt_group_pickup;
    call_s_service_info codes{};
    if (refuse_without_right(account, CALL_E_SERVICE_RIGHT_TYPE_GROUPPICKUP, &codes))
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    std::string number(text_of(codes.activeaccesscode));
    if (number.empty()) return 1;
    const std::string_view ringing = ring ? text_of(ring->ring) : "";
    if (number.size() + ringing.size() <= longest_number) number += ringing;
    return start_pickup(call_id, call_type, number, ring ? text_of(ring->caller) : "");
}

uint32_t pick_up_directly(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    const uint32_t account = find_call(call_id)->account;
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    find_call(call_id)->enServiceCallType = ipt_directed_pickup;
    if (!ring || text_of(ring->ring).size() >= longest_number) return CALL_E_ERR_PARAM_ERROR;
    call_s_service_info codes{};
    const uint32_t environment = CallConfigGetNetworkEnvironment(account);
    if (refuse_without_right(account, CALL_E_SERVICE_RIGHT_TYPE_DESIGNATEPICKUP, &codes) && environment != 0)
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    const std::string_view code = text_of(codes.activeaccesscode);
    if (code.empty()) return CALL_E_ERR_PARAM_ERROR;
    std::string number = environment == 1 ? with_star(code) : std::string(code);
    number += text_of(ring->ring);
    if (number.size() >= longest_number) return 1;
    return start_pickup(call_id, call_type, number, text_of(ring->caller));
}

// ---- A call of the service's own

struct Feature {
    uint32_t service_type;  // 0: an ordinary call
    uint32_t right;
    std::string (*number)(const call_s_service_info& codes, const std::string& argument);
    uint32_t aim;
    const char* call_back_number = nullptr;
};

uint32_t dial_on(uint32_t call_id, uint32_t account, const Feature& feature, const std::string& number) {
    if (feature.service_type) {
        call_s_ipt_data request{};
        request.enIPTServiceType = feature.service_type;
        copy_text(request.data.callback.number, feature.call_back_number);
        if (const uint32_t result = CallBasicSaveIPTServiceData(call_id, &request)) return result;
    }
    if (feature.service_type == ipt_cancel_call_back &&
        CallBasicRegisterCallNumIsCallOut(account, number.c_str(), ipt_cancel_call_back)) {
        LOG_ERROR("the call-back is being cancelled already, accountID:%u", account);
        return 1;
    }
    return CallServiceStartCall(call_id, CALL_E_CALL_TYPE_AUDIO, number.c_str(), feature.aim);
}

uint32_t dial_feature(uint32_t account, const Feature& feature, const char* argument) {
    call_s_service_info codes{};
    if (const uint32_t refused = refuse_without_right(account, feature.right, &codes)) return refused;
    const std::string number = feature.number(codes, std::string(text_or_empty(argument)));
    uint32_t call_id = no_id;
    if (const uint32_t result = CallServiceCreateCallID(account, 0, 0, nullptr, &call_id)) return result;
    return end_on_failure(call_id, dial_on(call_id, account, feature, number));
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

uint32_t account_of(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call ? call->account : 0;
}

uint32_t retrieve(uint32_t call_id, uint32_t call_type, std::string_view number) {
    constexpr uint32_t parks_one_call = 3;
    const uint32_t account = find_call(call_id)->account, environment = CallConfigGetNetworkEnvironment(account);
    if (environment != parks_one_call && (number.empty() || call_type >= CALL_E_CALL_TYPE_BUTT)) {
        LOG_ERROR("Invalid param, enCallType:%d, ulNetEnv:%u", call_type, environment);
        return CALL_E_ERR_PARAM_ERROR;
    }
    find_call(call_id)->enServiceCallType = ipt_unpark;
    call_s_service_info codes{};
    if (const uint32_t refused = refuse_without_right(account, CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, &codes))
        return refused;
    std::string dialled(text_of(codes.deactiveaccesscode));
    const bool starred = (environment == 1 || environment == 6) && !dialled.ends_with('*');
    if (starred) dialled += '*';
    dialled += number;
    if (starred || (environment == 9 && !number.empty())) dialled += '#';
    return CallServiceStartCall(call_id, call_type, dialled.c_str(), service_aim::normal);
}

}  // namespace

uint32_t CallServiceGroupPickUp(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    return end_on_failure(call_id, pick_up_in_group(call_id, call_type, ring));
}

uint32_t CallServiceDesPickUp(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    return end_on_failure(call_id, pick_up_directly(call_id, call_type, ring));
}

uint32_t CallServiceRegisterCallBack(uint32_t account, const char* number) {
    if (!number || !CallConfigGetSipAccount(account)) return CALL_E_ERR_PARAM_ERROR;
    return dial_feature(account,
                        {ipt_register_call_back, CALL_E_SERVICE_RIGHT_TYPE_ACB, activate, service_aim::normal, number},
                        number);
}

uint32_t CallServiceUnRegisterCallBack(uint32_t account, const char* number) {
    if (!number || !CallConfigGetSipAccount(account)) return CALL_E_ERR_PARAM_ERROR;
    return dial_feature(
        account,
        {ipt_cancel_call_back, CALL_E_SERVICE_RIGHT_TYPE_ACB, deactivate, service_aim::beside_other_calls, number},
        number);
}

uint32_t CallServiceCallPark(uint32_t call_id) {
    return dial_feature(account_of(call_id), {0, CALL_E_SERVICE_RIGHT_TYPE_CALLPARK, park, service_aim::normal},
                        nullptr);
}

uint32_t CallServiceDirectCallPark(uint32_t call_id, const char* number) {
    if (!number || !*number) return CALL_E_ERR_PARAM_ERROR;
    return dial_feature(account_of(call_id),
                        {0, CALL_E_SERVICE_RIGHT_TYPE_DESIGNATE_CALLPARK, park_at, service_aim::normal}, number);
}

uint32_t CallServiceGetCallPark(uint32_t call_id, uint32_t call_type, const char* number) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    return end_on_failure(call_id, retrieve(call_id, call_type, text_or_empty(number)));
}

uint32_t CallServiceGetServiceCode(uint32_t account, const call_s_ipt_data* data, char* code, uint32_t size) {
    if (!data || data->enIPTServiceType != ipt_hunt_group) return CALL_E_ERR_PARAM_ERROR;
    call_s_service_info codes{};
    if (CallConfigGetServiceRightInfo(account, CALL_E_SERVICE_RIGHT_TYPE_HUNTGROUP, &codes))
        return CALL_E_ERR_NO_SERVICE_RIGHT;
    copy_text(code, size, activate(codes, std::string(text_of(data->data.huntgroup.number))));
    return 0;
}

}  // namespace zan
