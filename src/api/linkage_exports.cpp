// A PC and a desk phone on one account.

#include "linkage/click_to_dial.h"
#include "linkage/linked_conference.h"
#include "linkage/pairing.h"
#include "linkage/steering.h"
#include "linkage/voice.h"
#include "service/client_work.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_joint_setting(uint32_t accountid, uint32_t has_right, const char* linkage_number) {
    return run_later<linkage::allow_pairing>(accountid, linkage_number ? has_right : false,
                                             linkage_number ? linkage_number : "");
}

uint32_t zan_call_joint_start() { return run_later<linkage::start_pairing>(); }
uint32_t zan_call_joint_stop() { return run_later<linkage::stop_pairing>(); }
uint32_t zan_call_joint_switch() { return run_later<linkage::move_voice>(); }
uint32_t zan_call_joint_uptoconference() { return run_later<linkage::make_conference>(); }
uint32_t zan_call_joint_conf_result(uint32_t result) { return run_later<linkage::tell_outcome>(result); }

uint32_t zan_call_joint_sync_ipt_service(uint32_t account, uint32_t service) {
    return run_later<linkage::tell_service>(account, service);
}

uint32_t zan_call_ctd_get_list() { return run_later<linkage::ask_for_own_numbers>(); }
