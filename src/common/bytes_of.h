// Records and texts as the bytes that travel in a message.
#pragma once

#include <cstddef>
#include <span>

namespace zan {

template <typename T>
std::span<const std::byte> bytes_of(const T& record) {
    return {reinterpret_cast<const std::byte*>(&record), sizeof record};
}

// With its closing NUL, as texts travel in a body.
std::span<const std::byte> bytes_of_text(const char* text);

}  // namespace zan
