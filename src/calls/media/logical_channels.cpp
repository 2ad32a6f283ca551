// The signalling reports every channel that the two sides agreed on; here it comes to life in the media engine.

#include <utility>

#include "adapters/media/media_adapter.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/channels.h"
#include "calls/policy/call_policy.h"
#include "calls/presentation/wireless.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

using OpenChannel = Result (*)(Call&, const media::ChannelRecord&);

// By media type
constexpr OpenChannel openers[] = {open_audio_channel, open_video_channel, open_presentation_channel};

// Slides count as video here too: whatever isn't sound passes, so a sent presentation is fitted to
// the far end just like the main picture.
bool is_video(const media::ChannelRecord& channel) { return channel.media_type != media::audio; }

// Neither a new channel nor a changed one may carry in the clear what must be encrypted.
bool may_open(const Call& call, bool encrypted) {
    // An account without H.323 settings has no H.235 policy to read, so the policy then counts as
    // 0.
    const H323AccountSettings* h323 = config::h323_account(call.account);
    return !encryption_forbids_channel(encrypted, call.protocol, config::srtp_mode(call.account),
                                       h323 ? h323->h235_policy : 0);
}

// The media type indexes openers unchecked, so it must be below the size of that table. Both
// callers test it first.
void open_channel(Call& call, const media::ChannelRecord& channel) {
    // Either kind of encryption is enough. The flag is set before the test, so it describes the
    // last channel tried, even one that was then refused.
    call.media.encrypted = channel.encrypted || channel.srtp_encrypted;
    if (!may_open(call, call.media.encrypted)) {
        LOG_ERROR("the settings on encryption keep a channel of call 0x%x closed", call.id);
        return;
    }
    if (const uint32_t result = openers[channel.media_type](call, channel))
        LOG_ERROR("open media chan fail, callId: 0x%x, mediatype: %u, lRet: 0x%x", call.id, channel.media_type, result);
}

}  // namespace

void on_channel_opened(Call& call, const media::ChannelRecord* reported) {
    if (!reported) {
        LOG_ERROR("Get Call ID(0x%x) Error", call.id);
        return;
    }
    if (reported->bandwidth == 0) {
        LOG_WARNING("bandwidth is zero,not need to open media channel. callId: 0x%x, mediatype: %u, dir: %u", call.id,
                    reported->media_type, reported->direction);
        return;
    }
    if (reported->media_type >= std::size(openers)) {
        LOG_ERROR("media type not support !");
        return;
    }
    // Completing the record needs a copy of its own. The reported one is const, and
    // on_channel_active passes a pointer into last_parameters.
    media::ChannelRecord channel = *reported;
    complete_channel(call, channel);
    open_channel(call, channel);
}

void on_channel_updated(Call& call, const media::ChannelRecord* reported) {
    if (!reported) {
        LOG_ERROR("Get Call ID(0x%x) Error", call.id);
        return;
    }
    // This return comes before anything is closed, so an update without bandwidth leaves the
    // running channel as it is.
    if (reported->bandwidth == 0) return;
    if (reported->media_type >= std::size(openers)) {
        LOG_ERROR("media type not support !");
        return;
    }
    // While a call is held an update is dropped without being stored, unless the call is just
    // being resumed.
    if (call.state == CallState::held && call.pending != Pending::resume) return;

    media::ChannelRecord channel = *reported;
    if (is_video(channel) && channel.direction == media::send)
        engine::fit_picture_to_far_end(&channel.video_parameters);
    complete_channel(call, channel);
    // The comparison comes after fitting and completing, so it sees the record as it would be
    // opened. If nothing differs, the running channel is not interrupted.
    if (!channel_differs(call, channel)) return;

    // Stored before the old channel closes, so these parameters are already in place if may_open
    // then refuses the new one.
    call.media.last_parameters[channel.media_type][channel.direction] = channel;
    // The client hears of the closing only if coding had started, and hears it before the new
    // channel opens, so the two can't be taken in the wrong order.
    if (close_channel(call, channel.media_type, channel.direction))
        tell_client(call, channel.media_type, channel.direction, ChannelEvent::closed);
    open_channel(call, channel);
}

// Channels that only receive are left alone; sending and two-way ones are closed for sound,
// picture and slides.
void rest_channels(Call& call) {
    for (const media::MediaType type : {media::audio, media::main_video, media::presentation})
        for (const media::Direction direction : {media::send, media::send_receive})
            if (close_channel(call, type, direction)) tell_client(call, type, direction, ChannelEvent::closed);
}

// With stop_only the coding ends but the engine keeps its channel and state.open stays set.
// Without it the channel is closed as well.
void on_channel_closed(Call& call, media::MediaType media_type, media::Direction direction, bool stop_only) {
    if (media_type >= call.media.channels.size() || direction > media::send_receive) {
        LOG_ERROR("Get Call ID(0x%x) Error", call.id);
        return;
    }
    // This comes before the test for an open channel, so it happens even when there is none to
    // close.
    if (media_type == media::presentation && direction == media::receive) call.media.presentation.unseen.reset();
    ChannelState& state = call.media.channels[media_type][direction];
    if (!state.open) return;

    const bool was_started = stop_coding(call, media_type, direction);
    // For received slides is_told is read and cleared in one step, so one showing gives at most
    // one data_stopped. Slides sent from here need no such flag, and if no coding ran the flag is
    // left as it was.
    const bool was_presented = was_started && media_type == media::presentation &&
                               (direction == media::send || std::exchange(call.media.presentation.is_told, false));
    if (was_presented) tell(events::data_stopped, call.id, direction == media::send);
    if (!stop_only) {
        if (const uint32_t result = media::close_channel(call.media_session, media_type, direction)) {
            LOG_ERROR("MEDIA_CloseChannel failed[0x%x]!", result);
            return;
        }
        // Reached only when the engine has closed the channel; after a failure the channel still
        // counts as open.
        state.open = false;
    }
    if (was_started) {
        tell_client(call, media_type, direction, ChannelEvent::closed);
        if (media_type == media::presentation) on_presentation_ended(call, direction);
    }
}

void on_channel_active(Call& call, uint8_t media_type, bool active) {
    if (media_type == media::audio) tell(events::mic_mute_state, call.id, !active);
    // Sound ends here with just the mute event. For slides, a report that matches the running
    // state changes nothing.
    if (media_type != media::presentation || active == call.media.is_started(media::presentation, media::receive))
        return;
    if (!active) return on_channel_closed(call, media::presentation, media::receive, false);
    // Slides go one way at a time, and those of this side are being shown.
    const bool presents = call.media.presentation.token == PresentationToken::ours &&
                          call.media.is_started(media::presentation, media::send);
    // The last parameters stored for received slides serve to open that channel again; without
    // them there is nothing to open.
    const auto& rested = call.media.last_parameters[media::presentation][media::receive];
    if (rested && !presents) on_channel_opened(call, &*rested);
}

// Unlike on_channel_closed, this sends no events itself and clears the state even if the engine
// fails to close. The caller must tell the client when it returns true. Neither index is checked
// here.
bool close_channel(Call& call, media::MediaType media_type, media::Direction direction) {
    ChannelState& state = call.media.channels[media_type][direction];
    const bool was_started = stop_coding(call, media_type, direction);
    if (state.open) logged(media::close_channel(call.media_session, media_type, direction));
    state = {};
    return was_started;
}

}  // namespace zan
