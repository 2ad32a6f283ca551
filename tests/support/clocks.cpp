/*
 * Defines clock_gettime and gettimeofday for the test program, so that tests can shift two clocks
 * by whole seconds while the others keep the kernel's time.
 */
#include "support/clocks.h"

#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

#include <atomic>
#include <ctime>

namespace zan::test {

static std::atomic<time_t> asleep = 0, changed = 0;

void machine_sleeps(std::chrono::seconds time) { asleep += time.count(); }
void time_of_day_is_changed(std::chrono::seconds by) { changed += by.count(); }

}  // namespace zan::test

// In the place of the C library's own.
extern "C" int clock_gettime(clockid_t clock, timespec* now) noexcept {
    // Asks the kernel directly, since clock_gettime by name would come back here.
    const auto result = static_cast<int>(syscall(SYS_clock_gettime, clock, now));
    if (clock == CLOCK_BOOTTIME) now->tv_sec += zan::test::asleep;
    if (clock == CLOCK_REALTIME) now->tv_sec += zan::test::changed;
    return result;
}

extern "C" int gettimeofday(timeval* now, void*) noexcept {
    timespec time{};
    // Goes through the function above, so both show the same shift.
    const int result = clock_gettime(CLOCK_REALTIME, &time);
    *now = {time.tv_sec, time.tv_nsec / 1000};
    return result;
}
