// Calls as text, with all that they remember.
#pragma once

#include "common/text_page.h"

namespace zan {

void print_calls(TextPage& page);
void print_call(size_t place, TextPage& page);  // nothing when it is free

}  // namespace zan
