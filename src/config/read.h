// One value of an account's settings, or what stands for it when there is no store.
#pragma once

#include <cstdint>

#include "config/store.h"

namespace zan {

template <auto Area, auto Member>
uint32_t read(uint32_t account, uint32_t missing) {
    const UserSettings* settings = user_settings(account);
    return settings ? static_cast<uint32_t>(settings->*Area.*Member) : missing;
}

template <auto Member>
uint32_t environment(uint32_t account, uint32_t missing = 0) {
    return read<&UserSettings::environment, Member>(account, missing);
}

template <auto Member>
uint32_t call_setting(uint32_t account, uint32_t missing = 0) {
    return read<&UserSettings::call, Member>(account, missing);
}

template <auto Member>
uint32_t media_setting(uint32_t account, uint32_t missing = 0) {
    return read<&UserSettings::media, Member>(account, missing);
}

template <auto Member>
const auto* call_place(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &(settings->call.*Member) : nullptr;
}

}  // namespace zan
