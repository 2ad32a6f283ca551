// A SIP request or answer as it came, and the headers of one that is to be sent.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/sip/sip_records.h"
#include "platform/sip/wire/certificates.h"
#include "platform/sip/wire/uri.h"

namespace zan::sip {

struct Header {
    std::string name, value;
};

class Headers {
public:
    Headers() = default;
    Headers(std::initializer_list<Header> headers) {
        for (const Header& header : headers) add(header.name, header.value);
    }

    // Control characters are left out, so that no text from outside makes a header of its own.
    Headers& add(std::string_view name, std::string_view value);
    Headers& add(const Headers& others);
    void remove(std::string_view name);

    std::string text() const;
    std::string_view get(std::string_view name) const;
    auto begin() const { return list_.begin(); }
    auto end() const { return list_.end(); }

private:
    std::vector<Header> list_;
};

struct Body {
    std::string type;  // application/sdp
    std::string text;
    explicit operator bool() const { return !text.empty(); }
};

// A numeric address, and how to talk to it.
struct Target {
    std::string address;
    uint16_t port = 0;
    uint32_t transport = sip_udp;  // SipTransport
    std::string server_name;       // the name that a TLS certificate must show

    bool operator==(const Target&) const = default;
    explicit operator bool() const { return !address.empty(); }
};

// How the address wants to be reached; `otherwise` when it doesn't say.
uint32_t transport_of(const Uri& uri, uint32_t otherwise);

struct Message {
    bool is_request = false;
    std::string method;  // of the request that it is or answers
    std::string uri;
    uint32_t status = 0;
    std::string reason;
    uint32_t cseq = 0;
    std::string call_id;
    NameAddress from, to;
    std::string from_tag, to_tag;
    std::vector<Header> headers;  // by their long names; lists are taken apart
    Body body;
    Target source;
    Certificate certificate;  // that the far end of a TLS connection has shown, if it is good
    Sender sender = Sender::stranger;
    std::string our_tag;  // what an answer of ours puts into To

    std::string_view header(std::string_view name) const;
    std::vector<std::string_view> all(std::string_view name) const;
    bool lists(std::string_view name, std::string_view token) const;  // Supported: 100rel
    bool ends_subscription() const;                                   // a NOTIFY with the last word on it
    std::vector<Body> parts() const;                                  // the body, or all of a multipart one
};

using MessagePtr = std::shared_ptr<const Message>;

}  // namespace zan::sip
