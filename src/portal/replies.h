// What the portal answers to everything but a login.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "common/result.h"
#include "zan_call/event_records.h"
#include "zan_call/portal_records.h"

namespace zan::portal {

// The number from which this login's key is made.
std::optional<std::string> read_random_number(std::string_view xml);

// Who wants to be called back, and the secretaries. What the reply leaves out stays.
bool read_server_parameters(std::string_view xml, SR_S_AA_RESULT& result);

// How the address book is searched.
std::optional<uint32_t> read_address_search(std::string_view xml);

// The keys of the user's desk phone.
bool read_device(std::string_view xml, SR_S_AA_DEVICE_INFO& device);

// The SIP account behind an account of the directory. 0, or why there is none.
Result read_directory_account(std::string_view xml, CALL_S_AD_AUTH_RESULT& account);

}  // namespace zan::portal
