// What the signalling asks when a server wants to know who calls.

#include <algorithm>

#include "accounts/line_record.h"
#include "accounts/registration.h"
#include "common/quotes.h"
#include "config/config_readers.h"
#include "config/protected_secret.h"
#include "platform/crypto/crypto.h"

namespace zan {

Result get_password(uint32_t account, Protocol protocol, uint8_t* buffer, uint32_t* length) {
    if (!buffer || !length || account >= account_count) return 1;
    if (check_account(account, protocol)) return 1;
    std::string password = current_login(account, protocol).password();
    const bool fits = password.size() <= *length;
    if (fits) {
        std::ranges::copy(password, buffer);
        *length = static_cast<uint32_t>(password.size());
    }
    crypto::wipe(password);
    return fits ? 0 : 1;
}

}  // namespace zan
