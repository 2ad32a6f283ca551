// How an account reaches its voice mailbox.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct VoicemailAccess {
    uint32_t right;
    char number[256];
    char password[256];  // Base64
    uint32_t secure;
};
Result get_voicemail_access(uint32_t account, VoicemailAccess* record);

}  // namespace zan
