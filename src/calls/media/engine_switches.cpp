// Single switches of the media engine that settings, requests and the signalling change while the service runs.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/engine.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/video_policy_tables.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

Result set_packet_mode(uint32_t mode) {
    media::Config main;
    main.video.packet_mode = mode;
    logged("packet mode of the video", media::configure(&main));
    media::Config presentation;
    presentation.presentation.packet_mode = mode;
    return logged("packet mode of the presentation", media::configure(&presentation));
}

Result set_tunnel(bool on) {
    logged(sip::set_tunnel(on));
    return logged("MEDIA_SetTunl", media::set_tunnel(on));
}

Result set_redundant_audio(bool on) { return engine::set_redundant_audio(on); }

Result apply_redundant_audio_switch(uint32_t account) {
    const MediaSettings* settings = config::media_settings_of(account);
    return settings ? set_redundant_audio(settings->net_ate_redundancy_switch) : 1;
}

Result set_delayed_packet_mode(bool on) {
    return logged("MEDIA_SetDelayedPktMode", media::set_delayed_packet_mode(on)) ? CALL_E_ERR_SIPC_EXECUTE_ERROR : 0;
}

Result set_repeated_decoding(bool on) {
    return logged("MEDIA_SetReDecMode", media::set_repeated_decoding(on)) ? CALL_E_ERR_SIPC_EXECUTE_ERROR : 0;
}

Result set_h263_plus_presentation(bool on) {
    return logged("MEDIA_SetH263PlusAuxEncFmt", media::set_h263_plus_presentation(on)) ? CALL_E_ERR_SIPC_EXECUTE_ERROR
                                                                                       : 0;
}

Result set_video_resize_mode(Call& call, uint32_t mode) {
    return engine::set_video_resize_mode(call.media_session, mode);
}

void set_h460_type(uint32_t type) { logged(media::set_h460_type(type)); }

void set_h460_keep_alive(uint32_t call_id, uint32_t media_type, uint32_t direction, uint32_t time,
                         uint32_t payload_type, const void*) {
    const std::array<uint32_t, 6> parameters{call_id, media_type, direction, time, payload_type, 0};
    logged("MEDIA_SetClientKeepAlive", media::set_client_keep_alive(&parameters));
}

void set_receive_multiplex_mode(uint32_t call_id, uint32_t media_type, uint32_t mode, uint32_t id) {
    const std::array<uint32_t, 4> parameters{call_id, media_type, mode, id};
    logged("MEDIA_SetRecvMultiplexMode", media::set_receive_multiplex_mode(&parameters));
}

void on_multiplex_mode(uint32_t call_id) { logged("MEDIA_SetMultiplexMode", media::set_multiplex_mode(call_id)); }

uint32_t multi_slice_mode_of(const Call& call) {
    constexpr uint32_t not_known = 4;
    const RemoteParty& peer = call.remote;
    const MultisliceRows* rows = multislice_table(call.account);
    if (!rows) return 0;
    for (const CALL_S_CFG_MULTISLICE_ROW& row : *rows) {
        if (static_cast<uint32_t>(row.protocol_type) != as_number(call.protocol)) continue;
        if (peer.product.find(text_of(row.product_id)) == std::string::npos) continue;
        if (!peer.version.empty() && peer.version.find(text_of(row.version_id)) == std::string::npos) continue;
        return row.multi_mode == not_known ? 0 : row.multi_mode;
    }
    return 0;
}

}  // namespace zan
