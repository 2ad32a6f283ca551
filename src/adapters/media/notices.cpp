// What the media engine tells comes on its own threads; call control hears it on the call thread.

#include "adapters/media/media_adapter.h"
#include "adapters/media/play_state.h"
#include "platform/call_thread/call_thread.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

NoticeListener listener = nullptr;

void hear(const media::Notice& notice) {
    if (const auto* ended = std::get_if<media::FileEnded>(&notice)) {
        const bool was_test = ended->value && ended->value == play_state().test.handle;
        forget_playing(ended->value);
        if (!was_test) listener(notice);
    } else {
        listener(notice);
    }
}

uint32_t post(uintptr_t, const media::Notice& notice) {
    call_thread::post_news([notice] { hear(notice); });
    return 0;
}

}  // namespace

Result set_notice_listener(NoticeListener call_control) {
    listener = call_control;
    return media::set_notify_callback(post, 0);
}

}  // namespace zan::engine
