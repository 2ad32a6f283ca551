// What came of an action. Nobody may overlook it: it is handed on, or at least logged.
#pragma once

#include <concepts>
#include <cstdint>
#include <source_location>

namespace zan {

// 0: it went well. Everything else is the code of an error, as clients and logs show it.
class [[nodiscard]] Result {
public:
    constexpr Result(uint32_t code = 0) : code_(code) {}
    template <std::same_as<bool> Truth>
    Result(Truth) = delete;  // yes would be an error

    constexpr uint32_t code() const { return code_; }
    constexpr explicit operator bool() const { return code_ != 0; }  // if (const Result error = …) return error;

    // To that type alone: `busy ? CALL_E_ERR_… : park(call)` has to be a Result.
    template <std::same_as<uint32_t> Number>
    constexpr operator Number() const {
        return code_;
    }

    template <std::convertible_to<uint32_t> Code>
    constexpr bool operator==(Code other) const {
        return code_ == static_cast<uint32_t>(other);
    }

private:
    uint32_t code_;
};

// A failure gets its line in the log. Then it may be handed on, or dropped by whoever goes on without.
uint32_t logged(Result result, std::source_location place = std::source_location::current());
uint32_t logged(const char* what, Result result, std::source_location place = std::source_location::current());

}  // namespace zan
