// The media engine starts before everything else in the service, and stops after it.

#include "adapters/media/media_adapter.h"
#include "calls/media/devices.h"
#include "calls/media/engine.h"
#include "calls/media/media_notices.h"
#include "common/log.h"
#include "events/client_callbacks.h"
#include "log/log_settings.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

uint32_t ipc_handle = 0;

// The client counts differently from the engine: the wireless presentation is a kind of its own.
uint32_t shown_media_type(const media::CoderAction& action) {
    constexpr uint32_t wireless = 3;
    if (action.media_type == media::presentation && action.stream_source_type == wireless) return 4;
    return action.media_type <= media::data ? action.media_type : 5;
}

uint32_t on_coder_action(uint32_t call_id, const media::CoderAction* action) {
    const CALL_S_CODER_ACTION shown{action->coder_handle, shown_media_type(*action), action->coder_type,
                                    action->action};
    const auto ask = client_callbacks().coder_action;
    return ask ? ask(call_id, &shown) : 0;
}

uint32_t on_decoder_success(uint32_t call_id, const media::DecoderSuccess* success) {
    const CALL_S_DECODER_SUCCESS shown{success->decoder_handle, success->height, success->width};
    const auto ask = client_callbacks().decoder_success;
    return ask ? ask(call_id, &shown) : 0;
}

uint32_t on_presentation_mtu(uint32_t user_id, uint32_t mtu) {
    const auto ask = client_callbacks().vyre_data_mtu;
    return ask ? ask(user_id, mtu) : 0;
}

Result start_logs() {
    const log::Settings& wanted = log::settings();
    media::LogRecord own;
    own.on = true;
    own.directory = wanted.directory;
    own.level = static_cast<int8_t>(wanted.level);
    own.max_size = wanted.max_size;
    own.file_count = wanted.file_count;
    if (const uint32_t result = media::set_log(&own)) return result;

    media::SupportLogRecord codecs;
    codecs.directory = wanted.directory;
    codecs.audio_level = static_cast<int32_t>(wanted.audio_level);
    codecs.audio_size = static_cast<int32_t>(wanted.audio_size);
    codecs.video_level = static_cast<int32_t>(wanted.video_level);
    codecs.video_size = static_cast<int32_t>(wanted.video_size);
    return media::set_support_log(&codecs);
}

}  // namespace

Result start_media(bool video_enabled) {
    uint32_t result = start_logs();
    if (result == 0) {
        logged(engine::set_notice_listener(on_media_notice));
        const media::StartRecord start{true, video_enabled};
        result = media::start(&start);
    }
    if (result) {
        LOG_ERROR("MEDIA_Init Error=0x%x", result);
        return result;
    }

    logged(media::set_coder_handler_action_callback(on_coder_action));
    logged(media::set_decoder_success_callback(on_decoder_success));
    logged(media::set_vyre_mtu_callback(on_presentation_mtu));
    const CALL_S_CALL_EVENT_PROC& client = client_callbacks();
    logged(media::set_frame_callbacks(client.local_video_frame, client.remote_video_frame, client.data_video_frame));
    if (ipc_handle) logged(set_ipc_handle(ipc_handle));
    return 0;
}

Result stop_media() {
    const media::SupportLogRecord no_codec_log;
    const media::LogRecord no_log;
    logged(media::set_support_log(&no_codec_log));
    logged(media::set_log(&no_log));
    const uint32_t result = media::stop();
    if (result) LOG_ERROR("MEDIA_Uninit Error=0x%x", result);
    return result;
}

Result set_ipc_handle(uint32_t handle) {
    ipc_handle = handle & 0xFFFF;
    const uint32_t result = media::set_ipc_handle(ipc_handle);
    if (result) LOG_WARNING("MEDIA_SetIpcHandle Error=0x%x, handle=%u", result, ipc_handle);
    say_video_mute_again();
    return result;
}

}  // namespace zan
