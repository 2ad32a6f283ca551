#include "api/request_frame.h"

#include "common/log.h"
#include "events/client_names.h"
#include "log/log_routing.h"
#include "messages/message_names.h"
#include "messages/message_sending.h"
#include "service/requests/request_table.h"
#include "zan_call/errors.h"

namespace zan {

// False: a pointer was missing that the request needs.
static bool begin(uint32_t id, Parameters parameters, MessageData data, const char* function) {
    if (log::log_files().api)
        log::write("api", log::api_level, function, "request_frame.cpp", __LINE__, "%s 0x%x",
                   CALLMPROC_MSG_GetString(id), parameters.p1);
    if (data.refusal() != 0) LOG_ERROR("%s: Invalid param, NULL !", function);
    return data.refusal() == 0;
}

Answer request(uint32_t id, Parameters parameters, MessageData data, std::chrono::milliseconds limit,
               const char* function) {
    if (!begin(id, parameters, data, function)) return {data.refusal(), {}};
    CallMessage message;
    const uint32_t sent =
        send_and_wait(CallMessage(id, parameters, data.bytes()), {client_name()}, {call_module}, limit, message);
    const uint32_t result = sent != 0 ? sent : message.result();
    return {result, std::move(message)};
}

uint32_t ask(uint32_t id, Parameters parameters, MessageData data, const char* function) {
    return request(id, parameters, data, usual_time, function).result;
}

uint32_t post(uint32_t id, Parameters parameters, MessageData data, const char* function) {
    if (!begin(id, parameters, data, function)) return data.refusal();
    // Nobody could tell the client later.
    if (!is_served(id)) return reported(CALL_E_ERR_OPERATION_ERROR, function);
    return send_message(CallMessage(id, parameters, data.bytes()), {client_name()}, {call_module});
}

}  // namespace zan
