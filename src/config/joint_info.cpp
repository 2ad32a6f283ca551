#include "config/joint_info.h"

#include <algorithm>
#include <array>
#include <span>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan::config {

namespace {

constexpr uint32_t pc_client = 1;
constexpr uint32_t last_line = 24;

// Pairings outlive a restart of the service within one process.
std::array<JointInfo, account_count> joints;
std::array<SecondLineCall, account_count> second_line;

JointInfo* joint_of(uint32_t account) {
    if (sip_account(account)) return &joints[account];
    LOG_ERROR("Get sip account config fail, accountID:%u", account);
    return nullptr;
}

bool pc_session_is(std::initializer_list<uint32_t> states) {
    return is_paired_with_phone() && std::ranges::find(states, joints[0].session_state) != states.end();
}

}  // namespace

JointInfo* joint_info() { return joints.data(); }

Result get_joint_line(uint32_t account, uint32_t* line) {
    const JointInfo* joint = joint_of(account);
    if (!joint || !line) return 1;
    *line = joint->line_id;
    return 0;
}

bool joint_is_on(uint32_t account) {
    const JointInfo* joint = joint_of(account);
    return joint && joint->on && joint->line_id <= last_line;
}

bool phone_joint_is_on(uint32_t account) { return is_desk_phone(account) && joint_is_on(account); }

bool is_paired_with_phone() { return joints[0].binder_product_type == pc_client && joints[0].on; }
bool is_paired_and_local() { return pc_session_is({joint_switched_to_local}); }

Result set_joint(uint32_t account, bool on, const char* pc_number) {
    JointInfo* joint = joint_of(account);
    if (!joint) return CALL_E_ERR_SIPID_NOEXIST;
    if (is_desk_phone(account)) {
        if (on && !pc_number) {
            LOG_ERROR("pstJointCmd NULL");
            return CALL_E_ERR_PARAM_ERROR;
        }
        copy_text(joint->pc_number, on ? pc_number : "");
    }
    joint->on = on;
    return 0;
}

Result set_joint_right(uint32_t account, uint32_t right) {
    JointInfo* joint = joint_of(account);
    if (!joint) return 1;
    joint->right = right;
    return 0;
}

}  // namespace zan::config
