// Where the library is made to do what it doesn't do by itself. The linker sends its calls through these functions.
#pragma once

#include <string>

#include "platform/sip/wire/datagram_sockets.h"

struct sip_msg;

namespace zan::sip {

// The CANCEL that the library is dealing with; its handler isn't given the message.
const ::sip_msg* cancel_in_hand();

}  // namespace zan::sip
