// Switches of one call: hold, conference, loops, digits.

#include "platform/media/engine.h"

namespace zan::media {

namespace {

template <auto Switch>
Result turn(uint32_t session, bool on) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    (found->sound.get()->*Switch) = on;
    return done;
}

}  // namespace

Result put_on_hold(uint32_t session, bool on) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    found->sound->is_held = on;
    for (const Medium& medium : found->media)
        if (medium.pictures) medium.pictures->pause(send_receive, Pause::held, on);
    return done;
}

Result set_mixed_upwards(uint32_t session, bool on) { return turn<&CallSound::hears_us>(session, on); }
Result set_audio_mixing(uint32_t session, bool on) { return turn<&CallSound::in_conference>(session, on); }
Result set_conference_mute(uint32_t session, bool on) { return turn<&CallSound::is_muted>(session, on); }
Result set_local_audio_loop(uint32_t session, bool on) { return turn<&CallSound::near_loop>(session, on); }
Result set_remote_audio_loop(uint32_t session, bool on) { return turn<&CallSound::far_loop>(session, on); }

Result send_digits(const DigitRequest& request) {
    Access access;
    const Session* found = access.find(request.session);
    if (!found) return no_session;
    if (request.digit > digits) return bad_parameter;
    return found->sound->send_digit(request.digit, request.as_event) ? done : no_channel;
}

}  // namespace zan::media
