// The functions of the C interface with a test in their place: what a command gives them, written down by the names of
// its members.
#pragma once

#include <cstdint>
#include <cstring>
#include <map>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

namespace zan::test {

// Each call as "zan_call_hold_call(call_id)".
inline std::vector<std::string> heard;

// What stands for what: numbers and texts that a test has given, by the names of their members.
inline std::map<std::string, std::string> names_of_values;

inline std::string named(const std::string& value) {
    const auto name = names_of_values.find(value);
    return name == names_of_values.end() ? value : name->second;
}

inline std::string shown_number(double number) {
    std::string text = std::to_string(number);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

// "{0: bright, 4: contrast}": what stands where in a record; zeroes are left out.
inline std::string shown_record(std::span<const std::byte> record) {
    std::string shown;
    for (size_t at = 0; at < record.size();) {
        size_t size = 1;
        std::string value;
        uint32_t word = 0;
        const auto* text = reinterpret_cast<const char*>(record.data()) + at;
        const std::string read(text, strnlen(text, record.size() - at));
        if (read.size() > 1 && names_of_values.contains(read)) {
            value = read;
            size = read.size();
        } else if (at % 4 == 0 && at + 4 <= record.size()) {
            std::memcpy(&word, text, 4);
            if (names_of_values.contains(std::to_string(word))) {
                value = std::to_string(word);
                size = 4;
            }
        }
        // A text may also stand elsewhere: nothing else fills eight bytes so.
        if (uint64_t address = 0; value.empty() && at % 8 == 0 && at + 8 <= record.size()) {
            std::memcpy(&address, text, 8);
            if (address >> 32 >= 0x5000 && address >> 32 < 0x8000) {
                value = reinterpret_cast<const char*>(address);
                size = 8;
            }
        }
        if (value.empty() && record[at] != std::byte{0}) value = std::to_string(std::to_integer<int>(record[at]));
        if (!value.empty()) shown += (shown.empty() ? "" : ", ") + std::to_string(at) + ": " + named(value);
        at += size;
    }
    return "{" + shown + "}";
}

constexpr uint32_t answered_number = 7;

template <typename T>
std::string shown_argument(T argument) {
    if constexpr (std::is_same_v<T, const char*>) {
        return argument ? named(argument) : "null";
    } else if constexpr (std::is_pointer_v<T>) {
        using Pointee = std::remove_pointer_t<T>;
        if constexpr (std::is_function_v<Pointee> || std::is_void_v<std::remove_const_t<Pointee>>) {
            return argument ? "something" : "null";
        } else {
            if (!argument) return "null";
            std::string shown = shown_record(std::as_bytes(std::span(argument, 1)));
            if constexpr (std::is_arithmetic_v<Pointee> && !std::is_const_v<Pointee>) {
                shown = *argument == 0 ? "" : named(shown_number(static_cast<double>(*argument)));
                *argument = static_cast<Pointee>(answered_number);
                return "&" + shown;
            }
            return shown;
        }
    } else {
        return named(shown_number(static_cast<double>(argument)));
    }
}

template <typename... Arguments>
uint32_t hear(const char* function, Arguments... arguments) {
    std::string call = std::string(function) + '(';
    ((call += (call.back() == '(' ? "" : ", ") + shown_argument(arguments)), ...);
    heard.push_back(call + ')');
    return 0;
}

}  // namespace zan::test
