// What the signalling asks when a server wants to know who calls.

#include "accounts/line_record.h"
#include "accounts/registration.h"
#include "config/protected_secret.h"

namespace zan {

std::function<std::string()> password_of(uint32_t account, Protocol protocol) {
    if (account >= account_count || check_account(account, protocol)) return nullptr;
    const LineLogin login = current_login(account, protocol);
    return [enciphered = login.auth, key = login.password_key] { return reveal(enciphered.password, key); };
}

}  // namespace zan
