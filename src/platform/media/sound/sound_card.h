// A microphone or loudspeaker of this machine, run by GStreamer. Its clock is not ours: a small store lies between.
#pragma once

#include <gst/app/gstappsrc.h>
#include <gst/gst.h>

#include <atomic>
#include <memory>
#include <string>

#include "platform/media/sound/card_store.h"

namespace zan::media {

// A running pipeline; making and ending it may take a while and is work for the worker.
class CardPipeline {
public:
    CardPipeline() = default;
    ~CardPipeline() { stop(); }
    CardPipeline(const CardPipeline&) = delete;
    CardPipeline& operator=(const CardPipeline&) = delete;

    bool has_failed() const { return failed_; }

protected:
    // `inside` stands between the device and the application, in the direction of the sound.
    bool make(GstElement* device, const std::string& inside, bool device_first);
    bool run();
    // Its threads are gone afterwards, and with them all use of what they use.
    void stop();

    GstElement* pipeline_ = nullptr;
    std::atomic<bool> failed_{false};
};

class Microphone : public CardPipeline {
public:
    static std::unique_ptr<Microphone> open(GstDevice* device, uint32_t rate);
    explicit Microphone(uint32_t rate) : store_(rate) {}
    ~Microphone() { stop(); }
    void read(Frame& frame) { store_.take(frame); }
    uint32_t rate() const { return store_.rate(); }

private:
    void take(GstSample* sample);

    CardStore store_;
};

class Loudspeaker : public CardPipeline {
public:
    static std::unique_ptr<Loudspeaker> open(GstDevice* device, uint32_t rate);
    explicit Loudspeaker(uint32_t rate) : store_(rate) {}
    // False: the sound server that it belongs to is gone.
    static bool has_server(GstDevice* device);
    ~Loudspeaker() { stop(); }
    void write(const Frame& frame) { store_.put(frame); }
    uint32_t rate() const { return store_.rate(); }

private:
    void feed(GstAppSrc* card);

    CardStore store_;
};

}  // namespace zan::media
