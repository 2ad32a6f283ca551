// Several features, or one on several accounts: their codes are dialled one after the other.
#pragma once

#include <string>
#include <vector>

#include "calls/steps/operation_kinds.h"
#include "common/result.h"
#include "zan_call/accounts.h"

namespace zan {

struct FeatureSwitch {
    uint32_t account = 0;
    call_s_ipt_data request{};
    uint32_t result = 1;  // 0: the telephone system has taken it
};

struct CodeSeries {
    std::vector<FeatureSwitch> switches;
    size_t place = 0;
    std::string (*code_of)(const FeatureSwitch& feature) = nullptr;  // "": it can't be switched
    void (*tell)(const CodeSeries& series) = nullptr;                // after the last one
};

// What can't be dialled counts as failed, and the next one follows.
Result start_code_series(const OperationKind& kind, CodeSeries series);
void end_code_series(Operation& operation);
// Nobody dials them any more; who asked for them hears so.
void give_up_waiting_batches();

// Whatever the answer was, the next code follows when the call is gone.
extern const OperationRow code_series_rows[2];

}  // namespace zan
