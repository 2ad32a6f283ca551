// Placing a call while there are others.
//
// The others may have to be held first. The operation then answers 0 at once and goes on when every hold has answered;
// its outcome arrives as an event.
#pragma once

#include <optional>

#include "calls/find_call.h"
#include "common/result.h"

namespace zan {

struct OperationKind;
extern const OperationKind calling;

// What a call is started for.
enum class ServiceAim : uint32_t {
    ordinary = 0,
    emergency = 1,
    intercom = 2,
    listen_to_message = 4,
    anonymous = 5,
    beside_other_calls = 6,  // outgoing calls go on
    one_key_conference = 7,
    over_paired_phone = 8,
    call_back = 9,
    second_call_back = 10,
    pickup = 11,
};

struct WantedCall {
    std::optional<Protocol> protocol;  // none: whichever reaches the callee
    CallType type;
};

namespace services {

// A wanted picture is left out when there is no room for it.
FoundCall create_call(uint32_t account, uint32_t shared_line, uint32_t line, const WantedCall* wanted = nullptr);

}  // namespace services

// What an outgoing call is for, as the signalling wants to know it.
CallAim aim_of_text(const char* dialled);  // a number, or the address of another telephone
CallAim aim_of_call(const Call& call, const char* number, ServiceAim asked);

namespace services {

Result start_call(Call& call, CallType type, const char* number, ServiceAim aim);
Result start_call_after_hold(const Call& call);
Result start_call_for_help(Call& call);

// The client also hears by an event how the start went. A call that can't begin ends.
Result start_call_for_client(uint32_t call_id, CallType type, const char* number, ServiceAim aim);

}  // namespace services

}  // namespace zan
