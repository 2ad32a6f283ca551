// By which way a line's calls go to its server, and come in.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

// Its registrar has taken the line, and was reached at `hop`.
void use_server(Line& line, const Target& hop, bool is_another);
void forget_way_to_server(Line& line);  // calls look for it anew, as the settings are now
void keep_way_in_open(Line& line);

}  // namespace zan::sip
