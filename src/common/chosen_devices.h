// Which microphone, loudspeaker and camera a user wants.
#pragma once

#include <cstdint>

namespace zan {

// A device keeps its number whatever comes and goes beside it: it is no place in a list.
enum class DeviceNumber : uint32_t { usual = 0 };  // whichever this machine prefers

// What is pulled out stays chosen.
struct ChosenDevices {
    DeviceNumber microphone{};
    DeviceNumber loudspeaker{};
    DeviceNumber camera{};
};

}  // namespace zan
