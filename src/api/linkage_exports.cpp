// A PC and a desk phone on one account: nobody does that yet.

#include "service/client_work.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_joint_setting(uint32_t, uint32_t, const char*) { return not_built(); }
uint32_t zan_call_joint_start() { return not_built(); }
uint32_t zan_call_joint_stop() { return not_built(); }
uint32_t zan_call_joint_switch() { return not_built(); }
uint32_t zan_call_joint_uptoconference() { return not_built(); }
uint32_t zan_call_joint_conf_result(uint32_t) { return not_built(); }
uint32_t zan_call_joint_sync_ipt_service(uint32_t, uint32_t) { return not_built(); }
uint32_t zan_call_ctd_get_list() { return not_built(); }
