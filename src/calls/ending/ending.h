// What the end of a call has in common, whichever side hung up.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;
struct PA_S_CALL_END_INFO;

// Nothing is reported, measured or played any more.
void stop_conversation(CALL_S_BASIC_CALL& call);

void release_shared_line(const CALL_S_BASIC_CALL& call);

// Everyone hears of it. The record is still there afterwards, unless somebody has destroyed it.
void report_end(CALL_S_BASIC_CALL& call, const PA_S_CALL_END_INFO& end);

}  // namespace zan
