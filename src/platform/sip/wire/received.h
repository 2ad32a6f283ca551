// Copies what the library has parsed, so that it can leave the library's thread.
#pragma once

#include "platform/sip/wire/message.h"

struct sip_msg;

namespace zan::sip {

std::shared_ptr<Message> copy_of(const ::sip_msg* received);

// Whether the servers on the way have read the same in it. Else somebody could show them one sender and us another.
bool is_unmistakable(const ::sip_msg* received);

}  // namespace zan::sip
