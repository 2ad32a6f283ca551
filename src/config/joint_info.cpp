#include "config/joint_info.h"

#include <algorithm>
#include <array>
#include <span>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr uint32_t desk_phone = 0, pc_client = 1;
constexpr uint32_t last_line = 24;

// Pairings outlive a restart of the service within one process.
std::array<CALL_S_JOINT_INFO, account_count> joints;
std::array<SecondLineCall, account_count> second_line;

CALL_S_JOINT_INFO* joint_of(uint32_t account) {
    if (CallConfigGetSipAccount(account)) return &joints[account];
    LOG_ERROR("Get sip account config fail, accountID:%u", account);
    return nullptr;
}

bool pc_session_is(std::initializer_list<uint32_t> states) {
    return CallConfigIsPCJoint() && std::ranges::find(states, joints[0].session_state) != states.end();
}

}  // namespace

CALL_S_JOINT_INFO* CallConfigGetJointInfo() { return joints.data(); }

uint32_t CallConfigGetJointLineID(uint32_t account, uint32_t* line) {
    const CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint || !line) return 1;
    *line = joint->line_id;
    return 0;
}

uint32_t CallConfigCheckIfJointOn(uint32_t account) {
    const CALL_S_JOINT_INFO* joint = joint_of(account);
    return joint && joint->on == 1 && joint->line_id <= last_line;
}

uint32_t CallConfigCheckIfPhoneJointOn(uint32_t account) {
    return CallConfigGetProductType(account) == desk_phone && CallConfigCheckIfJointOn(account);
}

uint32_t CallConfigIsPCJoint() { return joints[0].binder_product_type == pc_client && joints[0].on; }
uint32_t CallConfigIsPCJointAndSwtichLocal() { return pc_session_is({joint_switched_to_local}); }

uint32_t CallConfigJointSetting(uint32_t account, uint32_t on, const char* pc_number) {
    CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint) return CALL_E_ERR_SIPID_NOEXIST;
    if (CallConfigGetProductType(account) == desk_phone) {
        if (on == 1 && !pc_number) {
            LOG_ERROR("pstJointCmd NULL");
            return CALL_E_ERR_PARAM_ERROR;
        }
        copy_text(joint->pc_number, on == 1 ? pc_number : "");
    }
    joint->on = on != 0;
    return 0;
}

uint32_t CallConfigUpdateJointRightBySipAccountID(uint32_t account, uint32_t right) {
    CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint) return 1;
    joint->right = right;
    return 0;
}

}  // namespace zan
