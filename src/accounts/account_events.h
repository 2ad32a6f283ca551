// What accounts tell the parts above them, which are filled in where the parts are put together.
#pragma once

#include <cstdint>

namespace zan {

struct AccountEvents {
    void (*login_result)(uint32_t account, uint32_t reason) = [](uint32_t, uint32_t) {};  // 0: it is registered
    void (*logged_on)(uint32_t account) = [](uint32_t) {};
    void (*login_given_up)(uint32_t account) = [](uint32_t) {};  // the user logs out, whatever was to follow
    void (*logs_out)(uint32_t account) = [](uint32_t) {};        // its calls still run
    void (*ends_calls)(uint32_t account) = [](uint32_t) {};
};
inline constinit AccountEvents account_events;

}  // namespace zan
