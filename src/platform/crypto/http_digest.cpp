/*
 * Computes the two values of digest authentication. The first function turns user, realm and
 * password into the session key, written as hexadecimal digits; the second takes these digits and
 * mixes them with the nonce and a digest of the request. No algorithm is handed to the second: it
 * tells it from the length of the key.
 */
#include "platform/crypto/http_digest.h"

#include <strings.h>

#include <cstring>
#include <initializer_list>
#include <string>

#include "platform/crypto/crypto.h"

namespace zan {

namespace {

// In one piece from the beginning: a text that grows leaves its secrets where it was.
std::string with_colons(std::initializer_list<const char*> texts) {
    // One byte per text covers the colons, with one to spare.
    size_t size = texts.size();
    for (const char* text : texts) size += text ? std::strlen(text) : 0;
    std::string joined;
    joined.reserve(size);
    for (const char* text : texts) {
        if (!joined.empty() || text != *texts.begin()) joined += ':';
        if (text) joined += text;
    }
    return joined;
}

// Ignores case; an absent text matches no name.
bool is(const char* text, const char* name) { return text && strcasecmp(text, name) == 0; }

// Copies the NUL too, so the caller's buffer needs 33 characters for MD5 and 65 for SHA-256.
void write_hex(crypto::View digest, char* out) {
    const std::string text = crypto::hex(digest, crypto::Letters::lower);
    std::memcpy(out, text.c_str(), text.size() + 1);
}

std::string hex_digest(crypto::Digest kind, const std::string& text) {
    return crypto::hex(crypto::digest(kind, crypto::bytes(text)), crypto::Letters::lower);
}

}  // namespace

Result digest_ha1(const char* algorithm, const char* user, const char* realm, const char* password, const char* nonce,
                  const char* cnonce, char* session_key) {
    std::string secret = with_colons({user, realm, password});
    // Any other name, or none, means MD5.
    const crypto::Digest kind = is(algorithm, "sha-256") ? crypto::Digest::sha256 : crypto::Digest::md5;
    crypto::Bytes ha1 = crypto::digest(kind, crypto::bytes(secret));
    crypto::wipe(secret);
    // Here the first digest goes in as its 16 raw bytes, not as digits, followed by
    // ":nonce:cnonce", and is digested once more.
    if (is(algorithm, "md5-sess")) {
        const std::string rest = ':' + with_colons({nonce, cnonce});
        ha1.insert(ha1.end(), rest.begin(), rest.end());
        ha1 = crypto::digest(crypto::Digest::md5, ha1);
    }
    write_hex(ha1, session_key);
    return 0;
}

Result digest_response(const char* ha1, const char* nonce, const char* nonce_count, const char* cnonce, const char* qop,
                       const char* method, const char* uri, const char* body_hash, char* response) {
    constexpr size_t digits_of_sha256 = 64;
    const crypto::Digest kind = std::strlen(ha1) == digits_of_sha256 ? crypto::Digest::sha256 : crypto::Digest::md5;
    std::string request = with_colons({method, uri});
    // With this protection the body's digest counts too: method:uri:body_hash.
    if (is(qop, "auth-int")) request = with_colons({request.c_str(), body_hash});
    const std::string ha2 = hex_digest(kind, request);

    // Without a qop, null or empty, the older short form applies, which leaves out nonce count and
    // cnonce.
    const bool protects = qop && *qop;
    std::string proof = protects ? with_colons({ha1, nonce, nonce_count, cnonce, qop, ha2.c_str()})
                                 : with_colons({ha1, nonce, ha2.c_str()});
    write_hex(crypto::digest(kind, crypto::bytes(proof)), response);
    crypto::wipe(proof);  // who knows the session key needs no password
    return 0;
}

}  // namespace zan
