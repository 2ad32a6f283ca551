// Camera, pictures and the windows they are shown in. Session 0 means the device, whatever the call.

#include "adapters/media/media_adapter.h"
#include "common/log.h"
#include "platform/media/media_api.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {

namespace {

enum Window : uint32_t { remote_window = 0, local_window = 1, data_window = 3 };

uint32_t logged(const char* what, uint32_t result) {
    if (result) LOG_ERROR("%s error 0x%x", what, result);
    return result;
}

uint32_t set(const char* what, const media::VideoCaps& caps) { return logged(what, MEDIA_SetVideoCaps(&caps)); }

media::VideoControl control_of(uint32_t session, const CALL_S_VIDEO_CONTROL& control) {
    return {session, static_cast<uint8_t>(control.operation), static_cast<uint8_t>(control.module), control.is_sync};
}

}  // namespace

uint32_t MprocSetVideoIndex(uint32_t session, uint32_t camera) {
    media::VideoCaps caps{.session = session};
    caps.camera = camera;
    return set("MprocSetVideoIndex", caps);
}

uint32_t MprocSetVideoOrient(uint32_t session, uint32_t camera, const call_s_video_orient* orient) {
    media::VideoCaps caps{.session = session};
    caps.camera = camera;
    if (orient)
        caps.orientation =
            media::VideoOrientation{static_cast<uint8_t>(orient->choice), static_cast<uint8_t>(orient->portrait),
                                    static_cast<uint8_t>(orient->landscape), static_cast<uint8_t>(orient->seascape)};
    return set("MprocSetVideoOrient", caps);
}

uint32_t MprocSetVideoCaptureFile(uint32_t session, const char* file) {
    if (!file) return 1;
    media::VideoCaps caps{.session = session};
    caps.capture_file = file;
    return set("MprocSetVideoCaptureFile", caps);
}

uint32_t MprocSetVideoImage(const char* file) { return MprocSetVideoCaptureFile(0, file); }

uint32_t MprocSetVideoCaptureRotation(uint32_t session, uint32_t camera, uint32_t rotation) {
    media::VideoCaps caps{.session = session};
    caps.camera = camera;
    caps.capture_rotation = static_cast<uint8_t>(rotation);
    return set("MprocSetVideoCaptureRotation", caps);
}

uint32_t MprocSetVideoDisplayRotation(uint32_t session, uint32_t window, uint32_t rotation) {
    media::VideoWindow turned;
    turned.rotation = static_cast<uint8_t>(rotation);
    media::VideoCaps caps{.session = session};
    if (window == local_window) caps.local_window = turned;
    if (window == remote_window) caps.remote_window = turned;
    return set("MprocSetVideoDisplayRotation", caps);
}

uint32_t MprocSetVideoRenderInfo(uint32_t session, uint32_t local_render, uint32_t remote_render,
                                 const call_s_video_render_info* render) {
    if (!render) return 1;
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
            return logged("MprocSetVideoRenderInfo", MEDIA_SetSecondVideoCaps(&data));
        default:
            LOG_ERROR("unknown window type:%u", render->rendertype);
            return 0;
    }
}

uint32_t MprocSetVideoControl(uint32_t session, const CALL_S_VIDEO_CONTROL* control) {
    if (!control) return 1;
    const media::VideoControl request = control_of(session, *control);
    return logged("MEDIA_VideoControl", MEDIA_VideoControl(&request));
}

uint32_t MprocSetHardwareParams(const call_s_hardware_params* params) {
    if (!params) return 1;
    const media::HardwareParams wanted{params->bright, params->contrast, params->digitalzoom};
    return logged("MEDIA_SetHardwareParams", MEDIA_SetHardwareParams(&wanted));
}

uint32_t MprocGetHardwareParams(call_s_hardware_params* params) {
    if (!params) return 1;
    media::HardwareParams now;
    const uint32_t result = logged("MEDIA_GetHardwareParams", MEDIA_GetHardwareParams(&now));
    *params = {now.brightness.value_or(0), now.contrast.value_or(0), now.digital_zoom.value_or(0)};
    return result;
}

uint32_t MprocSetDataFunc(void* capture_function) {
    media::SecondVideoCaps caps;
    caps.capture_function = capture_function;
    return logged("MprocSetDataFunc", MEDIA_SetSecondVideoCaps(&caps));
}

void MprocSetVideoClarityFluencyPolicy(uint32_t data, uint32_t policy) {
    const uint32_t stream = data ? media::presentation : media::main_video;
    logged("MEDIA_SetVideoClarityFluencyPolicy", MEDIA_SetVideoClarityFluencyPolicy(stream, policy == 0));
}

uint32_t Mproc_SetVideoEncResizeMode(uint32_t session, uint32_t mode) {
    return logged("MEDIA_SetVideoResizeMode", MEDIA_SetVideoResizeMode(session, mode));
}

}  // namespace zan
