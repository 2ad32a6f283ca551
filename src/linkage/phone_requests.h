// On a desk phone: the PC steers its calls.
#pragma once

#include "common/result.h"
#include "linkage/partner.h"

namespace zan::linkage {

// What a user would do with his fingers the phone's client does.
PartnerAnswer pass_to_client(uint32_t event, uint32_t account, const PartnerMessage& message);
// A conference on a server is left, held and resumed without him.
PartnerAnswer steer_conference(Result (*step)(uint32_t conference), uint32_t event, uint32_t account,
                               const PartnerMessage& message);
PartnerAnswer on_call_wanted(uint32_t event, uint32_t account, const PartnerMessage& message);

PartnerAnswer on_key_wanted(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_data_wanted(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_video_wanted(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_no_video_wanted(uint32_t account, const PartnerMessage& message);

}  // namespace zan::linkage
