// Whether a server answers. A backup keeps the line only until the first one does so again.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

void return_to_first_server(Line& line);  // call control moves it then, between two calls

}  // namespace zan::sip
