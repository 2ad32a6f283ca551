#include "common/text.h"

#include <charconv>
#include <cstring>

namespace zan {

std::string_view text_of(const char* field, size_t size) { return {field, strnlen(field, size)}; }

// As many bytes of the text as fit, without a part of a character at their end.
static size_t length_in(size_t room, std::string_view text) {
    const auto goes_on = [text](size_t place) { return (text[place] & 0xC0) == 0x80; };
    if (text.size() <= room) return text.size();
    size_t end = room;
    while (end > 0 && room - end < 3 && goes_on(end)) --end;
    const bool is_begin = static_cast<unsigned char>(text[end]) >= 0xC0;  // else it was no UTF-8
    return is_begin ? end : room;
}

bool copy_text(char* field, size_t size, std::string_view text) {
    if (size == 0) return text.empty();
    const size_t length = length_in(size - 1, text);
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
