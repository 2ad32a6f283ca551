#include "common/text.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace zan {

std::string_view text_of(const char* field, size_t size) { return {field, strnlen(field, size)}; }

bool copy_text(char* field, size_t size, std::string_view text) {
    if (size == 0) return text.empty();
    const size_t length = std::min(text.size(), size - 1);
    // The source may lie in the same record.
    if (length) std::memmove(field, text.data(), length);
    std::memset(field + length, 0, size - length);
    return length == text.size();
}

std::string decimal(double value, int places) {
    char text[340];
    const auto [end, error] = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, places);
    return {text, error == std::errc() ? end : text};
}

}  // namespace zan
