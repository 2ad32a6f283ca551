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

struct WantedCall {
    std::optional<Protocol> protocol;  // none: whichever reaches the callee
    CallType type;
};

namespace services {

FoundCall create_call(uint32_t account, uint32_t shared_line, uint32_t line);

// For a client that hasn't said yet whom it wants to call. It may be for help: whether there is room for one more call
// is asked when it starts. A wanted picture is left out when there is none for it.
FoundCall create_call_id(uint32_t account, uint32_t shared_line, uint32_t line, const WantedCall* wanted = nullptr);

Result start_call(Call& call, CallType type, const char* number, CallAim asked = CallAim::normal);

// The client also hears by an event how the start went. A call that can't begin ends.
Result start_call_for_client(uint32_t call_id, CallType type, const char* number, CallAim asked);

}  // namespace services

// 0, or the refusal where there is a call already and may be no other one.
Result refuse_second_call(uint32_t account, uint32_t call_id = no_id);

CallAim aim_of_text(const char* dialled);  // a number, or the address of another telephone
// What was dialled and the account's settings may make another call of it than was asked for.
CallAim aim_of_call(const Call& call, const char* number, CallAim asked);

Result start_call_after_hold(const Call& call);
bool is_placed_soon(const Call& call);
void give_up_unplaced_calls();  // the user dials again, answers somebody or goes back to another
Result start_call_for_help(Call& call);

}  // namespace zan
