#include "events/event.h"

#include "common/log.h"
#include "events/client_names.h"
#include "messages/message_names.h"
#include "messages/message_sending.h"
#include "zan_call/errors.h"

namespace zan {

Result post(const EventMessage& message) { return post_only(event_target(), message); }

Result post_only(std::string_view client, const EventMessage& message) {
    if (!message.is_complete) {
        LOG_ERROR("%s: Invalid param, NULL !", CALLMPROC_MSG_GetString(message.id));
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (client.empty()) return ZAN_MSG_ERR_NO_RECEIVER;
    const auto [p1, p2, p3] = message.numbers;
    return send_message(CallMessage(message.id, {p1, p2, p3}, message.data), {client_name()}, {client, message.part});
}

void post_everybody(const EventMessage& message) {
    for_each_client([&](const std::string& client) { std::ignore = post_only(client, message); });
}

}  // namespace zan
