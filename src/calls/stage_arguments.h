// What a stage of a call hands to everyone who takes part in it.
#pragma once

#include <cstdint>
#include <variant>

namespace zan {

struct CALL_S_BASIC_CALL;
struct PA_S_CONNECTION_INFO;
struct PA_S_CALL_END_INFO;
struct PA_S_REMOTE_INFO;

struct DivertParameters {
    const char* number;
    uint32_t type;  // 5 unconditional, 6 busy, 7 no answer, 8 by the user
};

struct DtmfParameters {
    char key;
    uint32_t tone;  // 9 to 25
};

// A function of a stage is written (call id) or (call id, its argument with the type below); see calls/stages.h.
using StageArgument = std::variant<std::monostate,               // nothing
                                   uint32_t,                     // hold, unhold: the hold type; their results
                                   const char*,                  // blind transfer: the number
                                   const PA_S_CONNECTION_INFO*,  // before incoming, incoming
                                   const PA_S_CALL_END_INFO*,    // local ended, ended
                                   const CALL_S_BASIC_CALL*,     // attended transfer: the other call
                                   const DivertParameters*,      // divert
                                   const DtmfParameters*,        // DTMF
                                   const PA_S_REMOTE_INFO*>;     // remote information

}  // namespace zan
