// Posts a text to a web server and waits for what it answers.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <stop_token>
#include <string>
#include <string_view>

#include "common/result.h"

namespace zan::http {

enum class Outcome {
    answered,
    unreachable,  // there is no such server, or nobody listens
    no_contact,   // nobody took the connection in time
    failed,       // somebody did, but can't be trusted, or broke it off, or said nothing
    too_long,     // more than longest_reply
};

constexpr size_t longest_reply = 65535;

struct Reply {
    Outcome outcome = Outcome::failed;
    uint32_t status = 0;  // 0: no status line came
    std::string text;     // only of an answer
};

struct Credentials {
    std::string user, password;
};

struct Request {
    std::string url;                                     // http:// or https://
    std::string_view body;                               // lives as long as the exchange
    std::function<Credentials()> credentials = nullptr;  // asked for when the server wants to know who it is
    std::chrono::milliseconds connecting = std::chrono::seconds(3);
    std::chrono::milliseconds altogether = std::chrono::seconds(30);
};

// Always comes back; at once when it is told to stop. For a thread that may wait: never the call thread.
Reply post(const Request& request, const std::stop_token& stop = {});

// A value as it stands in an address after the question mark.
std::string escaped(std::string_view value);

// TLS cipher suites by their numbers, for the connections that come; an empty list is refused. 0, or why not.
Result use_ciphers(const uint32_t* ids, uint32_t count);
Result add_ciphers(const uint32_t* ids, uint32_t count);

}  // namespace zan::http
