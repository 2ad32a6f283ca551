// One value of an account's settings, or what stands for it when there is no store.
#pragma once

#include <cstdint>

#include "config/store.h"

namespace zan {

// Declared only, for decltype: it deduces a member's type from the pointer to it.
template <typename Area, typename Value>
Value value_at(Value Area::*);

template <auto Member>
using ValueAt = decltype(value_at(Member));

// Gives a copy of the value. While users share one set of settings the account makes no
// difference; with copies, a number out of range gives `missing`.
template <auto Area, auto Member>
ValueAt<Member> read(uint32_t account, ValueAt<Member> missing) {
    const UserSettings* settings = user_settings(account);
    return settings ? settings->*Area.*Member : missing;
}

template <auto Member>
ValueAt<Member> environment(uint32_t account, ValueAt<Member> missing = {}) {
    return read<&UserSettings::environment, Member>(account, missing);
}

template <auto Member>
ValueAt<Member> call_setting(uint32_t account, ValueAt<Member> missing = {}) {
    return read<&UserSettings::call, Member>(account, missing);
}

template <auto Member>
ValueAt<Member> media_setting(uint32_t account, ValueAt<Member> missing = {}) {
    return read<&UserSettings::media, Member>(account, missing);
}

// For members that read can't return, such as character arrays. The pointer leads into the live
// settings and must not outlive them.
template <auto Member>
const auto* call_place(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &(settings->call.*Member) : nullptr;
}

}  // namespace zan
