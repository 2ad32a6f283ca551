#include "service/conference_control_requests.h"

#include "calls/call_record.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold.h"
#include "calls/transfer/transfer.h"
#include "common/log.h"
#include "conferences/conferences.h"
#include "service/booked_conference.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

enum Operation : uint32_t {
    start = 1,
    accept = 2,
    reject = 3,
    end = 4,
    move = 5,
    hold = 6,
    unhold = 7,
    stop = 8,
    enter_booked = 10,
};

uint32_t accept_conference(uint32_t call_id, uint32_t with_video) {
    const Call* call = find_call(call_id);
    const uint32_t conference = call ? call->service.server_conference : 0;
    return conference ? conferences::accept(conference, 0, with_video) : uint32_t{CALL_E_ERR_CONFID_NOEXIST};
}

uint32_t move_to_conference(uint32_t call_id, const char* conference_number) {
    remember_call_to_conference(call_id);
    if (Call* call = find_call(call_id)) call->needs_hold = false;
    return for_call<services::blind_transfer>(call_id, conference_number, false);
}

}  // namespace

uint32_t control_conference(const CallMessage& message) {
    const uint32_t call_id = message.p2();
    switch (message.p1()) {
        case start:
            set_conference_control(1);
            return 0;
        case stop:
            set_conference_control(0);
            return 0;
        case accept:
            return accept_conference(call_id, message.p3());
        case reject:
        case end:
            return for_call<end_call>(call_id);
        case move:
            return move_to_conference(call_id, reinterpret_cast<const char*>(message.body().data()));
        case hold:
            return for_call<services::hold_call>(call_id, hold_ordinary);
        case unhold:
            return for_call<services::resume_call>(call_id, unhold_ordinary);
        case enter_booked:
            return enter_booked_conference(message);
        default:
            return 0;
    }
}

}  // namespace zan
