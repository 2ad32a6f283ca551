// What calls themselves do in their stages. Who comes first stands in service/stage_order.cpp.
#pragma once

#include "calls/stages.h"

namespace zan {

extern const StageTable call_life_stages;
extern const StageTable key_stages;
extern const StageTable ending_stages;
extern const StageTable change_stages;
extern const StageTable hold_stages;
extern const StageTable hold_result_stages;
extern const StageTable local_conference_stages;
extern const StageTable answering_stages;
extern const StageTable diverting_stages;
extern const StageTable feature_code_stages;
extern const StageTable incoming_stages;
extern const StageTable outgoing_stages;
extern const StageTable peer_transfer_stages;
extern const StageTable replacing_stages;
extern const StageTable transfer_stages;

}  // namespace zan
