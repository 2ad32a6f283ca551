// The codes that switch a feature of the telephone system when they are dialled.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "calls/call_record.h"
#include "zan_call/accounts.h"

namespace zan {

// Features by the numbers that clients use. The even number of a pair switches off what the odd one switches on.
enum IptServiceType : uint32_t {
    ipt_do_not_disturb_on = 1,
    ipt_do_not_disturb_off = 2,
    ipt_call_waiting_on = 3,
    ipt_call_waiting_off = 4,
    ipt_alert_silence_on = 7,
    ipt_alert_silence_off = 8,
    ipt_privacy_on = 9,
    ipt_privacy_off = 10,
    ipt_unpark = 13,
    ipt_first_forward = 17,
    ipt_last_forward = 32,
    ipt_register_call_back = 35,
    ipt_cancel_call_back = 36,
    ipt_group_pickup = 37,
    ipt_directed_pickup = 38,
    ipt_dicf_on = 40,
    ipt_dicf_off = 41,
    ipt_absent_on = 42,
    ipt_absent_off = 43,
    ipt_trace_malicious_call = 44,
    ipt_barring_on = 45,
    ipt_barring_off = 46,
    ipt_hunt_group = 50,
    ipt_none = 53,
};

inline bool is_barring(uint32_t ipt_type) { return ipt_type == ipt_barring_on || ipt_type == ipt_barring_off; }

// A feature that is switched by dialling its code.
struct Feature {
    uint32_t type;
    uint32_t right;
    bool switches_on;
    std::string (*rest_of_code)(const Feature& feature, const call_s_ipt_data& request);  // may be null
};
const Feature* find_feature(uint32_t ipt_type);  // null: calls of this type dial no code

// "" when there is no such feature, or the account may not use it.
std::string feature_code(uint32_t account, const call_s_ipt_data& request);

// From now on the call only dials a code, and tells what became of it.
void dedicate(Call& call, const call_s_ipt_data& request);

// The result of each account, for the client that asked. One that was switched is a success.
void tell_batch_result(const call_s_ipt_data& request, std::span<const uint32_t> results);

// Forwarding has eight features: four kinds, to a number or to the voice mailbox.
struct ForwardKind {
    uint32_t kind = 4;         // 0 always, 1 on busy, 2 no reply, 3 offline
    uint32_t destination = 2;  // 0 a number, 1 the voice mailbox
    uint32_t off = 2;          // 0 switched on, 1 switched off

    bool operator==(const ForwardKind&) const = default;
};
ForwardKind forward_kind_of(uint32_t ipt_type);
uint32_t ipt_type_of(const ForwardKind& forward);
uint32_t service_right_of(const ForwardKind& forward);  // all ones: none

// "" when the account lacks the right.
std::string code_to_forward(const call_s_forward_info& setting);

}  // namespace zan
