// An element of GStreamer that works on the caller's thread, without a pipeline around it.
#pragma once

#include <gst/gst.h>

#include <functional>
#include <string>

namespace zan::media {

class LoneElement {
public:
    using Taker = std::function<void(GstBuffer* made, GstCaps* form)>;

    // `description`: its name and properties; `form`: of what goes in. It is taken over.
    LoneElement(const std::string& description, GstCaps* form);
    LoneElement(const LoneElement&) = delete;
    ~LoneElement();

    // What it makes of `buffer`, which is taken over, goes to `taker` before this returns. False: it has failed.
    bool run(GstBuffer* buffer, const Taker& taker);
    void tell(GstEvent* event);

    static bool is_installed(const std::string& name);

private:
    static GstFlowReturn take(GstPad* pad, GstObject* parent, GstBuffer* made);

    GstElement* element_;
    GstPad* in_;
    GstPad* out_;
    const Taker* taker_ = nullptr;
};

}  // namespace zan::media
