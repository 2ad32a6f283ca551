// What the signalling asks when a server wants to know who calls.

#include <algorithm>

#include "accounts/registration.h"
#include "common/quotes.h"
#include "config/config_readers.h"
#include "config/protected_secret.h"
#include "platform/crypto/crypto.h"

namespace zan {

Result get_password(uint32_t account, Protocol protocol, uint8_t* buffer, uint32_t* length) {
    if (!buffer || !length || account >= account_count) return 1;
    const SipAccountSettings* sip = protocol == Protocol::sip ? config::sip_account(account) : nullptr;
    const H323AccountSettings* h323 = protocol == Protocol::h323 ? config::h323_account(account) : nullptr;
    if (!sip && !h323) return 1;
    std::string password = sip ? reveal(sip->account.auth.password, sip->account.password_key)
                               : reveal(h323->account.auth.password, h323->account.password_key);
    const bool fits = password.size() <= *length;
    if (fits) {
        std::ranges::copy(password, buffer);
        *length = static_cast<uint32_t>(password.size());
    }
    crypto::wipe(password);
    return fits ? 0 : 1;
}

}  // namespace zan
