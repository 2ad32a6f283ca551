#include "support/sleep.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <ctime>

namespace zan::test {

static std::atomic<time_t> asleep = 0;

void machine_sleeps(std::chrono::seconds time) { asleep += time.count(); }

}  // namespace zan::test

// In the place of the C library's own.
extern "C" int clock_gettime(clockid_t clock, timespec* now) noexcept {
    const auto result = static_cast<int>(syscall(SYS_clock_gettime, clock, now));
    if (clock == CLOCK_BOOTTIME) now->tv_sec += zan::test::asleep;
    return result;
}
