// Who may say what to whom: each word that a telephone hears from its partner leads to one function.
#pragma once

#include "platform/signalling/partner.h"

namespace zan::linkage {

PartnerAnswer on_partner_says(uint32_t account, const PartnerMessage& message);

}  // namespace zan::linkage
