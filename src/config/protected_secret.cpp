#include "config/protected_secret.h"

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "platform/crypto/crypto.h"

namespace zan {

using crypto::Cipher;

Result protect(SecretText& text, SecretKey& key) {
    std::string plain(text_of(text));
    std::memset(text, 0, sizeof(text));
    key = {};
    uint32_t length = sizeof(text);
    const uint32_t result = encrypt_secret(plain.data(), static_cast<uint32_t>(plain.size()), key.key, sizeof(key.key),
                                           key.vector, sizeof(key.vector), reinterpret_cast<uint8_t*>(text), &length);
    crypto::wipe(plain);
    key.length = length;
    return result;
}

std::string reveal(const SecretText& text, const SecretKey& key) {
    std::string plain(sizeof(text), '\0');
    uint32_t length = sizeof(text);
    const uint32_t result =
        decrypt_secret(reinterpret_cast<const uint8_t*>(text), key.length, key.key, sizeof(key.key), key.vector,
                       sizeof(key.vector), reinterpret_cast<uint8_t*>(plain.data()), &length);
    if (result != 0) {
        LOG_WARNING("Decrypt failed ret: %d", static_cast<int>(result));
        length = 0;
    }
    plain.resize(length);
    return plain;
}

Result encrypt_secret(const char* plain, uint32_t plain_length, uint8_t* key, uint32_t key_length, uint8_t* vector,
                      uint32_t vector_length, uint8_t* cipher, uint32_t* cipher_length) {
    if (!plain || !key || !vector || !cipher || !cipher_length || *cipher_length == 0) {
        LOG_ERROR("invalid param");
        return 1;
    }
    const uint32_t room = *cipher_length;
    *cipher_length = 0;
    if (plain_length == 0) {
        cipher[0] = 0;
        return 0;
    }
    if (!crypto::random({key, key_length}) || !crypto::random({vector, vector_length})) {
        LOG_ERROR("Get RealRandom failed, error : %x", 1U);
        return 1;
    }
    const size_t block = crypto::block_size(Cipher::aes_256_cbc);
    if (room < (plain_length / block + 1) * block) {
        LOG_ERROR("out buffer is not enough, out buf len : %u, blkLen : %u", room, static_cast<uint32_t>(block));
        return 1;
    }
    const auto enciphered = crypto::encrypt(Cipher::aes_256_cbc, {key, key_length}, {vector, vector_length},
                                            crypto::bytes({plain, plain_length}));
    if (!enciphered) {
        LOG_ERROR("ZAN_CPYPT_Encrypt error : %x", 1U);
        return 1;
    }
    std::ranges::copy(*enciphered, cipher);
    *cipher_length = static_cast<uint32_t>(enciphered->size());
    return 0;
}

Result decrypt_secret(const uint8_t* cipher, uint32_t cipher_length, const uint8_t* key, uint32_t key_length,
                      const uint8_t* vector, uint32_t vector_length, uint8_t* plain, uint32_t* plain_length) {
    if (!cipher || !key || !vector || !plain || !plain_length || *plain_length == 0) {
        LOG_ERROR("Invalid param, pszPlain:%p, pszEncrypted:%p, puiDataLen:%p", static_cast<const void*>(plain),
                  static_cast<const void*>(cipher), static_cast<const void*>(plain_length));
        return 1;
    }
    const uint32_t room = *plain_length;
    *plain_length = 0;
    plain[0] = 0;
    if (cipher_length == 0) return 0;

    auto text =
        crypto::decrypt(Cipher::aes_256_cbc, {key, key_length}, {vector, vector_length}, {cipher, cipher_length});
    if (!text || text->size() > room) {
        LOG_ERROR("ZAN_CPYPT_Decrypt error : %x", 1U);
        return 1;
    }
    std::ranges::copy(*text, plain);
    if (text->size() < room) plain[text->size()] = 0;
    *plain_length = static_cast<uint32_t>(text->size());
    crypto::wipe(*text);
    return 0;
}

}  // namespace zan
