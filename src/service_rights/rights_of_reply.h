// What a portal's reply to a login says about an account's features.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "common/result.h"
#include "common/service_right.h"

namespace zan {

struct AccessCodes {
    ServiceRight right;
    std::string activate, deactivate;
};

struct RightsOfReply {
    // The portal's two lists, a character for each of its places: '1' granted, '1' switched on. Each has its own order.
    std::string granted, switched_on;
    std::vector<AccessCodes> codes;

    std::string forward_always, forward_busy, forward_no_reply, forward_offline;
    std::string voicemail_access;             // what is dialled to hear it
    std::string mailbox_number, mailbox_pin;  // the PIN as the portal knows it, in the clear
    std::string turn_to_phone, turn_to_mobile;
    std::string abbreviated_dial;
    std::string call_limit_code;
    uint32_t call_limit_type = 0;
    uint32_t address_search = 0;
    uint32_t may_change_forwarding = 0;
};

// Writes them over the account's stored rights, whatever the reply doesn't speak of stays. 0, or why not.
Result save_rights_of_reply(uint32_t account, const RightsOfReply& rights);

}  // namespace zan
