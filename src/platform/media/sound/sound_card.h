// A microphone or loudspeaker of this machine, run by GStreamer. Its clock is not ours: a small store lies between.
#pragma once

#include <gst/gst.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/media/sound/frame.h"

namespace zan::media {

// A running pipeline; making and ending it may take a while and is work for the worker.
class CardPipeline {
public:
    CardPipeline() = default;
    ~CardPipeline();
    CardPipeline(const CardPipeline&) = delete;
    CardPipeline& operator=(const CardPipeline&) = delete;

    bool has_failed() const { return failed_; }

protected:
    // `inside` stands between the device and the application, in the direction of the sound.
    bool run(GstElement* device, const char* inside, bool device_first);

    GstElement* pipeline_ = nullptr;
    std::atomic<bool> failed_{false};
};

class Microphone : public CardPipeline {
public:
    static std::unique_ptr<Microphone> open(GstDevice* device);
    void read(Frame& frame);

private:
    void take(GstSample* sample);

    std::mutex mutex_;
    std::vector<int16_t> store_;
    bool is_filled_ = false;
};

class Loudspeaker : public CardPipeline {
public:
    static std::unique_ptr<Loudspeaker> open(GstDevice* device);
    ~Loudspeaker();
    void write(const Frame& frame);

private:
    GstElement* input_ = nullptr;
};

}  // namespace zan::media
