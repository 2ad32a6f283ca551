// On a PC client: the calls of the desk phone that works together with it. They stand among the client's own, without
// a connection.
#pragma once

#include "calls/call_record.h"
#include "linkage/partner.h"

namespace zan::linkage {

// Whether the phone does what is done to this call: it has the call, or will place it.
bool is_phones(const Call& call);
bool is_on_phone(const Call& call);      // it has been asked for it, at least
bool waits_for_phone(const Call& call);  // asked for here; the phone hasn't placed it yet

// The phone's call by its id, also when this side hears of it for the first time.
Call* call_of(uint32_t account, const PartnerMessage& message);

// Nobody can tell any more how they go on.
void forget_phone_calls(uint32_t account);

// The phone doesn't have it, or not any more.
void remove_phone_call(Call& call);

// ---- What the phone says of them
PartnerAnswer on_lifted(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_calls(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_rings(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_talks(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_holds(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_resumes(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_is_held(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_is_resumed(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_is_replaced(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_has_data(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_video_changed(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_is_somebody_else(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_hung_up(uint32_t account, const PartnerMessage& message);

}  // namespace zan::linkage
