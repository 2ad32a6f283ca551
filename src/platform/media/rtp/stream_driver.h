// Serves a stream that doesn't keep the beat of the sound: as soon as packets come, and often enough for its reports.
#pragma once

#include <functional>
#include <memory>
#include <thread>

#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

class StreamDriver {
public:
    // `serve` receives what has arrived and exchanges the reports, on a thread of its own; it answers how long it can
    // wait for more.
    using Serve = std::function<std::chrono::milliseconds(RtpStream& stream)>;
    StreamDriver(std::shared_ptr<RtpStream> stream, Serve serve);
    // Nothing is served any more once it is gone.
    ~StreamDriver();

    // Serves at once.
    void wake();

private:
    void run(const std::stop_token& ends);

    const std::shared_ptr<RtpStream> stream_;
    const Serve serve_;
    const int wake_;
    std::jthread thread_;
};

}  // namespace zan::media
