// A client's windows, its previews, and how pictures are shown in them.

#include "calls/find_call.h"
#include "calls/media/picture_channel.h"
#include "calls/windows/windows.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

using Window = call_s_videownd_info;

// p1 is the number of windows in the body. If the body yields no such record, the client gets
// CALL_E_ERR_PARAM_ERROR and keep_windows isn't called.
uint32_t keep_given_windows(const Request& request) {
    const uint32_t count = request.p1();
    const auto* first = request.record<Window>(count);
    return first ? keep_windows({first, count}) : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

void create_windows(Request& request) { request.reply(keep_given_windows(request)); }

// The windows are known from now on, whether or not there is such a call.
void show_call(Request& request) {
    // p1 is taken by the window count, so the call's number comes in p2. A refusal of the windows
    // is answered as it is, and the call isn't touched.
    const uint32_t refused = keep_given_windows(request);
    request.reply(refused ? refused : for_call<show_in_windows>(request.p2()));
}

// One request for three kinds of change: 0 moves, 1 forgets, 3 fits the picture. Any other number,
// such as 2, changes nothing and is answered with 0.
uint32_t change(uint32_t what, const Window* window) {
    enum Change : uint32_t { place = 0, close = 1, display_type = 3 };
    switch (what) {
        case place:
            return move_window(window->videowndtype, window->coordinate);
        case close:
            return forget_window(window->videowndtype);
        case display_type:
            return fit_into_window(window->videowndtype, window->displaytype);
        default:
            return 0;
    }
}

// A pointer to the whole array keeps its length in the type; a plain uint32_t pointer would lose
// it.
uint32_t move(uint32_t type, const uint32_t (*place)[CALL_E_COORDINATE_BUTT]) { return move_window(type, *place); }

void open_camera_preview(Request& request) {
    const auto* window = request.record<uint32_t>();
    request.reply(window ? open_preview(request.p1(), *window, request.p2()) : uint32_t{CALL_E_ERR_PARAM_ERROR});
}

// The own picture in place of the far end's, and the other way round.
template <media::Direction hidden, bool on>
void swap_pictures(Request& request) {
    // The direction named here is the one that is paused or resumed. Opening the local preview
    // pauses what is received, opening the remote one pauses what is sent; the matching close
    // passes the same direction with false.
    request.reply(for_call<pause_picture>(request.p1(), hidden, on));
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_CALL_CREATE_VIDEOWND, create_windows},
    {CALL_E_MSG_CALL_UPDATE_VIDEOWND, show_call},
    {CALL_E_MSG_CALL_CHANGE_VIDEOWND, answer<change>},
    {CALL_E_MSG_CALL_DESTROY_VIDEOWND, answer<forget_window>},
    {CALL_E_MSG_CALL_CHANGE_VIDEOWND_POS, answer<move>},
    {CALL_E_MSG_CALL_CHANGE_VIDEOWND_DIS, answer<fit_into_window>},
    {CALL_E_MSG_MPROC_SET_VIDEO_RENDER, answer<set_rendering>},
    {CALL_E_MSG_CALL_OPEN_PREVIEWWND, open_camera_preview},
    {CALL_E_MSG_CALL_CLOSE_PREVIEWWND, answer<close_preview>},
    {CALL_E_MSG_CALL_OPEN_LOCAL_PREVIEW, swap_pictures<media::receive, true>},
    {CALL_E_MSG_CALL_CLOSE_LOCAL_PREVIEW, swap_pictures<media::receive, false>},
    {CALL_E_MSG_CALL_OPEN_REMOTE_PREVIEW, swap_pictures<media::send, true>},
    {CALL_E_MSG_CALL_CLOSE_REMOTE_PREVIEW, swap_pictures<media::send, false>},
};

}  // namespace

constinit const std::span<const RequestRow> window_requests(rows);

}  // namespace zan
