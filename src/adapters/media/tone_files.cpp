// Every country has its own dial and busy tones; prompts and digits sound the same everywhere.

#include "adapters/media/tone_files.h"

#include <unistd.h>

#include "adapters/media/media_adapter.h"
#include "common/device_path.h"
#include "platform/media/media_settings.h"

namespace zan {

namespace {

constexpr const char* prompt_files[] = {
    "tip.pcm",      "warn.pcm",    "leave.pcm", "ufwd.pcm",  "dtmf0.pcm", "dtmf1.pcm", "dtmf2.pcm",
    "dtmf3.pcm",    "dtmf4.pcm",   "dtmf5.pcm", "dtmf6.pcm", "dtmf7.pcm", "dtmf8.pcm", "dtmf9.pcm",
    "dtmfstar.pcm", "dtmfjin.pcm", "dtmfA.pcm", "dtmfB.pcm", "dtmfC.pcm", "dtmfD.pcm", "dtmfF.pcm"};
static_assert(std::size(prompt_files) == engine::tone_count - engine::tone_tip);

constexpr const char* prompt_directories[] = {
    "/system/CorvelQ7",
    "/system/CorvelQ7/medres",
    "/var/resource/signaltone/medres",
    "/var/resource/signaltone/medres/original/China",
    "/system/CorvelQ7/original/China",
    "/system/CorvelQ7/medres/original/China",
};

constexpr uint32_t other_country = 10;

// Some countries share their tones.
struct Country {
    const char* ringback;
    const char* dial;
};
constexpr Country countries[] = {
    {"China", "China"},
    {"Australia", "Australia"},
    {"Brazil", "Brazil"},
    {"France", "France"},
    {"Brazil", "Brazil"},
    {"Australia", "America"},
    {"Brazil", "Brazil"},
    {"Australia", "NewZealand"},
    {"Spain", "Brazil"},
    {"America", "America"},
    {"", ""},
    {"China", "America"},
};

const char* directory_of(uint32_t tone, uint32_t country) {
    if (tone == engine::tone_ringback) return countries[country].ringback;
    if (tone == engine::tone_dial) return countries[country].dial;
    return "America";
}

bool exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

ToneFile prompt_file(uint32_t tone) {
    for (const char* directory : prompt_directories)
        if (std::string path = device_path(std::string(directory) + "/" + prompt_files[tone - engine::tone_tip]);
            exists(path))
            return {path, media::raw_pcm};
    return {};
}

ToneFile in_either_format(const std::string& path) {
    if (exists(path + ".pcm")) return {path + ".pcm", media::raw_pcm};
    if (exists(path + ".wav")) return {path + ".wav", media::wav};
    return {};
}

ToneFile country_file(uint32_t tone, uint32_t country) {
    constexpr const char* names[] = {"", "/busy", "/back", "/dial", "/wait"};
    const std::string own = std::string("/original/") + directory_of(tone, country);
    const std::string places[] = {
        country == other_country ? "/data/CorvelQ7/signaltone/other" : "/system/CorvelQ7" + own,
        country == other_country ? "/system/CorvelQ7/medres/original/Britain" : "/var/resource/signaltone" + own,
    };
    for (const std::string& place : places)
        if (ToneFile file = in_either_format(device_path(place + names[tone])); !file.path.empty()) return file;
    return {};
}

}  // namespace

ToneFile tone_file(uint32_t tone, uint32_t country) {
    if (tone == engine::tone_none || tone >= engine::tone_count || country >= std::size(countries)) return {};
    return tone < engine::tone_tip ? country_file(tone, country) : prompt_file(tone);
}

}  // namespace zan
