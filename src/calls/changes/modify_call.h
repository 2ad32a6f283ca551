// This side changes what a running call carries, and answers when the far end wants to.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result modify_call(Call& call);
// The same without a wish of the user: who only looks on isn't seen afterwards.
Result renegotiate(Call& call);
// The far end may refuse; the client hears how it went.
Result add_video(Call& call);
void add_wanted_pictures(Call& call);  // that had to wait for another change
Result remove_video(Call& call);
// The change that is under way has to be confirmed first.
void change_soon(const Call& call, Result (*change)(Call& call));
Result answer_video_request(Call& call, bool accept);
Result refuse_offer(const Call& call, uint32_t why);  // the far end's; answers why
bool media_are_changing(const Call& call);            // that has to be over before they change again
void withdraw_video_question(Call& call);             // the user hasn't answered it, and won't any more
void tell_changed_call_type(Call& call, uint32_t result);
void tell_modify_result(Call& call, uint32_t result);

}  // namespace zan
