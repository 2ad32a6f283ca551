// The codes that switch a feature of the telephone system when they are dialled.
#pragma once

#include <cstdint>
#include <string>

#include "zan_call/accounts.h"

namespace zan {

// One row for each feature that is switched by dialling its code.
struct IptService {
    uint32_t enIPTServiceType;
    uint32_t ulServiceRightType;
    uint32_t bIsActiveService;  // 1: the call switches it on
    uint32_t (*build_code)(uint32_t account, const IptService& service, const call_s_ipt_data& data, char* code,
                           uint32_t size);
};
uint32_t CallBasicGetIPTService(uint32_t ipt_type, IptService* service);
uint32_t CallBasicSaveIPTServiceData(uint32_t call_id, const call_s_ipt_data* data);

// Features by the numbers that clients use. The even number of a pair switches off what the odd one switches on.
enum IptServiceType : uint32_t {
    ipt_call_waiting_on = 3,
    ipt_call_waiting_off = 4,
    ipt_unpark = 13,
    ipt_first_forward = 17,
    ipt_last_forward = 32,
    ipt_register_call_back = 35,
    ipt_cancel_call_back = 36,
    ipt_group_pickup = 37,
    ipt_directed_pickup = 38,
    ipt_barring_on = 45,
    ipt_barring_off = 46,
    ipt_hunt_group = 50,
    ipt_none = 53,
};

inline bool is_barring(uint32_t ipt_type) { return ipt_type == ipt_barring_on || ipt_type == ipt_barring_off; }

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
