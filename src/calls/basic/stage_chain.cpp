/*
 * Runs the rows of one stage of a call in the order they were registered, and undoes those that
 * succeeded. Each node's result links the two: running stores it, and clearing looks for 0 and
 * sets it back to 1. Rows may end the call or start further walks on it, so every walk counts
 * itself in the record and looks the id up again after each row. Rows have to be registered before
 * their stage is run.
 */
#include "calls/basic/stage_chain.h"

#include "calls/call_record.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// Keeps the record of a call in its place until everyone who walks its stages has left.
class Walk {
public:
    explicit Walk(CALL_S_BASIC_CALL& call) : call_(call) { ++call_.stages.walks; }
    ~Walk() {
        // If a row destroys its own call, callbasicDestroyBasicCall finds walks at 1 and merely
        // clears in_use; the record is emptied here when the count drops to 0.
        if (--call_.stages.walks == 0 && !call_.in_use) call_ = {};
    }
    // A copy would count down a second time for one count up.
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

private:
    CALL_S_BASIC_CALL& call_;
};

}  // namespace

uint32_t CallBasicExcuteStage(uint32_t stage, uint32_t call_id, const StageArgument& argument) {
    if (stage >= stage_count) {
        LOG_ERROR("state over flow![%u]", stage);
        return CALL_E_ERR_PARAM_ERROR;
    }
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) {
        LOG_ERROR("no call basic[0x%x]", call_id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Walk walk(*call);
    auto& nodes = call->stages.nodes;
    // By index, because a row may register more rows and the vector may move; these then still get
    // their turn.
    for (size_t i = 0; i < nodes.size(); ++i) {
        const CALL_S_STAGE_PROC& row = *nodes[i].row;
        if (row.stage != stage || !row.process) continue;
        if (row.judge && !row.judge(call_id, argument)) continue;
        const uint32_t result = row.process(call_id, argument);
        // The row has ended the call, so its result must not be stored and no later row may run.
        if (!find_call(call_id)) return result;
        nodes[i].result = result;
        if (row.mode == AfterRow::stop) return result;
        // If the first row gives 0 and the second 5, the first is undone, 5 is returned and the
        // third doesn't run. The failed row itself isn't undone.
        if (row.mode == AfterRow::undo_on_error && result) {
            CallBasicClearStage(stage, call_id);
            return result;
        }
    }
    // Failures of rows in other modes don't show here; they stay in their nodes.
    return 0;
}

void CallBasicClearStage(uint32_t stage, uint32_t call_id) {
    if (stage >= stage_count) {
        LOG_ERROR("param over flow!!");
        return;
    }
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) {
        LOG_ERROR("no call basic[0x%x]", call_id);
        return;
    }
    const Walk walk(*call);
    auto& nodes = call->stages.nodes;
    for (size_t i = 0; i < nodes.size() && find_call(call_id); ++i) {
        if (nodes[i].row->stage != stage || nodes[i].result || !nodes[i].row->undo) continue;
        // Marked before the call, so that an undo which clears the stage again doesn't run twice.
        nodes[i].result = 1;
        nodes[i].row->undo(call_id);
    }
}

void CallBasicClearAllStage(uint32_t call_id) {
    for (uint32_t stage = 0; stage < stage_count && find_call(call_id); ++stage) CallBasicClearStage(stage, call_id);
}

uint32_t CallBasicRegStageProcess(uint32_t call_id, const CALL_S_STAGE_PROC* row) {
    if (!row || row->stage >= stage_count) {
        LOG_ERROR("%s", row ? "param over flow!!" : "param is null!!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) {
        LOG_ERROR("no call basic[0x%x]", call_id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    // The pointer is kept, not a copy: the table must outlive the call.
    call->stages.nodes.push_back({row});
    return 0;
}

uint32_t CallBasicRegStageProcessTable(uint32_t call_id, const CALL_S_STAGE_PROC* rows, uint32_t count) {
    for (uint32_t i = 0; i < count; ++i)
        if (const uint32_t result = CallBasicRegStageProcess(call_id, rows + i)) {
            // Rows registered before the failing one stay registered.
            LOG_ERROR("reg stage pro failed[%u]!!", result);
            return result;
        }
    return 0;
}

}  // namespace zan
