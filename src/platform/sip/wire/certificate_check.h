// Whose certificate each TLS connection must show.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/sip/wire/certificates.h"
#include "platform/sip/wire/library.h"

namespace zan::sip {

struct Target;
struct TlsSettings;

// For the connections that are opened from now on. Null: the trusted certificates can't be used.
Ref<::tls> tls_context(const TlsSettings& settings);
void forget_tls_context();

// While one lives, a TLS connection that this thread opens accepts only a certificate with this name.
class ExpectedServer {
public:
    explicit ExpectedServer(const std::string& name);
    ~ExpectedServer();
    ExpectedServer(const ExpectedServer&) = delete;
};
const std::string* expected_server();

// The names of those to which each line speaks by TLS.
void set_own_servers(std::vector<std::vector<std::string>> names);

struct LibraryConnection {
    void* record = nullptr;
    tcp_close_h* on_close = nullptr;
};

// On the library's thread: whose certificate the next connection must show, if it is one by TLS.
const std::string& expect_server_at(const sa& place, const LibraryConnection& connection);
void expect_caller_from(const sa& place, const LibraryConnection& connection);
void remember_server(const sa& place, const std::string& name);  // that has answered there
bool may_answer_at(const sa& place, const std::string& server_name);
Certificate certificate_shown_on(const void* record);

// The library sends on whatever connection there is to a place. Where a line's server is wanted, those of others end,
// and nobody else may answer there, or call from there, from now on.
void leave_strangers_at(const Target& server);
// Another line's server may be there, or both may be one: its certificate tells. Nothing: it hasn't come yet.
std::optional<bool> leads_to(const Target& server);

}  // namespace zan::sip
