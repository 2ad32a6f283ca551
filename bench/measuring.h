// What this process uses.
#pragma once

#include <sys/resource.h>
#include <time.h>

#include <filesystem>
#include <fstream>

// Asks the system what the process or the calling thread has used so far: processor time, entries
// of a folder, resident memory. The times are running totals, so a caller reads them before and
// after and subtracts.
inline double processor_seconds() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    const auto seconds = [](const timeval& time) {
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

// Of this thread alone.
inline double thread_seconds() {
    timespec used{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return static_cast<double>(used.tv_sec) + static_cast<double>(used.tv_nsec) * 1e-9;
}

// Under /proc/self/task this counts threads, under /proc/self/fd open descriptors, including the
// one that reads the folder.
inline long entries(const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
}

inline long resident_kb() {
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    // In pages, taken as 4 kB each.
    return resident * 4;
}
