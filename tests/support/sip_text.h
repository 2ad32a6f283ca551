// SIP messages as tests read and write them, apart from the service's own parser.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zan::test {

struct SipText {
    std::string start;  // INVITE sip:bob@127.0.0.1 SIP/2.0
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    int path = 0;           // how it came: answers go back the same way
    std::string from_host;  // and from where
    uint16_t from_port = 0;

    bool is_request() const { return !start.starts_with("SIP/2.0 "); }
    std::string method() const;  // of the request, or of the one that is answered
    int status() const { return is_request() ? 0 : std::stoi(start.substr(8, 3)); }
    std::string uri() const;

    std::string header(std::string_view name) const;  // the first one, "" without
    std::vector<std::string> all(std::string_view name) const;
    int count(std::string_view name) const { return static_cast<int>(all(name).size()); }
    SipText& set(std::string_view name, std::string value);
    SipText& add(std::string name, std::string value);
    SipText& with_body(std::string type, std::string text);

    std::string text() const;
    static SipText parse(std::string_view text);
};

// ";tag=1" or "tag=1, ...": the value, without quotes.
std::string value_in(std::string_view text, std::string_view name);
std::string uri_in(std::string_view address);  // between < and >
std::string random_text(int length = 10);
std::string md5_hex(std::string_view text);
std::string long_history();  // of a call that was sent on 450 times, by 449 to 3000 at last

}  // namespace zan::test
