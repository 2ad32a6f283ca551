/*
 * Enciphers a secret in its own buffer with AES-256 in CBC mode and gives the clear text back on
 * demand. Each call of protect draws a new key and vector, and reveal needs both, with the length,
 * exactly as protect left them beside the text.
 */
#include "config/protected_secret.h"

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "platform/crypto/crypto.h"

namespace zan {

using crypto::Cipher;

namespace {

// Empty: the log says why.
std::optional<crypto::Bytes> encrypt_secret(std::string_view plain, SecretKey& key) {
    if (!crypto::random(key.key) || !crypto::random(key.vector)) {
        LOG_ERROR("Get RealRandom failed, error : %x", 1U);
        return {};
    }
    auto enciphered = crypto::encrypt(Cipher::aes_256_cbc, key.key, key.vector, crypto::bytes(plain));
    if (!enciphered) LOG_ERROR("ZAN_CPYPT_Encrypt error : %x", 1U);
    return enciphered;
}

}  // namespace

Result protect(SecretText& text, SecretKey& key) {
    std::string plain(text_of(text));
    // Emptied before anything can fail, so that a failure leaves no text and a length of 0, which
    // reveal takes for empty.
    std::memset(text, 0, sizeof(text));
    key = {};
    if (plain.empty()) return 0;
    const auto enciphered = encrypt_secret(plain, key);
    // Wiped before the result is looked at, so that the failing path does it too.
    crypto::wipe(plain);
    if (!enciphered) return 1;
    if (enciphered->size() > sizeof(text)) {
        LOG_ERROR("out buffer is not enough, out buf len : %zu", sizeof(text));
        return 1;
    }
    std::ranges::copy(*enciphered, text);
    key.length = static_cast<uint32_t>(enciphered->size());
    return 0;
}

std::string reveal(const SecretText& text, const SecretKey& key) {
    if (key.length == 0) return {};
    auto plain = crypto::decrypt(Cipher::aes_256_cbc, key.key, key.vector, crypto::bytes({text, key.length}));
    if (!plain) {
        LOG_ERROR("ZAN_CPYPT_Decrypt error : %x", 1U);
        return {};
    }
    std::string secret(plain->begin(), plain->end());
    crypto::wipe(*plain);
    return secret;
}

}  // namespace zan
