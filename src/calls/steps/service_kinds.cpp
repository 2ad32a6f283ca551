#include "calls/steps/service_kinds.h"

#include "calls/feature_codes/code_series.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// The service may end while its step runs: the step itself causes events.
uint32_t take_step(CALL_S_CALL_SERVICE& service) {
    const uint32_t service_id = service.ulServiceID;
    const ServiceKind& kind = *service.kind;
    const ServiceTarget target = service;
    const uint32_t result = kind.step ? kind.step(target) : 0;
    if (result == 0 && kind.ends_with_step) CallServiceDestroyService(find_service(service_id));
    return result;
}

uint32_t hold_others(CALL_S_CALL_SERVICE& service) {
    return CallBasicHoldAllActiveCallExclude(service.ulMainCallID, &service.stHoldingList);
}

bool concerns(CALL_S_CALL_SERVICE& service, Party party, uint32_t id) {
    switch (party) {
        case Party::main_call:
            return service.ulMainCallID == id;
        case Party::second_call:
            return service.ulSecondCallID == id;
        case Party::held:
            return CallIDListRemove(&service.stHoldingList, id) == 0;
        case Party::last_held:
            return CallIDListRemove(&service.stHoldingList, id) == 0 && service.stHoldingList.empty();
        case Party::changing:
            return CallIDListExist(&service.stModifyList, id);
    }
    return false;
}

void react(CALL_S_CALL_SERVICE& service, uint32_t event, uint32_t call_id) {
    for (const ServiceRow& row : service.kind->rows) {
        if (row.event != event || !concerns(service, row.party, call_id)) continue;
        row.act(service, call_id);
        return;
    }
}

}  // namespace

uint32_t run_service(const ServiceKind& kind, const ServiceTarget& target) {
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(kind, &service)) return result;
    static_cast<ServiceTarget&>(*service) = target;
    const uint32_t service_id = service->ulServiceID;
    uint32_t result = 0;
    if (kind.first && !target.holds_nobody)
        if ((result = kind.first->hold(*service))) LOG_ERROR("Hold %s Call Error=0x%x", kind.first->name, result);
    if (result == 0 && service->stHoldingList.empty()) result = take_step(*service);
    if (result) CallServiceDestroyService(find_service(service_id));
    return result;
}

void CallServiceDispatchCallEvt(uint32_t event, uint32_t call_id) {
    if (event == 0 || event > CALL_E_EVT_CONF_LIST_NOTIFY_INFO) {
        LOG_ERROR("unknown call evt while dispatch!");
        return;
    }
    if (call_id == no_id) return;
    for (CALL_S_CALL_SERVICE& service : all_services())
        if (service.in_use) react(service, event, call_id);
}

void expire_service(CALL_S_CALL_SERVICE& service) {
    if (service.series) return end_code_series(service);
    CallServiceDestroyService(&service);
}

namespace service_rows {

constinit const FirstHold all_others{"All", hold_others};

void end_service(CALL_S_CALL_SERVICE& service, uint32_t) { CallServiceDestroyService(&service); }

void give_up(CALL_S_CALL_SERVICE& service, uint32_t result) {
    const ServiceTarget target = service;
    const auto tell = service.kind->give_up;
    CallServiceDestroyService(&service);
    if (tell) tell(target, result);
}

void hold_failed(CALL_S_CALL_SERVICE& service, uint32_t) { give_up(service, failed); }

void all_others_held(CALL_S_CALL_SERVICE& service, uint32_t) {
    const uint32_t service_id = service.ulServiceID, number = service.kind->number;
    const uint32_t result = take_step(service);
    if (result == 0) return;
    LOG_ERROR("service %u failed after the holds, error 0x%x", number, result);
    if (CALL_S_CALL_SERVICE* left = find_service(service_id)) give_up(*left, result);
}

}  // namespace service_rows

}  // namespace zan
