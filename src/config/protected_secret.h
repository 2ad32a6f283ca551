// Passwords and PINs lie enciphered in the store, each with a key of its own, and are deciphered for a reader only.
#pragma once

#include <cstdint>
#include <string>

#include "common/result.h"

namespace zan {

// What belongs to an enciphered text of 256 bytes.
struct SecretKey {
    uint8_t key[32] = {};
    uint8_t vector[16] = {};
    uint32_t length = 0;  // of the enciphered text
};

using SecretText = char[256];

// Enciphers the text in its place. On failure the place is empty.
Result protect(SecretText& text, SecretKey& key);

// The clear text, which the reader wipes. Empty when it can't be deciphered: that is logged.
std::string reveal(const SecretText& text, const SecretKey& key);

}  // namespace zan
