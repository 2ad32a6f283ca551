// What the client hears of the user's other telephone.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/result.h"
#include "platform/signalling/partner.h"
#include "zan_call/event_ids.h"

namespace zan::linkage {

struct ClientNotice {
    uint32_t account = 0;
    uint32_t call = 0;  // as this side's client knows it
    std::string_view number = {};
    PartnerAnswer result = PartnerAnswer::done;
    uint32_t transferred_from = 0;
    uint32_t conference = 0;
    std::string_view conference_id = {}, pass_code = {};  // of one that is to be entered
    uint32_t abilities = 0;                               // sent in the result's place
    uint32_t service = 0;
};
void tell_client(uint32_t event, const ClientNotice& notice);
// For whoever promises that the client will do something.
Result try_to_tell_client(uint32_t event, const ClientNotice& notice);

}  // namespace zan::linkage
