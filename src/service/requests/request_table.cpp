#include "service/requests/request_table.h"

#include <array>

#include "common/log.h"
#include "messages/message_names.h"
#include "service/conference_control_requests.h"
#include "service/requests/request.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t first_request = CALL_E_MSG_BEGIN + 1;
using Handler = void (*)(Request&);

void refuse(Request& request) {
    LOG_WARNING("%s is not served", CALLMPROC_MSG_GetString(request.id()));
    request.reply(CALL_E_ERR_OPERATION_ERROR);
}

const auto handlers = [] {
    std::array<Handler, CALL_E_MSG_BUTT - first_request> table;
    table.fill(refuse);
    for (const std::span<const RequestRow> rows :
         {call_requests, supplementary_requests, local_conference_requests, account_requests, configuration_requests,
          tone_requests, device_requests, video_requests, core_requests})
        for (const RequestRow& row : rows) table[row.id - first_request] = row.handle;
    return table;
}();

}  // namespace

bool is_served(uint32_t id) {
    const uint32_t index = id - first_request;
    return id == conference_control_operation || (index < handlers.size() && handlers[index] != refuse);
}

void handle_request(const CallMessage& message) {
    Request request(message);
    if (message.id() == conference_control_operation) return request.reply(CallMsgKeploOperateFunc(message));
    const uint32_t index = message.id() - first_request;
    if (index >= handlers.size()) {
        LOG_ERROR("indx over flow! idx=%u", index);
        request.reply(CALL_E_ERR_PARAM_ERROR);
        return;
    }
    handlers[index](request);
    if (request.waits() && !request.answered()) {
        LOG_ERROR("%s has no answer", CALLMPROC_MSG_GetString(message.id()));
        request.reply(CALL_E_ERR_OPERATION_ERROR);
    }
}

}  // namespace zan
