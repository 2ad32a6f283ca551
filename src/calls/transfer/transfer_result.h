// The client hears whether a call reached whom it was passed on to. A result of 0 says that it did.
#pragma once

#include "calls/call_record.h"

namespace zan {

// The user takes the call back, wherever it was going. Some far ends never say.
void stop_following_transfer(Call& call);

void tell_blind_transfer_result(Call& call, uint32_t result);
void tell_attended_transfer_result(Call& call, uint32_t result);
void tell_mobile_extend_result(Call& call, uint32_t result);
void tell_transferred_to_conference(uint32_t conference, uint32_t call_id, uint32_t result);

}  // namespace zan
