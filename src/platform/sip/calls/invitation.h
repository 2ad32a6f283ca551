// What our INVITE says: who calls, what he can do, what the telephone system needs to know.
#pragma once

#include <string>

#include "platform/sip/calls/call.h"

namespace zan::sip {

Headers headers_of_invite(const Call& call);
Body body_of_invite(const Call& call);
std::string hidden_caller(const Line& line, const CallDestination& start);  // its From

}  // namespace zan::sip
