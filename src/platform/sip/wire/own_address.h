// The addresses of this telephone.
#pragma once

#include <string>
#include <vector>

#include "platform/sip/wire/message.h"

namespace zan::sip {

std::vector<std::string> own_addresses();  // as call control has told them

// The one of the same family, also when nobody has told it. Empty: it has none that leads there.
std::string own_address_like(const std::string& other);
std::string own_address_for(const Target& target);  // never empty

}  // namespace zan::sip
