// Passing a call on: to a number, to another call, to the user's mobile phone or into a conference.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct ServiceKind;
extern const ServiceKind blind_transferring, attended_transferring, extending_to_mobile;

namespace services {

uint32_t blind_transfer(CALL_S_BASIC_CALL& call, const char* number, bool to_voicemail = false);
uint32_t attended_transfer(CALL_S_BASIC_CALL& call, uint32_t target_call);
uint32_t extend_to_mobile(CALL_S_BASIC_CALL& call, const char* number);
uint32_t transfer_to_conference(CALL_S_BASIC_CALL& call, uint32_t conference_call);

}  // namespace services

}  // namespace zan
