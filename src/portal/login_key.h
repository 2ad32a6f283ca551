// A password goes to the portal enciphered, and its reply comes back so: the keys are made from the random number that
// the portal gave for this login.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace zan::portal {

class LoginKey {
public:
    // Empty when the number is too long to make a key from.
    static std::optional<LoginKey> from(const std::string& random_number);

    // What the portal gets instead of the password. Empty when that is too long.
    std::string proof(std::string_view password) const;

    // The text in the portal's reply; empty when it can't be deciphered.
    std::string open(std::string_view reply) const;

private:
    std::string random_number_, key_text_;
    size_t own_part_ = 0;  // of the key text; the rest is what both sides know
};

}  // namespace zan::portal
