/*
 * Sorts messages by the receiver part in their envelope: requests go to the request handling,
 * stack messages to the adapter of their stack, and those for an unknown part are logged and
 * answered with no_receiver.
 */
#include "service/message_router.h"

#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "messages/message_sending.h"
#include "platform/messaging/messaging.h"
#include "service/requests/request_table.h"

namespace zan {

void route_message(const CallMessage& message) {
    switch (message.envelope().receiver_part) {
        case call_part:
            handle_request(message);
            break;
        case sip_stack_part:
            PA_SipMsgHdlrProc(message);
            break;
        case h323_stack_part:
            PA_H323cMsgHdlrProc(message);
            break;
        default:
            LOG_WARNING("UNKNOWN mid: %u, send mid: %u", message.envelope().receiver_part,
                        message.envelope().sender_part);
            CALLMPROC_MSG_SendResp(message, messaging::no_receiver);
    }
}

uint32_t CallMainSendMsgToSelf(uint32_t id, uint32_t parameter1, uint32_t parameter2, const void* body,
                               uint32_t length) {
    // A null body gives an empty span whatever length says.
    const std::span bytes(static_cast<const std::byte*>(body), body ? length : 0);
    // Sender and receiver are the same pair, so route_message() hands the message to
    // PA_SipMsgHdlrProc().
    return CALLMPROC_MSG_AsynSend(CallMessage(id, {parameter1, parameter2, 0}, bytes), {call_module, sip_stack_part},
                                  {call_module, sip_stack_part});
}

}  // namespace zan
