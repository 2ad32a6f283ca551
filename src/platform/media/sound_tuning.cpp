// How microphone and loudspeaker are tuned to the device, and sound to the picture.

#include "platform/media/engine.h"

namespace zan::media {

Result set_equalizer(const Equalizer& equalizer) {
    if (equalizer.paramsdirection < 1 || equalizer.paramsdirection > 2) return bad_parameter;
    Access access;
    const size_t device = equalizer.paramsdirection - 1;  // the microphone, the loudspeaker
    access.settings.equalizers[device] = equalizer;
    if (!access.engine) return done;
    Mixer& mixer = access.engine->mixer;
    (device == 0 ? mixer.mic_tone : mixer.speaker_tone).set(equalizer);
    return done;
}

Result get_equalizer(Equalizer* equalizer) {
    if (!equalizer) return bad_parameter;
    const Access access;
    const uint32_t direction = equalizer->paramsdirection;
    *equalizer = direction == 1 || direction == 2 ? access.settings.equalizers[direction - 1] : Equalizer{};
    equalizer->paramsdirection = direction;
    return done;
}

// Of its values one counts here: how much of the own voice may go with the echo, 0 to 2.
Result set_echo_canceller(const EchoCancellerParams& params) {
    Access access;
    access.settings.echo_canceller = params;
    if (access.engine) access.engine->mixer.voice_cleaner().set(access.settings.processing, params);
    return done;
}

Result set_audio_play_delay(uint32_t session, uint32_t milliseconds) {
    constexpr uint32_t longest = 2000;
    if (milliseconds > longest) return bad_parameter;
    Access access;
    if (session && !access.find(session)) return no_session;
    if (access.engine)
        for (auto& [id, one] : access.engine->sessions)
            if (session == 0 || session == id) one.sound->held_back = std::chrono::milliseconds(milliseconds) / beat;
    return done;
}

}  // namespace zan::media
