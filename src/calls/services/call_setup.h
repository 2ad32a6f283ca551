// Placing and answering a call while there are others.
//
// The others may have to be held first. The operation then answers 0 at once and goes on when every hold has answered;
// its outcome arrives as an event.
#pragma once

#include <cstdint>

namespace zan {

struct CallAttributes;

// What a call is started for.
namespace service_aim {
constexpr uint32_t normal = 0, emergency = 1, anonymous = 5;
constexpr uint32_t beside_other_calls = 6;  // outgoing calls go on
constexpr uint32_t one_key_conference = 7, pickup = 11;
constexpr uint32_t count = 12;
}  // namespace service_aim

uint32_t CallServiceCreateCallID(uint32_t account, uint32_t shared_line, uint32_t line, CallAttributes* attributes,
                                 uint32_t* call_id);
uint32_t CallServiceStartCall(uint32_t call_id, uint32_t call_type, const char* number, uint32_t service_aim);
uint32_t CallServiceAcceptCall(uint32_t call_id, uint32_t line, uint32_t with_video);
uint32_t CallServiceDivertCall(uint32_t call_id, const char* number);
uint32_t CallServiceGetCallMediaType(uint32_t call_id, uint32_t* call_type);

uint32_t CallServiceAnalyseCalloutAim(uint32_t call_id, const char* number, uint32_t service_aim);

}  // namespace zan
