// The settings for whoever looks for a fault: page 0 has calls and media, page 1 accounts.
#pragma once

#include "common/text_page.h"

namespace zan {

void print_settings(uint32_t number, TextPage& page);

}  // namespace zan
