// What a user asks a server is answered to him alone: his questions end with his login.
//
// For the call thread.
#pragma once

#include <cstdint>
#include <stop_token>
#include <utility>

namespace zan {

// Stops when the account's user logs out.
std::stop_token login_of(uint32_t account);

void end_questions_of(uint32_t account);

// Hears an answer only while the login lasts.
template <typename Hear>
auto while_lasts(std::stop_token login, Hear hear) {
    return [login = std::move(login), hear = std::move(hear)](const auto&... answer) {
        if (!login.stop_requested()) hear(answer...);
    };
}

}  // namespace zan
