// A conference of somebody with a PC and a desk phone: the PC asks the server for it and steers it, the phone has its
// sound. On the PC the phone's call stands for the conference.
#pragma once

#include "common/result.h"
#include "conferences/conference.h"
#include "conferences/other_telephone.h"
#include "platform/signalling/partner.h"

namespace zan::linkage {

// ---- For clients

// On a PC the server is asked as soon as the phone expects its call. A phone asks the PC to do that.
Result create_linked(conferences::Conference& conference, std::vector<std::string> first_members);
Result link(const Call& call, bool is_linked);  // on a phone: whether the PC knows of this call's conference
void tell_outcome(uint32_t failure);            // of a conference that the other telephone has asked for

// ---- On a phone
// True: this call waits for a conference, and it is the one behind this number.
bool enter_awaited(const PartnerMessage& message, bool with_video);
PartnerAnswer on_conference_expected(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_call_moves_in(uint32_t account, const PartnerMessage& message);

// ---- On a PC
PartnerAnswer on_phone_wants_conference(uint32_t account, const PartnerMessage& message);
PartnerAnswer on_phone_in_conference(uint32_t account, const PartnerMessage& message);
void on_phone_talks(const Call& call);
PartnerAnswer on_moved_in(uint32_t account, const PartnerMessage& message);

// ---- On either
PartnerAnswer on_outcome(uint32_t account, const PartnerMessage& message);

// For whoever holds the conferences.
extern const conferences::OtherTelephone paired_telephone;

}  // namespace zan::linkage
