// How a password is proven to a server without sending it (HTTP and SIP alike).
#pragma once

#include "common/result.h"

namespace zan {

// Both write hexadecimal digits and a NUL: 64 for the algorithm SHA-256, else the 32 of MD5. The response is made by
// the same digest as the session key. An absent text counts as an empty one.
Result digest_ha1(const char* algorithm, const char* user, const char* realm, const char* password, const char* nonce,
                  const char* cnonce, char* session_key);
Result digest_response(const char* ha1, const char* nonce, const char* nonce_count, const char* cnonce, const char* qop,
                       const char* method, const char* uri, const char* body_hash, char* response);

}  // namespace zan
