// Proves to a server that the user's password is known, without sending it.
#pragma once

#include <optional>

#include "platform/sip/message.h"

namespace zan::sip {

// The header that answers a 401 or 407; none when there is no password or the server wants a scheme that isn't known.
std::optional<Header> answer_to_challenge(uint32_t line, const Message& challenge, const std::string& method,
                                          const std::string& uri, const Body& body);

// The server doesn't say the password is wrong, only that its question was too old.
bool is_stale(const Message& challenge);

}  // namespace zan::sip
