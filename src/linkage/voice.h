// The voice of a call moves from the desk phone to the PC, and back: the far end is asked to call the user once more,
// and only the telephone that is to have the call takes it.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"
#include "linkage/partner.h"

namespace zan {

struct ConnectionInfo;

namespace linkage {

// ---- On a PC client
Result move_voice();  // of the call that is talked in, to the other telephone

bool is_voice_awaited(const ConnectionInfo& caller);

// ---- On a desk phone
PartnerAnswer on_move_voice(uint32_t account, const PartnerMessage& message);
bool has_given_voice_away(const ConnectionInfo& caller);

}  // namespace linkage

}  // namespace zan
