/*
 * Wraps OpenSSL so that callers deal with byte vectors, spans and an empty optional for failure.
 * Encrypt and decrypt share one function that looks the cipher up in a table; open goes its own
 * way, because GCM has a tag to check. Output buffers are first made as large as the library may
 * need and then cut to the length that counts. No state is kept between calls: a cipher context
 * lives and dies within one of them.
 */
#include "platform/crypto/crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace zan::crypto {

namespace {

// Sizes in bytes. OpenSSL gets key and vector as bare pointers, so their lengths have to be
// compared with these beforehand.
struct CipherFacts {
    const EVP_CIPHER* (*type)();
    size_t key, vector, block;
};

// Indexed by the value of Cipher: a new row must stand where its enumerator does.
constexpr CipherFacts ciphers[] = {
    {EVP_aes_256_cbc, 32, 16, 16},
    {EVP_des_ede3_cbc, 24, 8, 8},
    {EVP_aes_128_cbc, 16, 16, 16},
};

// Indexed by the value of Digest, in the same way.
constexpr const EVP_MD* (*digests[])() = {EVP_sha256, EVP_md5};

constexpr size_t sealing_key_size = 32, nonce_size = 12, tag_size = 16;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Context new_context() { return {EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free}; }

// The values are those that EVP_CipherInit_ex expects for its last argument.
enum Direction { deciphering = 0, enciphering = 1 };

std::optional<Bytes> run(Direction direction, Cipher cipher, View key, View vector, View in, Padding padding) {
    const CipherFacts& facts = ciphers[static_cast<size_t>(cipher)];
    if (key.size() != facts.key || vector.size() != facts.vector) return {};

    const Context context = new_context();
    // Padding can add up to one block: 20 bytes under AES become 32, and 36 are reserved.
    Bytes out(in.size() + facts.block);
    int written = 0, last = 0;
    // Padding can be set only once the cipher is known. The final step writes behind what the
    // update wrote; without padding it fails unless the input fills whole blocks.
    if (EVP_CipherInit_ex(context.get(), facts.type(), nullptr, key.data(), vector.data(), direction) != 1 ||
        EVP_CIPHER_CTX_set_padding(context.get(), padding == Padding::pkcs7) != 1 ||
        EVP_CipherUpdate(context.get(), out.data(), &written, in.data(), static_cast<int>(in.size())) != 1 ||
        EVP_CipherFinal_ex(context.get(), out.data() + written, &last) != 1) {
        // When deciphering fails at the end, plain text may already stand here.
        wipe(out);
        return {};
    }
    out.resize(static_cast<size_t>(written) + static_cast<size_t>(last));
    return out;
}

}  // namespace

std::optional<Bytes> encrypt(Cipher cipher, View key, View vector, View plain, Padding padding) {
    return run(enciphering, cipher, key, vector, plain, padding);
}

std::optional<Bytes> decrypt(Cipher cipher, View key, View vector, View enciphered, Padding padding) {
    return run(deciphering, cipher, key, vector, enciphered, padding);
}

std::optional<Bytes> open(View key, View nonce, View sealed) {
    if (key.size() != sealing_key_size || nonce.size() != nonce_size || sealed.size() < tag_size) return {};
    const View text = sealed.first(sealed.size() - tag_size);
    Bytes tag(sealed.end() - tag_size, sealed.end());
    const Context context = new_context();
    // One byte more than needed, so that there is a buffer even when nothing but the tag was
    // sealed.
    Bytes out(text.size() + 1);
    int written = 0, last = 0;
    // The tag must be set before the final step, which compares it. What the update has written
    // until then is unproven, so a failure wipes it.
    if (EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key.data(), nonce.data()) != 1 ||
        EVP_DecryptUpdate(context.get(), out.data(), &written, text.data(), static_cast<int>(text.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, tag_size, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(context.get(), out.data() + written, &last) != 1) {
        wipe(out);
        return {};
    }
    out.resize(text.size());
    return out;
}

Bytes digest(Digest kind, View data) {
    Bytes out(EVP_MAX_MD_SIZE);
    unsigned length = 0;
    EVP_Digest(data.data(), data.size(), out.data(), &length, digests[static_cast<size_t>(kind)](), nullptr);
    out.resize(length);
    return out;
}

bool random(std::span<uint8_t> out) { return RAND_bytes(out.data(), static_cast<int>(out.size())) == 1; }

std::string base64(View data) {
    // Four characters for each three bytes begun, and one for the NUL that the library writes: 5
    // bytes give 8 + 1, cut to 8 below.
    std::string text((data.size() + 2) / 3 * 4 + 1, '\0');
    const int length =
        EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), data.data(), static_cast<int>(data.size()));
    text.resize(static_cast<size_t>(length));
    return text;
}

std::optional<Bytes> from_base64(std::string_view text) {
    std::string compact;
    for (char c : text)
        if (c != ' ' && c != '\t' && c != '\r' && c != '\n') compact += c;
    if (compact.size() % 4 != 0) return {};

    Bytes out(compact.size() / 4 * 3);
    const int length =
        EVP_DecodeBlock(out.data(), reinterpret_cast<const uint8_t*>(compact.data()), static_cast<int>(compact.size()));
    if (length < 0) return {};
    // The library counts the padding as zero bytes.
    size_t padding = 0;
    while (padding < 2 && padding < compact.size() && compact[compact.size() - 1 - padding] == '=') ++padding;
    // "TWE=" decodes to 3 bytes; less one '=' that leaves the 2 real ones.
    out.resize(static_cast<size_t>(length) - padding);
    return out;
}

std::string hex(View data, Letters letters) {
    const char* digits = letters == Letters::upper ? "0123456789ABCDEF" : "0123456789abcdef";
    std::string text;
    text.reserve(data.size() * 2);
    for (uint8_t byte : data) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

void wipe(std::span<uint8_t> secret) { OPENSSL_cleanse(secret.data(), secret.size()); }

void wipe(std::string& secret) {
    // Overwrite first: after clear() the size is 0 and nothing would be reached.
    OPENSSL_cleanse(secret.data(), secret.size());
    secret.clear();
}

}  // namespace zan::crypto
