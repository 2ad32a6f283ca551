// The far end of a call may send this telephone on to others, but not wherever its user may go himself.
#pragma once

#include <cstdint>
#include <string_view>

namespace zan {

// Neither to a code that switches one of the user's services nor to where help is called.
bool may_be_sent_to(uint32_t call_id, std::string_view number);

// As the user dials it: perhaps with the code before it that leads out of the house.
bool calls_help(uint32_t account, std::string_view number);

}  // namespace zan
