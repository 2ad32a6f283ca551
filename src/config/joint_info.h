// A desk phone and a PC client on one account: what each SIP account remembers of the pairing.
#pragma once

#include <cstdint>
#include <string>

#include "common/result.h"

namespace zan {

struct JointInfo {
    char pc_number[256] = {};  // as a portal or the paired PC itself has said
    bool on = false;

    // Click-to-dial and the binding stand in the first record only.
    uint32_t local_ctd_call = 0;
    uint32_t far_ctd_call = 0;
    char ctd_number[256] = {};
    uint32_t binder_product_type = 0;
    uint32_t binder_on = 0;
    char binder_name[256] = {};
};

namespace config {

// One record for each SIP account.
JointInfo* joint_info();

bool joint_is_on(uint32_t account);
bool phone_joint_is_on(uint32_t account);

bool is_paired_with_phone();  // as a PC client

// By which the phone and the servers know the user's PC.
std::string number_of_pc(uint32_t account);

// `pc_number` is needed when a phone turns the joint on.
Result set_joint(uint32_t account, bool on, const char* pc_number);

}  // namespace config

}  // namespace zan
