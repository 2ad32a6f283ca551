// Runs the stages of calls: one table of rows for all of them.
#include "calls/call_record.h"
#include "calls/stages.h"

namespace zan {
namespace {

// Features fill it before main begins.
std::vector<StageRow>& rows_of_all() {
    static std::vector<StageRow> rows;
    return rows;
}

// Keeps the record of a call in its place until everyone who walks its stages has left.
class Walk {
public:
    explicit Walk(Call& call) : call_(call) {
        ++call_.stages.running;
        call_.stages.done.resize(rows_of_all().size());
    }
    ~Walk() {
        if (--call_.stages.running == 0 && !call_.in_use) call_ = {};
    }
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

private:
    Call& call_;
};

}  // namespace

void join_stages(std::span<const StageRow> rows) {
    rows_of_all().insert(rows_of_all().end(), rows.begin(), rows.end());
}

void lead_stages(std::span<const StageRow> rows) {
    rows_of_all().insert(rows_of_all().begin(), rows.begin(), rows.end());
}

Result run_stage(Call& call, CallStage stage, const StageArgument& argument) {
    const Walk walk(call);
    const std::vector<StageRow>& all_rows = rows_of_all();
    for (size_t i = 0; i < all_rows.size(); ++i) {
        const StageRow& row = all_rows[i];
        if (row.stage != stage || (row.concerns && !row.concerns(call))) continue;
        const uint32_t result = row.act(call, argument);
        if (!call.in_use) return result;
        call.stages.done[i] = result == 0;
        if (row.mode == AfterRow::stop) return result;
        if (row.mode == AfterRow::undo_on_error && result) {
            undo_stage(call, stage);
            return result;
        }
    }
    return 0;
}

void undo_stage(Call& call, CallStage stage) {
    const Walk walk(call);
    const std::vector<StageRow>& all_rows = rows_of_all();
    for (size_t i = 0; i < all_rows.size() && call.in_use; ++i) {
        if (all_rows[i].stage != stage || !call.stages.done[i] || !all_rows[i].undo) continue;
        call.stages.done[i] = false;
        all_rows[i].undo(call);
    }
}

void undo_all_stages(Call& call) {
    for (uint32_t stage = 0; stage < stage_count && call.in_use; ++stage)
        undo_stage(call, static_cast<CallStage>(stage));
}

}  // namespace zan
