// The presentation of a call: one of the two sides shows something beside its picture, and the right to do so passes
// back and forth.
#pragma once

#include "common/result.h"

struct CALL_S_VIDEO_CONTROL;

namespace zan {

struct Call;
struct PresentationRequest;

// ---- What the client wants

// The client hears how it went: the far end has a minute to answer.
void start_presenting(Call& call);
Result stop_presenting(Call& call);
// Both sides agreed, and then nothing could be shown.
void fail_to_present(Call& call);
Result get_presentation_token(uint32_t call_id, uint32_t* token);
// Pauses and resumes what is shown, or steers the streams in the media engine.
Result control_presentation(const CALL_S_VIDEO_CONTROL* control);

// ---- What the far end says

void on_presentation_answered(Call& call, uint32_t refusal, uint8_t m, uint8_t t);
void on_presentation_requested(Call& call, const PresentationRequest* request);
void on_presentation_released(Call& call, const PresentationRequest* request);
void present_again(Call& call);  // who has the token
void on_presentation_owner(Call& call, uint8_t m, uint8_t t);

}  // namespace zan
