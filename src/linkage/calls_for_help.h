// A PC hands its calls to the desk phone beside it. A call for help leaves from the phone only when that answers at
// once, and otherwise from the PC: never from neither, nor from both.
#pragma once

#include "calls/call_record.h"
#include "linkage/partner.h"

namespace zan::linkage {

// ---- On a PC client
// There is no phone any more that could still place it.
void call_for_help_here(Call& call);

// ---- On a desk phone
PartnerAnswer on_help_wanted(uint32_t account, const PartnerMessage& message);

}  // namespace zan::linkage
