// What a call may be for besides a conversation: its dialled code uses or switches a feature of the telephone system.
#pragma once

#include "common/as_number.h"
#include "zan_call/telephone_services.h"

namespace zan {

// Of a pair the second switches off what the first switches on. Those without a name for clients have no code.
enum class Feature : uint32_t {
    none = 0,  // an ordinary call
    do_not_disturb_on = CALL_E_IPT_SERVICE_DND_ON,
    do_not_disturb_off,
    call_waiting_on = CALL_E_IPT_SERVICE_CALL_WAITING_ON,
    call_waiting_off,
    privacy_on = CALL_E_IPT_SERVICE_PRIVACY_ON,
    privacy_off,
    park = CALL_E_IPT_SERVICE_PARK,
    unpark,
    // Four pairs to the voice mailbox, then four to a number: see Forwarding.
    first_forward = CALL_E_IPT_SERVICE_MAILBOX_ALWAYS_ON,
    first_forward_to_number = CALL_E_IPT_SERVICE_FORWARD_ALWAYS_ON,
    last_forward = CALL_E_IPT_SERVICE_FORWARD_OFFLINE_OFF,
    secretary_on = CALL_E_IPT_SERVICE_SECRETARY_ON,
    secretary_off,
    register_call_back = CALL_E_IPT_SERVICE_CALL_BACK_ON,
    cancel_call_back,
    group_pickup,
    directed_pickup,
    refuse_forwarded_on = CALL_E_IPT_SERVICE_REFUSE_FORWARDED_ON,
    refuse_forwarded_off,
    absent_on = CALL_E_IPT_SERVICE_ABSENT_ON,
    absent_off,
    trace_malicious_call = CALL_E_IPT_SERVICE_TRACE_CALL,
    barring_on = CALL_E_IPT_SERVICE_BARRING_ON,
    barring_off,
    hunt_group = CALL_E_IPT_SERVICE_HUNT_GROUP,
    call_alert_on = CALL_E_IPT_SERVICE_CALL_ALERT_ON,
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

enum class ForwardedWhen : uint32_t {
    always = CALL_E_FORWARD_TYPE_ALWAYS,
    busy = CALL_E_FORWARD_TYPE_BUSY,
    no_reply = CALL_E_FORWARD_TYPE_NO_REPLY,
    offline = CALL_E_FORWARD_TYPE_OFFLINE,
    never,
};
enum class ForwardedTo : uint32_t {
    number = CALL_E_FORWARD_DESTINATION_NUMBER,
    mailbox = CALL_E_FORWARD_DESTINATION_MAILBOX,
    nobody,
};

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
