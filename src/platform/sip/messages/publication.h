// What this telephone's owner does, for everybody who watches him (RFC 3903).
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

void withdraw_publication(const Line& line);  // he is gone
void publish_anew(Line& line);                // at another server, which doesn't know it yet

// Of all lines without one. The server forgets them by itself.
void forget_publications(const Line* line = nullptr);

}  // namespace zan::sip
