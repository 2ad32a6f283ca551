// The client's windows and what is shown in them.

#include "api/device_requests.h"
#include "calls/find_call.h"
#include "calls/media/picture_channel.h"
#include "calls/windows/windows.h"
#include "common/log.h"
#include "zan_call/video.h"

using namespace zan;

namespace {

using Window = call_s_videownd_info;

// Logs the refusal itself, so its callers only have to return the error.
bool is_window_type(uint32_t type) {
    if (type >= CALL_E_VIDEOWND_BUTT)
        LOG_ERROR("Invalid param, wndtype(%u) >= CALL_E_VIDEOWND_BUTT(%d)", type, CALL_E_VIDEOWND_BUTT);
    return type < CALL_E_VIDEOWND_BUTT;
}

// The windows are known from now on, whether or not there is such a call.
Result show_call(std::span<const Window> windows, uint32_t call_id) {
    // Anything but 0 ends it here, before the call is looked for. If the call then turns out to be
    // missing, the windows stay kept and only the result tells of it.
    if (const Result refused = keep_windows(windows)) return refused;
    return for_call<show_in_windows>(call_id);
}

uint32_t change_window(uint32_t what, const Window* window) {
    // Other numbers reach the default and count as success without any change: 2 returns 0, and so
    // does 4.
    enum Change : uint32_t { place = 0, close = 1, display_type = 3 };
    switch (what) {
        case place:
            // The window's own type says which window is meant; each change reads just the one
            // further field it needs, and closing needs none.
            return move_window(window->videowndtype, window->coordinate);
        case close:
            return forget_window(window->videowndtype);
        case display_type:
            return fit_into_window(window->videowndtype, window->displaytype);
        default:
            return 0;
    }
}

}  // namespace

uint32_t zan_call_create_video_window(uint32_t count, const Window* window) {
    // A count of 0 is refused before a span is made of it.
    return count ? run<keep_windows>({window, count}) : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

uint32_t zan_call_update_video_window(uint32_t count, const Window* window, uint32_t callid) {
    // Unlike creating, this lets a count of 0 through: an empty span goes to keep_windows, and
    // what comes next depends on its answer.
    return run<show_call>({window, count}, callid);
}

uint32_t zan_call_set_video_window(uint32_t count, const Window* window, uint32_t callid) {
    // The same as updating, under a second name.
    return zan_call_update_video_window(count, window, callid);
}

uint32_t zan_call_change_video_window(uint32_t control_type, const Window* window) {
    return run<change_window>(control_type, window);
}

uint32_t zan_call_destroy_video_window(uint32_t wndtype) {
    // The type is checked before the work is handed over, so a wrong one is logged and never
    // reaches forget_window.
    return is_window_type(wndtype) ? run<forget_window>(wndtype) : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

uint32_t zan_call_change_video_window_pos(uint32_t wndtype, const uint32_t* coordinate) {
    if (!is_window_type(wndtype) || !coordinate) return CALL_E_ERR_PARAM_ERROR;
    // A bare pointer carries no length, so the client must give at least CALL_E_COORDINATE_BUTT
    // numbers; the span covers that many whatever the client has allocated.
    return run<move_window>(wndtype, {coordinate, CALL_E_COORDINATE_BUTT});
}

uint32_t zan_call_change_video_window_type(uint32_t wndtype, uint32_t display_type) {
    return is_window_type(wndtype) ? run<fit_into_window>(wndtype, display_type) : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

// Where the far end sends several pictures, each may have a window of its own.
static uint32_t show_picture(uint32_t call, const call_s_svc_videownd* window, bool on,
                             const char* function = __builtin_FUNCTION()) {
    // Tested before the label is read from it. Removing needs the window too, because the label
    // says which picture is meant.
    if (!window) return CALL_E_ERR_PARAM_ERROR;
    // Removing is showing with 0 as the place to draw, under the same label. The function's name
    // is passed on so that run gets the exported function's and not this helper's.
    return run<for_call<show_labelled>>(call, window->lable, on ? window->render : 0, function);
}

uint32_t zan_call_add_svc_video_window(uint32_t callid, const call_s_svc_videownd* window) {
    return show_picture(callid, window, true);
}

// Takes the very same way as adding; nothing here checks whether the label was added before.
uint32_t zan_call_update_svc_video_window(uint32_t callid, const call_s_svc_videownd* window) {
    return show_picture(callid, window, true);
}

uint32_t zan_call_remove_svc_video_window(uint32_t callid, const call_s_svc_videownd* window) {
    return show_picture(callid, window, false);
}

uint32_t zan_call_open_preview(uint32_t window, uint32_t camera_index) {
    // Goes on with account 0, as this older form has no account to give.
    return zan_call_open_preview_for_account(0, window, camera_index);
}

uint32_t zan_call_open_preview_for_account(uint32_t accountid, uint32_t window, uint32_t camera_index) {
    return without_reason(run<open_preview>(accountid, window, DeviceNumber{camera_index}));
}

uint32_t zan_call_close_preview() { return run<close_preview>(); }

// The own picture in place of the far end's, and the other way round.
uint32_t zan_call_open_local_preview_in_dialog(uint32_t callid) {
    // Only the flag differs between opening and closing: true pauses the received picture, false
    // lets it go on.
    return run<for_call<pause_picture>>(callid, media::receive, true);
}

uint32_t zan_call_close_local_preview_in_dialog(uint32_t callid) {
    return run<for_call<pause_picture>>(callid, media::receive, false);
}

// Works on the direction that is sent, where the local preview works on the one received.
uint32_t zan_call_open_remote_preview_in_dialog(uint32_t callid) {
    return run<for_call<pause_picture>>(callid, media::send, true);
}

uint32_t zan_call_close_remote_preview_in_dialog(uint32_t callid) {
    return run<for_call<pause_picture>>(callid, media::send, false);
}
