// What the SIP stack gets again after a setting changed.
#pragma once

#include <cstdint>

#include "accounts/registration.h"
#include "common/result.h"
#include "settings/rows.h"

namespace zan {

// An account's line: servers, names, times, allowed methods. A stack that refuses it doesn't fail the setting.
Result push_line(uint32_t account);

// Part of what a registration depends on: while there is one, the account logs out before it takes the new value over.
template <Protocol protocol, auto Apply>
constexpr auto between_logins = [](const auto& value, uint32_t account) -> Result {
    const Result result = is_logged_out(account, protocol) ? apply<Apply>(value, account) : Result();
    follow_wish_later(account, protocol);
    return result;
};

// One for all lines.
Result push_session_timer(uint32_t account);
Result push_repetition(uint32_t account);

}  // namespace zan
