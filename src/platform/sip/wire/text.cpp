/*
 * Cuts SIP texts into parts and tidies what people have written. cut() is the base: it shortens
 * the caller's view and returns the part before a separator, passing over separators in quotes or
 * angle brackets. parameter() uses it twice, for the items and then for name and value. Returned
 * views point into the caller's text, which must outlive them; functions that return a string
 * copy. Nothing here keeps state between calls.
 */
#include "platform/sip/wire/text.h"

#include <algorithm>

namespace zan::sip {

namespace {

char small(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

// Where the separator stands next, outside of quotes and angle brackets.
size_t find_outside(std::string_view text, char separator) {
    bool quoted = false, in_brackets = false;
    for (size_t i = 0; i < text.size(); ++i) {
        // Within quotes a backslash takes the next character along, so \" doesn't end them.
        if (quoted && text[i] == '\\') {
            ++i;
        } else if (text[i] == '"') {
            quoted = !quoted;
        } else if (!quoted && text[i] == '<') {
            in_brackets = true;
        } else if (!quoted && text[i] == '>') {
            in_brackets = false;
        } else if (!quoted && !in_brackets && text[i] == separator) {
            return i;
        }
    }
    return text.npos;
}

std::string without_quotes(std::string_view text) {
    if (text.size() < 2 || text.front() != '"' || text.back() != '"') return std::string(text);
    std::string plain;
    for (size_t i = 1; i + 1 < text.size(); ++i) {
        // The bound leaves out the closing quote: a backslash right before it is kept as a
        // character instead of swallowing it.
        if (text[i] == '\\' && i + 2 < text.size()) ++i;
        plain += text[i];
    }
    return plain;
}

bool is_ascii(char c) { return static_cast<unsigned char>(c) < 0x80; }
bool goes_on(char c) { return (c & 0xC0) == 0x80; }  // within a character of UTF-8

// Of the character of UTF-8 that begins so; 0: none does.
size_t length_of_character(char first) {
    const auto begin = static_cast<unsigned char>(first);
    if (begin < 0x80) return 1;
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin overlong forms, and
    // above 0xF4 lies nothing in Unicode.
    if (begin < 0xC2 || begin > 0xF4) return 0;
    return begin < 0xE0 ? 2 : begin < 0xF0 ? 3 : 4;
}

// How far the text is one of UTF-8, in whole characters.
size_t length_of_characters(std::string_view text) {
    for (size_t end = 0, length = 0;; end += length) {
        // At the end of the text the length becomes 0, which ends the loop below.
        length = end < text.size() ? length_of_character(text[end]) : 0;
        const std::string_view character = text.substr(end, length);
        if (!length || character.size() < length || !std::ranges::all_of(character.substr(1), goes_on)) return end;
    }
}

std::string from_latin1(std::string_view text) {
    std::string result;
    for (const char c : text) {
        if (is_ascii(c)) {
            result += c;
        } else {
            // Latin-1 has the same numbers as Unicode, so two bytes suffice: 0xE9 becomes 0xC3
            // 0xA9.
            result += static_cast<char>(0xC0 | static_cast<unsigned char>(c) >> 6);
            result += static_cast<char>(0x80 | (c & 0x3F));
        }
    }
    return result;
}

}  // namespace

bool same(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return small(x) == small(y); });
}

std::string_view trimmed(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

std::string lower(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(), small);
    return result;
}

std::string_view cut(std::string_view& text, char separator) {
    const size_t end = find_outside(text, separator);
    const std::string_view part = text.substr(0, end);
    // Without a separator the text becomes empty, which is what ends the loops that call this.
    text = end == text.npos ? std::string_view() : text.substr(end + 1);
    return part;
}

std::string_view next_line(std::string_view& text) {
    const size_t end = text.find('\n');
    const std::string_view line = trimmed(text.substr(0, end));
    text = end == text.npos ? std::string_view() : text.substr(end + 1);
    return line;
}

std::string printable(std::string_view text) {
    std::string result;
    for (const char c : text)
        if (static_cast<unsigned char>(c) >= 0x20 && c != 0x7F) result += c;
    return result;
}

std::string readable(std::string_view text) {
    const std::string_view whole = text.substr(0, length_of_characters(text)), rest = text.substr(whole.size());
    if (rest.empty()) return std::string(text);
    // A single letter beyond ASCII at the end is one of Latin-1.
    const bool is_utf8 = rest.size() > 1 || !std::ranges::all_of(whole, is_ascii);
    // Cut means that the last character has fewer bytes than its first one announces and nothing
    // else follows. "M\xFCller" fails this, as 0xFC begins no character, and is converted from
    // Latin-1.
    const bool was_cut =
        rest.size() < length_of_character(rest.front()) && std::ranges::all_of(rest.substr(1), goes_on);
    // "Andr\xE9" has one odd byte after plain ASCII and becomes "André". If an earlier character
    // was proper UTF-8, such a byte is the rest of a cut one and is left out.
    return is_utf8 && was_cut ? std::string(whole) : from_latin1(text);
}

uint32_t first_number(std::string_view text) {
    text = trimmed(text);
    // A sign isn't a digit, so "-5" leaves an empty text and gives 0, as does a number too large
    // for 32 bits.
    return number(text.substr(0, text.find_first_not_of("0123456789")));
}

std::string parameter(std::string_view parameters, std::string_view name, char separator, bool* found) {
    while (!parameters.empty()) {
        // Only the first '=' divides, so a value may hold more of them. The first item with the
        // name wins.
        std::string_view value = cut(parameters, separator);
        const std::string_view key = trimmed(cut(value, '='));
        if (!same(key, name)) continue;
        // Set only on success and never cleared, so the caller must start with false.
        if (found) *found = true;
        return without_quotes(trimmed(value));
    }
    return {};
}

}  // namespace zan::sip
