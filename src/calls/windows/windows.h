// The client's windows, one of each kind (CALL_E_VIDEOWND_TYPE): the service draws pictures into them.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include <cstdint>
#include <span>

#include "common/chosen_devices.h"
#include "common/result.h"
#include "zan_call/video.h"

namespace zan {

struct Call;

// What the client draws into; 0: there is none.
uint32_t window_renderer(uint32_t window_type);
void draw_preview_into(uint32_t window);

Result keep_windows(std::span<const call_s_videownd_info> windows);
Result forget_window(uint32_t window_type);
// x, y, width, height, and the order: a window with a higher one is in front.
Result move_window(uint32_t window_type, std::span<const uint32_t> place);
// 0: the whole picture is seen, 1: it fills the window.
Result fit_into_window(uint32_t window_type, uint32_t display_type);

// The pictures of this call appear in the windows, in place of another call's.
Result show_in_windows(const Call& call);
// Pictures of this call may come. Until they do, another that is there goes on being looked at.
void expect_pictures(const Call& call);
// The first one has come.
void look_at(const Call& call);
// Its far end begins to present: that is seen, whosever pictures are.
void look_at_presentation(const Call& call);
// A device presents here, in this session of the media engine, while no call does; 0: none.
void look_at_device(uint32_t session);
// When the pictures of the call that is looked at have ended, or it waits, another that is there is looked at; likewise
// for what is presented.
void keep_looking();
// One of several pictures that the far end sends, by its label, in a window of its own; 0: in none any more.
Result show_labelled(const Call& call, uint32_t label, uint32_t window);
// How a window shows pictures: in a call, or for 0 in every one.
Result set_rendering(uint32_t call_id, const call_s_video_render_info* render);

// The camera, without a call. There is one preview: opening it again moves it.
Result open_preview(uint32_t account, uint32_t window, DeviceNumber camera);
Result close_preview();
bool is_preview_open();

}  // namespace zan
