/*
 * Makes short-lived certificates with OpenSSL and plays either end of a TLS connection for tests.
 * A door binds and listens in its constructor, so a client can connect as soon as the object
 * exists; its thread then serves one connection at a time. After the handshake it connects to a
 * plain TCP port on the same host and copies bytes both ways until one side ends. The flag stops_
 * ends the accept loop as well as the copying, and both wait in poll for 20 ms at most before they
 * look at it again.
 */
#include "support/tls_door.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <memory>

#include "platform/sip/wire/settings.h"
#include "support/addresses.h"
#include "support/sip_peer.h"

namespace zan::test {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;

// Without an issuer this makes an authority that signs itself: serial 1, its own subject as
// issuer, CA:TRUE. With one it makes a server certificate with serial 2 and the name as subject
// alternative name.
Certificate certificate(const std::string& name, EVP_PKEY* key, X509* issuer, EVP_PKEY* issuer_key) {
    Certificate made(X509_new(), X509_free);
    // X.509 counts versions from zero: 2 means version 3, the first that allows extensions.
    X509_set_version(made.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(made.get()), issuer ? 2 : 1);
    // It begins a minute in the past, so a peer whose clock is slightly behind accepts it too.
    X509_gmtime_adj(X509_getm_notBefore(made.get()), -60);
    X509_gmtime_adj(X509_getm_notAfter(made.get()), 3600);
    X509_set_pubkey(made.get(), key);
    X509_NAME* subject = X509_get_subject_name(made.get());
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(name.c_str()), -1,
                               -1, 0);
    X509_set_issuer_name(made.get(), issuer ? X509_get_subject_name(issuer) : subject);
    in_addr address;
    const bool is_address = inet_pton(AF_INET, name.c_str(), &address) == 1;
    const std::string value = issuer ? (is_address ? "IP:" : "DNS:") + name : "critical,CA:TRUE";
    X509_EXTENSION* extension =
        X509V3_EXT_conf_nid(nullptr, nullptr, issuer ? NID_subject_alt_name : NID_basic_constraints, value.c_str());
    // The certificate gets a copy, so the extension is still ours to free.
    X509_add_ext(made.get(), extension, -1);
    X509_EXTENSION_free(extension);
    // The signature covers every field set above, so it has to come last.
    X509_sign(made.get(), issuer_key, EVP_sha256());
    return made;
}

// Writes the certificate, the key or both into one PEM file. The process number in the path keeps
// test programs that run side by side from overwriting each other's files.
std::string written(const std::string& what, X509* certificate, EVP_PKEY* key, const char* password = nullptr) {
    const std::string path = "/tmp/zan-test-" + std::to_string(getpid()) + '-' + what + ".pem";
    FILE* file = std::fopen(path.c_str(), "w");
    if (certificate) PEM_write_X509(file, certificate);
    const EVP_CIPHER* lock = password ? EVP_aes_128_cbc() : nullptr;
    // Without a callback OpenSSL takes the last argument as the password, a string that ends in
    // zero. Without a cipher the key is written in clear.
    if (key) PEM_write_PrivateKey(file, key, lock, nullptr, 0, nullptr, const_cast<char*>(password));
    std::fclose(file);
    return path;
}

// Both directions, until one side ends.
void relay(SSL* ssl, int inside, const std::atomic<bool>& stops) {
    // As much plain text as one TLS record can hold.
    char buffer[16384];
    while (!stops) {
        pollfd sockets[] = {{SSL_get_fd(ssl), POLLIN, 0}, {inside, POLLIN, 0}};
        // Bytes that OpenSSL has already decrypted no longer show on the socket. While some are
        // pending, poll must not wait, and its zero must not skip the read.
        if (poll(sockets, 2, SSL_pending(ssl) ? 0 : 20) <= 0 && !SSL_pending(ssl)) continue;
        // A hang-up or an error sets revents too; the read then fails and ends the relay.
        if (sockets[0].revents || SSL_pending(ssl)) {
            const int length = SSL_read(ssl, buffer, sizeof buffer);
            if (length <= 0) return;
            send(inside, buffer, static_cast<size_t>(length), MSG_NOSIGNAL);
        }
        if (sockets[1].revents) {
            const ssize_t length = recv(inside, buffer, sizeof buffer, 0);
            if (length <= 0) return;
            SSL_write(ssl, buffer, static_cast<int>(length));
        }
    }
}

}  // namespace

Certificates::Certificates(const std::string& name) {
    // The authority's key is never written to a file, so nothing more can be signed with it once
    // the constructor is done.
    const Key root(EVP_EC_gen("P-256"), EVP_PKEY_free), leaf(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const Certificate authority_certificate = certificate("Authority of " + name, root.get(), nullptr, root.get());
    const Certificate server_certificate = certificate(name, leaf.get(), authority_certificate.get(), root.get());
    authority = written("authority-" + name, authority_certificate.get(), nullptr);
    server = written("server-" + name, server_certificate.get(), leaf.get());
    server_alone = written("server-alone-" + name, server_certificate.get(), nullptr);
    locked_key = written("locked-key-" + name, nullptr, leaf.get(), "secret");
}

// The certificate is read, not verified: an OpenSSL client goes on by default when it doesn't know
// the authority. The name stays empty if the connection or the handshake fails.
std::string name_on_certificate_at(const std::string& host, uint16_t port) {
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = address_of(host, port);
    SSL_CTX* context = SSL_CTX_new(TLS_client_method());
    SSL* ssl = SSL_new(context);
    char name[100] = "";
    if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) {
        SSL_set_fd(ssl, connection);
        if (SSL_connect(ssl) == 1)
            X509_NAME_get_text_by_NID(X509_get_subject_name(SSL_get0_peer_certificate(ssl)), NID_commonName, name,
                                      sizeof name);
    }
    // SSL_set_fd leaves the socket with us, so SSL_free doesn't close it.
    SSL_free(ssl);
    SSL_CTX_free(context);
    close(connection);
    return name;
}

// Binds to the given address and port first, so the telephone sees the call come from there. If
// the handshake fails the object still exists, and answer_to returns an empty string.
TlsCaller::TlsCaller(const std::string& host, uint16_t port, const std::string& telephone,
                     const std::string& certificate)
    : context_(SSL_CTX_new(TLS_client_method())),
      ssl_(SSL_new(context_)),
      socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const int on = 1;
    // Lets a test use the same port again while an older connection from it is in TIME_WAIT.
    setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const sockaddr_in here = address_of(host, port), there = address_of(telephone, sip::listening.tls_port);
    EXPECT_EQ(bind(socket_, reinterpret_cast<const sockaddr*>(&here), sizeof here), 0);
    EXPECT_EQ(connect(socket_, reinterpret_cast<const sockaddr*>(&there), sizeof there), 0);
    if (!certificate.empty()) {
        SSL_use_certificate_file(ssl_, certificate.c_str(), SSL_FILETYPE_PEM);
        SSL_use_PrivateKey_file(ssl_, certificate.c_str(), SSL_FILETYPE_PEM);
    }
    SSL_set_fd(ssl_, socket_);
    SSL_connect(ssl_);
    const timeval moment{0, 10'000};
    // Set only after the handshake, which may take longer. From here on a read gives up after 10
    // ms.
    setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &moment, sizeof moment);
}

TlsCaller::~TlsCaller() {
    SSL_free(ssl_);
    SSL_CTX_free(context_);
    close(socket_);
}

// Returns what the first successful read brings, 4096 bytes at most. With 200 reads of 10 ms it
// waits about 2 seconds, and while_waiting can do other work between them.
std::string TlsCaller::answer_to(const std::string& text) {
    if (SSL_write(ssl_, text.data(), static_cast<int>(text.size())) <= 0) return {};
    char answer[4096];
    for (int i = 0; i < 200; ++i) {
        if (const int length = SSL_read(ssl_, answer, sizeof answer); length > 0)
            return {answer, static_cast<size_t>(length)};
        if (while_waiting) while_waiting();
    }
    return {};
}

TlsDoor::TlsDoor(const std::string& host, const std::string& certificate, uint16_t port, uint16_t behind,
                 bool knows_tls_1_3) {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const sockaddr_in address = address_of(host, port);
    EXPECT_EQ(bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    listen(listener, 8);
    // The thread gets its own copies of the strings, as the references may end with the
    // constructor. The listener is the thread's from now on, and run closes it.
    thread_ = std::thread([=, this] { run(listener, certificate, host, behind, knows_tls_1_3); });
}

TlsDoor::~TlsDoor() {
    stops_ = true;
    thread_.join();
}

void TlsDoor::run(int listener, const std::string& certificate, const std::string& host, uint16_t behind,
                  bool knows_tls_1_3) {
    // Who refuses the certificate may be gone before we have said all.
    sigset_t broken_pipes;
    sigemptyset(&broken_pipes);
    sigaddset(&broken_pipes, SIGPIPE);
    // OpenSSL writes to the socket without MSG_NOSIGNAL, and SIGPIPE would by default end the
    // whole test program. The mask holds for this thread alone.
    pthread_sigmask(SIG_BLOCK, &broken_pipes, nullptr);
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    // Up to TLS 1.2 the client's verdict arrives before SSL_accept is done, so a refusal shows
    // there.
    if (!knows_tls_1_3) SSL_CTX_set_max_proto_version(context, TLS1_2_VERSION);
    SSL_CTX_use_certificate_chain_file(context, certificate.c_str());
    SSL_CTX_use_PrivateKey_file(context, certificate.c_str(), SSL_FILETYPE_PEM);
    while (!stops_) {
        pollfd waiting{listener, POLLIN, 0};
        if (poll(&waiting, 1, 20) <= 0) continue;
        const int outside = accept(listener, nullptr, nullptr);
        SSL* ssl = SSL_new(context);
        SSL_set_fd(ssl, outside);
        // With TLS 1.3 a client may refuse only after our part is done: the first bytes tell.
        char byte;
        // Peeking leaves the byte for relay, which finds it through SSL_pending. A client that
        // finishes the handshake and leaves without a word, as name_on_certificate_at does, counts
        // as refused.
        if (SSL_accept(ssl) == 1 && SSL_peek(ssl, &byte, 1) == 1) {
            // Counts before the inner connection is tried, so it tells about TLS only, even if
            // nobody listens behind.
            ++opened;
            const int inside = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            const sockaddr_in address = address_of(host, behind);
            if (connect(inside, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
                relay(ssl, inside, stops_);
            close(inside);
        } else {
            ++refused;
        }
        SSL_free(ssl);
        close(outside);
    }
    SSL_CTX_free(context);
    close(listener);
}

}  // namespace zan::test
