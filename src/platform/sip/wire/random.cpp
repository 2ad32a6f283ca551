/*
 * Draws numbers and hexadecimal tokens from OpenSSL's random generator.
 */
#include "platform/sip/wire/random.h"

#include <openssl/rand.h>

#include "platform/sip/sip_api.h"

namespace zan::sip {

uint32_t random_number() {
    uint32_t value = 0;
    RAND_bytes(reinterpret_cast<unsigned char*>(&value), sizeof value);
    return value;
}

std::string new_token(size_t length) {
    // Each byte gives two digits: a length of 8 takes 4 bytes, while 7 takes 3 and gives 6 digits.
    std::string bytes(length / 2, '\0'), token;
    RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
    for (const char byte : bytes) {
        constexpr char digits[] = "0123456789abcdef";
        // Without the cast a negative char would shift to a negative index.
        token += digits[static_cast<unsigned char>(byte) >> 4];
        token += digits[byte & 15];
    }
    return token;
}

}  // namespace zan::sip
