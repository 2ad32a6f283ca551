// Whether a channel may open as the settings on encryption stand.

#include "calls/policy/call_policy.h"

namespace zan {

enum EncryptType : uint32_t { encryption_off, encryption_optional, encryption_mandatory, encryption_undetermined };

static EncryptType encryption_type(uint32_t h235_policy, Protocol protocol, uint32_t srtp_mode) {
    constexpr EncryptType by_srtp_mode[] = {encryption_off, encryption_optional, encryption_mandatory};
    // The two settings number their values differently: 1 is optional for SRTP but mandatory for
    // H.235, and 2 the other way round.
    constexpr EncryptType by_h235_policy[] = {encryption_off, encryption_mandatory, encryption_optional};
    if (protocol == Protocol::sip && srtp_mode < 3) return by_srtp_mode[srtp_mode];
    if (protocol == Protocol::h323 && h235_policy < 3) return by_h235_policy[h235_policy];
    return encryption_undetermined;
}

bool encryption_forbids_channel(bool encrypted, Protocol protocol, uint32_t srtp_mode, uint32_t h235_policy) {
    const EncryptType type = encryption_type(h235_policy, protocol, srtp_mode);
    // Only a flat contradiction forbids: an encrypted channel with encryption off, or a plain one
    // where it is mandatory. Optional and undetermined match neither side, so a setting of 3 or
    // more lets both open.
    return type == (encrypted ? encryption_off : encryption_mandatory);
}

}  // namespace zan
