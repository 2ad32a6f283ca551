#include "service/conference_control_requests.h"

#include <memory>

#include "adapters/protocol/h323_operations.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/hold/hold.h"
#include "calls/presentation/conference_control_relay.h"
#include "calls/transfer/transfer.h"
#include "common/log.h"
#include "conferences/conferences.h"
#include "messages/message_sending.h"
#include "platform/call_thread/call_thread.h"
#include "service/booked_conference.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

enum Operation : uint32_t {
    start = 1,
    answer = 2,
    reject = 3,
    end = 4,
    move = 5,
    hold = 6,
    resume = 7,
    stop = 8,
    enter_booked = 10,
};

Result answer_conference(uint32_t call_id, bool with_video) {
    const Call* call = find_call(call_id);
    const uint32_t conference = call ? call->conference.id : 0;
    return conference ? conferences::answer(conference, 0, with_video) : Result{CALL_E_ERR_CONFID_NOEXIST};
}

Result move_to_conference(uint32_t call_id, const char* conference_number) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    remember_call_to_conference(call_id);
    call->needs_hold = false;
    const Result refused = services::blind_transfer(*call, conference_number, false);
    if (Call* left = find_call(call_id); left && refused) keep_call_out_of_conference(*left);
    return refused;
}

uint32_t control_calls(const CallMessage& message) {
    const uint32_t call_id = message.p2();
    switch (message.p1()) {
        case start:
            set_conference_control(true);
            return 0;
        case stop:
            set_conference_control(false);
            return 0;
        case answer:
            return answer_conference(call_id, message.p3());
        case reject:
        case end:
            return for_call<end_call>(call_id);
        case move:
            return move_to_conference(call_id, reinterpret_cast<const char*>(message.body().data()));
        case hold:
            return for_call<services::hold>(call_id, HoldType::hold);
        case resume:
            return for_call<services::resume>(call_id, HoldType::resume);
        case enter_booked:
            return enter_booked_conference(message);
        default:
            return 0;
    }
}

Result take_own_label(const CallMessage& message) {
    return for_call<on_conference_label>(message.p1(), static_cast<uint8_t>(message.p2()),
                                         static_cast<uint8_t>(message.p3()));
}

enum Request : uint32_t {
    to_conference = 10000,     // beside the right to present
    own_label_told = 10002,    // how an H.323 conference names this telephone
    file_information = 10004,  // of H.323, as the next one
    to_h323_conference = 10009,
    control = 10500,
};

Result serve(const CallMessage& message) {
    switch (message.id()) {
        case control:
            return control_calls(message);
        case own_label_told:
            return take_own_label(message);
        case file_information:
            return message.body().empty() ? refused.code() : signalling::send_file_information(message.body());
        case to_conference:
        case to_h323_conference:
            return for_call<send_conference_control>(message.p1(), message.body()).code();
        default:
            LOG_WARNING("%u is not served", message.id());
            return CALL_E_ERR_OPERATION_ERROR;
    }
}

bool take(CallMessage received) {
    const auto message = std::make_shared<CallMessage>(std::move(received));
    call_thread::post_request([message] { answer_message(*message, serve(*message)); });
    return true;
}

}  // namespace

Result open_to_conference_control() { return messaging::open(call_module, take); }
void close_to_conference_control() { messaging::close(call_module); }

}  // namespace zan
