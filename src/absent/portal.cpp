// What is true while no portal server is spoken to: nothing can be asked there.

#include "absent/portal.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t start_portal() { return 0; }
void set_login_cancelled(uint32_t) {}
void set_portal_login_running(uint32_t, uint32_t) {}
void stop_portal_logins() {}

// The store keeps the cipher list for it; no connection exists that could use a weaker one.
uint32_t set_portal_cipher_list(const uint32_t*, uint32_t) { return 0; }
uint32_t set_portal_https_cipher_list(const uint32_t*, uint32_t) { return 0; }

}  // namespace zan
