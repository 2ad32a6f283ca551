/*
 * Remembers for each SIP account whether a phone and a PC are paired, and works out the number of
 * the PC. The records stand in one array for the whole process; joint_of hands one out only when
 * the account has SIP settings. What set_joint writes is what joint_is_on and number_of_pc read
 * later.
 */
#include "config/joint_info.h"

#include <array>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan::config {

namespace {

constexpr uint32_t pc_client = 1;

// Pairings outlive a restart of the service within one process.
std::array<JointInfo, account_count> joints;

JointInfo* joint_of(uint32_t account) {
    if (sip_account(account)) return &joints[account];
    LOG_ERROR("Get sip account config fail, accountID:%u", account);
    return nullptr;
}

}  // namespace

JointInfo* joint_info() { return joints.data(); }

bool joint_is_on(uint32_t account) {
    const JointInfo* joint = joint_of(account);
    return joint && joint->on;
}

// The product is checked first, so other products don't cause the error that joint_of logs for an
// unknown account.
bool phone_joint_is_on(uint32_t account) { return is_desk_phone(account) && joint_is_on(account); }

bool is_paired_with_phone() { return joints[0].binder_product_type == pc_client && joints[0].on; }

std::string number_of_pc(uint32_t account) {
    const SipAccountSettings* settings = sip_account(account);
    if (!settings) return {};
    const std::string_view set = text_of(settings->account.joint_number), told = text_of(joints[account].pc_number);
    // On a PC the portal has the first word, on a phone its client.
    for (const std::string_view number : is_desk_phone(account) ? std::array{set, told} : std::array{told, set})
        if (!number.empty()) return std::string(number);
    // With neither number known, the account's own number gets a suffix: "8001" becomes "8001pc".
    return std::string(text_of(settings->account.auth.number)) + "pc";
}

Result set_joint(uint32_t account, bool on, const char* pc_number) {
    JointInfo* joint = joint_of(account);
    if (!joint) return CALL_E_ERR_SIPID_NOEXIST;
    if (is_desk_phone(account)) {
        if (on && !pc_number) {
            LOG_ERROR("pstJointCmd NULL");
            return CALL_E_ERR_PARAM_ERROR;
        }
        // Turning the joint off also forgets the number, so number_of_pc can't return it later.
        // Other products skip this block, and their pc_number is ignored.
        copy_text(joint->pc_number, on ? pc_number : "");
    }
    joint->on = on;
    return 0;
}

}  // namespace zan::config
