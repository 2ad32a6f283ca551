#include "messages/message_sending.h"

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "messages/message_names.h"
#include "platform/messaging/messaging.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

enum class Shown { whole, without_p2, never };

// Some travel too often to log; others carry keys that a caller types: PINs and card numbers.
Shown shown(uint32_t id) {
    switch (id) {
        case CALL_E_EVT_NET_QUALITY_CHANGE:
        case CALL_E_EVT_STATISTIC_NETINFO:
        case CALL_E_EVT_VIDEO_STATISTIC_NETINFO:
        case 268:
        case 275:
        case 288:
        case CALL_E_MSG_GET_CHANNEL_INFO:
        case CALL_E_MSG_GET_CALL_INFO:
        case CALL_E_MSG_SET_CFG:
        case CALL_E_MSG_GET_CFG:
        case CALL_E_MSG_GET_ACCOUNTID:
        case 10001:
            return Shown::never;
        case CALL_E_MSG_SEND_DTMF:
        case CALL_E_MSG_SERVERCONF_SEND_DTMF:
            return Shown::without_p2;
        default:
            return Shown::whole;
    }
}

void log_message(const CallMessage& message, Address from, Address to) {
    const char* name = CALLMPROC_MSG_GetString(message.id());
    const int from_size = static_cast<int>(from.module.size()), to_size = static_cast<int>(to.module.size());
    switch (shown(message.id())) {
        case Shown::whole:
            LOG_INFO("ulMsgID = 0x%08x[%s], ulParam123 = [0x%x, %u, %u], from [%.*s] to [%.*s]", message.id(), name,
                     message.p1(), message.p2(), message.p3(), from_size, from.module.data(), to_size,
                     to.module.data());
            break;
        case Shown::without_p2:
            LOG_INFO("ulMsgID = 0x%08x[%s], ulParam13 = [0x%x, %u], from [%.*s] to [%.*s]", message.id(), name,
                     message.p1(), message.p3(), from_size, from.module.data(), to_size, to.module.data());
            break;
        case Shown::never:
            break;
    }
}

messaging::Message addressed(CallMessage message, Address from, Address to) {
    messaging::Envelope& envelope = message.envelope();
    copy_text(envelope.sender, from.module);
    envelope.sender_part = from.part;
    copy_text(envelope.receiver, to.module);
    envelope.receiver_part = to.part;
    return message.release();
}

}  // namespace

uint32_t CALLMPROC_MSG_AsynSend(CallMessage message, Address from, Address to) {
    if (!message) {
        LOG_ERROR("CALLMPROC_MSG_ERR_TOOLARGE");
        return message_too_large;
    }
    log_message(message, from, to);
    const uint32_t id = message.id();
    const uint32_t result = messaging::post(addressed(std::move(message), from, to));
    if (result != 0)
        LOG_ERROR("MOSK_MSG_AsynSend error:%#x, msgid: %#x[%s], to [%.*s, recvMid=%#x]", result, id,
                  CALLMPROC_MSG_GetString(id), static_cast<int>(to.module.size()), to.module.data(), to.part);
    return result;
}

uint32_t CALLMPROC_MSG_SynSend(CallMessage message, Address from, Address to, std::chrono::milliseconds limit,
                               CallMessage& answer) {
    answer = {};
    if (!message) {
        LOG_ERROR("ulMsgSize > CALLMPROC_MSG_MAXSIZE(%zu)!! return", longest_message);
        return message_too_large;
    }
    log_message(message, from, to);
    if (from.module == to.module)
        LOG_WARNING("[%.*s] sends msg to itself using SynSend, This is a potentially Bomb, using AsynSend instead",
                    static_cast<int>(from.module.size()), from.module.data());
    const uint32_t id = message.id();
    messaging::Message received;
    const uint32_t result = messaging::ask(addressed(std::move(message), from, to), limit, received);
    if (result != 0) {
        LOG_ERROR("MOSK_MSG_SynSend error:%#x, msgid: %#x[%s], to [%.*s, recvMid=%#x]", result, id,
                  CALLMPROC_MSG_GetString(id), static_cast<int>(to.module.size()), to.module.data(), to.part);
        return result;
    }
    answer = CallMessage(std::move(received));
    return 0;
}

void CALLMPROC_MSG_SendResp(const CallMessage& request, uint32_t result, Parameters values,
                            std::span<const std::byte> data) {
    if (!request.waits()) return;
    CallMessage answer(0, values, data, result);
    if (!answer) {
        // The sender must not wait for what can't travel.
        LOG_ERROR("Invalid param, answer of %zu bytes > CALLMPROC_MSG_MAXSIZE(%zu)", data.size(), longest_message);
        answer = CallMessage(0, {}, {}, message_too_large);
    }
    messaging::answer(request.envelope().ticket, answer.release());
}

}  // namespace zan
