/*
 * Answers the Digest questions of a 401 or 407. challenges_in reads them from the message and
 * keeps the strongest for each realm; proof_for then makes the header to send back from one of
 * them, a login and the request. A challenge carries state between calls: its counter goes up with
 * each proof, so the same object has to be used again for as long as its nonce is. Passwords and
 * session keys are fetched or made just before use and wiped right after it.
 */
#include "platform/sip/lines/digest.h"

#include <openssl/crypto.h>

#include <algorithm>

#include "platform/crypto/crypto.h"
#include "platform/crypto/http_digest.h"
#include "platform/sip/wire/random.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// SHA-256 written in hex has 64 digits, MD5 only 32; the buffers add one for the closing zero.
constexpr size_t most_digits = 64;
// The place in the list is the rank: strength gives 1 for MD5 and 3 for SHA-256. A new algorithm
// must be put in by its strength, and body_hash must know its hash.
constexpr std::string_view algorithms[] = {"MD5", "MD5-sess", "SHA-256"};  // the strongest last

// 0: isn't known.
size_t strength(std::string_view algorithm) {
    const auto found = std::ranges::find_if(algorithms, [&](std::string_view known) { return same(known, algorithm); });
    return found == std::end(algorithms) ? 0 : static_cast<size_t>(found - std::begin(algorithms)) + 1;
}

// "auth" wins wherever it stands: "auth-int,auth" gives first "auth-int", then "auth". The result
// is empty when neither is offered, and proof_for then sends no qop.
std::string best_protection(std::string_view offered) {
    std::string best;
    while (!offered.empty()) {
        const std::string_view one = trimmed(cut(offered, ','));
        if (same(one, "auth") || (same(one, "auth-int") && best.empty())) best = lower(one);
    }
    return best;
}

// The session key of user, realm and password; the password is wiped at once.
std::optional<std::string> session_key(const Login& user, const Challenge& challenge, const std::string& cnonce) {
    // Calling an empty std::function would throw.
    if (!user.password) return std::nullopt;
    std::string password = user.password();
    char key[most_digits + 1] = {};
    const bool known = digest_ha1(lower(challenge.algorithm).c_str(), user.name.c_str(), challenge.realm.c_str(),
                                  password.c_str(), challenge.nonce.c_str(), cnonce.c_str(), key) == 0;
    crypto::wipe(password);
    std::optional<std::string> found;
    // A success that leaves the key empty counts as none, too.
    if (known && key[0]) found = key;
    // A plain memset could be optimized away here, as nobody reads the buffer afterwards.
    OPENSSL_cleanse(key, sizeof key);
    return found;
}

// Only "auth-int" covers the body; otherwise the hash stays empty. MD5-sess hashes with MD5 as
// well.
std::string body_hash(const Challenge& challenge, const Body& body) {
    if (challenge.qop != "auth-int") return {};
    const auto kind = same(challenge.algorithm, "SHA-256") ? crypto::Digest::sha256 : crypto::Digest::md5;
    return crypto::hex(crypto::digest(kind, crypto::bytes(body.text)), crypto::Letters::lower);
}

}  // namespace

// Logins without a password reader are never the same, not even as each other. Both passwords are
// wiped before the result is returned.
bool is_same(const Login& one, const Login& other) {
    if (one.name != other.name || !one.password || !other.password) return false;
    std::string first = one.password(), second = other.password();
    const bool same = first == second;
    crypto::wipe(first);
    crypto::wipe(second);
    return same;
}

std::vector<Challenge> challenges_in(const Message& answer) {
    constexpr std::string_view scheme = "Digest ";
    std::vector<Challenge> challenges;
    for (const bool by_proxy : {false, true})
        for (std::string_view question : answer.all(by_proxy ? "Proxy-Authenticate" : "WWW-Authenticate")) {
            if (!same(question.substr(0, scheme.size()), scheme)) continue;
            question.remove_prefix(scheme.size());
            const auto value = [question](std::string_view name) { return parameter(question, name, ','); };
            Challenge asked{by_proxy,
                            value("realm"),
                            value("nonce"),
                            value("opaque"),
                            value("algorithm"),
                            best_protection(value("qop")),
                            same(value("stale"), "true")};
            // A server that names no algorithm means MD5. This has to come before the check of
            // strength, which would drop the empty name as unknown.
            if (asked.algorithm.empty()) asked.algorithm = "MD5";
            if (strength(asked.algorithm) == 0) continue;
            // A proxy and a server may ask in the same realm, and both are kept. Otherwise MD5
            // followed by SHA-256 leaves SHA-256, and of two equally strong ones the first stays.
            const auto other = std::ranges::find_if(challenges, [&](const Challenge& known) {
                return known.by_proxy == by_proxy && known.realm == asked.realm;
            });
            if (other == challenges.end())
                challenges.push_back(std::move(asked));
            else if (strength(asked.algorithm) > strength(other->algorithm))
                *other = std::move(asked);
        }
    return challenges;
}

std::optional<Header> proof_for(Challenge& challenge, const Login& user, const std::string& method,
                                const std::string& uri, const Body& body) {
    // The same cnonce must go into the key, the response and the header, or the server comes to
    // another result.
    const std::string cnonce = new_token(), hash = body_hash(challenge, body);
    char count[9], response[most_digits + 1] = {};
    // Eight hex digits: the first proof has 00000001. The number goes up even if no proof comes of
    // it, so none is used twice for a nonce.
    std::snprintf(count, sizeof count, "%08x", ++challenge.proofs);
    auto key = session_key(user, challenge, cnonce);
    const bool is_proven =
        key && digest_response(key->c_str(), challenge.nonce.c_str(), count, cnonce.c_str(), challenge.qop.c_str(),
                               method.c_str(), uri.c_str(), hash.c_str(), response) == 0;
    // Wiped before the result is looked at, so that a failure leaves no key behind either.
    if (key) crypto::wipe(*key);
    if (!is_proven) return std::nullopt;

    std::string value = "Digest username=" + quoted(user.name) + ", realm=" + quoted(challenge.realm) +
                        ", nonce=" + quoted(challenge.nonce) + ", uri=" + quoted(uri) + ", response=\"" + response +
                        "\", algorithm=" + challenge.algorithm;
    if (!challenge.opaque.empty()) value += ", opaque=" + quoted(challenge.opaque);
    if (!challenge.qop.empty()) value += ", qop=" + challenge.qop + ", nc=" + count + ", cnonce=" + quoted(cnonce);
    return Header{challenge.by_proxy ? "Proxy-Authorization" : "Authorization", value};
}

}  // namespace zan::sip
