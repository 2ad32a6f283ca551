#include "events/post_event.h"

#include "common/log.h"
#include "events/client_names.h"
#include "messages/message_sending.h"

namespace zan {

uint32_t post_event(uint32_t event, Parameters parameters, MessageData data, const char* sender) {
    return post_event_to(event_target(), event, parameters, data, 0, sender);
}

uint32_t post_event_to(std::string_view client, uint32_t event, Parameters parameters, MessageData data, uint32_t part,
                       const char* sender) {
    if (data.refusal() != 0) {
        LOG_ERROR("%s: Invalid param, NULL !", sender);
        return data.refusal();
    }
    if (client.empty()) return ZAN_MSG_ERR_NO_RECEIVER;
    return CALLMPROC_MSG_AsynSend(CallMessage(event, parameters, data.bytes()), {client_name()}, {client, part});
}

}  // namespace zan
