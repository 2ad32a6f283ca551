// Operations that take several steps: what each one is about and which calls it still waits for.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "calls/call_record.h"
#include "calls/steps/call_id_list.h"
#include "common/calls_of_account.h"
#include "common/result.h"
#include "platform/timers/timers.h"

namespace zan {

// What an operation is about.
struct OperationTarget {
    uint32_t main_call = no_id;
    uint32_t second_call = no_id;  // the transfer's target
    std::string number{};
    HoldType hold_type = HoldType::resume;
    bool holds_nobody = false;  // the step comes at once, whoever talks
    uint32_t conference = 0;    // on a server, where the main call goes
};

struct CodeSeries;
struct OperationKind;

struct Operation : OperationTarget {
    bool in_use = false;
    uint32_t id = 0;
    const OperationKind* kind = nullptr;
    timers::milliseconds created{};
    CallIdList holding;    // asked to hold or to come back
    CallIdList modifying;  // asked for another codec
    std::shared_ptr<CodeSeries> series;
};

Result start_operations();
void stop_operations();

Result create_operation(const OperationKind& kind, Operation** operation);
void destroy_operation(Operation* operation);

std::span<Operation> all_operations();  // with the free places

// By its id, after anything that may have ended it. Null: it has.
Operation* find_operation(uint32_t operation_id);

// The one that keeps others from starting. Null: there is none.
Operation* running_operation();
// Codes that are dialled one after the other keep only the next ones waiting: a slow server keeps nobody from talking.
Operation* running_code_series();

}  // namespace zan
