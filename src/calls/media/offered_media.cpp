/*
 * Takes one setting from a client as raw bytes and stores it for a call. set_capability_of_call
 * picks the record that belongs to the protocol, then the reader for the kind. The readers copy
 * the bytes through take, which insists on the exact size, and store a result only after their
 * checks, so a refused value leaves the earlier setting in place. Directions are kept in the call
 * itself and not in the record of one protocol.
 */
#include "calls/media/offered_media.h"

#include <algorithm>
#include <cstring>

#include "calls/call_record.h"
#include "calls/media/offered_picture.h"
#include "calls/media/offered_sound.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Bytes = std::span<const std::byte>;

// As clients number them.
enum Kind : uint32_t {
    // The values count up from 0 in this order, to 9 for directions; a name put in between would
    // shift those after it away from what clients send.
    order_of_pictures,
    pictures,
    order_of_slides,
    slides,
    order_of_sounds,
    sounds,
    further_words,
    bandwidth_and_others,
    right_to_present,
    directions,
};

// Where the caller doesn't mind the protocol, each of the two has its own settings.
CallCapabilities& settings_for(Call& call, Protocol protocol) {
    // Without auto_re_call there is one record, whatever protocol is named. With it, an outgoing
    // SIP call keeps its SIP settings here and its H.323 settings in other_protocol.
    if (!call.auto_re_call || (!call.is_incoming && protocol == call.protocol)) return call.media.capabilities;
    // Copied at the first use, so settings made until then count for both protocols; from then on
    // the two records change separately. The call owns the copy.
    if (!call.media.other_protocol)
        call.media.other_protocol = std::make_unique<CallCapabilities>(call.media.capabilities);
    return *call.media.other_protocol;
}

template <typename T>
Result take(T& section, Bytes value) {
    static_assert(std::is_trivially_copyable_v<T>);
    // The size is the only sign that the client means the same structure. It is checked before
    // anything is written, because some callers pass the stored setting itself as the target.
    if (value.size() != sizeof(T)) {
        LOG_ERROR("a capability setting has %zu bytes instead of %zu", value.size(), sizeof(T));
        return CALL_E_ERR_PARAM_ERROR;
    }
    // Copying bytes works wherever the client's buffer starts; reading it through a pointer to T
    // would need the right alignment.
    std::memcpy(&section, value.data(), sizeof(T));
    return 0;
}

// Records have room for more than calls have.
Result refuse_unknown() {
    LOG_WARNING("a capability setting asks for what no call has");
    return CALL_E_ERR_OPERATION_ERROR;
}

Result take_sound(CallCapabilities& settings, Bytes value) {
    CALL_S_AUDIO_SETTING wish{};
    if (const uint32_t result = take(wish, value)) return result;
    settings.sound = offered_sound(wish);
    return 0;
}

Result take_picture(CallCapabilities& settings, uint32_t account, Bytes value) {
    CALL_S_VIDEO_SETTING wish{};
    if (const uint32_t result = take(wish, value)) return result;
    const MediaSettings* media = config::media_settings_of(account);
    // The wish is only half of the offer: which codecs run and what feedback is given come from
    // the account's media settings.
    if (!media) return CALL_E_ERR_CONFIG_ERROR;
    settings.picture = offered_picture(*media, wish);
    return 0;
}

Result take_slides(CallCapabilities& settings, uint32_t account, Bytes value) {
    CALL_S_AUX_VIDEO_SETTING wish{};
    if (const uint32_t result = take(wish, value)) return result;
    const MediaSettings* media = config::media_settings_of(account);
    if (!media) return CALL_E_ERR_CONFIG_ERROR;
    settings.slides = offered_picture(*media, wish.stAux, media::presentation);
    return 0;
}

Result take_slide_priorities(CallCapabilities& settings, Bytes value) {
    CALL_S_AUX_PRIORITY_SETTING wish{};
    if (const uint32_t result = take(wish, value)) return result;
    std::ranges::copy(wish.aulPriority, settings.slide_priorities.begin());
    return 0;
}

Result take_other(CallCapabilities& settings, Bytes value) {
    CALL_S_OTHER_SETTING other{};
    if (const uint32_t result = take(other, value)) return result;
    // Checked before the first assignment, so a refused record doesn't change the bandwidth alone.
    if (other.ulFurther || other.ulMode) return refuse_unknown();
    settings.total_bandwidth = other.ulTotalBandwidth;
    settings.aux_enabled = other.bAuxEnable;
    return 0;
}

Result take_bfcp(CallCapabilities& settings, uint32_t account, Bytes value) {
    CALL_S_BFCP_SETTING bfcp{};
    if (const uint32_t result = take(bfcp, value)) return result;
    constexpr uint32_t by_client = 1;
    uint32_t transport = 0, mode = 0;
    config::get_bfcp_tls(account, &transport, &mode);
    // The client's wish counts only in this mode. In another mode the stored setting stays and the
    // client still gets 0.
    if (mode == by_client) settings.bfcp = bfcp;
    return 0;
}

// Turns the client's number into a direction. The numbers are not consecutive: 3 is refused like
// anything above 4, and then the target isn't touched.
bool read_direction(uint32_t asked, MediaDirection* direction) {
    switch (asked) {
        case 0:
            *direction = inactive;
            return true;
        case 1:
            *direction = send_only;
            return true;
        case 2:
            *direction = receive_only;
            return true;
        case 4:
            *direction = send_and_receive;
            return true;
        default:
            return false;
    }
}

Result take_directions(Call& call, Bytes value) {
    CALL_S_DIRECTION_SETTING asked{};
    if (const uint32_t result = take(asked, value)) return result;
    // Collected apart from the call, so that one bad number among the three leaves all its
    // directions as they were.
    MediaDirections wanted;
    if (!read_direction(asked.ulAudio, &wanted.audio) || !read_direction(asked.ulVideo, &wanted.video) ||
        !read_direction(asked.ulAux, &wanted.data))
        return CALL_E_ERR_PARAM_ERROR;
    call.hold.directions = wanted;
    call.keep_directions = true;
    return 0;
}

}  // namespace

Result set_capability_of_call(Call& call, Protocol protocol, uint32_t kind, Bytes value) {
    if (value.empty() || protocol > Protocol::h323) return CALL_E_ERR_PARAM_ERROR;
    CallCapabilities& settings = settings_for(call, protocol);
    switch (kind) {
        case order_of_pictures:
            return take(settings.picture_priorities, value);
        case pictures:
            return take_picture(settings, call.account, value);
        case order_of_slides:
            return take_slide_priorities(settings, value);
        case slides:
            return take_slides(settings, call.account, value);
        case order_of_sounds:
            return take(settings.sound_priorities, value);
        case sounds:
            return take_sound(settings, value);
        case further_words:
            return refuse_unknown();
        case bandwidth_and_others:
            return take_other(settings, value);
        case right_to_present:
            return take_bfcp(settings, call.account, value);
        case directions:
            return take_directions(call, value);
        default:
            return 0;
    }
}

}  // namespace zan
