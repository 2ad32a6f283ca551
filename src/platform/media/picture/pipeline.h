// A row of GStreamer elements with a beginning ("in"), an end ("out") or both, that runs on threads of its own.
// Starting and ending may take a while, and must never happen on those threads: leave both to a worker.
#pragma once

#include <gst/gst.h>

#include <atomic>
#include <functional>
#include <future>
#include <memory>
#include <string>

#include "platform/media/picture/picture.h"

namespace zan::media {

class Pipeline {
public:
    // Both are called on the pipeline's threads.
    struct Listener {
        std::function<void(GstSample* sample)> out{};
        std::function<void()> failed{};  // once; nothing comes out any more
        std::function<void()> ended{};   // a file has been played
    };

    // `elements` as gst-launch takes them, with "appsrc name=in" and "appsink name=out". Nothing when one is missing.
    static std::unique_ptr<Pipeline> make(const std::string& elements, Listener listener);
    ~Pipeline();
    Pipeline(const Pipeline&) = delete;
    Pipeline& operator=(const Pipeline&) = delete;

    // Puts `source`, a camera say, in front of the element "begin".
    void begin_with(GstElement* source);
    // Draws each picture of the element "begin" anew, as clients do it: rows of pixels with red, green and blue.
    using Painter = uint32_t (*)(const void* pixels, const uint32_t* width, const uint32_t* height);
    static uint32_t run(Painter painter, void* pixels, PictureSize size);
    void paint(Painter painter);
    // What comes out bears the time of the common clock.
    void stamp_pictures();
    bool start();
    void rewind();

    // Hands in the next piece; the oldest is dropped when it doesn't keep up, and all when nobody takes them any more.
    void put(GstSample* sample);
    void put(const char* element, GstBuffer* buffer);  // takes it over
    void end(const char* element);                     // nothing more comes to it
    void wait_until_written();                         // after the end; a full disk keeps nobody waiting
    uint64_t waiting() const;                          // pieces that were handed in and not used yet
    // What comes out next stands alone.
    void ask_for_key_frame();

    template <class... Value>
    void set(const char* element, const char* property, Value... value) {
        if (GstElement* found = gst_bin_get_by_name(GST_BIN(pipeline_), element)) {
            g_object_set(found, property, value..., nullptr);
            gst_object_unref(found);
        }
    }
    void set_caps(const char* element, const std::string& caps);
    bool has_failed() const { return has_failed_; }
    GstElement* element() const { return pipeline_; }

private:
    Pipeline(GstElement* pipeline, Listener listener);
    static GstFlowReturn on_sample(GstElement* sink, gpointer self);
    static GstBusSyncReply on_message(GstBus* bus, GstMessage* message, gpointer self);

    GstElement* const pipeline_;
    GstElement* in_;
    GstElement* out_;
    const Listener listener_;
    std::atomic<bool> has_failed_{false}, is_over_{false};
    std::promise<void> over_;
};

}  // namespace zan::media
