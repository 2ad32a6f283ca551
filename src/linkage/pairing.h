// A desk phone and a PC client on one account work together. The PC begins it, either of them ends it.
#pragma once

#include <cstdint>

#include "linkage/partner.h"

namespace zan::linkage {

// ---- For clients
void allow_pairing(uint32_t account, bool is_allowed, const char* phone_number);
void start_pairing();  // the answer comes as an event
void stop_pairing();
void tell_service(uint32_t account, uint32_t change);  // do not disturb: 1 on, 2 off

// ---- For accounts
void tell_of_log_on(uint32_t account);  // a PC may want to work with this phone
void end_pairing(uint32_t account);     // the phone's calls go on, this side forgets them
void end_all_pairings();

// ---- What the partner says
PartnerAnswer on_phone_there(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_pair(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_end_pairing(uint32_t account, const PartnerMessage& message);
void on_partner_gone(uint32_t account);  // it keeps silent, or knows nothing of a pairing

// A phone that speaks to this PC has accepted it, even if its answer is still to come.
void take_awaited_phone(uint32_t account, const std::string& telephone);

}  // namespace zan::linkage
