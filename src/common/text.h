// Texts in records have a fixed place: these copies never leave it and always end with NUL.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace zan {

// The text of a field that may lack its closing NUL.
std::string_view text_of(const char* field, size_t size);

// Copies as many whole characters as fit. Answers whether the whole text did.
bool copy_text(char* field, size_t size, std::string_view text);

template <size_t size>
std::string_view text_of(const char (&field)[size]) {
    return text_of(field, size);
}

template <size_t size>
bool copy_text(char (&field)[size], std::string_view text) {
    return copy_text(field, size, text);
}

// A text that may be a null pointer.
inline std::string_view text_or_empty(const char* text) { return text ? std::string_view(text) : std::string_view(); }

// With a point before its places, whatever the client's locale writes.
std::string decimal(double value, int places);

}  // namespace zan
