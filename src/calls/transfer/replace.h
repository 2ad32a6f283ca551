// One call takes the place of another, as a far end wants it: somebody transfers the other side, or takes it over. What
// the user did in the old call goes on in the new one. Where he talked, he talks; where the old one waited, the new one
// waits, and whatever else he does isn't touched.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

// In this call, or on the way into it, and in no other; members of one conference count as one. The call that is about
// to take its place doesn't count.
bool is_talked_in(const Call& call, uint32_t successor = no_id);

// An incoming call that names the one whose place it takes is answered by itself.
Result answer_replacing_call(const Call& replaced, Call& incoming);

}  // namespace zan
