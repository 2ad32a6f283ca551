// A client looks for the reason why a call doesn't sound right, or talks to programs beside the calls.

#include "calls/diagnosis/debug_commands.h"
#include "calls/find_call.h"
#include "calls/media/media_loop.h"
#include "common/text.h"
#include "platform/sip/sip_api.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

uint32_t send_text(const Call& call, const CALL_S_DIALOG_INFO* info) {
    ContentType type;
    copy_text(type.type, text_of(info->media_type));
    copy_text(type.subtype, text_of(info->sub_media_type));
    const std::string text(text_of(info->body));
    return sip::send_text(call.connection, &type, text.c_str());
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_DEBUG_COMMAND, answer<run_debug_command>},
    {CALL_E_MSG_MEDIA_LOOPBACK_REQ, answer<test_loop>},
    {CALL_E_MSG_MEDIA_LOOPBACK_RSP, answer<answer_loop_request>},
    {CALL_E_MSG_SEND_DIALOG_INFO, answer<for_call<send_text>>},
};

}  // namespace

constinit const std::span<const RequestRow> diagnosis_requests(rows);

}  // namespace zan
