// Where the local voice comes from and where the sound goes: sound cards, what stands in for them, or nothing.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/media/media_notices.h"
#include "platform/media/plugged_devices.h"
#include "platform/media/sound/frame.h"
#include "platform/media/sound/playback.h"
#include "platform/media/sound/sound_card.h"
#include "platform/media/sound/sound_files.h"
#include "platform/media/sound/tone.h"
#include "platform/media/worker.h"

namespace zan::media {

class Devices {
public:
    using Tell = std::function<void(const Notice&)>;
    using Clock = std::chrono::steady_clock;

    // Reads ZAN_CALL_AUDIO_IN and ZAN_CALL_AUDIO_OUT.
    Devices(Worker& worker, Tell tell);
    ~Devices();

    // A machine without a sound card has one silent device on either side.
    std::vector<Device> inputs() const;
    std::vector<Device> outputs() const;
    void choose_microphone(DeviceNumber number) { choose(in_, number); }
    void choose_loudspeaker(DeviceNumber number) { choose(out_, number); }

    // The beat says what it needs, and how many samples a second; a microphone that nobody uses stays closed.
    void use(bool microphone, bool loudspeaker, uint32_t rate);
    // Another program may take the cards meanwhile.
    void let_go(bool on);
    // Into a silent frame. False: it stays so, nothing can be heard here.
    bool read(Frame& frame);
    void write(const Frame& frame);

private:
    struct Side {
        std::vector<NumberedDevice> cards;
        std::string stand_in;  // from the environment
        DeviceNumber chosen{};
        std::optional<NumberedDevice> running;  // or what should run, while it fails
        bool is_wanted = false;
        bool is_being_mended = false;
        uint32_t failures = 0;
        Clock::time_point opened{}, next_try{};

        void note_failure();
    };

    void list_cards();
    void wait_for_server();
    void cards_changed();
    void mend();
    bool has_server() const;
    void adjust();
    template <typename Card, typename Open>
    void change(Side& side, std::unique_ptr<Card>& running, Open open, const Notice& changed, const Notice& failed);
    void read_in_file(const std::string& path, uint32_t rate);
    void choose(Side& side, DeviceNumber number);
    std::vector<Device> names_of(const Side& side) const;
    void log_what_is_missing();
    const NumberedDevice* card_for(const Side& side) const;
    void write_out_file();

    Worker& worker_;
    const Tell tell_;

    mutable std::mutex mutex_;
    Side in_, out_;
    bool lets_go_ = false;
    uint32_t rate_ = usual_rate;
    std::unique_ptr<Microphone> microphone_;
    std::unique_ptr<Loudspeaker> loudspeaker_;

    std::optional<Tone> tone_;
    std::shared_ptr<Playback> in_file_;
    uint32_t in_file_rate_ = usual_rate;
    std::shared_ptr<WavWriter> out_file_;
    std::vector<int16_t> out_samples_;
    uint32_t out_samples_rate_ = usual_rate;

    std::mutex one_list_at_a_time_;  // a card may be plugged in while the first one is made
    DeviceNumbers input_numbers_, output_numbers_;
    std::optional<PluggedDevices> plugged_;  // unless something stands in for both sides
    uint32_t next_look_ = 0;                 // while no device is known
};

}  // namespace zan::media
