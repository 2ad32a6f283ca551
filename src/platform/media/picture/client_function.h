// A function of the client for pictures, while one of the engine's threads runs it: one thread at a time.
#pragma once

#include <mutex>

namespace zan::media {

class ClientFunction {
public:
    explicit ClientFunction(std::timed_mutex& one_at_a_time) : lock_(one_at_a_time) { runs_here = true; }
    ~ClientFunction() { runs_here = false; }
    ClientFunction(const ClientFunction&) = delete;
    ClientFunction& operator=(const ClientFunction&) = delete;

    // Whoever stops the engine waits for this thread.
    static inline thread_local bool runs_here = false;

private:
    const std::lock_guard<std::timed_mutex> lock_;
};

}  // namespace zan::media
