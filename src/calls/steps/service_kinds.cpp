/*
 * Moves a service on from its holds to its step. run_service creates it and has the other calls
 * held; if the list of holds stays empty the step follows at once, otherwise the service waits for
 * events. tell_services offers each event to the services in use, whose rows decide what happens.
 * As a step or a row may end the service, the code works with saved ids and copies and looks the
 * record up again.
 */
#include "calls/steps/service_kinds.h"

#include "calls/feature_codes/code_series.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// The service may end while its step runs: the step itself causes events.
Result take_step(CallService& service) {
    const uint32_t service_id = service.id;
    const ServiceKind& kind = *service.kind;
    // The step gets a copy, which stays whole even if its own events clear the record.
    const ServiceTarget target = service;
    const uint32_t result = kind.step ? kind.step(target) : 0;
    // Looked up by id, since the step may have ended the service already; null is accepted.
    if (result == 0 && kind.ends_with_step) destroy_service(find_service(service_id));
    return result;
}

Result hold_others(CallService& service) { return hold_active_calls_except(service.main_call, &service.holding); }

bool concerns(CallService& service, Party party, uint32_t id) {
    switch (party) {
        case Party::main_call:
            return service.main_call == id;
        case Party::second_call:
            return service.second_call == id;
        case Party::held:
            // remove_call answers 0 when the call was in the list, and has then taken it out.
            return remove_call(&service.holding, id) == 0;
        case Party::last_held:
            // Takes the call out even if others remain and the row doesn't act. With two calls in
            // the list, only the event about the second one gets through.
            return remove_call(&service.holding, id) == 0 && service.holding.empty();
        case Party::changing:
            return contains_call(&service.modifying, id);
    }
    return false;
}

void react(CallService& service, uint32_t event, uint32_t call_id) {
    // It was answered a moment before this operation began.
    if (event == CALL_E_EVT_CALL_CONNECTED && contains_call(&service.holding, call_id)) {
        // The call can be held only now. If that is accepted, it stays in the list and the service
        // waits for the answer; if not, the rows hear of a failed hold instead.
        if (for_call<hold_call>(call_id, HoldType::hold) == 0) return;
        event = CALL_E_EVT_CALL_HOLD_FAILED;
    }
    for (const ServiceRow& row : service.kind->rows) {
        if (row.event != event || !concerns(service, row.party, call_id)) continue;
        row.act(service, call_id);
        // Later rows aren't asked, as the service may have ended.
        return;
    }
}

}  // namespace

Result run_service(const ServiceKind& kind, const ServiceTarget& target) {
    CallService* service = nullptr;
    if (const uint32_t result = create_service(kind, &service)) return result;
    // Fills in the target alone and leaves the id and the kind from create_service untouched.
    static_cast<ServiceTarget&>(*service) = target;
    const uint32_t service_id = service->id;
    uint32_t result = 0;
    if (kind.first && !target.holds_nobody)
        if ((result = kind.first->hold(*service))) LOG_ERROR("Hold %s Call Error=0x%x", kind.first->name, result);
    // If calls are left in the list, 0 is returned before the step has been taken; a later event
    // has to bring it about.
    if (result == 0 && service->holding.empty()) result = take_step(*service);
    // Whoever called gets the error as the result, so nothing is told through give_up.
    if (result) destroy_service(find_service(service_id));
    return result;
}

void tell_services(uint32_t event, uint32_t call_id) {
    if (event == 0 || event > CALL_E_EVT_CONF_LIST_NOTIFY_INFO) {
        LOG_ERROR("unknown call evt while dispatch!");
        return;
    }
    // An unset main or second call is no_id too and would seem to be meant.
    if (call_id == no_id) return;
    for (CallService& service : all_services())
        if (service.in_use) react(service, event, call_id);
}

void give_up_waiting_services() {
    for (CallService& service : all_services())
        if (service.in_use && service.kind->step && !service.kind->lets_others_start && !service.holding.empty())
            service_rows::give_up(service, service_rows::failed);
}

void expire_service(CallService& service) {
    // A series of codes has its own way to end; other services are simply cleared, without a call
    // to give_up.
    if (service.series) return end_code_series(service);
    destroy_service(&service);
}

namespace service_rows {

constinit const FirstHold all_others{"All", hold_others};

void end_service(CallService& service, uint32_t) { destroy_service(&service); }

void give_up(CallService& service, uint32_t result) {
    // Read before the service is destroyed, which clears the target and the kind.
    const ServiceTarget target = service;
    const auto tell = service.kind->give_up;
    destroy_service(&service);
    if (tell) tell(target, result);
}

void hold_failed(CallService& service, uint32_t) { give_up(service, failed); }

void all_others_held(CallService& service, uint32_t) {
    // Saved for the lookup and the log, because the step may clear the service.
    const uint32_t service_id = service.id, number = service.kind->number;
    const uint32_t result = take_step(service);
    if (result == 0) return;
    LOG_ERROR("service %u failed after the holds, error 0x%x", number, result);
    // Told only if the failed step left the service in place.
    if (CallService* left = find_service(service_id)) give_up(*left, result);
}

}  // namespace service_rows

}  // namespace zan
