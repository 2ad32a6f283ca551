// Switches of one call: hold, conference, loops, digits.

#include "platform/media/engine.h"

namespace zan {

using namespace media;

namespace {

template <auto Switch>
uint32_t turn(uint32_t session, uint32_t on) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    (found->sound.get()->*Switch) = on != 0;
    return done;
}

}  // namespace

uint32_t MEDIA_SetSessionUpMix(uint32_t session, uint32_t on) { return turn<&CallSound::hears_us>(session, on); }
uint32_t MEDIA_SetSessionDownMix(uint32_t session, uint32_t on) { return turn<&CallSound::is_heard>(session, on); }
uint32_t MEDIA_SetMixAudio(uint32_t session, uint32_t on) { return turn<&CallSound::in_conference>(session, on); }
uint32_t MEDIA_SetConfMute(uint32_t session, uint32_t on) { return turn<&CallSound::is_muted>(session, on); }
uint32_t MEDIA_SetRmtAudioLoop(uint32_t session, uint32_t on) { return turn<&CallSound::far_loop>(session, on); }

uint32_t MEDIA_Redial(const DigitRequest* request) {
    if (!request) return bad_parameter;
    Access access;
    const Session* found = access.find(request->session);
    if (!found) return no_session;
    if (request->digit > digits) return bad_parameter;
    return found->sound->send_digit(request->digit, request->as_event != 0) ? done : no_channel;
}

}  // namespace zan
