// Each call carries the rows of every stage, with the result of their last run.
//
// A row may end the very call whose stage is being walked. Its id is gone at once; the record itself stays until
// the outermost walk has returned.
#pragma once

#include <vector>

#include "calls/stages.h"

namespace zan {

struct StageNode {
    const CALL_S_STAGE_PROC* row;
    uint32_t result = 1;  // 0: done, and not undone since
};

struct StageChain {
    std::vector<StageNode> nodes;  // in the order of the table
    uint32_t walks = 0;            // running at this moment, one inside the other
};

uint32_t CallBasicRegStageProcessTable(uint32_t call_id, const CALL_S_STAGE_PROC* rows, uint32_t count);
uint32_t CallBasicRegStageProcess(uint32_t call_id, const CALL_S_STAGE_PROC* row);

uint32_t CallBasicExcuteStage(uint32_t stage, uint32_t call_id, const StageArgument& argument = {});

// Undoes what succeeded, each row once.
void CallBasicClearStage(uint32_t stage, uint32_t call_id);
void CallBasicClearAllStage(uint32_t call_id);

}  // namespace zan
