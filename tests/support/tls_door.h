// Puts a TLS door in front of a SipPeer: what comes through is handed on by TCP.
#pragma once

#include <atomic>
#include <string>
#include <thread>

struct ssl_ctx_st;
struct ssl_st;

namespace zan::test {

// A certificate authority and what it has signed, as files.
struct Certificates {
    std::string authority;                           // its certificate
    std::string server;                              // key and certificate for the name
    std::string server_alone, locked_key;            // the same in two files, the key behind the password "secret"
    explicit Certificates(const std::string& name);  // an address or a host name
};

class TlsDoor {
public:
    TlsDoor(const std::string& host, const std::string& certificate, uint16_t port = 5061, uint16_t behind = 5060,
            bool knows_tls_1_3 = true);
    ~TlsDoor();
    std::atomic<int> opened = 0, refused = 0;

private:
    void run(int listener, const std::string& certificate, const std::string& host, uint16_t behind,
             bool knows_tls_1_3);
    std::atomic<bool> stops_ = false;
    std::thread thread_;
};

// Somebody who opens a TLS connection to a telephone, from any place.
class TlsCaller {
public:
    TlsCaller(const std::string& host, uint16_t port, const std::string& telephone,
              const std::string& certificate = "");
    ~TlsCaller();
    TlsCaller(const TlsCaller&) = delete;
    std::string answer_to(const std::string& text);  // empty: none came

private:
    ssl_ctx_st* const context_;
    ssl_st* const ssl_;
    const int socket_;
};

// Who answers a TLS connection there; empty: nobody does.
std::string name_on_certificate_at(const std::string& host, uint16_t port);

}  // namespace zan::test
