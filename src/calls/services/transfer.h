// Passing a call on: to a number, to another call, to the user's mobile phone or into a conference.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallServiceBldTransferCall(uint32_t call_id, const char* number, uint32_t to_voicemail);
uint32_t CallServiceAtdTransferCall(uint32_t call_id, uint32_t target_call);
uint32_t CallServiceMoblieExtendCall(uint32_t call_id, const char* number);
uint32_t CallServiceTransferToConf(uint32_t call_id, uint32_t conference_call);

}  // namespace zan
