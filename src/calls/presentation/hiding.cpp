// What the far end presents can be hidden for a while, without a word to it.

#include <utility>

#include "adapters/media/media_adapter.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/presentation/presentation.h"
#include "zan_call/video.h"

namespace zan {

namespace {

void hide_presentation(Call& call) {
    // Copied before the channel closes and put into `unseen` only afterwards, so that
    // show_presentation can open it again with the same parameters.
    const auto shown = call.media.last_parameters[media::presentation][media::receive];
    const bool was_open = call.media.is_open(media::presentation, media::receive);
    PresentationState& state = call.media.presentation;
    state.is_hidden = true;
    // With nothing open, `unseen` keeps what an earlier pause left there, while is_hidden is set
    // all the same.
    if (!was_open) return;
    on_channel_closed(call, media::presentation, media::receive, false);
    state.unseen = shown;
}

void show_presentation(Call& call) {
    PresentationState& state = call.media.presentation;
    state.is_hidden = false;
    // Emptied as it is read, so a second resume opens nothing.
    if (const auto unseen = std::exchange(state.unseen, {})) on_channel_opened(call, &*unseen);
}

}  // namespace

Result control_presentation(const CALL_S_VIDEO_CONTROL* control) {
    if (!control) return CALL_E_ERR_PARAM_ERROR;
    constexpr uint32_t pause = 16, resume = 32;
    const FoundCall call = look_up(control->callid);
    if (!call) return call.error;
    // Pause and resume are settled here and answer 0 even if nothing was open; other operations go
    // to the engine.
    if (control->operation == pause)
        hide_presentation(*call);
    else if (control->operation == resume)
        show_presentation(*call);
    else
        return engine::control_presentation(call->media_session, control);
    return 0;
}

}  // namespace zan
