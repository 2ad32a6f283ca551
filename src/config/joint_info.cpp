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

template <typename Matches>
uint32_t find_second_line(SecondLineCall** call, Matches matches) {
    const auto found = std::ranges::find_if(second_line, matches);
    if (!call || found == second_line.end()) return 1;
    *call = &*found;
    return 0;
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

uint32_t CallConfigIsJointLine(uint32_t account, uint32_t line, uint32_t other) {
    const CALL_S_JOINT_INFO* joint = joint_of(account);
    return joint && line <= last_line && other == 0 && joint->line_id == line;
}

const char* CallConfigGetPCNum(uint32_t account) {
    const CALL_S_JOINT_INFO* joint = joint_of(account);
    return joint ? joint->pc_number : nullptr;
}

uint32_t CallConfigJointGetJointUserNum(uint32_t account, char* number, uint32_t size) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    if (!own || !number || size == 0) {
        LOG_ERROR("CallConfigJointGetJointUserNum, pacJointUserNum is null,LEN [%u]", size);
        return 1;
    }
    copy_text(number, size, text_of(own->account.joint_number));
    return 0;
}

uint32_t CallConfigIsPCJoint() { return joints[0].binder_product_type == pc_client && joints[0].on; }
uint32_t CallConfigIsPCJointIdleSession() { return pc_session_is({joint_idle}); }
uint32_t CallConfigIsPCJointLocalSession() { return pc_session_is({joint_local, joint_switched_to_local}); }
uint32_t CallConfigIsPCJointRemoteSession() { return pc_session_is({joint_remote, joint_switched_to_remote}); }
uint32_t CallConfigIsPCJointAndSwtichLocal() { return pc_session_is({joint_switched_to_local}); }
uint32_t CallConfigIsPCJointAndSwtichRemote() { return pc_session_is({joint_switched_to_remote}); }
uint32_t CallConfigGetJointSessionState() { return joints[0].session_state; }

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

uint32_t CallConfigSetJointBinderInfo(uint32_t account, uint32_t on, const char* name) {
    if (account != 0) LOG_WARNING("ulAccountId != 0");
    if (!name) return CALL_E_ERR_PARAM_ERROR;
    joints[0].binder_product_type = CallConfigGetProductType(account);
    joints[0].binder_on = on;
    if (on) copy_text(joints[0].binder_name, name);
    return 0;
}

uint32_t CallConfigUpdateJointRightBySipAccountID(uint32_t account, uint32_t right) {
    CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint) return 1;
    joint->right = right;
    return 0;
}

uint32_t CallConfigUpdateJointNumBySipAccountID(uint32_t account, const char* joint_number, const char* pc_number) {
    CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint || !joint_number || !pc_number) return 1;
    copy_text(joint->joint_number, joint_number);
    copy_text(joint->pc_number, pc_number);
    return 0;
}

uint32_t CallConfigSetCallInfoBeforeJointStart(uint32_t account, const uint32_t (*calls)[24]) {
    CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint || !calls) return CALL_E_ERR_SIPID_NOEXIST;
    std::ranges::copy(*calls, joint->calls_before);
    return 0;
}

uint32_t CallConfigDelCallInfoBeforeJointStart(uint32_t account, uint32_t call) {
    CALL_S_JOINT_INFO* joint = joint_of(account);
    if (!joint) return CALL_E_ERR_SIPID_NOEXIST;
    std::ranges::replace(joint->calls_before, call, 0U);
    return 0;
}

uint32_t CallConfigCheckIfCallBeforeJointStart(uint32_t account, uint32_t call) {
    if (account >= account_count) return 1;
    const CALL_S_JOINT_INFO* joint = joint_of(account);
    return joint && std::ranges::find(joint->calls_before, call) != std::end(joint->calls_before);
}

uint32_t CallCofigFindSecordLineCallNoUsed(SecondLineCall** call) {
    return find_second_line(call, [](const SecondLineCall& known) { return !known.in_use; });
}

uint32_t CallCofigFindSecordLineCallBySeqNum(const char* number, SecondLineCall** call) {
    return find_second_line(call, [&](const SecondLineCall& known) {
        return known.in_use && text_of(known.number) == text_or_empty(number);
    });
}

uint32_t CallCofigFindSecordLineCallByConfID(const char* conference_id, SecondLineCall** call) {
    return find_second_line(call, [&](const SecondLineCall& known) {
        return known.in_use && text_of(known.conference_id) == text_or_empty(conference_id);
    });
}

uint32_t CallCofigIsSecordLineCallInfoExist(uint32_t call_id, const char* number, SecondLineCall** call) {
    return find_second_line(call, [&](const SecondLineCall& known) {
               return known.in_use && known.call_id == call_id && text_of(known.number) == text_or_empty(number);
           }) == 0;
}

uint32_t CallCofigSetSecordLineCall(uint32_t call_id, const char* number, const char* conference_id) {
    if (!number || !conference_id) {
        LOG_ERROR("pszCallNum is Null PTR");
        return 1;
    }
    SecondLineCall* call = nullptr;
    if (!CallCofigIsSecordLineCallInfoExist(call_id, number, &call)) {
        if (CallCofigFindSecordLineCallNoUsed(&call) != 0) return 1;
        *call = {};
        call->in_use = 1;
        call->call_id = call_id;
        copy_text(call->number, number);
    }
    if (*conference_id) copy_text(call->conference_id, conference_id);
    return 0;
}

void CallCofigDestroyAllSecordLineCall() { second_line = {}; }

}  // namespace zan
