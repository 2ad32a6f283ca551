/*
 * Provides the TLS context for the link that passes the right to present, and the SHA-256
 * fingerprint of its certificate. floor_certificate loads the certificate of the settings or makes
 * a self-signed one, and keeps the context until the settings change. floor_fingerprint digests
 * the certificate of that same context, so the text fits what the connection shows. Contexts are
 * shared between calls and given back on the library's thread.
 */
#include "platform/sip/wire/floor_certificate.h"

#include <openssl/evp.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>

#include "common/log.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/certificates.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/floor_link.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

struct Free {
    void operator()(X509* certificate) const { X509_free(certificate); }
    void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
};

bool use_new_certificate(SSL_CTX* context) {
    constexpr long lasts = 10L * 365 * 24 * 3600;
    const std::unique_ptr<EVP_PKEY, Free> key(EVP_EC_gen("P-256"));
    const std::unique_ptr<X509, Free> certificate(X509_new());
    if (!key || !certificate) return false;
    // Counted from 0: 2 means version 3.
    X509_set_version(certificate.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1 + random_number() / 2);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -24 * 3600);  // clocks differ
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), lasts);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("telephone"), -1, -1, 0);
    // Issuer and subject are the same, as it signs itself. Signing comes last, because the
    // signature covers the fields set before it.
    X509_set_issuer_name(certificate.get(), X509_get_subject_name(certificate.get()));
    X509_set_pubkey(certificate.get(), key.get());
    // The context takes references of its own, so key and certificate may be freed here on return.
    return X509_sign(certificate.get(), key.get(), EVP_sha256()) != 0 &&
           SSL_CTX_use_certificate(context, certificate.get()) == 1 && SSL_CTX_use_PrivateKey(context, key.get()) == 1;
}

Ref<::tls> new_context(const TlsSettings& wanted) {
    Ref<::tls> tls;
    if (tls_alloc(tls.out(), TLS_METHOD_SSLV23, nullptr, nullptr) != 0) return {};
    SSL_CTX* context = tls_openssl_context(tls.get());
    const bool is_usable =
        wanted.certificate.empty() ? use_new_certificate(context) : load_own_certificate(context, wanted);
    if (!is_usable) {
        LOG_ERROR("the certificates of the floor control can't be used");
        return {};
    }
    SSL_CTX_set_min_proto_version(context, lowest_tls_version(wanted.client_versions));
    tls_set_verify_client(tls.get());  // who it is, is looked at when the connection is there
    return tls;
}

// The library counts its objects for one thread alone: whoever is the last to share this one gives it back there.
std::shared_ptr<::tls> shared(Ref<::tls> context) {
    if (!context) return nullptr;
    // The work does nothing when it runs; the release comes when the work is destroyed, and the
    // last Ref with it.
    return {context.release(), [](::tls* unused) { engine::post([last = std::make_shared<Ref<::tls>>(unused)] {}); }};
}

}  // namespace

std::shared_ptr<::tls> floor_certificate() {
    struct Held {
        std::shared_ptr<::tls> certificate;
        TlsSettings of;
    };
    static Held& held = *new Held;  // never destroyed: at the end of the process OpenSSL goes first
    // A failed load leaves null here, so the next call tries again. After a change of the
    // settings, older calls keep their context through their own pointer.
    if (!held.certificate || held.of != settings.floor_tls)
        held = {shared(new_context(settings.floor_tls)), settings.floor_tls};
    return held.certificate;
}

std::string floor_fingerprint() {
    const auto certificate = floor_certificate();
    uint8_t digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    if (!certificate ||
        X509_digest(SSL_CTX_get0_certificate(tls_openssl_context(certificate.get())), EVP_sha256(), digest, &size) != 1)
        return {};
    std::string text = "SHA-256 ";
    for (unsigned int i = 0; i < size; ++i) {
        // Room for a colon, two digits and the closing zero. The 32 bytes of the digest give 95
        // characters after the name.
        char byte[4];
        std::snprintf(byte, sizeof byte, "%s%02X", i ? ":" : "", digest[i]);
        text += byte;
    }
    return text;
}

}  // namespace zan::sip
