/*
 * Takes requests from messaging, queues them for the call thread and runs the handler found by the
 * request's id. take() only counts and posts; handle_request() does the work and sees to it that a
 * waiting sender gets an answer even if the handler gave none. open_requests() lets messages in,
 * refuse_requests() turns new ones away while the queue empties, and close_requests() ends the
 * delivery.
 */
#include "service/requests/request_table.h"

#include <array>
#include <atomic>
#include <memory>

#include "calls/far_end.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "messages/message_names.h"
#include "messages/message_sending.h"
#include "platform/call_thread/call_thread.h"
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
    // Each place starts with refuse(), so an id without a row still gets an answer. If two rows
    // had the same id, the later one would count.
    table.fill(refuse);
    for (const std::span<const RequestRow> rows :
         {call_requests, supplementary_requests, account_requests, device_requests, video_requests, window_requests,
          diagnosis_requests, core_requests})
        for (const RequestRow& row : rows) table[row.id - first_request] = row.handle;
    return table;
}();

// The conference control beside this service tells how an H.323 conference names this telephone.
constexpr uint32_t own_label_told = 10002;

uint32_t take_own_label(const CallMessage& message) {
    // Only the low byte of each number is kept: 300 would arrive as 44.
    return for_call<on_conference_label>(message.p1(), static_cast<uint8_t>(message.p2()),
                                         static_cast<uint8_t>(message.p3()));
}

// A client that waits always gets one answer.
void handle_request(const CallMessage& message) {
    Request request(message);
    if (message.id() == conference_control_operation) return request.reply(control_conference(message));
    if (message.id() == own_label_told) return request.reply(take_own_label(message));
    // An id below first_request wraps round to a huge unsigned number, so the one check below
    // catches ids on both sides of the table.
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

// A client sends faster than anybody could handle.
constexpr size_t most_waiting = 65535;

// Messages that were taken but whose handling hasn't begun.
std::atomic<size_t> waiting = 0;
std::atomic<bool> refusing = false;

bool take(CallMessage received) {
    if (refusing || waiting >= most_waiting) return false;
    ++waiting;
    // Asked before the message is moved away in the next statement.
    const bool someone_waits = received.waits();
    auto handle = [message = std::make_shared<const CallMessage>(std::move(received))] {
        --waiting;
        // Refusing may have begun while the message stood in the queue. A waiting sender is then
        // released at once; a message without one is still handled.
        if (refusing && message->waits()) return answer_message(*message, messaging::no_receiver);
        handle_request(*message);
    };
    someone_waits ? call_thread::post_for_waiting(handle) : call_thread::post(handle);
    return true;
}

}  // namespace

uint32_t open_requests() {
    // Both are reset before opening, because take() may be called from then on.
    waiting = 0;
    refusing = false;
    return messaging::open(call_module, take);
}

void refuse_requests() { refusing = true; }

void close_requests() { messaging::close(call_module); }

bool is_served(uint32_t id) {
    const uint32_t index = id - first_request;
    // A place that still holds refuse() was claimed by no row.
    return id == conference_control_operation || (index < handlers.size() && handlers[index] != refuse);
}

}  // namespace zan
