// Addresses as SIP writes them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zan::sip {

struct Uri {
    std::string scheme = "sip";
    std::string user = {};         // as a person reads it; `text` escapes what has to be
    std::string user_params = {};  // of a telephone number: ";phone-context=example.org"
    std::string host = {};         // an IPv6 address without its brackets
    uint16_t port = 0;
    std::string params = {};   // ";name=value..." as it stands
    std::string headers = {};  // "name=value&..."
    // As it was read: written so that nobody finds another address in it.
    bool is_plain = false;

    bool valid() const { return !host.empty() || (scheme == "tel" && !user.empty()); }
    std::string text() const;
    std::string host_port() const;
    std::string header(std::string_view name) const;  // as it is meant, unescaped

    static Uri parse(std::string_view text);
};

bool is_uri(std::string_view text);  // and no number or host

// "Bob" <sip:bob@example.org>;tag=1
struct NameAddress {
    std::string name;
    std::string uri_text;
    Uri uri;
    std::string params;

    std::string plain() const;  // without the parameters
    static NameAddress parse(std::string_view text);
};

// Where the address in brackets begins, which may have any name before it; npos: there are none.
size_t bracket_of_address(std::string_view party);

std::string quoted(std::string_view text);  // as a display name

std::string escaped(std::string_view text, std::string_view allowed);
std::string unescaped(std::string_view text);

}  // namespace zan::sip
