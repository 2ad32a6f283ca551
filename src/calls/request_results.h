// How a hold, a transfer, a recording or another request went: the client hears of it, then the waiting services.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct Call;

namespace services {

// Rows of the stage table.
Result on_hold_result(Call& call, uint32_t result);
Result on_unhold_result(Call& call, uint32_t result);

uint32_t on_blind_transfer_result(Call& call, uint32_t result);
uint32_t on_blind_transfer_accepted(Call& call);
uint32_t on_attended_transfer_result(Call& call, uint32_t result);
uint32_t on_mobile_extend_result(Call& call, uint32_t result);
uint32_t on_transfer_to_conference_result(Call& call, uint32_t result);
uint32_t tell_transferred_to_conference(uint32_t conference, uint32_t call_id, uint32_t result);
uint32_t on_record_result(Call& call, uint32_t result);
uint32_t on_unrecord_result(Call& call, uint32_t result);

}  // namespace services

}  // namespace zan
