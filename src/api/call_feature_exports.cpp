// Parking, pickup, call-back on busy, shared lines, and recording on the server.

#include "api/request_frame.h"
#include "common/text.h"
#include "zan_call/calls.h"

using namespace zan;

uint32_t zan_call_callpark(uint32_t callid) { return ask(CALL_E_MSG_SET_CALLPARK, {callid}); }

uint32_t zan_call_direct_callpark(uint32_t callid, const char* park_number) {
    return ask(CALL_E_MSG_SET_DIRECTCALLPARK, {callid}, {park_number, CALL_E_ERR_MESSAGE_ERROR});
}

uint32_t zan_call_get_callpark(uint32_t callid, uint32_t call_type, const char* park_number) {
    return ask(CALL_E_MSG_GET_CALLPARK, {callid, call_type}, park_number);
}

uint32_t zan_call_callback(uint32_t accountid, const char* callee_number) {
    return ask(CALL_E_MSG_REGISTER_CALLBACK, {accountid}, callee_number);
}

uint32_t zan_call_cancel_callback(uint32_t accountid, const char* callee_number) {
    return ask(CALL_E_MSG_UNREGISTER_CALLBACK, {accountid}, callee_number);
}

uint32_t zan_call_group_pickup(uint32_t callid, uint32_t call_type) {
    return ask(CALL_E_MSG_GROUP_PICKUP, {callid, call_type});
}

uint32_t zan_call_group_pickup_ex(uint32_t callid, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    return ask(CALL_E_MSG_GROUP_PICKUP, {callid, call_type}, ring);
}

uint32_t zan_call_point_pickup(uint32_t callid, uint32_t call_type, const char* callee_number) {
    if (!callee_number) return ask(CALL_E_MSG_DES_PICKUP, {callid, call_type}, callee_number);
    CALL_S_GROUP_RING ring{};
    copy_text(ring.ring, callee_number);
    return zan_call_point_pickup_ex(callid, call_type, &ring);
}

uint32_t zan_call_point_pickup_ex(uint32_t callid, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    return ask(CALL_E_MSG_DES_PICKUP, {callid, call_type}, ring);
}

uint32_t zan_call_server_recordcall_on(uint32_t callid) { return ask(CALL_E_MSG_RECORD_ON, {callid}); }
uint32_t zan_call_server_recordcall_off(uint32_t callid) { return ask(CALL_E_MSG_RECORD_OFF, {callid}); }

uint32_t zan_call_server_record(uint32_t callid, uint32_t second, uint32_t is_on, uint32_t third) {
    return ask(is_on ? CALL_E_MSG_RECORD_ON : CALL_E_MSG_RECORD_OFF, {callid, second, third});
}

uint32_t zan_call_SCA_sub_state(uint32_t accountid) { return ask(CALL_E_MSG_SHARELINE_SUB, {accountid}); }

uint32_t zan_call_SCA_offhook(uint32_t accountid, uint32_t lineid) {
    return ask(CALL_E_MSG_SHARELINE_PICKUP, {accountid, lineid});
}

uint32_t zan_call_SCA_onhook(uint32_t accountid, uint32_t lineid) {
    return ask(CALL_E_MSG_SHARELINE_PICKUP_UNSUB, {accountid, lineid});
}

uint32_t zan_call_SCA_retrieve(uint32_t callid) { return ask(CALL_E_MSG_SHARELINE_RETRIEVE, {callid}); }
uint32_t zan_call_SCA_insert(uint32_t callid) { return ask(CALL_E_MSG_SHARELINE_INSERT, {callid}); }
uint32_t zan_call_SCA_in_bridgeconf(uint32_t callid) { return ask(CALL_E_MSG_SHARELINE_IN_BRIDGE_CONF, {callid}); }

uint32_t zan_call_set_SCA_private(uint32_t accountid, uint32_t call_type) {
    return ask(CALL_E_MSG_SCAPRIVATE_SERVICE, {accountid, call_type});
}
