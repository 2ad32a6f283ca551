// The certificate files that are set for TLS.
#pragma once

#include <cstdint>

struct ssl_ctx_st;

namespace zan::sip {

struct TlsSettings;

bool load_own_certificate(ssl_ctx_st* context, const TlsSettings& settings);
int lowest_tls_version(uint32_t mask);  // as the TLS library counts them

}  // namespace zan::sip
