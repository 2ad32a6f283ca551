// The coders behind the channels of a call: the client hears when they begin and end, and may watch each of them.

#include <utility>

#include "calls/media/channels.h"
#include "calls/presentation/wireless.h"
#include "common/log.h"
#include "events/call_media.h"
#include "events/client_callbacks.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The number goes into the lowest bit of the handle and is shown to the client as it is, so both
// values have to stay 0 and 1.
enum Coder : uint32_t { encoder = 0, decoder = 1 };

// A client finds the coder again by it.
uint32_t handle_of(const Call& call, media::MediaType media_type, Coder coder) {
    // The coder takes bit 0, the media type the three bits above it and the session the rest.
    // Session 5 with a media type of 1 and the decoder gives 80 | 2 | 1 = 83. A media type of 8 or
    // more would run into the bits of the session.
    return call.media_session << 4 | media_type << 1 | coder;
}

// Only a presentation that is being sent can be shown as type 4; one that is received keeps its
// own number, even if the call presents a device.
uint32_t shown_type(const Call& call, media::MediaType media_type, media::Direction direction) {
    constexpr uint32_t wireless_presentation = 4;
    const bool is_device = media_type == media::presentation && direction == media::send && presents_device(call);
    return is_device ? wireless_presentation : uint32_t{media_type};
}

// A direction that is neither send nor receive alone gives two calls, the decoder first and then
// the encoder.
template <typename Tell>
void for_coders(media::Direction direction, Tell tell) {
    if (direction != media::send) tell(decoder);
    if (direction != media::receive) tell(encoder);
}

// The record lives on the stack, so the pointer that the client gets holds only until its callback
// returns.
void show_coders(const Call& call, media::MediaType media_type, media::Direction direction, ChannelEvent event) {
    const auto watch = client_callbacks().coder_action;
    if (!watch) return;
    for_coders(direction, [&](Coder coder) {
        const CALL_S_CODER_ACTION action{handle_of(call, media_type, coder), shown_type(call, media_type, direction),
                                         coder, static_cast<uint32_t>(event)};
        watch(call.id, &action);
    });
}

}  // namespace

// This is the event, apart from the callback that show_coders serves. Starting and stopping below
// don't send it, so whoever wants the client to have it calls this as well.
void tell_client(const Call& call, media::MediaType media_type, media::Direction direction, ChannelEvent event) {
    for_coders(direction, [&](Coder coder) {
        tell(events::logic_channel, call.id,
             {shown_type(call, media_type, direction), coder, static_cast<uint32_t>(event)});
    });
}

// The channel counts as started only once the engine has agreed. After a failure the client sees
// no coder, and a later stop_coding finds nothing to stop.
Result start_coding(Call& call, media::MediaType media_type, media::Direction direction) {
    if (const uint32_t result = media::start_channel(call.media_session, media_type, direction)) {
        LOG_ERROR("MEDIA_StartChannel fail, ret:0x%x", result);
        return CALL_E_ERR_MEDIA_ERROR;
    }
    call.media.channels[media_type][direction].started = true;
    show_coders(call, media_type, direction, ChannelEvent::opened);
    return 0;
}

// The mark is cleared before the engine is asked, so a second stop returns false and shows nothing
// twice. If the engine fails to stop, that is only logged: the channel still counts as closed and
// the result is true.
bool stop_coding(Call& call, media::MediaType media_type, media::Direction direction) {
    if (!std::exchange(call.media.channels[media_type][direction].started, false)) return false;
    logged(media::stop_channel(call.media_session, media_type, direction));
    show_coders(call, media_type, direction, ChannelEvent::closed);
    return true;
}

// The event goes out in any case, the callback only if the client has set one. The record takes
// the height before the width, the other way round than the parameters.
void tell_decoded(const Call& call, media::MediaType media_type, uint32_t width, uint32_t height) {
    constexpr uint32_t video = 2, data = 3;
    tell(events::decode_success, call.id, {call.id, media_type == media::presentation ? data : video});
    const CALL_S_DECODER_SUCCESS success{handle_of(call, media_type, decoder), height, width};
    if (const auto watch = client_callbacks().decoder_success) watch(call.id, &success);
}

}  // namespace zan
