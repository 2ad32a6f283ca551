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
void open_preview(CALL_S_BASIC_CALL& call) {
    media::ChannelRecord loop;
    loop.enMediaType = media::main_video;
    loop.enDir = media::send;
    loop.uiBandwidth = 2048;
    loop.stVideoParams.bIsVideoPreview = 1;
    loop.stVideoParams.uiFrameWidth = 1280;
    loop.stVideoParams.uiFrameHeight = 720;
    loop.stVideoParams.uiFrameRate = 15;
    loop.stVideoParams.uiMinFrameRate = 5;
    media::MediaAddress& address = loop.stVideoParams.stRemoteAddr;
    address.uiFamily = media::ipv4;
    address.usRtpPort = 8080;
    copy_text(address.acAddr.data(), address.acAddr.size(), "127.0.0.1");
    loop.stVideoParams.stLocalAddr = address;

    uint32_t result = MEDIA_OpenChannel(call.ulMediassd, &loop);
    if (result == 0) result = MEDIA_StartChannel(call.ulMediassd, media::main_video, media::send);
    if (result)
        LOG_WARNING("no preview for call 0x%x: 0x%x", call.ulCallID, result);
    else
        call.media.preview_open = 1;
}

void close_preview(CALL_S_BASIC_CALL& call) {
    MEDIA_StopChannel(call.ulMediassd, media::main_video, media::send);
    MEDIA_CloseChannel(call.ulMediassd, media::main_video, media::send);
    call.media.preview_open = 0;
}

}  // namespace

uint32_t CallBasicCreateMediaSession(CALL_S_BASIC_CALL& call) {
    const bool is_h323 = call.enProtocol == protocol_h323;
    uint32_t session = 0;
    if (const uint32_t result =
            MEDIA_CreateSession(call.ulCallID, is_h323, is_h323 ? 0 : CallConfigGetSipRtpRedirection(), &session)) {
        LOG_ERROR("MEDIA_CreateSession Error=0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    call.ulMediassd = session;

    constexpr uint32_t preview_in_session = 2;
    if (!call.isIn && CallConfigGetVideoPreviewType(call.account) == preview_in_session) open_preview(call);
    return 0;
}

void close_session(CALL_S_BASIC_CALL& call) { CallBasicDeleteMediaSession(call); }

void CallBasicDeleteMediaSession(CALL_S_BASIC_CALL& call) {
    if (call.ulMediassd == no_id) return;
    if (call.media.preview_open) close_preview(call);
    if (const uint32_t result = MEDIA_DeleteSession(call.ulMediassd))
        LOG_ERROR("MEDIA_DeleteSession Error=0x%x", result);
    call.ulMediassd = no_id;
}

}  // namespace zan
