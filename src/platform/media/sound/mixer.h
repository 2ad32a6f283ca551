// The heart of all sound: every 20 ms each call is heard, everything is mixed, and each call is told what concerns it.
#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/media/sound/call_sound.h"
#include "platform/media/sound/devices.h"
#include "platform/media/sound/playback.h"
#include "platform/media/sound/recording.h"
#include "platform/media/sound/tone_control.h"
#include "platform/media/sound/voice_processing.h"

namespace zan::media {

class Mixer {
public:
    using Tell = std::function<void(const Notice&)>;

    Mixer(Devices& devices, Tell tell);
    ~Mixer() { stop(); }
    void stop();
    void end_by_itself();  // nobody waits for it, and it uses this object until then

    void add(std::shared_ptr<CallSound> call);
    void remove(const CallSound& call);
    uint32_t play(std::shared_ptr<Playback> playback);  // answers the rate of the sound that it takes
    bool end_playback(uint32_t handle);
    bool set_gain_of_playback(uint32_t handle, float gain);
    void record(std::shared_ptr<Recording> recording);
    bool is_recorded(uint32_t session);
    std::optional<bool> end_recording(uint32_t session);  // whether it is whole; nothing: there was none

    void preview(bool on);  // the microphone on the loudspeaker

    VoiceCleaner& voice_cleaner() { return cleaner_; }
    void set_reports(const ReportTimes& times);

    // Samples a second, from the next time that something is heard after silence: who talks just now hears no break.
    std::atomic<uint32_t> wanted_rate{usual_rate};

    // Gains and switches of the devices, whatever the call
    std::atomic<float> mic_gain{1}, speaker_gain{1};
    std::atomic<float> common_gain{1};  // of all that the loudspeaker plays and that has no gain of its own
    std::atomic<bool> mic_muted{false}, speaker_muted{false};
    std::atomic<uint16_t> mic_level{0}, speaker_level{0};
    ToneControl mic_tone, speaker_tone;

private:
    struct Parts {
        std::vector<std::shared_ptr<CallSound>> calls;
        std::vector<std::shared_ptr<Playback>> playbacks;
        std::vector<std::shared_ptr<Recording>> recordings;
        bool previews = false;
        bool is_empty() const { return calls.empty() && playbacks.empty() && recordings.empty() && !previews; }
    };

    void run();
    void mix(const Parts& parts, uint32_t rate, std::chrono::milliseconds now);
    Frame from_microphone(uint32_t rate);
    void to_loudspeaker(Sum& speaker, const Parts& parts, uint32_t rate);  // with the files that play
    void once_a_second(const Parts& parts);
    template <class Change>
    uint32_t change(Change apply);

    Devices& devices_;
    const Tell tell_;
    VoiceCleaner cleaner_;

    std::mutex mutex_;
    std::condition_variable wake_;
    Parts parts_;
    uint32_t rate_ = usual_rate;
    ReportTimes reports_;
    bool ends_ = false;
    std::thread thread_;
};

}  // namespace zan::media
