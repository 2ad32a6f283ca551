/*
 * Turns a ringing telephone into the code that picks its call up, and dials that code in the given
 * call. Both ways end in start_pickup, which notes the caller before dialling, and both run within
 * dial_or_end, so every refusal, even a missing account, ends the call.
 */
#include "calls/pickup_and_park/pickup.h"

#include "calls/feature_codes/codes.h"
#include "calls/outgoing/call_setup.h"
#include "calls/pickup_and_park/dialled_code.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr size_t longest_number = 255;

Result start_pickup(Call& call, CallType type, const std::string& number, std::string_view caller) {
    call.pickup_caller_number = caller;
    // The aim pickup is what makes destination_of send the caller's number along; without a caller
    // the code is dialled like any number.
    return services::start_call(call, type, number.c_str(), caller.empty() ? CallAim::normal : CallAim::pickup);
}

Result pick_up_in_group(Call& call, CallType type, const CALL_S_GROUP_RING* ring) {
    if (!config::sip_account(call.account)) return CALL_E_ERR_SIPID_NOEXIST;
    call.feature = Feature::group_pickup;
    std::string number;
    // A group can be picked up without a ring record: number and caller are then empty.
    if (const Result refused = code_to_pick_up_group(call.account, ring ? text_of(ring->ring) : "", &number))
        return refused;
    return start_pickup(call, type, number, ring ? text_of(ring->caller) : "");
}

Result pick_up_directly(Call& call, CallType type, const CALL_S_GROUP_RING* ring) {
    if (!config::sip_account(call.account)) return CALL_E_ERR_SIPID_NOEXIST;
    call.feature = Feature::directed_pickup;
    // A colleague's number is indispensable here. 254 characters still pass, 255 don't.
    if (!ring || text_of(ring->ring).size() >= longest_number) return CALL_E_ERR_PARAM_ERROR;
    std::string number;
    if (const Result refused = code_to_pick_up_colleague(call.account, text_of(ring->ring), &number)) return refused;
    return start_pickup(call, type, number, text_of(ring->caller));
}

}  // namespace

Result services::pick_up_group(Call& call, CallType type, const CALL_S_GROUP_RING* ring) {
    return dial_or_end(call, [&](Call& c) { return pick_up_in_group(c, type, ring); });
}

Result services::pick_up_colleague(Call& call, CallType type, const CALL_S_GROUP_RING* ring) {
    return dial_or_end(call, [&](Call& c) { return pick_up_directly(c, type, ring); });
}

}  // namespace zan
