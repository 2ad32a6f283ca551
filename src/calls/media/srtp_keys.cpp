// The keys that encrypt a call's media: taken from the signalling, and renewed when the far end renews its own.

#include "calls/call_record.h"
#include "calls/changes/ask_for_change.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan {

void on_key_updated(Call& call, media::MediaType media_type, media::Direction direction, uint32_t,
                    const media::CryptoRecord* crypto) {
    if (!crypto) {
        LOG_ERROR("no key for call 0x%x", call.id);
        return;
    }
    if (const uint32_t result = media::set_keys(call.media_session, media_type, direction, *crypto))
        LOG_ERROR("MEDIA_SetCryptoInfo FAIL: 0x%x", result);
}

Result renew_local_srtp_key(Call& call) {
    if (call.pending != Pending::none) {
        LOG_WARNING("Request Doing(ReqType=%u) Error!", as_number(call.pending));
        return 1;
    }
    // Other changes needn't wait for it.
    const uint32_t result = logged(ask_for_change(call, CallChange::of_media, Pending::none,
                                                  {.sets_video = call.is_video(), .new_srtp_key = true}));
    call.media.key_update_running = result == 0;
    return result;
}

}  // namespace zan
