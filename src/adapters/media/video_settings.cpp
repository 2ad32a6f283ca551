// Camera, pictures and the windows they are shown in. Session 0 means the device, whatever the call.

#include <unistd.h>

#include "adapters/media/media_adapter.h"
#include "common/answer_soon.h"
#include "common/log.h"
#include "platform/media/media_api.h"
#include "zan_call/video.h"

namespace zan::engine {

namespace {

enum Window : uint32_t { remote_window = 0, local_window = 1, data_window = 3 };

Result set(const char* what, const media::VideoCaps& caps) { return logged(what, media::set_video_capabilities(caps)); }

// Clients say it in quarter turns or in degrees.
uint8_t quarter_turns(uint32_t angle) { return static_cast<uint8_t>((angle < 4 ? angle : angle / 90) % 4); }

media::VideoControl control_of(uint32_t session, const CALL_S_VIDEO_CONTROL& control) {
    return {session, static_cast<uint8_t>(control.operation), static_cast<uint8_t>(control.module)};
}

}  // namespace

Result choose_camera(uint32_t session, DeviceNumber camera) {
    media::VideoCaps caps{.session = session};
    caps.camera = camera;
    return set("MprocSetVideoIndex", caps);
}

Result set_camera_orientation(uint32_t session, DeviceNumber camera, const call_s_video_orient* orient) {
    media::VideoCaps caps{.session = session};
    caps.camera = camera;
    if (orient)
        caps.orientation =
            media::VideoOrientation{static_cast<uint8_t>(orient->choice), quarter_turns(orient->portrait),
                                    quarter_turns(orient->landscape), quarter_turns(orient->seascape)};
    return set("MprocSetVideoOrient", caps);
}

Result check_capture_file(const char* file) {
    if (!*file) return 0;
    const auto is_readable = [path = std::string(file)] { return access(path.c_str(), R_OK) == 0; };
    return answer_soon(is_readable).value_or(false) ? 0
                                                    : logged("the capture file can't be read", media::bad_parameter);
}

Result set_capture_file(const char* file) {
    if (const Result unreadable = check_capture_file(file)) return unreadable;
    media::VideoCaps caps;
    caps.capture_file = file;
    return set("MprocSetVideoCaptureFile", caps);
}

Result set_capture_rotation(uint32_t session, DeviceNumber camera, uint32_t rotation) {
    media::VideoCaps caps{.session = session};
    caps.camera = camera;
    caps.capture_rotation = quarter_turns(rotation);
    return set("MprocSetVideoCaptureRotation", caps);
}

Result set_display_rotation(uint32_t session, uint32_t window, uint32_t rotation) {
    media::VideoWindow turned;
    turned.rotation = quarter_turns(rotation);
    media::VideoCaps caps{.session = session};
    if (window == local_window) caps.local_window = turned;
    if (window == remote_window) caps.remote_window = turned;
    return set("MprocSetVideoDisplayRotation", caps);
}

Result set_render_info(uint32_t session, uint32_t local_render, uint32_t remote_render,
                       const call_s_video_render_info* render) {
    media::VideoWindow window;
    window.display_type = static_cast<uint8_t>(render->displaytype);
    window.mirror = static_cast<uint8_t>(render->mirrortype);
    const uint32_t handle = render->rendertype == local_window ? local_render : remote_render;
    if (handle && render->rendertype != data_window) window.render = handle;

    media::VideoCaps caps{.session = session};
    media::SecondVideoCaps data{.session = session};
    switch (render->rendertype) {
        case local_window:
            caps.local_window = window;
            return set("MprocSetVideoRenderInfo", caps);
        case remote_window:
            caps.remote_window = window;
            return set("MprocSetVideoRenderInfo", caps);
        case data_window:
            data.window = window;
            return logged("MprocSetVideoRenderInfo", media::set_second_video_capabilities(data));
        default:
            LOG_ERROR("unknown window type:%u", render->rendertype);
            return 0;
    }
}

Result control_video(uint32_t session, const CALL_S_VIDEO_CONTROL* control) {
    const media::VideoControl request = control_of(session, *control);
    return logged("MEDIA_VideoControl", media::control_video(request));
}

Result control_presentation(uint32_t session, const CALL_S_VIDEO_CONTROL* control) {
    const media::VideoControl request = control_of(session, *control);
    return logged("MEDIA_DataControl", media::control_video(request, media::presentation));
}

Result set_data_capture(void* capture_function) {
    media::SecondVideoCaps caps;
    caps.capture_function = capture_function;
    return logged("MprocSetDataFunc", media::set_second_video_capabilities(caps));
}

}  // namespace zan::engine
