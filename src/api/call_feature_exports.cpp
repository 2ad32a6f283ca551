// Parking, pickup, call-back on busy, shared lines, and recording on the server.

#include "accounts/shared_lines.h"
#include "calls/feature_codes/features.h"
#include "calls/find_call.h"
#include "calls/outgoing/special_calls.h"
#include "calls/pickup_and_park/park_and_call_back.h"
#include "calls/pickup_and_park/pickup.h"
#include "calls/recording.h"
#include "common/text.h"
#include "conferences/conferences.h"
#include "service/client_work.h"
#include "zan_call/calls.h"

using namespace zan;

namespace {

Result park_at(uint32_t call_id, const char* place) {
    const Call* call = find_call(call_id);
    return services::park(call ? call->account : 0, place);
}

Result record(uint32_t id, bool is_conference, bool on) {
    const uint32_t call_id = is_conference ? conferences::call_of(id) : id;
    return on ? for_call<record_on>(call_id) : for_call<record_off>(call_id);
}

void join_bridge(Call& call) { call.line.in_bridge = true; }

Result pick_up_any_of_group(uint32_t call_id, CallType type) {
    return for_call<services::pick_up_group>(call_id, type, nullptr);
}

}  // namespace

uint32_t zan_call_callpark(uint32_t callid) { return run<for_call<services::park_call>>(callid); }

uint32_t zan_call_direct_callpark(uint32_t callid, const char* park_number) {
    return park_number ? run<park_at>(callid, park_number) : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}

uint32_t zan_call_get_callpark(uint32_t callid, uint32_t call_type, const char* park_number) {
    return run<for_call<services::unpark_call>>(callid, call_type_of(call_type), park_number);
}

uint32_t zan_call_callback(uint32_t accountid, const char* callee_number) {
    return run<services::register_call_back>(accountid, callee_number);
}

uint32_t zan_call_cancel_callback(uint32_t accountid, const char* callee_number) {
    return run<services::cancel_call_back>(accountid, callee_number);
}

uint32_t zan_call_server_recordcall_on(uint32_t callid) { return zan_call_server_record(callid, 0, true, 0); }
uint32_t zan_call_server_recordcall_off(uint32_t callid) { return zan_call_server_record(callid, 0, false, 0); }

uint32_t zan_call_server_record(uint32_t id, uint32_t is_conference, uint32_t is_on, uint32_t) {
    return run<record>(id, is_conference, is_on);
}

uint32_t zan_call_group_pickup(uint32_t callid, uint32_t call_type) {
    return run<pick_up_any_of_group>(callid, call_type_of(call_type));
}

uint32_t zan_call_group_pickup_ex(uint32_t callid, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    return run<for_call<services::pick_up_group>>(callid, call_type_of(call_type), ring);
}

uint32_t zan_call_point_pickup(uint32_t callid, uint32_t call_type, const char* callee_number) {
    CALL_S_GROUP_RING ring{};
    copy_text(ring.ring, text_or_empty(callee_number));
    return zan_call_point_pickup_ex(callid, call_type, callee_number ? &ring : nullptr);
}

uint32_t zan_call_point_pickup_ex(uint32_t callid, uint32_t call_type, const CALL_S_GROUP_RING* ring) {
    return run<for_call<services::pick_up_colleague>>(callid, call_type_of(call_type), ring);
}

uint32_t zan_call_SCA_sub_state(uint32_t accountid) { return run<subscribe_to_shared_lines>(accountid); }
uint32_t zan_call_SCA_offhook(uint32_t accountid, uint32_t lineid) { return run<seize_line>(accountid, lineid); }
uint32_t zan_call_SCA_onhook(uint32_t accountid, uint32_t lineid) { return run<release_line>(accountid, lineid); }
uint32_t zan_call_SCA_retrieve(uint32_t callid) { return run<for_call<services::call_shared_line>>(callid); }
uint32_t zan_call_SCA_insert(uint32_t callid) { return run<for_call<services::join_shared_line>>(callid); }
uint32_t zan_call_SCA_in_bridgeconf(uint32_t callid) { return run<for_call<join_bridge>>(callid); }

uint32_t zan_call_set_SCA_private(uint32_t accountid, uint32_t call_type) {
    return run<services::switch_plain_feature>(accountid, Feature{call_type});
}
