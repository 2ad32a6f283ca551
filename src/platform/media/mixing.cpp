// Who hears and sees whom in a call; its loops and digits.

#include "platform/media/engine.h"

namespace zan::media {

// Slides aren't the user.
void let_pass(const Passage& passage, MediaType type, CallPictures& pictures) {
    // The main picture is ruled each way on its own, by sees_user and is_seen. Other types follow
    // is_open both ways, so a call with sees_user false and is_open true still gets slides.
    const bool is_main = type == main_video;
    pictures.let_pass(is_main ? passage.sees_user : passage.is_open, is_main ? passage.is_seen : passage.is_open);
}

namespace {

// The member pointer picks the switch at compile time, so both loops share one lookup under one
// Access.
template <auto Switch>
Result turn(uint32_t session, bool on) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    (found->sound.get()->*Switch) = on;
    return done;
}

}  // namespace

Result let_pass(uint32_t session, const Passage& passage) {
    Access access;
    const Session* found = access.find(session);
    if (!found) return no_session;
    // Kept whole with the sound, then handed to those pictures that exist; a type without pictures
    // is passed over, and the answer is still done.
    found->sound->passage = passage;
    for (const MediaType type : {main_video, presentation})
        if (const auto& pictures = found->media[type].pictures) let_pass(passage, type, *pictures);
    return done;
}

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
