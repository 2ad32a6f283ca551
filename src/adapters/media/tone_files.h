// Which file a signal tone is played from.
#pragma once

#include <cstdint>
#include <string>

namespace zan {

struct ToneFile {
    std::string path;  // empty: there is none
    uint32_t format = 0;
};

// The country, for busy, ringback, dial and call-waiting tones: 0 to 11 as the signal settings count them.
ToneFile tone_file(uint32_t tone, uint32_t country);

}  // namespace zan
