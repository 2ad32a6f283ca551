// Many colleagues watched by one subscription: the server collects what their telephones do (RFC 4662, RFC 5367).
#pragma once

#include <string_view>

#include "platform/sip/lines/line.h"

namespace zan::sip {

// What the subscription says beside its event. Numbers: "2001,2002"; none: the list that the server has for the line.
Headers headers_of_list(std::string_view numbers);
Body body_of_list(const Line& line, std::string_view numbers);

}  // namespace zan::sip
