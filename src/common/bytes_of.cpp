/*
 * Gives a borrowed view of a text's bytes: "ab" yields three.
 */
#include "common/bytes_of.h"

#include <cstring>

namespace zan {

std::span<const std::byte> bytes_of_text(const char* text) {
    return {reinterpret_cast<const std::byte*>(text), std::strlen(text) + 1};
}

}  // namespace zan
