#include "support/recorded_tone.h"

#include <cstring>
#include <fstream>

#include "media/far_end.h"

namespace zan::test {

double tone_at_the_end(const std::string& recording, double hertz) {
    std::ifstream file(recording, std::ios::binary);
    const std::string data{std::istreambuf_iterator<char>(file), {}};
    constexpr size_t header = 44, place_of_rate = 24;
    if (data.size() <= header) return 0;
    uint32_t rate = 0;
    std::memcpy(&rate, data.data() + place_of_rate, sizeof rate);
    const size_t samples = (data.size() - header) / 2;
    std::vector<int16_t> end(std::min<size_t>(samples, rate * 3 / 10));
    std::memcpy(end.data(), data.data() + header + 2 * (samples - end.size()), 2 * end.size());
    return media::tone_in(end, hertz, rate);
}

}  // namespace zan::test
