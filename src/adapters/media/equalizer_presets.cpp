// Equalizer records as data: which bands they use, and how the volume steps lie.

#include "adapters/media/equalizer_presets.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <string>

namespace zan {

namespace {

constexpr uint32_t rates[] = {8000, 16000, 48000};
constexpr uint32_t full_microphone = 1000;
constexpr uint32_t q_of_one = 1U << 26;

struct Band {
    uint16_t frequency;  // Hz
    int16_t gain;        // dB
};

constexpr Band flat_bands[] = {{160, 0},  {250, 0},  {400, 0},  {630, 0},  {1000, 0},
                               {1600, 0}, {2500, 0}, {3150, 0}, {4000, 0}, {6000, 0}};
constexpr Band speech_bands[] = {{800, 0}, {1250, -3}, {1600, 0}, {2000, 0}, {2500, 2}, {3150, 4}};

constexpr std::span<const Band> unused, flat(flat_bands), speech(speech_bands);

struct Steps {  // of a volume map: so many values, then the next distance
    uint32_t count;
    uint32_t distance;
};

std::string volume_map(std::initializer_list<Steps> steps) {
    std::string text = "0";
    uint32_t value = 0;
    for (const Steps& part : steps)
        for (uint32_t i = 0; i < part.count; ++i) text += "," + std::to_string(value += part.distance);
    return text;
}

void fill(call_s_audio_eq_band& band, uint32_t rate, std::span<const Band> bands) {
    media::EqualizerBand made;
    made.samplerate = rate;
    made.nband = static_cast<uint32_t>(bands.size());
    for (size_t i = 0; i < bands.size(); ++i) {
        made.band_q[i] = q_of_one;
        made.band_fo[i] = bands[i].frequency;
        made.dbgain[i] = bands[i].gain;
    }
    static_assert(sizeof(made) == sizeof(band));
    std::memcpy(&band, &made, sizeof(band));
}

call_s_audio_eq_config record(uint32_t direction, uint32_t mode, std::array<std::span<const Band>, 3> bands,
                              const std::string& map, uint32_t microphone = full_microphone) {
    call_s_audio_eq_config made{};
    made.paramsdirection = direction;
    made.mode = mode;
    fill(made.band_8k, rates[0], bands[0]);
    fill(made.band_16k, rates[1], bands[1]);
    fill(made.band_48k, rates[2], bands[2]);
    std::memcpy(made.volmap, map.c_str(), std::min(map.size(), sizeof(made.volmap) - 1));
    made.micvolume = microphone;
    return made;
}

// Asked for while the program starts, in no certain order.
const std::string& even_steps() {
    static const std::string steps = volume_map({{10, 50}, {20, 100}});
    return steps;
}

}  // namespace

call_s_audio_eq_config flat_record(uint32_t direction, uint32_t mode, std::array<uint32_t, 3> bands) {
    const auto first = [](uint32_t count) { return flat.first(count); };
    return record(direction, mode, {first(bands[0]), first(bands[1]), first(bands[2])}, even_steps());
}

const std::array<call_s_audio_eq_config, 10>& equalizer_records() {
    static const std::string fine_steps = volume_map({{16, 25}, {13, 128}, {1, 136}});
    static const std::string quiet_steps = volume_map({{15, 31}, {1, 35}, {13, 121}, {1, 127}});
    static const std::array<call_s_audio_eq_config, 10> records = {
        record(1, 0, {unused, flat, unused}, even_steps()),
        flat_record(2, 1, {10, 10, 10}),
        flat_record(1, 1, {8, 10, 10}),
        record(2, 0, {speech, flat, flat}, even_steps()),
        record(2, 1, {flat, flat, flat}, fine_steps),
        record(1, 1, {flat, flat, flat}, quiet_steps, 800),
        record(1, 1, {unused, flat, unused}, even_steps()),
        record(2, 1, {unused, flat, unused}, even_steps()),
        record(1, 1, {unused, flat, unused}, even_steps()),
        record(2, 1, {unused, flat, unused}, even_steps()),
    };
    return records;
}

const std::array<EqualizerPreset, 4>& equalizer_presets() {
    static constexpr media::EchoCancellerParams usual{1, 0, 1, 2, 0, 3, 0};
    static constexpr media::EchoCancellerParams bare{0, 0, 0, 2, 0, 0, 0};
    static constexpr std::array<EqualizerPreset, 4> presets = {{
        {{0, 1}, {2, 3}, usual},
        {{0, 4}, {2, 3}, usual},
        {{5, 1}, {2, 3}, bare},
        {{6, 7}, {8, 9}, usual},
    }};
    return presets;
}

}  // namespace zan
