#include "platform/media/rtp/stream_driver.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <array>

#include "common/thread_name.h"

namespace zan::media {

namespace {
constexpr int longest_wait_ms = 100;
}

StreamDriver::StreamDriver(std::shared_ptr<RtpStream> stream, Serve serve)
    : stream_(std::move(stream)),
      serve_(std::move(serve)),
      wake_(eventfd(0, EFD_CLOEXEC)),
      thread_([this](const std::stop_token& ends) { run(ends); }) {}

StreamDriver::~StreamDriver() {
    thread_.request_stop();
    eventfd_write(wake_, 1);
    thread_.join();
    ::close(wake_);
}

void StreamDriver::run(const std::stop_token& ends) {
    name_this_thread("zan-pictures");
    while (!ends.stop_requested()) {
        serve_(*stream_);
        std::array<pollfd, 3> sources{{{wake_, POLLIN, 0},
                                       {stream_->socket(PortPair::rtp), POLLIN, 0},
                                       {stream_->socket(PortPair::rtcp), POLLIN, 0}}};
        poll(sources.data(), sources.size(), longest_wait_ms);
    }
}

}  // namespace zan::media
