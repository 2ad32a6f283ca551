// Functions of the C interface whose work is named by a number: it goes to the service as a message. Those that can
// name the function itself do so (service/client_work.h).
//
//     uint32_t zan_call_serverconf_hold(uint32_t confid) { return ask(CALL_E_MSG_SERVERCONF_HOLD, {confid}); }
#pragma once

#include <algorithm>
#include <cstring>

#include "api/argument_checks.h"
#include "messages/message_data.h"
#include "service/client_work.h"
#include "zan_call/event_ids.h"

namespace zan {

// What the service answered. Without an answer the message is empty, and the result says why.
struct Answer {
    uint32_t result;
    CallMessage message;

    bool came() const { return bool(message); }
    std::span<const std::byte> data() const { return came() ? message.body() : std::span<const std::byte>(); }

    // Leaves alone what a short answer doesn't fill.
    template <typename T>
    void copy_to(T* records, size_t count = 1) const {
        std::memcpy(records, data().data(), std::min(data().size(), count * sizeof(T)));
    }

    // With codes of the call service also when no answer came.
    uint32_t call_result() const {
        if (came()) return result;
        return result == static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT) ? CALL_E_ERR_SYSTEM_ERROR
                                                                    : CALL_E_ERR_MESSAGE_ERROR;
    }
};

Answer request(uint32_t id, Parameters parameters = {}, MessageData data = {},
               std::chrono::milliseconds limit = usual_time, const char* function = __builtin_FUNCTION());

// Waits for the service's result.
uint32_t ask(uint32_t id, Parameters parameters = {}, MessageData data = {},
             const char* function = __builtin_FUNCTION());

// Waits for a record, a number ...
template <typename T>
uint32_t ask_for(T* record, uint32_t id, Parameters parameters = {}, MessageData data = {},
                 const char* function = __builtin_FUNCTION()) {
    if (!record) data = MessageData(record);
    const Answer answer = request(id, parameters, data, usual_time, function);
    if (answer.came()) answer.copy_to(record);
    return answer.result;
}

// Doesn't wait: 0 says that the request is on its way.
uint32_t post(uint32_t id, Parameters parameters = {}, MessageData data = {},
              const char* function = __builtin_FUNCTION());

}  // namespace zan
