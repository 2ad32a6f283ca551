// What accounts tell the parts above them, which are filled in where the parts are put together.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct AccountEvents {
    void (*login_result)(uint32_t account, uint32_t reason) = [](uint32_t, uint32_t) {};  // 0: it is registered
    void (*logged_on)(uint32_t account) = [](uint32_t) {};
    void (*login_given_up)(uint32_t account) = [](uint32_t) {};  // the user logs out, whatever was to follow
    void (*user_has_gone)(uint32_t account) = [](uint32_t) {};   // what comes for him is for nobody
    void (*logs_out)(uint32_t account) = [](uint32_t) {};        // its calls still run
    // Several users at one telephone: the stacks get the settings of this one, before its call the engine does too.
    Result (*takes_stacks)(uint32_t account) = [](uint32_t) { return Result(); };
    Result (*takes_engine)(uint32_t account) = [](uint32_t) { return Result(); };
    void (*ends_calls)(uint32_t account) = [](uint32_t) {};
};
inline constinit AccountEvents account_events;

}  // namespace zan
