// How media travels: ports, priorities and what a stream does when the network is bad.

#include "adapters/media/media_adapter.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

template <typename Fill>
Result configure(Fill fill) {
    media::Config config;
    fill(config);
    return logged("MEDIA_Config", media::configure(config));
}

// The main video, or the presentation.
template <typename Fill>
Result configure_stream(uint32_t data, Fill fill) {
    return configure([&](media::Config& config) { fill(data ? config.presentation : config.video); });
}

template <typename Fill>
Result configure_both(Fill fill) {
    return configure([&](media::Config& config) {
        fill(config.video);
        fill(config.presentation);
    });
}

bool are_ports(uint32_t minimum, uint32_t maximum) { return minimum <= maximum && maximum <= 0xFFFF; }

media::PortRange ports(uint32_t minimum, uint32_t maximum) {
    return {static_cast<uint16_t>(minimum), static_cast<uint16_t>(maximum)};
}

using Stream = media::VideoTransport;

}  // namespace

Result set_audio_ports(uint32_t minimum, uint32_t maximum) {
    if (!are_ports(minimum, maximum)) return 1;
    return configure([&](media::Config& config) { config.audio.ports = ports(minimum, maximum); });
}
Result set_video_ports(uint32_t minimum, uint32_t maximum, uint32_t data) {
    if (!are_ports(minimum, maximum)) return 1;
    return configure_stream(data, [&](Stream& stream) { stream.ports = ports(minimum, maximum); });
}
Result set_audio_dscp(uint32_t dscp) {
    return configure([&](media::Config& config) { config.audio.dscp = dscp; });
}
Result set_video_dscp(uint32_t dscp, uint32_t data) {
    return configure_stream(data == 1, [&](Stream& stream) { stream.dscp = dscp; });
}
Result set_loose_ports(bool on) {
    return configure([&](media::Config& config) { config.loose_port_nego = on; });
}
Result set_loose_addresses(bool on) {
    return configure([&](media::Config& config) { config.loose_ip_nego = on; });
}
Result set_rtp_keep_alive_interval(uint32_t interval) {
    return configure([&](media::Config& config) { config.rtp_keep_alive_interval = interval; });
}

Result set_forced_key_frames(bool on) {
    return configure_both([&](Stream& stream) { stream.force_idr = on; });
}
Result set_video_mtu(uint32_t mtu) {
    return configure_both([&](Stream& stream) { stream.mtu = mtu; });
}
Result set_video_ars(const CALL_S_CFG_ARS* ars, uint32_t data) {
    return configure_stream(data, [&](Stream& stream) {
        stream.ars = {ars->bArs,
                      ars->bArsCtrlFec,
                      ars->ulMaxFecProFac,
                      ars->bArsCtrlBitRate,
                      ars->bArsCtrlFrameRate,
                      ars->bArsCtrlFrameSize};
    });
}
Result set_video_key_frame_interval(uint32_t interval, uint32_t data) {
    return configure_stream(data, [&](Stream& stream) { stream.key_frame_interval = interval; });
}
Result set_arq_latency(uint32_t latency, uint32_t data) {
    return configure_stream(data, [&](Stream& stream) { stream.arq_latency = latency; });
}
Result set_video_net_loss_rate(uint32_t rate, uint32_t data) {
    return configure_stream(data, [&](Stream& stream) { stream.net_loss_rate = static_cast<float>(rate); });
}
Result set_video_fec_rate(const CALL_S_CFG_FEC_RATE* rate) {
    return configure(
        [&](media::Config& config) { config.video.fec_rate = {rate->keyframe_fec_rate, rate->nokeyframe_fec_rate}; });
}
}  // namespace zan::engine
