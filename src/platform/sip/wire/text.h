// Small readers of SIP texts.
#pragma once

#include <charconv>
#include <cstdint>
#include <string>
#include <string_view>

namespace zan::sip {

bool same(std::string_view a, std::string_view b);  // whatever the case of their letters
std::string_view trimmed(std::string_view text);
std::string lower(std::string_view text);

// Takes what stands before the separator off the text; all of it when there is none.
std::string_view cut(std::string_view& text, char separator);
std::string_view next_line(std::string_view& text);  // the same for lines, trimmed

// The text without control characters: what may stand in a header.
std::string printable(std::string_view text);

// What somebody has written for people, as UTF-8: some telephones write Latin-1, or cut a long text within a character.
std::string readable(std::string_view text);

// 0 when it isn't a number of the type, or not only that.
template <typename T = uint32_t>
T number(std::string_view text, T otherwise = 0) {
    text = trimmed(text);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

// The same for a text that goes on behind it: "15 (in maintenance)", "1800;refresher=uas".
uint32_t first_number(std::string_view text);

// The value of one of ";name=value;flag" or "name=value, name=value", without its quotes. `found`: also without a
// value.
std::string parameter(std::string_view parameters, std::string_view name, char separator = ';', bool* found = nullptr);
inline bool has_parameter(std::string_view parameters, std::string_view name) {
    bool found = false;
    parameter(parameters, name, ';', &found);
    return found;
}

}  // namespace zan::sip
