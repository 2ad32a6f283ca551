// The conferences that are booked for an account: each page becomes a file, and an event names the files.
//
// For the call thread.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan::portal {

// One list at a time. 0: an event will tell how it went.
Result fetch_conferences(uint32_t account, uint32_t page_size, uint32_t first_page);

// For all accounts that are registered. What comes is told together with the account's next list.
void fetch_all_conferences();

// Its user logs out.
void forget_conferences(uint32_t account);

}  // namespace zan::portal
