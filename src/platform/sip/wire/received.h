// Copies what the library has parsed, so that it can leave the library's thread.
#pragma once

#include "platform/sip/message.h"

struct sip_msg;

namespace zan::sip {

std::shared_ptr<Message> copy_of(const ::sip_msg* received);

}  // namespace zan::sip
