// Requests that older clients still send: they expect nothing but an answer.

#include "service/requests/request.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

void only_answer(Request& request) { request.reply(0); }

constexpr RequestRow rows[] = {
    {CALL_E_MSG_CALL_DEL_VIDEO_RESPONSE, only_answer},
    {CALL_E_MSG_ACCEPT_PAGING, only_answer},
    {CALL_E_MSG_END_PAGING, only_answer},
    {CALL_E_MSG_VIDEOCONF_SET_VIDEO_WND_POS, only_answer},
    {CALL_E_MSG_SET_VPUORDER_ENABLE, only_answer},
    {CALL_E_MSG_SET_BLFLIST, only_answer},
    {CALL_E_MSG_INIT_VYRE_AUDIO, only_answer},
    {CALL_E_MSG_UINIT_VYRE_AUDIO, only_answer},
};

}  // namespace

constinit const std::span<const RequestRow> core_requests = rows;

}  // namespace zan
