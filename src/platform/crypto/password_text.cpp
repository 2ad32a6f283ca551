/*
 * Turns a hexadecimal text back into the password sealed in it. The text is decoded and its length
 * checked, then the key is read from its file and the rest is left to crypto::open. The key is
 * read anew for each password and wiped when the function returns.
 */
#include "platform/crypto/password_text.h"

#include <array>
#include <charconv>
#include <cstdlib>
#include <fstream>

#include "platform/crypto/crypto.h"

namespace zan::password_text {

namespace {

constexpr size_t key_size = 32, nonce_size = 12, tag_size = 16;
constexpr uint32_t failed = 1;

struct CipherKey {
    std::array<uint8_t, key_size> bytes{};
    ~CipherKey() { crypto::wipe(bytes); }

    // False when the variable isn't set or the file has fewer than 32 bytes; further bytes are
    // ignored.
    bool read() {
        const char* path = std::getenv("ZAN_CALL_KEY_FILE");
        if (!path) return false;
        std::ifstream file(path, std::ios::binary);
        return bool(file.read(reinterpret_cast<char*>(bytes.data()), key_size));
    }
};

bool from_hex(std::string_view hex, crypto::Bytes& bytes) {
    if (hex.size() % 2 != 0) return false;
    bytes.resize(hex.size() / 2);
    for (size_t i = 0; i < bytes.size(); ++i) {
        const char* digits = hex.data() + 2 * i;
        // Both digits must be used up: "4g" stops after the first and fails.
        if (std::from_chars(digits, digits + 2, bytes[i], 16).ptr != digits + 2) return false;
    }
    return true;
}

}  // namespace

Result decrypt(std::string_view hex, std::string& plain) {
    CipherKey key;
    crypto::Bytes in;
    // Nonce, enciphered text and tag follow one another: 12 + 0 to 128 + 16 bytes, thus 56 to 312
    // digits. On failure the caller's text stays as it was.
    if (!from_hex(hex, in) || in.size() < nonce_size + tag_size || in.size() > nonce_size + tag_size + longest ||
        !key.read())
        return failed;
    auto out = crypto::open(key.bytes, crypto::View(in).first(nonce_size), crypto::View(in).subspan(nonce_size));
    if (!out) return failed;
    plain.assign(out->begin(), out->end());
    crypto::wipe(*out);
    return 0;
}

}  // namespace zan::password_text
