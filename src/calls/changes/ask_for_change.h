// This side wants its call to be another one.
#pragma once

#include "calls/call_record.h"
#include "calls/media/negotiation.h"
#include "common/result.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

// Offers the far end what the call is to be like. Until it has answered, `pending` is what the call waits for.
Result ask_for_change(Call& call, CallChange change, Pending pending, const CapabilityControl& offered);

}  // namespace zan
