// Names and numbers that nobody can guess.
#pragma once

#include <string>

namespace zan::sip {

std::string new_token(size_t length = 16);

}  // namespace zan::sip
