// The far end is handed to somebody else.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t blind_transfer_call(Call& call, const char* number);
uint32_t attended_transfer_call(Call& call, const Call& target);
uint32_t transfer_call_to_conference(Call& call, const Call& conference);
uint32_t transfer_call_to_server_conference(Call& call, const char* conference);
uint32_t extend_call_to_mobile(Call& call, const char* number);

}  // namespace zan
