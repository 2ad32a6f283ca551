/*
 * Runs one thread that calls `serve`, then sleeps in poll() until a packet comes, wake() is called
 * or the time that `serve` gave is over. A wake() during `serve` stays in the eventfd counter, so
 * the next poll() returns at once.
 */
#include "platform/media/rtp/stream_driver.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <array>

#include "common/thread_name.h"

namespace zan::media {

namespace {
constexpr std::chrono::milliseconds longest_wait{100};
}

StreamDriver::StreamDriver(std::shared_ptr<RtpStream> stream, Serve serve)
    : stream_(std::move(stream)),
      serve_(std::move(serve)),
      wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      thread_([this](const std::stop_token& ends) { run(ends); }) {}

StreamDriver::~StreamDriver() {
    // The stop is asked for before the wake, so the woken loop sees it; the eventfd must outlive
    // the thread that polls it.
    thread_.request_stop();
    wake();
    thread_.join();
    ::close(wake_);
}

void StreamDriver::wake() { eventfd_write(wake_, 1); }

void StreamDriver::run(const std::stop_token& ends) {
    name_this_thread("zan-pictures");
    while (!ends.stop_requested()) {
        // An answer of 250 ms still means 100, and a negative one 0, as poll() would wait without
        // end below zero.
        const auto wait = std::clamp(serve_(*stream_), std::chrono::milliseconds(0), longest_wait);
        std::array<pollfd, 3> sources{{{wake_, POLLIN, 0},
                                       {stream_->socket(PortPair::rtp), POLLIN, 0},
                                       {stream_->socket(PortPair::rtcp), POLLIN, 0}}};
        poll(sources.data(), sources.size(), static_cast<int>(wait.count()));
        eventfd_t wakes = 0;
        if (sources[0].revents) eventfd_read(wake_, &wakes);
    }
}

}  // namespace zan::media
