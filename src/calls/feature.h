// What a call may be for besides a conversation: its dialled code uses or switches a feature of the telephone system.
#pragma once

#include "common/as_number.h"

namespace zan {

// Clients know these numbers. Of a pair the second switches off what the first switches on.
enum class Feature : uint32_t {
    none = 0,  // an ordinary call
    do_not_disturb_on,
    do_not_disturb_off,
    call_waiting_on,
    call_waiting_off,
    alert_silence_on = 7,
    alert_silence_off,
    privacy_on,
    privacy_off,
    park = 12,
    unpark,
    first_forward = 17,  // four pairs to the voice mailbox, then four to a number, in the order of ForwardKind
    first_forward_to_number = 25,
    last_forward = 32,
    secretary_on,
    secretary_off,
    register_call_back,
    cancel_call_back,
    group_pickup,
    directed_pickup,
    refuse_forwarded_on = 40,
    refuse_forwarded_off,
    absent_on,
    absent_off,
    trace_malicious_call,
    barring_on,
    barring_off,
    hunt_group = 50,
    call_alert_on,
    call_alert_off,
    unknown,
};

constexpr bool is_barring(Feature feature) { return feature == Feature::barring_on || feature == Feature::barring_off; }
constexpr bool is_forwarding(Feature feature) {
    return feature >= Feature::first_forward && feature <= Feature::last_forward;
}
constexpr bool is_forwarding_to_number(Feature feature) {
    return feature >= Feature::first_forward_to_number && feature <= Feature::last_forward;
}

}  // namespace zan
