// Passing a call on: to a number, to another call, to the user's mobile phone or into a conference.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

struct OperationKind;
extern const OperationKind blind_transferring, attended_transferring, extending_to_mobile;

namespace services {

Result blind_transfer(Call& call, const char* number, bool to_voicemail = false);
Result attended_transfer(Call& call, const Call& target);
Result extend_to_mobile(Call& call, const char* number);

}  // namespace services

}  // namespace zan
