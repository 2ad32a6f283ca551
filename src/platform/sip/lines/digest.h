// Proves to a server that the user's password is known, without sending it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/sip/wire/message.h"

namespace zan::sip {

// What one server on the way wants proven.
struct Challenge {
    bool by_proxy = false;
    std::string realm, nonce, opaque, algorithm, qop;
    bool is_stale = false;  // it doesn't say that the password is wrong, only that its question was too old
    uint32_t proofs = 0;    // that were given for it: each has its number
};

// Those of a 401 or 407 that can be answered: of each realm the strongest.
std::vector<Challenge> challenges_in(const Message& answer);

struct Login {
    std::string name;
    std::function<std::string()> password;  // the reader wipes it
};
bool is_same(const Login& one, const Login& other);

// None when there is no password.
std::optional<Header> proof_for(Challenge& challenge, const Login& user, const std::string& method,
                                const std::string& uri, const Body& body);

}  // namespace zan::sip
