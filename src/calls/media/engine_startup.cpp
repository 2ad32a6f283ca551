// The media engine starts before everything else in the service, and stops after it.

#include "adapters/media/media_adapter.h"
#include "calls/media/engine.h"
#include "calls/media/media_notices.h"
#include "common/log.h"
#include "events/client_callbacks.h"
#include "platform/media/media_api.h"

namespace zan {

Result start_media(bool video_enabled) {
    logged(engine::set_notice_listener(on_media_notice));
    if (const uint32_t result = logged(media::start(video_enabled))) return result;

    const CALL_S_CALL_EVENT_PROC client = client_callbacks();
    logged(media::set_frame_callbacks(client.local_video_frame, client.remote_video_frame, client.data_video_frame));
    return 0;
}

Result stop_media() { return logged(media::stop()); }

}  // namespace zan
