// The far end is handed to somebody else.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

// Also while its far end thinks about pictures, but not before it has answered whether it waits or talks.
bool can_be_sent_on(const Call& call);

Result blind_transfer_call(Call& call, const char* number);
Result attended_transfer_call(Call& call, const Call& target);
Result transfer_call_to_conference(Call& call, const Call& conference);
Result transfer_call_to_server_conference(Call& call, const char* conference);
Result extend_call_to_mobile(Call& call, const char* number);

}  // namespace zan
