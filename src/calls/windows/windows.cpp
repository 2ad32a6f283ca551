/*
 * Keeps one window for each kind and tells the media engine which call draws into them. Two
 * choices steer this: the call whose video is looked at and the call whose presentation is. They
 * are stored first, then the other calls are hidden and the chosen one is drawn, since the drawing
 * helpers read the choice to decide who is hidden. New windows from keep_windows reach a call only
 * when it is next shown; a presenting device is redrawn at once.
 */
#include "calls/windows/windows.h"

#include <algorithm>
#include <array>

#include "adapters/media/media_adapter.h"
#include "calls/call_table.h"
#include "calls/find_call.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Window = call_s_videownd_info;

// The kind is the index, and a renderer of 0 marks a kind without a window.
DuringRun<std::array<Window, CALL_E_VIDEOWND_BUTT>> windows;

// Of several calls with pictures one is looked at, and one in which somebody presents: not always the same.
DuringRun<uint32_t> seen_call, seen_presentation;

DuringRun<uint32_t> device_session;  // 0: no device presents here

// Null: there is no such kind.
Window* window_of(uint32_t type) {
    if (type < windows->size()) return &(*windows)[type];
    LOG_ERROR("invalid ulVideoWndType:%u", type);
    return nullptr;
}

using Looks = std::array<std::optional<media::VideoWindow>, CALL_E_VIDEOWND_BUTT>;

// Takes a window away from the engine, whereas an empty optional leaves the one it has.
const media::VideoWindow nowhere{.render = 0};

std::optional<media::VideoWindow> look_of(const Window& window) {
    if (window.render == 0) return {};
    media::VideoWindow look;
    look.render = window.render;
    look.display_type = static_cast<uint8_t>(window.displaytype);
    look.start_image = std::string(text_of(window.startimage));
    return look;
}

// Where the pictures of a call are drawn from now on, if it is looked at; what isn't given stays.
Result draw(const Call& call, const Looks& looks) {
    // A call without a media session counts as drawn: there is nothing to tell the engine.
    if (call.media_session == no_id) return 0;
    media::VideoCaps caps{.session = call.media_session};
    caps.local_window = looks[CALL_E_VIDEOWND_CALLLOCAL];
    caps.remote_window = looks[CALL_E_VIDEOWND_CALLREMOTE];
    caps.is_hidden = call.id != *seen_call;
    return media::set_video_capabilities(caps);
}

// The same for what its far end presents.
void draw_presentation(const Call& call, const std::optional<media::VideoWindow>& look) {
    if (call.media_session == no_id) return;
    logged("MEDIA_SetSecondVideoCaps",
           media::set_second_video_capabilities(
               {.session = call.media_session, .window = look, .is_hidden = call.id != *seen_presentation}));
}

void draw_device_in(const media::VideoWindow& look) {
    if (*device_session) logged(media::set_second_video_capabilities({.session = *device_session, .window = look}));
}

// With no window for presentations the device is sent nowhere; leaving the look out would keep the
// old window in use.
void draw_device() { draw_device_in(look_of((*windows)[CALL_E_VIDEOWND_AUXDATA]).value_or(nowhere)); }

void show_presentation_of(uint32_t call_id) {
    *seen_presentation = call_id;
    // The others are hidden before the chosen call is drawn, so two calls aren't shown in the one
    // window in between.
    for (const Call& other : all_calls())
        if (other.id != call_id) draw_presentation(other, {});
    if (const Call* call = find_call(call_id)) draw_presentation(*call, look_of((*windows)[CALL_E_VIDEOWND_AUXDATA]));
}

bool presents(const Call& call) {
    return call.media.passage.is_seen && call.media.presentation.is_told &&
           call.media.is_started(media::presentation, media::receive);
}

// Until somebody presents, that is awaited in the call that is looked at.
uint32_t call_with_presentation() {
    // Whoever is seen presenting keeps the place. If calls 5 and 7 both present and 7 is seen, 7
    // stays; when 7 stops, 5 follows; when 5 stops too, the answer is the call whose video is
    // looked at.
    const Call* seen = find_call(*seen_presentation);
    if (!seen || !presents(*seen)) seen = first_call(presents);
    return seen ? seen->id : *seen_call;
}

bool may_be_seen(const Call& call) {
    return call.media.passage.is_seen && call.media.is_started(media::main_video, media::receive);
}

// Those of the client, the last one in front; none when it doesn't mind.
std::vector<uint32_t> stack_of_windows() {
    // A copy, because sorting the table itself would break its index by kind.
    std::array<Window, CALL_E_VIDEOWND_BUTT> sorted = *windows;
    // Windows without a renderer move to the front of the copy, and only the rest is sorted.
    const auto first = std::ranges::partition(sorted, [](const Window& window) { return !window.render; }).begin();
    const std::span shown(first, sorted.end());
    const auto z = [](const Window& window) { return window.coordinate[CALL_E_COORDINATE_Z]; };
    std::ranges::sort(shown, {}, z);
    std::vector<uint32_t> stack;
    // After sorting, equal ends mean that all orders are equal, so the client has no wish.
    // Renderers 7, 8 and 9 with orders 2, 0 and 1 give 8, 9, 7; with 0 for each, or with a single
    // window, the stack is empty.
    if (!shown.empty() && z(shown.front()) != z(shown.back()))
        std::ranges::transform(shown, std::back_inserter(stack), &Window::render);
    return stack;
}

}  // namespace

uint32_t window_renderer(uint32_t window_type) {
    const Window* window = window_of(window_type);
    return window ? window->render : 0;
}

// Only remembers the renderer; open_preview reads it back when it starts the camera.
void draw_preview_into(uint32_t window) { (*windows)[CALL_E_VIDEOWND_PREVIEW].render = window; }

Result keep_windows(std::span<const call_s_videownd_info> given) {
    constexpr size_t most = 8;
    if (given.empty() || given.size() > most) return CALL_E_ERR_PARAM_ERROR;
    // An unknown kind is logged and skipped without failing the rest. If a kind is given twice,
    // the later entry stays.
    for (const Window& window : given)
        if (Window* kept = window_of(window.videowndtype)) *kept = window;
    draw_device();
    return 0;
}

Result forget_window(uint32_t window_type) {
    Window* window = window_of(window_type);
    if (!window) return CALL_E_ERR_PARAM_ERROR;
    *window = {};
    // Nothing may be drawn into a window that the client is about to close.
    if (window_type == CALL_E_VIDEOWND_PREVIEW && is_preview_open()) logged(close_preview());
    // Only the forgotten kind is set to nowhere; the empty looks of the others leave their windows
    // untouched in each call.
    Looks looks;
    looks[window_type] = nowhere;
    for (const Call& call : all_calls()) {
        logged(draw(call, looks));
        draw_presentation(call, looks[CALL_E_VIDEOWND_AUXDATA]);
    }
    // Reads the table, where the slot is already empty, so a device loses its window if the one
    // for presentations was forgotten.
    draw_device();
    return 0;
}

Result move_window(uint32_t window_type, std::span<const uint32_t> place) {
    Window* moved = window_of(window_type);
    if (!moved || place.size() != std::size(moved->coordinate)) return CALL_E_ERR_PARAM_ERROR;
    // Without a window the place is not kept either, yet this is no error.
    if (!moved->render) return 0;
    // Stored before the stack is built, which reads the new order from the table.
    std::ranges::copy(place, moved->coordinate);
    return media::place_window(
        {moved->render, static_cast<int>(place[CALL_E_COORDINATE_X]), static_cast<int>(place[CALL_E_COORDINATE_Y]),
         place[CALL_E_COORDINATE_W], place[CALL_E_COORDINATE_H]},
        stack_of_windows());
}

Result fit_into_window(uint32_t window_type, uint32_t display_type) {
    Window* window = window_of(window_type);
    // In a conference there is no current call, but one is looked at.
    const Call* seen = find_call(*seen_call);
    const Call* call = seen && may_be_seen(*seen) ? seen : current_call();
    if (!window || !call) return 1;
    if (window_type == CALL_E_VIDEOWND_CALLLOCAL) {
        LOG_INFO("changing local video display type is currently unsupported");
        return 0;
    }
    if (window_type != CALL_E_VIDEOWND_CALLREMOTE) return 1;
    // Stored first, because show_in_windows takes the display type from the table. That call also
    // becomes the one looked at, if it wasn't.
    window->displaytype = display_type;
    return show_in_windows(*call);
}

Result show_in_windows(const Call& call) {
    *seen_call = call.id;
    for (const Call& other : all_calls())
        if (other.id != call.id) logged(draw(other, {}));
    Looks looks;
    // Looks and windows share the index by kind; a kind without a renderer becomes an empty look.
    std::ranges::transform(*windows, looks.begin(), look_of);
    const Result refused = logged("MEDIA_SetVideoCaps", draw(call, looks));
    // Chosen anew even if the engine refused the video, since the call looked at is the fallback
    // when nobody presents.
    show_presentation_of(call_with_presentation());
    return refused ? 1 : 0;
}

void expect_pictures(const Call& call) {
    const Call* seen = find_call(*seen_call);
    // Showing a call again that is already looked at is intended here: it passes the windows on
    // once more. look_at skips that case.
    if (!seen || seen->id == call.id || !may_be_seen(*seen)) logged(show_in_windows(call));
}

void look_at(const Call& call) {
    if (*seen_call != call.id) logged(show_in_windows(call));
}

void look_at_presentation(const Call& call) {
    if (*seen_presentation != call.id) show_presentation_of(call.id);
}

void look_at_device(uint32_t session) {
    // The old session must lose the window before its number is replaced, as afterwards nothing
    // here could reach it. With a new session of 0 the second drawing does nothing.
    draw_device_in(nowhere);
    *device_session = session;
    draw_device();
}

void keep_looking() {
    const Call* seen = find_call(*seen_call);
    // If no other call has pictures, the choice stays where it is, even though its own have ended.
    const Call* other = seen && may_be_seen(*seen) ? nullptr : first_call(may_be_seen);
    if (other) logged(show_in_windows(*other));
    // show_in_windows may just have settled this; then the numbers agree and nothing is drawn
    // twice.
    if (const uint32_t presented = call_with_presentation(); presented != *seen_presentation)
        show_presentation_of(presented);
}

Result show_labelled(const Call& call, uint32_t label, uint32_t window) {
    // no_id is refused by itself, so it can't match an entry of the list that holds the same
    // value.
    if (label == no_id || std::ranges::find(call.media.svc_labels, label) == std::end(call.media.svc_labels))
        return CALL_E_ERR_PARAM_ERROR;
    return media::show_source(call.media_session, label, window);
}

Result set_rendering(uint32_t call_id, const call_s_video_render_info* render) {
    // Stays 0 when no call is named, and goes to the engine like that.
    uint32_t session = 0;
    if (call_id) {
        // An unknown call ends this before the table is changed.
        const FoundCall call = look_up(call_id);
        if (!call) return call.error;
        session = call->media_session;
    }
    if (Window* window = window_of(render->rendertype)) window->displaytype = render->displaytype;
    if (const Result error = engine::set_render_info(session, window_renderer(CALL_E_VIDEOWND_CALLLOCAL),
                                                     window_renderer(CALL_E_VIDEOWND_CALLREMOTE), render))
        return error;
    // The call that is looked at has its windows as they were.
    const Call* seen = call_id ? nullptr : find_call(*seen_call);
    // Only for call 0 is the call looked at shown again, which brings it the display type just
    // stored.
    return seen ? show_in_windows(*seen) : 0;
}

}  // namespace zan
