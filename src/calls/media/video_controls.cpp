// Key frames and the other small things that the two sides of a picture ask of each other.

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/picture_requests.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

bool runs(const Call& call, media::MediaType media_type) {
    return call.media.is_started(media_type, media::send) || call.media.is_started(media_type, media::receive);
}

}  // namespace

Result request_key_frame(Call& call, media::MediaType media_type) {
    return logged("PA_SendIdrReqInfo", signalling::request_key_frame(call.connection, call.protocol, media_type));
}

static Result send_key_frame_of_call(Call& call, media::MediaType media_type) {
    if ((media_type != media::main_video && media_type != media::presentation) || !runs(call, media_type)) return 0;
    return logged("MEDIA_SendIdr", media::send_key_frame(call.media_session, media_type));
}

void on_key_frame_request(Call& call, uint32_t channel_type) {
    constexpr uint32_t both = 3;
    for (const media::MediaType picture : {media::main_video, media::presentation})
        if (channel_type == both || channel_type == picture) logged(send_key_frame_of_call(call, picture));
}

void on_freeze_request(Call& call) { logged("MEDIA_FreezeDecoder", media::freeze_decoder(call.media_session, true)); }

void on_anti_loss_capability(Call&, media::MediaType, media::Direction, uint32_t method) {
    logged("MEDIA_StartAntiLossCaps", media::start_anti_loss(method));
}

}  // namespace zan
