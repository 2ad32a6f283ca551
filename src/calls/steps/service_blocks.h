// Operations that take several steps: what each one is about and which calls it still waits for.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "calls/call_record.h"
#include "calls/steps/call_id_list.h"
#include "common/calls_of_account.h"
#include "platform/timers/timers.h"

namespace zan {

// What an operation is about.
struct ServiceTarget {
    uint32_t ulMainCallID = no_id;
    uint32_t ulSecondCallID = no_id;  // the transfer's target, or the call that replaces the main one
    std::string acServiceNumber{};
    HoldType hold_type = CALL_E_HOLD_UNHOLD;
    bool holds_nobody = false;  // the step comes at once, whoever talks
    bool replaces_conferee = false;
};

struct CodeSeries;
struct ServiceKind;

struct CALL_S_CALL_SERVICE : ServiceTarget {
    bool in_use = false;
    uint32_t ulServiceID = 0;
    const ServiceKind* kind = nullptr;
    timers::milliseconds created{};
    CallIDList stHoldingList;  // asked to hold or to come back
    CallIDList stModifyList;   // asked for another codec
    std::shared_ptr<CodeSeries> series;
};

uint32_t CallServiceInit();
void CallServiceDeinit();

uint32_t CallServiceCreateService(const ServiceKind& kind, CALL_S_CALL_SERVICE** service);
void CallServiceDestroyService(CALL_S_CALL_SERVICE* service);

std::span<CALL_S_CALL_SERVICE> all_services();  // with the free places

// By its id, after anything that may have ended it. Null: it has.
CALL_S_CALL_SERVICE* find_service(uint32_t service_id);

// 1 with the service that keeps others from starting.
uint32_t CallServiceIsServiceRunning(CALL_S_CALL_SERVICE** running);

}  // namespace zan
