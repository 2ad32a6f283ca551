/*
 * Answers the digest challenge of a server or proxy with the header that the repeated request must
 * carry. The password and the digest calculations come from the application's callbacks, and only
 * the hash of a body is made here. For each answer the password is fetched anew, turned into a key
 * and wiped, and the key then goes into the response. Without a usable challenge, or when a
 * callback fails, there is no answer.
 */
#include "platform/sip/digest.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include "platform/sip/callbacks.h"
#include "platform/sip/dialog.h"
#include "platform/sip/line.h"
#include "platform/sip/text.h"

namespace zan::sip {

namespace {

constexpr size_t longest_password = 256;

// Each byte gives two lowercase digits, with a leading zero where needed: 10 becomes "0a", and the
// 16 bytes of MD5 become 32 characters.
std::string md5_hex(std::string_view text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr);
    std::string hex;
    for (unsigned int i = 0; i < size; ++i) {
        char byte[3];
        std::snprintf(byte, sizeof byte, "%02x", digest[i]);
        hex += byte;
    }
    return hex;
}

// The session key of user, realm and password; the password is wiped at once.
std::optional<std::string> session_key(uint32_t line, const std::string& algorithm, const std::string& realm,
                                       const std::string& nonce, const std::string& cnonce) {
    // One zeroed byte more than the callback is told of, so that a password of the full 256 bytes
    // still ends as a C string.
    uint8_t password[longest_password + 1] = {};
    uint32_t length = longest_password;
    char key[33] = {};
    bool known = raise<&SipCallFnTable::paSipOnGetPasswordInfo>(line, password, &length) == 0;
    if (known) {
        const std::string user(lines[line].authentication_name());
        known = raise<&SipCallFnTable::DigestCalcHA1>(algorithm.c_str(), user.c_str(), realm.c_str(),
                                                      reinterpret_cast<const char*>(password), nonce.c_str(),
                                                      cnonce.c_str(), key) == 0;
    }
    // Comes before the return, so a failure wipes it too; a plain memset could be optimised away
    // here.
    OPENSSL_cleanse(password, sizeof password);
    if (!known || !key[0]) return std::nullopt;
    return key;
}

}  // namespace

// A stale nonce has merely expired, which says nothing against the password. The limit on the
// offset keeps substr from throwing when the header is missing or shorter than "Digest ".
bool is_stale(const Message& challenge) {
    const std::string_view question =
        challenge.header(challenge.status == 407 ? "Proxy-Authenticate" : "WWW-Authenticate");
    return same(parameter(question.substr(std::min<size_t>(question.size(), 7)), "stale", ','), "true");
}

std::optional<Header> answer_to_challenge(uint32_t line, const Message& challenge, const std::string& method,
                                          const std::string& uri, const Body& body) {
    const bool by_proxy = challenge.status == 407;
    for (std::string_view question : challenge.all(by_proxy ? "Proxy-Authenticate" : "WWW-Authenticate")) {
        if (!same(question.substr(0, 7), "Digest ")) continue;
        question.remove_prefix(7);
        const std::string algorithm = parameter(question, "algorithm", ',');
        // No algorithm means MD5; a challenge with any other is passed over for the next one.
        if (!algorithm.empty() && !same(algorithm, "MD5") && !same(algorithm, "MD5-sess")) continue;

        const std::string realm = parameter(question, "realm", ','), nonce = parameter(question, "nonce", ',');
        const std::string opaque = parameter(question, "opaque", ','), offered = parameter(question, "qop", ',');
        std::string qop;
        // Plain "auth" wins in either order: "auth-int,auth" first takes auth-int and then
        // replaces it, while "auth,auth-int" keeps auth. If neither is offered, qop stays empty
        // and is left out of the header.
        for (std::string_view rest = offered; !rest.empty();) {
            const std::string_view one = trimmed(cut(rest, ','));
            if (one == "auth" || (one == "auth-int" && qop.empty())) qop = one;
        }
        const std::string cnonce = new_token(), count = "00000001";
        const std::string body_hash = qop == "auth-int" ? md5_hex(body.text) : "";
        const auto key = session_key(line, lower(algorithm), realm, nonce, cnonce);
        char response[33] = {};
        // A failure here ends the search: further challenges aren't tried.
        if (!key || raise<&SipCallFnTable::DigestCalcResponse>(key->c_str(), nonce.c_str(), count.c_str(),
                                                               cnonce.c_str(), qop.c_str(), method.c_str(), uri.c_str(),
                                                               body_hash.c_str(), response) != 0)
            return std::nullopt;

        std::string value = "Digest username=" + quoted(lines[line].authentication_name()) +
                            ", realm=" + quoted(realm) + ", nonce=" + quoted(nonce) + ", uri=" + quoted(uri) +
                            ", response=\"" + response + "\", algorithm=" + (algorithm.empty() ? "MD5" : algorithm);
        if (!opaque.empty()) value += ", opaque=" + quoted(opaque);
        if (!qop.empty()) value += ", qop=" + qop + ", nc=" + count + ", cnonce=" + quoted(cnonce);
        return Header{by_proxy ? "Proxy-Authorization" : "Authorization", value};
    }
    return std::nullopt;
}

}  // namespace zan::sip
