// A renegotiation often changes nothing. Only a channel that must run differently is interrupted.

#include <algorithm>
#include <span>

#include "calls/call_record.h"
#include "calls/media/channels.h"
#include "calls/policy/call_policy.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

bool codec_differs(const media::VideoParams& before, const media::VideoParams& now) {
    return before.uiPayloadType != now.uiPayloadType || before.h264profile != now.h264profile ||
           before.h264level != now.h264level || before.uiFrameWidth != now.uiFrameWidth ||
           before.uiFrameHeight != now.uiFrameHeight || before.uiFrameRate != now.uiFrameRate ||
           before.enPacketMode != now.enPacketMode;
}

std::span<const media::DecodePayload> payloads(const media::VideoParams& video) {
    return {video.astDecodePt.data(), std::min<size_t>(video.usPtNum, video.astDecodePt.size())};
}

bool decoder_differs(const media::VideoParams& before, const media::VideoParams& now) {
    if (before.usPtNum != now.usPtNum) return codec_differs(before, now);
    return !std::ranges::all_of(payloads(now), [&](const media::DecodePayload& wanted) {
        const auto known =
            std::ranges::find(payloads(before), wanted.usPayloadType, &media::DecodePayload::usPayloadType);
        return known != payloads(before).end() && *known == wanted;
    });
}

bool video_differs(uint32_t direction, const media::VideoParams& before, const media::VideoParams& now) {
    if (before.enVideoStreamSrcType != now.enVideoStreamSrcType || before.codec != now.codec) return true;
    if (direction == media::send && codec_differs(before, now)) return true;
    if (direction == media::receive && decoder_differs(before, now)) return true;
    if (before.stRemoteAddr != now.stRemoteAddr || before.stLocalAddr != now.stLocalAddr) return true;
    if (before.bSvc != now.bSvc) return true;
    return now.bSvc && (before.uiSvcCount != now.uiSvcCount || before.astSvc != now.astSvc);
}

}  // namespace

bool channel_differs(const CALL_S_BASIC_CALL& call, const media::ChannelRecord& now) {
    const auto& before = call.media.last_parameters[now.enMediaType][now.enDir];
    if (!before) return true;
    if (MEDIA_IsChanSrtpInfoChanged(call.ulMediassd, now.enMediaType, now.enDir) == 1) return true;
    if (before->bEncrypted != now.bEncrypted || before->bSrtpEncrypted != now.bSrtpEncrypted ||
        before->uiBandwidth != now.uiBandwidth || before->bIsVirtualChan != now.bIsVirtualChan)
        return true;
    const bool runs = call.media.channels[now.enMediaType][now.enDir].started;
    if (!runs && !now.bIsVirtualChan) return true;

    if (now.enMediaType == media::audio) return before->stAudioParams != now.stAudioParams;
    return video_differs(now.enDir, before->stVideoParams, now.stVideoParams);
}

void complete_channel(const CALL_S_BASIC_CALL& call, media::ChannelRecord& channel) {
    channel.uiCallBandwidth = call.media.negotiated.totalbandwidth;
    if (channel.enMediaType == media::audio) {
        channel.stAudioParams.bConstantBitRate = call.media.capabilities.sound.constant_bit_rate;
        if (call.enProtocol == protocol_h323) {
            const RemoteProduct peer = remote_product(call.stCallRecord.product);
            channel.stAudioParams.bCompatible = peer == lifesize || peer == lg_executive;
        }
        return;
    }
    // The far end offers two ways of asking for a key frame: one is enough.
    media::VideoParams& video = channel.stVideoParams;
    const CallSettings* settings = CallConfigGetCallRegion(call.account);
    if (settings && video.bRtcpFir && video.bRtcpPli) {
        if (settings->rtcp_idr_priority == 0) video.bRtcpPli = 0;
        if (settings->rtcp_idr_priority == 1) video.bRtcpFir = 0;
    }
}

}  // namespace zan
