// Dial tone, busy tone, prompts, digits and the ring of an incoming call.

#include "adapters/media/media_adapter.h"
#include "adapters/media/play_state.h"
#include "adapters/media/tone_files.h"
#include "common/answer_soon.h"
#include "common/during_run.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

DuringRun<CALL_S_CFG_SIGNAL_VALUE> signal_settings;

Result play(const std::string& path, uint32_t format, uint32_t loops, uint32_t* handle,
            std::optional<uint16_t> volume = std::nullopt) {
    media::PlayRequest request;
    request.file_name = path;
    request.format = format;
    request.loops = loops;
    request.volume = volume;
    const uint32_t result = media::play_file(&request);
    if (result)
        LOG_WARNING("MEDIA_PlayFile(%s) return fail erro(0x%x).", path.c_str(), result);
    else
        *handle = request.play_handle;
    return result;
}

}  // namespace

PlayState& play_state() {
    static DuringRun<PlayState> state;
    return *state;
}

Result end_playing(Playing& sound) {
    const uint32_t result = media::stop_file(sound.handle);
    if (result)
        LOG_ERROR("MEDIA_EndPlayFile(%u) fail, lRet = 0x%x", sound.handle, result);
    else
        sound = {};
    return result;
}

bool forget_playing(uint32_t handle) {
    PlayState& state = play_state();
    for (Playing* sound : {&state.tone, &state.ring, &state.test})
        if (sound->handle && sound->handle == handle) {
            *sound = {};
            return true;
        }
    return false;
}

Result engine::play_tone(uint32_t tone, bool repeat, uint32_t sender, bool to_conference) {
    if (tone >= tone_count) return 1;
    (void)stop_tone(sender);  // perhaps nothing sounds
    // Nothing is played into a conference, and nothing is to be stopped there.
    if (to_conference) return 0;

    const auto find = [tone, country = signal_settings->signal_type] { return tone_file(tone, country); };
    const ToneFile file = answer_soon(find).value_or(ToneFile());
    if (file.path.empty()) {
        LOG_WARNING("no sound file for tone %u, signal type %u", tone, signal_settings->signal_type);
        return 1;
    }
    uint32_t handle = 0;
    if (play(file.path, file.format, repeat ? 0 : 1, &handle)) return 1;
    // These prompts are heard over what sounds already, and end by themselves.
    if (tone >= tone_tip && tone <= tone_leave) return 0;

    Playing& playing = play_state().tone;
    if (playing.handle) logged(end_playing(playing));
    playing = {handle, sender};
    return 0;
}

Result engine::stop_tone(uint32_t sender) {
    PlayState& state = play_state();
    if (state.tone.handle && (sender == 0 || sender == state.tone.sender)) return end_playing(state.tone) ? 1 : 0;
    if (!state.tone.handle && state.ring.handle && sender == 0) return end_playing(state.ring) ? 1 : 0;
    return 1;
}

Result engine::stop_tone_in_conference() { return 0; }

Result engine::play_ring(const char* file, uint32_t sender) {
    PlayState& state = play_state();
    const uint32_t format = std::string_view(file).ends_with(".pcm") ? media::raw_pcm : media::wav;
    uint32_t handle = 0;
    if (play(file, format, 0, &handle, state.volume_of_ring)) return 1;
    if (state.ring.handle) logged(end_playing(state.ring));
    state.ring = {handle, sender};
    return 0;
}

void set_volume_of_ring(uint32_t level) {
    PlayState& state = play_state();
    state.volume_of_ring = static_cast<uint16_t>(std::min(level, 100U));
    if (state.ring.handle) logged(media::set_volume_of_file(state.ring.handle, *state.volume_of_ring));
}

Result engine::stop_ring(uint32_t sender) {
    Playing& ring = play_state().ring;
    if (!ring.handle || ring.sender != sender) return 1;
    return end_playing(ring) ? 1 : 0;
}

Result engine::send_dtmf(uint32_t session, uint32_t tone, bool as_event) {
    if (tone < tone_digit_0 || tone > tone_flash) {
        LOG_ERROR("is not DTMF Type");
        return 1;
    }
    const media::DigitRequest digit{session, tone - tone_digit_0, as_event};
    return media::send_digits(digit);
}

Result engine::set_tone_parameters(const CALL_S_CFG_SIGNAL_VALUE* signal) {
    *signal_settings = *signal;
    return 0;
}

}  // namespace zan
