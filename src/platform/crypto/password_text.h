// Passwords that a client hands over enciphered, as hexadecimal texts. Both sides know the key from a file.
#pragma once

#include <string>
#include <string_view>

#include "common/result.h"

namespace zan::password_text {

constexpr size_t longest = 128;

// The file that ZAN_CALL_KEY_FILE names holds 32 bytes. 0: done. Fails for another key, and for a text of which one bit
// was changed.
Result decrypt(std::string_view hex, std::string& plain);

}  // namespace zan::password_text
