// Sound must go on while the machine is busy with other things. Where the system doesn't allow it, it is still even
// enough as long as the machine isn't.
#pragma once

#include <pthread.h>

namespace zan::media {

inline void come_first() {
    const sched_param lowest_of_the_urgent{.sched_priority = 1};
    pthread_setschedparam(pthread_self(), SCHED_RR | SCHED_RESET_ON_FORK, &lowest_of_the_urgent);
}

// A thread that was lent goes back as it was.
inline void step_back() {
    const sched_param usual{.sched_priority = 0};
    pthread_setschedparam(pthread_self(), SCHED_OTHER | SCHED_RESET_ON_FORK, &usual);
}

}  // namespace zan::media
