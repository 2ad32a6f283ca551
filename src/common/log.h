// One line of diagnosis: who says it, how serious it is, and where in the code it stands.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace zan::log {

enum Level : uint32_t { error = 3, warning = 4, notice = 5, info = 6, debug = 7 };

// What receives the lines; without one they are dropped.
using Sink = void (*)(const char* module, uint32_t level, const char* function, const char* file, uint32_t line,
                      const char* text);
void set_sink(Sink sink);

// Lines above this level are not even built.
void set_highest_level(uint32_t level);
bool wanted(uint32_t level);

// Whole messages of the network are written only while a diagnosis wants them.
void want_signals(bool wanted);
bool signals_wanted();
constexpr uint32_t signal_level = 8;

[[gnu::format(printf, 6, 7)]] void write(const char* module, uint32_t level, const char* function, const char* file,
                                         int line, const char* format, ...);

// The client's function whose work this thread does; null: none of them.
extern thread_local const char* client_function;

// The name alone, of what the compiler calls a function.
std::string plain_name(const char* function);

constexpr const char* file_name(const char* path) {
    const char* name = path;
    for (; *path; ++path)
        if (*path == '/') name = path + 1;
    return name;
}

// Between two lines about the same.
class Pause {
public:
    bool is_over();  // and another one begins

private:
    std::atomic<int64_t> end_{0};  // s
};

}  // namespace zan::log

// A folder whose lines stand under a name of their own sets it in CMakeLists.txt.
#ifndef ZAN_LOG_MODULE
#define ZAN_LOG_MODULE "call"
#endif

#define LOG_AT(level, ...)                                                                                \
    do {                                                                                                  \
        if (::zan::log::wanted(level))                                                                    \
            ::zan::log::write(ZAN_LOG_MODULE, level, __func__, ::zan::log::file_name(__FILE__), __LINE__, \
                              __VA_ARGS__);                                                               \
    } while (false)
// Old texts stay as they are, however odd: whoever looks after telephones knows them, and searches logs for them.
#define LOG_ERROR(...) LOG_AT(::zan::log::error, __VA_ARGS__)
#define LOG_WARNING(...) LOG_AT(::zan::log::warning, __VA_ARGS__)
#define LOG_INFO(...) LOG_AT(::zan::log::info, __VA_ARGS__)
#define LOG_DEBUG(...) LOG_AT(::zan::log::debug, __VA_ARGS__)

// For what others can bring about as often as they like: it would push everything else out of the log.
#define LOG_INFO_RARELY(...)                        \
    do {                                            \
        static ::zan::log::Pause pause;             \
        if (pause.is_over()) LOG_INFO(__VA_ARGS__); \
    } while (false)
