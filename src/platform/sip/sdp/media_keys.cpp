/*
 * Decides whether a call's streams are encrypted, and with which keys. srtp_policy settles what is
 * permitted, agree_on_keys matches the far end's crypto lines against it, and own_crypto supplies
 * this side's key out of state.own_keys.
 */
#include "platform/sip/sdp/media_keys.h"

#include <openssl/rand.h>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

static std::string new_key(size_t length) {
    std::string key(length, '\0');
    RAND_bytes(reinterpret_cast<unsigned char*>(key.data()), static_cast<int>(length));
    return key;
}

SrtpPolicy srtp_policy(const MediaState& state) {
    MediaLineSettings of_account;
    of_account.srtp_type = settings.srtp;
    call_control.media_line_settings(state.line, &of_account);
    const auto policy = static_cast<SrtpPolicy>(of_account.srtp_type);
    // Where keys may only travel over TLS and the call has none, a required policy becomes
    // srtp_impossible and any other no_srtp.
    if (!settings.srtp_only_over_tls || state.over_tls) return policy;
    return policy == srtp_required ? srtp_impossible : no_srtp;
}

CryptoLine own_crypto(MediaState& state, size_t stream, const CryptoSuite& suite, uint32_t tag) {
    if (state.own_keys.size() <= stream) state.own_keys.resize(stream + 1);
    std::string& key = state.own_keys[stream];
    // The stored key has the longest length and a suite takes its first bytes, so another suite
    // needs no new key.
    if (key.size() < suite.key_length) key = new_key(longest_srtp_key);
    return {tag, suite.name, base64(key.substr(0, suite.key_length)), settings.srtp_key_index ? "1:1" : ""};
}

bool agree_on_keys(MediaState& state, size_t stream, const MediaLine& theirs, Stream& agreed) {
    const SrtpPolicy policy = srtp_policy(state);
    if (policy == srtp_impossible) return false;
    // A suite that is_offered accepts wins over one that only is_taken accepts, even when the far
    // end lists it later.
    for (const auto fits : {is_offered, is_taken})
        for (const CryptoLine& crypto : policy ? theirs.cryptos : std::vector<CryptoLine>()) {
            const CryptoSuite* suite = find_suite(crypto.suite);
            if (!suite || !fits(*suite) || unbase64(crypto.key).size() < suite->key_length) continue;
            agreed.key = crypto;
            agreed.own_key = own_crypto(state, stream, *suite, crypto.tag);
            return true;
        }
    return policy != srtp_required && !theirs.is_secure();
}

}  // namespace zan::sip
