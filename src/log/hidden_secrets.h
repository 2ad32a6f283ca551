// Messages of the network stand in the logs, but not the passwords and keys in them.
#pragma once

#include <string>
#include <string_view>

namespace zan::log {

std::string without_secrets(std::string_view text);

}  // namespace zan::log
