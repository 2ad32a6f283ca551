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
    first_forward = 17,  // four pairs to the voice mailbox, then four to a number: see Forwarding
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

// Clients know these numbers.
enum class ForwardedWhen : uint32_t { always, busy, no_reply, offline, never };
enum class ForwardedTo : uint32_t { number, mailbox, nobody };

struct Forwarding {
    ForwardedWhen when;
    ForwardedTo target;
    bool on;
};

constexpr Feature feature_of(const Forwarding& wish) {
    if (wish.when >= ForwardedWhen::never || wish.target >= ForwardedTo::nobody) return Feature::unknown;
    const bool to_number = wish.target == ForwardedTo::number;
    const Feature first = to_number ? Feature::first_forward_to_number : Feature::first_forward;
    return Feature{as_number(first) + 2 * as_number(wish.when) + (wish.on ? 0 : 1)};
}

// Of a feature that is one.
constexpr Forwarding forwarding_of(Feature feature) {
    const bool to_number = is_forwarding_to_number(feature);
    const Feature first = to_number ? Feature::first_forward_to_number : Feature::first_forward;
    const uint32_t place = as_number(feature) - as_number(first);
    return {ForwardedWhen{place / 2}, to_number ? ForwardedTo::number : ForwardedTo::mailbox, place % 2 == 0};
}

}  // namespace zan
