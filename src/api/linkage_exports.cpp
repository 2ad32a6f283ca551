// A PC and a desk phone on one account.

#include "api/request_frame.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_joint_setting(uint32_t accountid, uint32_t has_right, const char* linkage_number) {
    return post(CALL_E_MSG_JOINT_SETTING, {accountid, linkage_number ? has_right : 0}, text_if_any(linkage_number));
}

uint32_t zan_call_joint_start() { return post(CALL_E_MSG_START_JOINT); }
uint32_t zan_call_joint_stop() { return post(CALL_E_MSG_STOP_JOINT); }
uint32_t zan_call_joint_switch() { return post(CALL_E_MSG_PC_SWITCH); }
uint32_t zan_call_joint_uptoconference() { return post(CALL_E_MSG_PC_UPTOCONFERENCE); }
uint32_t zan_call_joint_conf_result(uint32_t result) { return post(CALL_E_MSG_PC_CONFRESULT, {result}); }

uint32_t zan_call_joint_sync_ipt_service(uint32_t first, uint32_t second) {
    return post(CALL_E_MSG_JOINT_SYNC_IPT_SERIVCE, {first, second});
}

uint32_t zan_call_ctd_get_list() { return post(CALL_E_MSG_CTD_GET_LIST); }
