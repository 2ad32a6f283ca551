// Servers tell an account's rights as a list: a character for each place, '1' for yes. Two lists exist, each with its
// own order.
#pragma once

#include <cstdint>
#include <string_view>

#include "zan_call/config_records.h"

namespace zan {

// What the account may use. An empty list changes nothing.
void grant_by_list(std::string_view list, uint32_t account, call_s_serviceright_cfg& rights);

// What is switched on.
void switch_by_list(std::string_view list, call_s_serviceright_cfg& rights);

}  // namespace zan
