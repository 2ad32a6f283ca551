// What the end of a call has in common, whichever side hung up.
#pragma once

namespace zan {

struct Call;
struct CallEndInfo;

// Nothing is reported, measured or played any more.
void stop_conversation(Call& call);

void release_shared_line(const Call& call);

// Everyone hears of it. The record is still there afterwards, unless somebody has destroyed it.
void report_end(Call& call, const CallEndInfo& end);

}  // namespace zan
