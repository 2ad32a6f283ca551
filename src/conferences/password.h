// How a client proves to a conference server that it knows the conference password.
#pragma once

#include <string>
#include <string_view>

namespace zan::conferences {

// The server's random text, in Base64, mixed with what both know; "": there is nothing to prove it with.
std::string proof_of_password(std::string_view account, std::string_view password, std::string_view random);

}  // namespace zan::conferences
