// To find out where the sound of a call is lost, its own voice is led back to the user.
#pragma once

#include "common/result.h"
#include "zan_call/media.h"

namespace zan {

Result test_loop(const CALL_S_LOOPBACK_REQUEST* request);

// The far end has asked to hear itself.
Result answer_loop_request(const CALL_S_LOOPBACK_ANSWER* answer);

}  // namespace zan
