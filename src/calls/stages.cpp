/*
 * Leads a call through a stage: the tables are walked in the order use_stages was given, and each
 * row for that stage that concerns the call acts. A Walk counts the stages running inside one
 * another, so that a call ended by a row keeps its record until the outermost one leaves.
 */
#include "calls/stages.h"

#include "calls/call_record.h"

namespace zan {
namespace {

std::span<const StageTable> tables_in_order;

// Keeps the record of a call in its place until everyone who walks its stages has left.
class Walk {
public:
    explicit Walk(Call& call) : call_(call) { ++call_.running_stages; }
    ~Walk() {
        // A row may run another stage: the inner Walk leaves at 1 and touches nothing, the outer
        // at 0 empties the ended call.
        if (--call_.running_stages == 0 && !call_.in_use) call_ = {};
    }
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

private:
    Call& call_;
};

}  // namespace

void use_stages(std::span<const StageTable> tables) { tables_in_order = tables; }

Result run_stage(Call& call, CallStage stage, const StageArgument& argument) {
    const Walk walk(call);
    for (const StageTable& table : tables_in_order) {
        for (const StageRow& row : table) {
            if (row.stage != stage || (row.concerns && !row.concerns(call))) continue;
            const uint32_t result = row.act(call, argument);
            // in_use comes first, because the row may just have ended the call.
            if (!call.in_use || row.mode == AfterRow::stop) return result;
            if (row.mode == AfterRow::stop_on_error && result) return result;
        }
    }
    return 0;
}

}  // namespace zan
