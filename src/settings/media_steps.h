// Steps that a changed setting and an account's next call have in common.
#pragma once

#include <cstdint>

namespace zan {

uint32_t srtp_type_of(uint32_t mode);        // as the stacks count it
void encrypt_media(uint32_t mode);           // 0 never, 1 when the far end can, 2 always
void use_crypto_suites(const char* suites);  // "1,2,4" in the order they are offered

}  // namespace zan
