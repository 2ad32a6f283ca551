// The camera in a window of the client, to look into before a call.

#include <utility>

#include "calls/windows/windows.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

// Set only after the engine has started a preview, so a failed start leaves the preview counted as
// closed.
DuringRun<uint32_t> preview_session;  // 0: none is open

}  // namespace

Result open_preview(uint32_t account, uint32_t window, DeviceNumber camera) {
    if (is_preview_open()) logged(close_preview());

    // On a desk phone the given window is ignored, and the renderer already kept for previews is
    // used.
    if (!config::is_desk_phone(account)) draw_preview_into(window);
    media::VideoPreview preview;
    preview.camera = camera;
    preview.window = window_renderer(CALL_E_VIDEOWND_PREVIEW);
    if (const uint32_t result = media::start_video_preview(&preview)) {
        LOG_ERROR("MEDIA_VideoPreview Error=0x%x", result);
        if (result == media::no_device) LOG_ERROR("there is no camera to look into");
        return result;
    }
    *preview_session = preview.session;
    return 0;
}

bool is_preview_open() { return *preview_session != 0; }

Result close_preview() {
    if (!is_preview_open()) return 1;
    // The session is cleared before the engine answers: even if ending fails, the preview counts
    // as closed, and the next open_preview starts afresh instead of trying to end the same session
    // again.
    const uint32_t result = media::end_video_preview(std::exchange(*preview_session, 0));
    if (result) LOG_ERROR("End Preview Error=0x%x", result);
    return result;
}

}  // namespace zan
