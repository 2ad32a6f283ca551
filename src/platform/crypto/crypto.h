// Ciphers, digests, random bytes and Base64 for everybody who keeps, sends or checks a secret.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace zan::crypto {

using Bytes = std::vector<uint8_t>;
using View = std::span<const uint8_t>;

enum class Cipher {
    aes_256_cbc,   // 32-byte key, 16-byte vector: settings
    des_ede3_cbc,  // 24-byte key, 8-byte vector: conference passwords
    aes_128_cbc,   // 16-byte key and vector: the portal
};

enum class Padding { pkcs7, none };

enum class Digest { sha256, md5 };

// Empty when the key has a wrong size or the text can't be deciphered.
std::optional<Bytes> encrypt(Cipher cipher, View key, View vector, View plain, Padding padding = Padding::pkcs7);
std::optional<Bytes> decrypt(Cipher cipher, View key, View vector, View enciphered, Padding padding = Padding::pkcs7);

// AES-256-GCM: nobody can change the text without its being noticed. The tag of 16 bytes stands behind it.
std::optional<Bytes> open(View key, View nonce, View sealed);

Bytes digest(Digest kind, View data);

// From the system's cryptographic source. False: it has none to give.
[[nodiscard]] bool random(std::span<uint8_t> out);

std::string base64(View data);

// Skips white space. Empty for anything else that is no Base64.
std::optional<Bytes> from_base64(std::string_view text);

enum class Letters { lower, upper };
std::string hex(View data, Letters letters);

// Overwrites for good: no compiler leaves it out.
void wipe(std::span<uint8_t> secret);
void wipe(std::string& secret);

inline View bytes(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }

}  // namespace zan::crypto
