// The keys of a call's encrypted streams.
#pragma once

#include "platform/sip/sdp/crypto_suites.h"
#include "platform/sip/sdp/negotiation.h"

namespace zan::sip {

enum SrtpPolicy : uint32_t {
    no_srtp = 0,
    srtp_required = 1,
    srtp_when_possible = 2,
    srtp_impossible = 3,  // required, but everybody on the way could read the keys: there is no call
};
SrtpPolicy srtp_policy(const MediaState& state);

// A key stays the same for the whole call, unless call control wants new ones.
CryptoLine own_crypto(MediaState& state, size_t stream, const CryptoSuite& suite, uint32_t tag);

// Both sides' keys; false: the policy and the far end don't go together.
bool agree_on_keys(MediaState& state, size_t stream, const MediaLine& theirs, Stream& agreed);

}  // namespace zan::sip
