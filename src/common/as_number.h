// What stands inside as a type of its own is a number in records, logs and other people's tables.
#pragma once

#include <cstdint>
#include <type_traits>

namespace zan {

template <typename Kind>
    requires std::is_enum_v<Kind>
constexpr uint32_t as_number(Kind kind) {
    return static_cast<uint32_t>(kind);
}

}  // namespace zan
