#include "platform/crypto/password_text.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <charconv>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <vector>

namespace zan::password_text {

namespace {

constexpr size_t key_size = 32, nonce_size = 12, tag_size = 16;
constexpr uint32_t failed = 1;

using Bytes = std::vector<unsigned char>;
using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

struct CipherKey {
    std::array<unsigned char, key_size> bytes{};
    ~CipherKey() { OPENSSL_cleanse(bytes.data(), bytes.size()); }

    bool read() {
        const char* path = std::getenv("ZAN_CALL_KEY_FILE");
        if (!path) return false;
        std::ifstream file(path, std::ios::binary);
        return bool(file.read(reinterpret_cast<char*>(bytes.data()), key_size));
    }
};

bool from_hex(std::string_view hex, Bytes& bytes) {
    if (hex.size() % 2 != 0) return false;
    bytes.resize(hex.size() / 2);
    for (size_t i = 0; i < bytes.size(); ++i) {
        const char* digits = hex.data() + 2 * i;
        if (std::from_chars(digits, digits + 2, bytes[i], 16).ptr != digits + 2) return false;
    }
    return true;
}

std::string to_hex(const Bytes& bytes) {
    std::string hex;
    for (const unsigned char byte : bytes) {
        hex += "0123456789abcdef"[byte >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

}  // namespace

Result encrypt(std::string_view plain, std::string& hex) {
    CipherKey key;
    if (plain.size() > longest || !key.read()) return failed;
    Bytes out(nonce_size + plain.size() + tag_size);
    unsigned char* cipher = out.data() + nonce_size;
    const Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    if (!context || RAND_bytes(out.data(), nonce_size) != 1 ||
        EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key.bytes.data(), out.data()) != 1 ||
        EVP_EncryptUpdate(context.get(), cipher, &length, reinterpret_cast<const unsigned char*>(plain.data()),
                          static_cast<int>(plain.size())) != 1 ||
        EVP_EncryptFinal_ex(context.get(), cipher + length, &length) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, tag_size, cipher + plain.size()) != 1)
        return failed;
    hex = to_hex(out);
    return 0;
}

Result decrypt(std::string_view hex, std::string& plain) {
    CipherKey key;
    Bytes in;
    if (!from_hex(hex, in) || in.size() < nonce_size + tag_size || in.size() > nonce_size + tag_size + longest ||
        !key.read())
        return failed;
    const size_t size = in.size() - nonce_size - tag_size;
    unsigned char* cipher = in.data() + nonce_size;
    std::string out(size, '\0');
    const Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    const bool genuine =
        context && EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key.bytes.data(), in.data()) == 1 &&
        EVP_DecryptUpdate(context.get(), reinterpret_cast<unsigned char*>(out.data()), &length, cipher,
                          static_cast<int>(size)) == 1 &&
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, tag_size, cipher + size) == 1 &&
        EVP_DecryptFinal_ex(context.get(), nullptr, &length) == 1;
    if (genuine) plain = out;
    OPENSSL_cleanse(out.data(), out.size());
    return genuine ? 0 : failed;
}

}  // namespace zan::password_text
