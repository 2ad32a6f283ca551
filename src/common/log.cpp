/*
 * Passes formatted lines to one replaceable sink. The settings are atomic, so threads may log
 * while they change; the macros ask wanted() first and only then call write().
 */
#include "common/log.h"

#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <string_view>

namespace zan::log {

static std::atomic<Sink> current_sink{nullptr};
static std::atomic<uint32_t> highest_level{debug};
static std::atomic<bool> is_diagnosed{false};

void set_sink(Sink sink) { current_sink = sink; }

void set_highest_level(uint32_t level) { highest_level = level; }

bool wanted(uint32_t level) { return current_sink.load() && level <= highest_level; }

void want_signals(bool wanted) { is_diagnosed = wanted; }

bool signals_wanted() { return is_diagnosed; }

thread_local const char* client_function = nullptr;

// Cuts at the first parenthesis, then after the last space: "void zan::f(int)" becomes "zan::f".
std::string plain_name(const char* function) {
    const std::string_view whole = function;
    const std::string_view until_parameters = whole.substr(0, whole.find('('));
    const size_t space = until_parameters.rfind(' ');
    return std::string(space == whole.npos ? until_parameters : until_parameters.substr(space + 1));
}

bool Pause::is_over() {
    constexpr int64_t length = 60;
    using std::chrono::seconds;
    const auto since_start = std::chrono::steady_clock::now().time_since_epoch();
    const int64_t now = std::chrono::duration_cast<seconds>(since_start).count();
    int64_t end = end_;
    // Of several threads that arrive together only one succeeds in the exchange and hears true.
    // After a true at 100 s the next comes at 160 s at the earliest.
    return now >= end && end_.compare_exchange_strong(end, now + length);
}

void write(const char* module, uint32_t level, const char* function, const char* file, int line, const char* format,
           ...) {
    // Read once, so a sink removed meanwhile can't turn null between the check and the call.
    const Sink sink = current_sink;
    if (!sink) return;
    // A whole SIP message fits; what is longer is left out, not cut.
    char text[16384];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    // vsnprintf returns the length of the whole text: 16383 characters still fit beside the NUL,
    // 16384 don't.
    if (length < 0 || static_cast<size_t>(length) >= sizeof text) return;
    sink(module, level, function, file, static_cast<uint32_t>(line), text);
}

}  // namespace zan::log
