// Who hears and sees whom. It follows from the state of all calls, and nothing else opens a microphone or a camera.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "calls/call_record.h"
#include "platform/media/media_api.h"

namespace zan {

// What passes between the user and the far end of this call, beside the others; free places are no calls.
media::Passage passage_of(const Call& call, std::span<const Call> calls);

// What the far ends see of the user, who may have chosen a picture in place of his camera.
media::ShownUser shown_user(std::span<const Call> calls, const std::optional<std::string>& chosen);

void choose_shown_picture(const std::string& file);  // for as long as there are calls

// Decides both anew and brings the media engine in line. Runs after everything that happens on the call thread: whoever
// changes a call needn't think of it.
void follow_calls();

}  // namespace zan
