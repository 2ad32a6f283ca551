// What a feature says of its operation: whom it holds first, what it does then, and which events move it on.
#pragma once

#include <span>

#include "calls/steps/operations.h"
#include "common/result.h"

namespace zan {

// Whom an event must be about to concern an operation.
enum class Party {
    main_call,
    second_call,
    held,       // one of the calls being held or brought back; it leaves the list
    last_held,  // the same, but only when nobody is left to wait for
    changing,   // one of the calls that are given another codec
};

struct OperationRow {
    uint32_t event;
    Party party;
    void (*act)(Operation& operation, uint32_t call_id);  // may end the operation
};

// The calls that have to wait before the step.
struct FirstHold {
    const char* name;  // in the log
    Result (*hold)(Operation& operation);
};

struct OperationKind {
    uint32_t number;  // in the log
    const FirstHold* first = nullptr;
    // The operation itself, once they are held.
    Result (*step)(const OperationTarget& target) = nullptr;
    bool ends_with_step = true;
    // What becomes of it when a hold or the step failed, and the one who asked has gone.
    void (*give_up)(const OperationTarget& target, uint32_t result) = nullptr;
    std::span<const OperationRow> rows;
    bool lets_others_start = false;
};

// Holds whom it must and takes the step: now when nobody talks, else when every hold has answered, or a moment has
// passed without an answer. Then the outcome arrives as an event. A failure ends the operation.
Result run_operation(const OperationKind& kind, const OperationTarget& target);

// The calls in its list have been asked to wait, and nobody waits for their answers. Whoever refuses is held on this
// side alone.
extern const OperationKind putting_aside;

// The user asks for something else meanwhile: what only waits for far ends to answer a hold or a codec is done now.
void stop_waiting_for_answers();

// Its far end can't be reached: what the user wants to do beside this call doesn't wait for the hold any longer.
void stop_waiting_for_hold(uint32_t call_id);

// Somebody calls for help: what waits until others are held doesn't happen any more either, nobody is fetched for a
// conference, and no more codes are dialled; who asked for the features hears so.
void give_up_waiting_operations();

// Ends an operation that waited too long; what it has reached is told first.
void expire_operation(Operation& operation);

// What the rows of several features do.
namespace operation_rows {

constexpr uint32_t failed = 1;

extern const FirstHold all_others;

void end_operation(Operation& operation, uint32_t call_id);
void hold_failed(Operation& operation, uint32_t call_id);
void all_others_held(Operation& operation, uint32_t call_id);  // takes the step

// Tells the one who asked.
void give_up(Operation& operation, uint32_t result);

}  // namespace operation_rows

}  // namespace zan
