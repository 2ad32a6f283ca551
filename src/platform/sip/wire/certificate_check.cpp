#include "platform/sip/wire/certificate_check.h"

#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <algorithm>
#include <atomic>
#include <unordered_set>
#include <vector>

#include "common/log.h"
#include "platform/sip/wire/certificates.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/message.h"
#include "platform/sip/wire/transports.h"

namespace zan::sip {

namespace {

// The host has TLS connections of its own: the hook below sees them too, and must leave them alone.
std::atomic<SSL_CTX*> our_context = nullptr;

// Of the connections that are opened from now on; for the library's thread.
struct {
    int client_minimum = TLS1_2_VERSION, server_minimum = TLS1_2_VERSION;
    bool anonymous = false;
} versions;

thread_local const std::string* server_name = nullptr;

// For the library's thread. It sends on whatever connection there is to a place, and opens a new one also for an answer
// or the end of a call that still rings: nobody names the server then.
struct KnownServer {  // it has answered there
    sa place;
    std::string name;
};
std::vector<KnownServer> known_servers;
std::vector<std::vector<std::string>> own_servers;  // of each line
struct FarEnd {
    LibraryConnection connection;
    sa place;
    std::string name;  // that his certificate must show; empty: he needs none
    bool is_caller = false;
    SSL* ssl = nullptr;
};
FarEnd next_far_end;
std::vector<FarEnd> far_ends;  // of all TLS connections that there are

int judge_certificate(int is_good, X509_STORE_CTX* store) {
    if (is_good || versions.anonymous) return 1;
    LOG_WARNING("the server's certificate is refused: %s",
                X509_verify_cert_error_string(X509_STORE_CTX_get_error(store)));
    return 0;
}

// Anybody may call. Servers show whose they are when they are asked, many with a certificate for servers alone.
void ask_caller(SSL* ssl, bool must_show_name) {
    static uint64_t number = 0;
    ++number;  // nobody goes on with an earlier connection, where he has shown something else
    SSL_set_session_id_context(ssl, reinterpret_cast<const unsigned char*>(&number), sizeof number);
    SSL_set_num_tickets(ssl, 0);
    SSL_set_purpose(ssl, X509_PURPOSE_ANY);
    if (must_show_name)
        SSL_set_verify(ssl, SSL_VERIFY_PEER | SSL_VERIFY_FAIL_IF_NO_PEER_CERT, judge_certificate);
    else
        SSL_set_verify(ssl, SSL_VERIFY_PEER, [](int, X509_STORE_CTX*) { return 1; });
}

// The library makes the connection by itself; this is the one place where it can be told whom to expect.
void on_new_connection(void* connection, void*, CRYPTO_EX_DATA*, int index, long, void*) {
    auto* ssl = static_cast<SSL*>(connection);
    if (!ssl || SSL_get_SSL_CTX(ssl) != our_context) return;
    const std::string& name = next_far_end.name;
    const bool is_caller = next_far_end.is_caller;
    far_ends.push_back(next_far_end);
    far_ends.back().ssl = ssl;
    SSL_set_ex_data(ssl, index, ssl);
    SSL_set_min_proto_version(ssl, is_caller ? versions.server_minimum : versions.client_minimum);
    if (is_caller) ask_caller(ssl, !name.empty());
    if (name.empty() || X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(ssl), name.c_str())) return;
    if (!is_caller) SSL_set_tlsext_host_name(ssl, name.c_str());
    SSL_set1_host(ssl, name.c_str());
}

void on_connection_freed(void*, void* ours, CRYPTO_EX_DATA*, int, long, void*) {
    if (ours) std::erase_if(far_ends, [ours](const FarEnd& far_end) { return far_end.ssl == ours; });
}

const std::string* name_known_at(const sa& place, int same) {
    const auto is_there = [&](const KnownServer& known) { return sa_cmp(&known.place, &place, same); };
    const auto known = std::ranges::find_if(known_servers, is_there);
    return known == known_servers.end() ? nullptr : &known->name;
}

bool is_own(const std::string& name) {
    return std::ranges::any_of(own_servers, [&](const auto& names) { return std::ranges::count(names, name) != 0; });
}

// Before the handshake is over he may show somebody else's.
Certificate certificate_of(const FarEnd& far_end) {
    const bool is_good = SSL_is_init_finished(far_end.ssl) && SSL_get_verify_result(far_end.ssl) == X509_V_OK;
    return {is_good ? SSL_get1_peer_certificate(far_end.ssl) : nullptr, X509_free};
}

// To a line all its servers are one, whichever of them has a name on the certificate.
bool is_server(const FarEnd& far_end, const std::string& wanted) {
    if (far_end.name == wanted) return true;
    const Certificate shown = certificate_of(far_end);
    return std::ranges::none_of(own_servers, [&](const auto& names) {
        return std::ranges::count(names, wanted) != 0 &&
               std::ranges::none_of(names, [&](const std::string& name) { return is_issued_to(shown, name); });
    });
}

// Who else is at its place: another line's server, or anybody.
auto find_other(const sa& place, const std::string& wanted, bool is_lines_server) {
    return std::ranges::find_if(far_ends, [&](const FarEnd& far_end) {
        return sa_cmp(&far_end.place, &place, SA_ALL) && is_own(far_end.name) == is_lines_server &&
               !is_server(far_end, wanted);
    });
}

// Only a line's server has one of its own.
std::optional<sa> own_place(const Target& target) {
    sa place{};
    const bool is_its_own = target.transport == sip_tls && !versions.anonymous && is_own(target.server_name);
    if (!is_its_own || sa_set_str(&place, target.address.c_str(), target.port) != 0) return {};
    return place;
}

std::string cipher_names(SSL_CTX* context, const std::vector<uint32_t>& numbers, bool of_tls_1_3) {
    std::string names;
    SSL* probe = SSL_new(context);
    for (const uint32_t number : numbers) {
        const unsigned char code[] = {static_cast<unsigned char>(number >> 8), static_cast<unsigned char>(number)};
        const SSL_CIPHER* cipher = SSL_CIPHER_find(probe, code);
        if (cipher && (code[0] == 0x13) == of_tls_1_3)
            names += (names.empty() ? "" : ":") + std::string(SSL_CIPHER_get_name(cipher));
    }
    SSL_free(probe);
    return names;
}

bool load_authorities(SSL_CTX* context, const TlsSettings& settings) {
    if (settings.root_certificate.empty()) return SSL_CTX_set_default_verify_paths(context) == 1;
    return SSL_CTX_load_verify_locations(context, settings.root_certificate.c_str(), nullptr) == 1;
}

}  // namespace

Ref<::tls> tls_context(const TlsSettings& settings) {
    static const int hook =
        CRYPTO_get_ex_new_index(CRYPTO_EX_INDEX_SSL, 0, nullptr, on_new_connection, nullptr, on_connection_freed);
    Ref<::tls> tls;
    if (hook < 0 || tls_alloc(tls.out(), TLS_METHOD_SSLV23, nullptr, nullptr) != 0) return {};
    SSL_CTX* context = tls_openssl_context(tls.get());
    if (!load_authorities(context, settings)) {
        LOG_ERROR("the trusted TLS certificates can't be used");
        return {};
    }
    // Most servers don't ask for it.
    if (!load_own_certificate(context, settings)) LOG_ERROR("the telephone's own TLS certificate can't be used");
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER, judge_certificate);
    SSL_CTX_set_min_proto_version(
        context, std::min(lowest_tls_version(settings.client_versions), lowest_tls_version(settings.server_versions)));
    if (const std::string names = cipher_names(context, settings.ciphers, false); !names.empty())
        SSL_CTX_set_cipher_list(context, names.c_str());
    if (const std::string names = cipher_names(context, settings.ciphers, true); !names.empty())
        SSL_CTX_set_ciphersuites(context, names.c_str());
    our_context = context;
    versions = {lowest_tls_version(settings.client_versions), lowest_tls_version(settings.server_versions),
                settings.anonymous};
    return tls;
}

void forget_tls_context() { our_context = nullptr; }

ExpectedServer::ExpectedServer(const std::string& name) { server_name = name.empty() ? nullptr : &name; }
ExpectedServer::~ExpectedServer() { server_name = nullptr; }
const std::string* expected_server() { return server_name; }

void set_own_servers(std::vector<std::vector<std::string>> names) {
    engine::post([names = std::move(names)]() mutable { own_servers = std::move(names); });
}

void remember_server(const sa& place, const std::string& name) {
    constexpr size_t most = 1000;
    std::erase_if(known_servers, [&](const KnownServer& known) { return sa_cmp(&known.place, &place, SA_ALL); });
    if (known_servers.size() == most) known_servers.clear();
    known_servers.push_back({place, name});
}

const std::string& expect_server_at(const sa& place, const LibraryConnection& connection) {
    const std::string* name = server_name;
    if (!name || !may_answer_at(place, *name)) name = name_known_at(place, SA_ALL);
    if (!name) name = name_known_at(place, SA_ADDR);
    char address[64] = "";
    sa_ntop(&place, address, sizeof address);
    next_far_end = {connection, place, name ? *name : address};
    return next_far_end.name;
}

void leave_strangers_at(const Target& server) {
    const std::optional<sa> place = own_place(server);
    if (!place) return;
    const std::string* known = name_known_at(*place, SA_ALL);
    if (!known || !is_own(*known)) remember_server(*place, server.server_name);
    const auto next = [&] { return find_other(*place, server.server_name, false); };
    // As if he had ended it. Others may end with it.
    for (auto stranger = next(); stranger != far_ends.end(); stranger = next())
        stranger->connection.on_close(ECONNABORTED, stranger->connection.record);
}

std::optional<bool> leads_to(const Target& server) {
    const std::optional<sa> place = own_place(server);
    const auto other = place ? find_other(*place, server.server_name, true) : far_ends.end();
    if (other == far_ends.end()) return true;
    if (!SSL_is_init_finished(other->ssl)) return {};
    static std::unordered_set<std::string> told;
    if (told.insert(server.server_name + ' ' + other->name).second)
        LOG_WARNING("%s isn't asked: its address leads to %s, whose certificate isn't for both",
                    server.server_name.c_str(), other->name.c_str());
    return false;
}

bool may_answer_at(const sa& place, const std::string& name) {
    const std::string* known = name_known_at(place, SA_ALL);
    return !known || !is_own(*known) || is_own(name);
}

// A caller is judged by what he shows. But who comes from the very port of a server gets all that is meant for it.
void expect_caller_from(const sa& place, const LibraryConnection& connection) {
    const std::string* name = versions.anonymous ? nullptr : name_known_at(place, SA_ALL);
    next_far_end = {connection, place, name ? *name : "", true};
}

Certificate certificate_shown_on(const void* record) {
    const auto far_end = std::ranges::find(far_ends, record, [](const FarEnd& end) { return end.connection.record; });
    return far_end == far_ends.end() ? nullptr : certificate_of(*far_end);
}

}  // namespace zan::sip
