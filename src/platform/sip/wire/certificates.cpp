/*
 * Loads our own certificate and key into a TLS context, checks the files and ciphers in the
 * settings before use, and tells whether a certificate belongs to a host. fits_together runs the
 * same loader on a throwaway context, so a trial takes the same steps as a real load. is_usable
 * looks at the ciphers and the root file alone.
 */
#include "platform/sip/wire/certificates.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <algorithm>
#include <fstream>

#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/transports.h"

namespace zan::sip {

// The TLS library wants the length back, without a closing zero. A password longer than its buffer
// gives 0 instead of a cut one, and an encrypted key then fails to load.
static int tell_password(char* buffer, int size, int, void* password) {
    const auto& text = *static_cast<const std::string*>(password);
    if (static_cast<int>(text.size()) > size) return 0;
    std::copy(text.begin(), text.end(), buffer);
    return static_cast<int>(text.size());
}

// The lowest of the two bits wins: mask 6 lacks bit 1 but has bit 2, so it gives TLS 1.1. With
// neither, as for 0, it is TLS 1.2.
int lowest_tls_version(uint32_t mask) {
    if (mask & 1) return TLS1_VERSION;
    if (mask & 2) return TLS1_1_VERSION;
    return TLS1_2_VERSION;
}

bool load_own_certificate(SSL_CTX* context, const TlsSettings& settings) {
    if (settings.certificate.empty()) return true;
    const std::string& key = settings.key.empty() ? settings.certificate : settings.key;
    SSL_CTX_set_default_passwd_cb(context, tell_password);
    SSL_CTX_set_default_passwd_cb_userdata(context, const_cast<std::string*>(&settings.key_password));
    const bool loaded = SSL_CTX_use_certificate_chain_file(context, settings.certificate.c_str()) == 1 &&
                        SSL_CTX_use_PrivateKey_file(context, key.c_str(), SSL_FILETYPE_PEM) == 1;
    // The password belongs to the settings, which the context may outlive, so the pointer is taken
    // back even after a failure.
    SSL_CTX_set_default_passwd_cb_userdata(context, nullptr);
    return loaded;
}

bool is_issued_to(const Certificate& certificate, const std::string& name) {
    if (!certificate || name.empty()) return false;
    return is_numeric(name) ? X509_check_ip_asc(certificate.get(), name.c_str(), 0) == 1
                            : X509_check_host(certificate.get(), name.c_str(), 0, 0, nullptr) == 1;
}

// The TLS library leaves out what it doesn't know: with nothing left the usual ones would hold.
static bool knows_one_of(const std::vector<uint32_t>& ciphers) {
    SSL_CTX* context = SSL_CTX_new(TLS_method());
    SSL* probe = SSL_new(context);
    const bool found = std::ranges::any_of(ciphers, [probe](uint32_t number) {
        // The search wants the two bytes in network order: 0x1301 becomes 0x13, 0x01.
        const unsigned char code[] = {static_cast<unsigned char>(number >> 8), static_cast<unsigned char>(number)};
        return SSL_CIPHER_find(probe, code) != nullptr;
    });
    SSL_free(probe);
    SSL_CTX_free(context);
    return found;
}

// For the call thread: a whole context, with the certificates of the system, would take it too long.
bool is_usable(const TlsSettings& settings) {
    if (!settings.ciphers.empty() && !knows_one_of(settings.ciphers)) return false;
    if (!settings.root_certificate.empty()) {
        FILE* file = std::fopen(settings.root_certificate.c_str(), "r");
        X509* certificate = file ? PEM_read_X509(file, nullptr, nullptr, nullptr) : nullptr;
        if (file) std::fclose(file);
        if (!certificate) return false;
        X509_free(certificate);
    }
    return true;
}

bool fits_together(const TlsSettings& settings) {
    if (settings.certificate.empty()) return true;
    SSL_CTX* context = SSL_CTX_new(TLS_method());
    // The key is loaded after the certificate, so a key that belongs to another certificate is
    // refused here too.
    const bool usable = load_own_certificate(context, settings);
    SSL_CTX_free(context);
    return usable;
}

bool holds_key(const std::string& file) {
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);)
        if (line.find("PRIVATE KEY-----") != line.npos) return true;
    return false;
}

}  // namespace zan::sip
