// Whom the far end may make this telephone call: the server takes each of its calls for the user's.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

enum class SendingOn {
    refused,
    into_a_call,  // that there is already, in somebody's place: it costs nobody a new one
    past_server,  // directly, which costs nobody anything; by way of the server only into a call
    allowed,
};
SendingOn sending_on(const Call& call, std::string_view target);

}  // namespace zan::sip
