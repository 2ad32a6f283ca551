/*
 * Turns the server's random text into a proof. Account and password, joined in both orders, give
 * two MD5 digests that make up a triple-DES key; what the random text deciphers to is digested
 * once more together with account and password.
 */
#include "conferences/password.h"

#include "platform/crypto/crypto.h"

namespace zan::conferences {

std::string proof_of_password(std::string_view account, std::string_view password, std::string_view random) {
    using namespace crypto;
    constexpr size_t vector_size = 8, text_size = 16, key_size = 24;
    auto given = from_base64(random);
    if (!given || given->empty()) return {};
    // Shorter texts are filled up with zeros and longer ones are cut, so there are 24 bytes to
    // split below.
    given->resize(vector_size + text_size);

    std::string both(account), reversed(password);
    both += password;
    reversed += account;
    Bytes key = digest(Digest::md5, bytes(both));
    const Bytes more = digest(Digest::md5, bytes(reversed));
    key.insert(key.end(), more.begin(), more.end());
    // The two digests have 16 + 16 = 32 bytes, of which the key takes the first 24.
    key.resize(key_size);
    const View vector(given->data(), vector_size), text(given->data() + vector_size, text_size);
    const auto plain = decrypt(Cipher::des_ede3_cbc, key, vector, text, Padding::none);
    wipe(key);
    if (!plain) return {};
    both.append(plain->begin(), plain->end());
    const std::string proof = hex(digest(Digest::md5, bytes(both)), Letters::upper);
    wipe(both);
    wipe(reversed);
    return proof;
}

}  // namespace zan::conferences
