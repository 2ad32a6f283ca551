// What a feature says of its operation: whom it holds first, what it does then, and which events move it on.
#pragma once

#include <span>

#include "calls/steps/service_blocks.h"
#include "common/result.h"

namespace zan {

// Whom an event must be about to concern a service.
enum class Party {
    main_call,
    second_call,
    held,       // one of the calls being held or brought back; it leaves the list
    last_held,  // the same, but only when nobody is left to wait for
    changing,   // one of the calls that are given another codec
};

struct ServiceRow {
    uint32_t event;
    Party party;
    void (*act)(CallService& service, uint32_t call_id);  // may end the service
};

// The calls that have to wait before the step.
struct FirstHold {
    const char* name;  // in the log
    Result (*hold)(CallService& service);
};

struct ServiceKind {
    uint32_t number;  // in the log
    const FirstHold* first = nullptr;
    // The operation itself, once they are held.
    Result (*step)(const ServiceTarget& target) = nullptr;
    bool ends_with_step = true;
    // What becomes of it when a hold or the step failed, and the one who asked has gone.
    void (*give_up)(const ServiceTarget& target, uint32_t result) = nullptr;
    std::span<const ServiceRow> rows;
    bool lets_others_start = false;
};

// Holds whom it must and takes the step: now when nobody talks, else when every hold has answered. Then the outcome
// arrives as an event. A failure ends the service.
Result run_service(const ServiceKind& kind, const ServiceTarget& target);

// Somebody calls for help: what waits until others are held doesn't happen any more.
void give_up_waiting_services();

// Ends a service that waited too long; what it has reached is told first.
void expire_service(CallService& service);

// What the rows of several features do.
namespace service_rows {

constexpr uint32_t failed = 1;

extern const FirstHold all_others;

void end_service(CallService& service, uint32_t call_id);
void hold_failed(CallService& service, uint32_t call_id);
void all_others_held(CallService& service, uint32_t call_id);  // takes the step

// Tells the one who asked.
void give_up(CallService& service, uint32_t result);

}  // namespace service_rows

}  // namespace zan
