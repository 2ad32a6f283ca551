// The portal server that knows an account's rights, servers and conferences.
#pragma once

#include <cstdint>

namespace zan {

uint32_t start_portal();
void set_login_cancelled(uint32_t cancelled);
void set_portal_login_running(uint32_t account, uint32_t running);
void stop_portal_logins();

// TLS cipher suites for the portal's https.
uint32_t set_portal_cipher_list(const uint32_t* ids, uint32_t count);
uint32_t set_portal_https_cipher_list(const uint32_t* ids, uint32_t count);

}  // namespace zan
