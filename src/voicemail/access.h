// Which mailbox an account has, and how it is reached.
#pragma once

#include <cstdint>

#include "voicemail/mailbox.h"

namespace zan::voicemail {

// False: none, or the account may not look into it.
bool read_mailbox(uint32_t account, Mailbox& mailbox);

}  // namespace zan::voicemail
