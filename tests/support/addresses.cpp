#include "support/addresses.h"

#include <unistd.h>

namespace zan::test {

std::string own_address(int last) {
    // 127.0.y.z is left to programs started by hand.
    const int process = static_cast<int>(getpid());
    return "127." + std::to_string(1 + (process >> 8) % 254) + "." + std::to_string(process & 255) + "." +
           std::to_string(last);
}

}  // namespace zan::test
