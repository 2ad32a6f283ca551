// The media engine starts before everything else in the service, and stops after it.

#include "adapters/media/media_adapter.h"
#include "calls/media/engine.h"
#include "calls/media/media_notices.h"
#include "common/log.h"
#include "events/client_callbacks.h"
#include "platform/media/media_api.h"

namespace zan {

// The listener is set before the engine starts, so that notices from the start itself can already
// arrive. If setting it fails, the engine is started all the same.
Result start_media(bool video_enabled) {
    logged(engine::set_notice_listener(on_media_notice));
    if (const uint32_t result = media::start(video_enabled)) {
        LOG_ERROR("MEDIA_Init Error=0x%x", result);
        return result;
    }

    // The client's callbacks are read once, here, and only after a successful start. A refusal is
    // logged but doesn't make the start fail.
    const CALL_S_CALL_EVENT_PROC client = client_callbacks();
    logged(media::set_frame_callbacks(client.local_video_frame, client.remote_video_frame, client.data_video_frame));
    return 0;
}

Result stop_media() {
    const uint32_t result = media::stop();
    if (result) LOG_ERROR("MEDIA_Uninit Error=0x%x", result);
    return result;
}

}  // namespace zan
