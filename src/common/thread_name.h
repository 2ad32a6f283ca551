// What `top -H` and a debugger call a thread.
#pragma once

#include <pthread.h>

#include <cstddef>

namespace zan {

template <size_t size>
void name_this_thread(const char (&name)[size]) {
    static_assert(size <= 16, "the system refuses longer names");
    pthread_setname_np(pthread_self(), name);
}

}  // namespace zan
