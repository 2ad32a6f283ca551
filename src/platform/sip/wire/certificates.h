// The certificate files that are set for TLS, and what others show.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct ssl_ctx_st;
struct x509_st;

namespace zan::sip {

struct TlsSettings;

bool load_own_certificate(ssl_ctx_st* context, const TlsSettings& settings);
int lowest_tls_version(uint32_t mask);  // as the TLS library counts them

using Certificate = std::shared_ptr<x509_st>;
bool is_issued_to(const Certificate& certificate, const std::string& name);  // a host's name or address

}  // namespace zan::sip
