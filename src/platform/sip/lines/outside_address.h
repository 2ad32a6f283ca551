// Where a line's servers see it, when that isn't where it is.
#pragma once

#include <string>

#include "platform/sip/lines/line.h"

namespace zan::sip {

// True: the server sees the line elsewhere than its Contact says.
bool learned_new_contact(Line& line, const Message& answer, const Target& hop, const std::string& contact);

}  // namespace zan::sip
