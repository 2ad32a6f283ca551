/*
 * Places calls whose number has to be found first: in the account's settings, behind an
 * abbreviation, or as the code of a hunt group; the access code of a conference comes from the
 * caller. Each function prepares the call's fields, then hands over to start_call, which reads
 * them on the way. If start_call fails for an abbreviation or a conference, the call is ended here
 * by its id; for a shared line or a hunt group only the error goes back.
 */
#include "calls/outgoing/special_calls.h"

#include "calls/ending/end_call.h"
#include "calls/feature_codes/codes.h"
#include "calls/outgoing/call_setup.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/conferences.h"
#include "zan_call/errors.h"

namespace zan {

// The own number leads to the line that is shared.
Result services::call_shared_line(Call& call) {
    SipAccountRecord settings{};
    if (const uint32_t result = config::get_sip_account_record(call.account, &settings)) {
        LOG_ERROR("Get SIP Account (ID=%u) Error!", call.account);
        return result;
    }
    const std::string number(text_of(settings.auth.number));
    return start_call(call, CallType::video, number.c_str());
}

Result services::join_shared_line(Call& call) {
    // Both marks must be set before call_shared_line, because the call may already go out within
    // it.
    call.line.joins_talk = true;
    call.line.in_bridge = config::telephone_system(call.account).joins_calls_on_lines;
    return call_shared_line(call);
}

Result services::dial_abbreviation(Call& call, CallType type, const char* abbreviation) {
    if (!abbreviation || !*abbreviation) return CALL_E_ERR_PARAM_ERROR;
    // Kept because start_call can end calls, this one included, after which the reference is no
    // longer to be used; for_call goes by the id.
    const uint32_t call_id = call.id;
    std::string number;
    if (const Result refused = code_for_abbreviation(call.account, abbreviation, &number)) return refused;
    const uint32_t result = start_call(call, type, number.c_str());
    if (result) logged(for_call<end_call>(call_id));
    return result;
}

Result services::enter_conference_by_one_key(Call& call, const char* access_code) {
    const uint32_t call_id = call.id;
    call.feature = Feature::none;
    if (const uint32_t refused = finish_running_operation()) return refused;
    // Stands as the result when the access code is null or empty, so that such a call is ended
    // below like one that failed to start.
    uint32_t result = CALL_E_ERR_PARAM_ERROR;
    if (access_code && *access_code) {
        // Set before start_call, which may fail on its first checks: tell_one_key_result goes by
        // this field alone and would otherwise stay silent about the failure.
        call.aim = CallAim::one_key_conference;
        result = start_call(call, CallType::audio, access_code, CallAim::one_key_conference);
    }
    if (result) {
        LOG_ERROR("Start Service Call Error=0x%x", result);
        logged(for_call<end_call>(call_id));
    }
    return result;
}

void tell_one_key_result(const Call& call, uint32_t result) {
    if (call.aim == CallAim::one_key_conference)
        tell(events::one_key_to_conference_result, call.id, result,
             {call.id, result, call.conference.media, call.conference.topology});
}

Result services::sign_hunt_group(Call& call, bool in, const char* group) {
    if (!group || !*group) return CALL_E_ERR_PARAM_ERROR;
    std::string code;
    if (const Result refused = code_to_sign_hunt_group(call.account, in, group, &code)) return refused;
    return start_call(call, CallType::audio, code.c_str());
}

}  // namespace zan
