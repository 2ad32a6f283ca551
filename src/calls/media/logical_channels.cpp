// The signalling reports every channel that the two sides agreed on; here it comes to life in the media engine.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/hold/hold.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/channels.h"
#include "calls/policy/call_policy.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using OpenChannel = uint32_t (*)(CALL_S_BASIC_CALL&, const media::ChannelRecord&);

// By media type. Pictures have none yet.
constexpr OpenChannel openers[] = {open_audio_channel, nullptr, nullptr};

bool is_video(const media::ChannelRecord& channel) { return channel.enMediaType != media::audio; }

// Neither a new channel nor a changed one may carry in the clear what must be encrypted.
bool may_open(const CALL_S_BASIC_CALL& call, bool encrypted) {
    uint32_t srtp_mode = 0;
    CallConfigGetSrtpMode(call.account, &srtp_mode);
    const H323AccountSettings* h323 = CallConfigGetH323Account(call.account);
    return !zan_call_encrypt_policy_open_chan(encrypted, call.enProtocol, srtp_mode, h323 ? h323->h235_policy : 0);
}

uint32_t open_channel(CALL_S_BASIC_CALL& call, const media::ChannelRecord& channel) {
    call.media.encrypted = channel.bEncrypted || channel.bSrtpEncrypted;
    if (!may_open(call, call.media.encrypted)) {
        LOG_ERROR("the settings on encryption keep a channel of call 0x%x closed", call.ulCallID);
        return CALL_E_ERR_ENCRYPT_CALL_UPPER_LIMIT;
    }
    const OpenChannel open = openers[channel.enMediaType];
    const uint32_t result = open ? open(call, channel) : uint32_t{media::not_built};
    if (result)
        LOG_ERROR("open media chan fail, callId: 0x%x, mediatype: %u, lRet: 0x%x", call.ulCallID, channel.enMediaType,
                  result);
    return result ? 1 : 0;
}

}  // namespace

uint32_t CallBasicOnLogicChanOpened(CALL_S_BASIC_CALL& call, const media::ChannelRecord* reported) {
    if (!reported) {
        LOG_ERROR("Get Call ID(0x%x) Error", call.ulCallID);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (reported->uiBandwidth == 0) {
        LOG_WARNING("bandwidth is zero,not need to open media channel. callId: 0x%x, mediatype: %u, dir: %u",
                    call.ulCallID, reported->enMediaType, reported->enDir);
        return 0;
    }
    if (reported->enMediaType >= std::size(openers)) {
        LOG_ERROR("media type not support !");
        return 1;
    }
    media::ChannelRecord channel = *reported;
    complete_channel(call, channel);
    return open_channel(call, channel);
}

uint32_t CallBasicOnLogicChanUpdated(CALL_S_BASIC_CALL& call, const media::ChannelRecord* reported) {
    if (!reported) {
        LOG_ERROR("Get Call ID(0x%x) Error", call.ulCallID);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (reported->uiBandwidth == 0) return 0;
    if (reported->enMediaType >= std::size(openers)) {
        LOG_ERROR("media type not support !");
        return 1;
    }
    const bool holding = call.enPendingReqType == pending_hold;
    if (call.enCallState == CALL_E_CALL_STATE_HOLD && call.enPendingReqType != pending_unhold) return 0;

    media::ChannelRecord channel = *reported;
    if (holding && channel.enDir != media::receive) channel.bIsVirtualChan = 1;
    if (is_video(channel) && channel.enDir == media::send) MprocModifyTxVideoPixSizeByFS(&channel.stVideoParams);
    complete_channel(call, channel);
    if (!channel_differs(call, channel)) return 0;

    call.media.last_parameters[channel.enMediaType][channel.enDir] = channel;
    if (close_channel(call, channel.enMediaType, channel.enDir)) tell_client(call, channel, ChannelEvent::closed);
    // It opens again when the call is resumed.
    return holding ? 0 : open_channel(call, channel);
}

uint32_t CallBasicCheckMediaChanParamsChange(CALL_S_BASIC_CALL& call, const media::ChannelRecord* reported) {
    if (!reported || reported->enMediaType >= std::size(openers)) return 0;
    media::ChannelRecord channel = *reported;
    complete_channel(call, channel);
    return channel_differs(call, channel);
}

uint32_t CallBasicOnLogicChanClosed(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction,
                                    uint32_t stop_only) {
    if (media_type >= call.media.channels.size() || direction > media::send_receive) {
        LOG_ERROR("Get Call ID(0x%x) Error", call.ulCallID);
        return CALL_E_ERR_PARAM_ERROR;
    }
    ChannelState& state = call.media.channels[media_type][direction];
    if (!state.open) return 0;

    const bool was_started = state.started;
    if (was_started) {
        MEDIA_StopChannel(call.ulMediassd, media_type, direction);
        state.started = 0;
        if (media_type == media::presentation) tell(events::data_stopped, call.ulCallID, direction == media::send);
    }
    if (!stop_only) {
        if (const uint32_t result = MEDIA_CloseChannel(call.ulMediassd, media_type, direction)) {
            LOG_ERROR("MEDIA_CloseChannel failed[0x%x]!", result);
            return CALL_E_ERR_MEDIA_ERROR;
        }
        state.open = 0;
    }
    if (was_started) {
        media::ChannelRecord closed;
        closed.enMediaType = media_type;
        closed.enDir = direction;
        tell_client(call, closed, ChannelEvent::closed);
    }
    return 0;
}

uint32_t CallBasicOnChanActive(uint32_t call_id, uint8_t media_type, uint32_t active) {
    if (media_type == media::audio) {
        if (const uint32_t result = tell(events::mic_mute_state, call_id, !active))
            LOG_WARNING("CALL_NotifyMicMuteState err[0x%x]", result);
    }
    return 0;
}

bool close_channel(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction) {
    ChannelState& state = call.media.channels[media_type][direction];
    const bool was_started = state.started;
    if (was_started) MEDIA_StopChannel(call.ulMediassd, media_type, direction);
    if (state.open) MEDIA_CloseChannel(call.ulMediassd, media_type, direction);
    state = {};
    return was_started;
}

void tell_client(const CALL_S_BASIC_CALL& call, const media::ChannelRecord& channel, ChannelEvent event) {
    constexpr uint32_t wireless = 3;
    constexpr uint32_t wireless_presentation = 4;
    uint32_t shown_type = channel.enMediaType;
    if (shown_type == media::presentation && channel.stVideoParams.enVideoStreamSrcType == wireless)
        shown_type = wireless_presentation;

    enum Coder : uint32_t { encoder = 0, decoder = 1 };
    const auto tell_of = [&](Coder coder) {
        return tell(events::logic_channel, call.ulCallID, {shown_type, coder, static_cast<uint32_t>(event)});
    };
    uint32_t result = 0;
    if (channel.enDir != media::send) result = tell_of(decoder);
    if (channel.enDir != media::receive && result == 0) result = tell_of(encoder);
    if (result) LOG_ERROR("Logic channel event notify to UI failed! meida type: %u", shown_type);
}

}  // namespace zan
