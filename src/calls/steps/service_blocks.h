// Operations that take several steps: what each one is about and which calls it still waits for.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "calls/call_record.h"
#include "calls/steps/call_id_list.h"
#include "platform/timers/timers.h"

namespace zan {

enum CALL_E_SERVICE_TYPE : uint32_t {
    CALL_E_SERVICE_NEW_CALL,
    CALL_E_SERVICE_ASW_CALL,
    CALL_E_SERVICE_HOLD_CALL,
    CALL_E_SERVICE_UNHOLD_CALL,
    CALL_E_SERVICE_BLD_TRANSFER,
    CALL_E_SERVICE_ATD_TRANSFER,
    CALL_E_SERVICE_START_REPLACES_CALL,
    CALL_E_SERVICE_ASW_REPLACES_CALL,
    CALL_E_SERVICE_MOBILE_EXTEND,
    CALL_E_SERVICE_JOIN_CONF,
    CALL_E_SERVICE_HOLD_CONF,
    CALL_E_SERVICE_UNHOLD_CONF,
    CALL_E_SERVICE_NEW_SERVER_CONF,
    CALL_E_SERVICE_SERVERCONFTRANS_CALL,
    CALL_E_SERVICE_FOWARD_CALL,
    CALL_E_SERVICE_IPTCALL_BATCH,
};
constexpr uint32_t service_type_count = 16;

// What an operation is about.
struct ServiceTarget {
    uint32_t ulMainCallID = no_id;    // for the three conference results: the conference
    uint32_t ulSecondCallID = no_id;  // the transfer's target, or the call that replaces the main one
    uint32_t other_call = no_id;      // of the conference that the second call is transferred to
    std::string acServiceNumber{};
    HoldType hold_type = CALL_E_HOLD_UNHOLD;
    bool holds_nobody = false;  // the step comes at once, whoever talks
    bool replaces_conferee = false;
};

struct CodeSeries;

struct CALL_S_CALL_SERVICE : ServiceTarget {
    bool in_use = false;
    uint32_t ulServiceID = 0;
    CALL_E_SERVICE_TYPE enServiceType = CALL_E_SERVICE_NEW_CALL;
    timers::milliseconds created{};

    CallIDList stHoldingList;  // asked to hold or to come back
    CallIDList stModifyList;   // asked for another codec
    std::shared_ptr<CodeSeries> series;
};

uint32_t CallServiceCreateService(CALL_E_SERVICE_TYPE type, CALL_S_CALL_SERVICE** service);
void CallServiceDestroyService(CALL_S_CALL_SERVICE* service);

// By its id, after anything that may have ended it. Null: it has.
CALL_S_CALL_SERVICE* find_service(uint32_t service_id);

// 1 with the service that keeps others from starting. Transfers never do.
uint32_t CallServiceIsServiceRunning(CALL_S_CALL_SERVICE** running);

}  // namespace zan
