// Every call owns one session in the media engine, from the moment it starts or arrives until it is gone.

#include "calls/call_record.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Shows the own picture while the far end is still ringing: a stream that this machine sends to itself.
void open_preview(Call& call) {
    media::ChannelRecord loop;
    loop.media_type = media::main_video;
    loop.direction = media::send;
    loop.bandwidth = 2048;
    loop.video_parameters.is_video_preview = true;
    loop.video_parameters.frame_width = 1280;
    loop.video_parameters.frame_height = 720;
    loop.video_parameters.frame_rate = 15;
    loop.video_parameters.min_frame_rate = 5;
    media::MediaAddress& address = loop.video_parameters.remote_address;
    address.family = media::ipv4;
    address.rtp_port = 8080;
    copy_text(address.address.data(), address.address.size(), "127.0.0.1");
    // Both ends get the same address and port, so the picture that is sent comes straight back to
    // this machine.
    loop.video_parameters.local_address = address;

    uint32_t result = media::open_channel(call.media_session, loop);
    // Started only once it is open. A failure is merely logged: the call goes on without a
    // preview, and preview_open stays as it was.
    if (result == 0) result = media::start_channel(call.media_session, media::main_video, media::send);
    if (result)
        LOG_WARNING("no preview for call 0x%x: 0x%x", call.id, result);
    else
        call.media.preview_open = true;
}

}  // namespace

Result create_media_session(Call& call) {
    const bool is_h323 = call.protocol == Protocol::h323;
    uint32_t session = 0;
    // An H.323 call asks for no redirection, whatever the configuration says. On failure the
    // call's session number is left alone, and only the log has the engine's own code.
    if (const uint32_t result = media::create_session(call.id, is_h323, is_h323 ? false : config::rtp_redirection(),
                                                      &session, call.emergency)) {
        LOG_ERROR("MEDIA_CreateSession Error=0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    // Has to be set before open_preview, which opens its channel in this session.
    call.media_session = session;
    call.media.passage = {};

    constexpr uint32_t preview_in_session = 2;
    const bool shows_caller = config::video_preview_type(call.account) == preview_in_session;
    if (shows_caller && call.is_video() && !call.is_incoming) open_preview(call);
    return 0;
}

void close_preview_in_session(Call& call) {
    // Makes a repeated call harmless, so delete_media_session need not know whether the preview
    // has been closed before.
    if (!call.media.preview_open) return;
    logged(media::stop_channel(call.media_session, media::main_video, media::send));
    logged(media::close_channel(call.media_session, media::main_video, media::send));
    call.media.preview_open = false;
}

void delete_media_session(Call& call) {
    if (call.media_session == no_id) return;
    // Comes while the session number still stands, since the preview's channel is found by it.
    close_preview_in_session(call);
    if (const uint32_t result = media::delete_session(call.media_session))
        LOG_ERROR("MEDIA_DeleteSession Error=0x%x", result);
    // Cleared even if the engine reports an error, so a second call returns at once.
    call.media_session = no_id;
}

}  // namespace zan
