// Puts a TLS door in front of a SipPeer: what comes through is handed on by TCP.
#pragma once

#include <atomic>
#include <string>
#include <thread>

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

// Who answers a TLS connection there; empty: nobody does.
std::string name_on_certificate_at(const std::string& host, uint16_t port);

}  // namespace zan::test
