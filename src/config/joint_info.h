// A desk phone and a PC client on one account: what each SIP account remembers of the pairing.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

enum JointSession : uint32_t {
    joint_idle = 0,
    joint_remote = 1,
    joint_local = 2,
    joint_switched_to_remote = 3,
    joint_switched_to_local = 4,
};

struct JointInfo {
    uint32_t right = 0;
    char joint_number[256] = {};
    char pc_number[256] = {};
    bool on = false;
    uint32_t line_id = 0;
    uint32_t calls_before[24] = {};

    // Click-to-dial and the binding stand in the first record only.
    uint32_t local_ctd_call = 0;
    uint32_t far_ctd_call = 0;
    char ctd_number[256] = {};
    uint32_t invite_chairman = 0;
    uint32_t binder_product_type = 0;
    uint32_t binder_on = 0;
    char binder_name[256] = {};
    uint32_t session_state = joint_idle;
};

namespace config {

// One record for each SIP account.
JointInfo* joint_info();

Result get_joint_line(uint32_t account, uint32_t* line);
bool joint_is_on(uint32_t account);
bool phone_joint_is_on(uint32_t account);
int32_t joint_call_line(uint32_t account);  // -1: the joint is off or its line busy

// Paired with a desk phone as a PC client; and where the session runs.
bool is_paired_with_phone();
bool is_paired_and_local();

// `pc_number` is needed when a phone turns the joint on.
Result set_joint(uint32_t account, bool on, const char* pc_number);
Result set_joint_right(uint32_t account, uint32_t right);

}  // namespace config

// Calls that the paired device announced, with their number and conference.
struct SecondLineCall {
    uint32_t call_id = 0;
    uint32_t in_use = 0;
    char number[256] = {};
    char conference_id[256] = {};
};

}  // namespace zan
