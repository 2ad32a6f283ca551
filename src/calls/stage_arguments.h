// What a stage of a call hands to everyone who takes part in it.
#pragma once

#include <cstdint>
#include <variant>

namespace zan {

enum class DivertReason;
enum class HoldType;
enum class Pending : uint32_t;
struct Call;
struct ConnectionInfo;
struct CallEndInfo;
struct RemoteInfo;

struct DivertParameters {
    const char* number;
    DivertReason why;
};

struct DtmfParameters {
    char key;
    uint32_t tone;  // 9 to 25
};

// What each stage hands on.
using StageArgument = std::variant<std::monostate,           // nothing
                                   HoldType,                 // hold, resume
                                   Pending,                  // what is to change: add_video or remove_video
                                   uint32_t,                 // their results, that of video
                                   const char*,              // blind transfer: the number
                                   const ConnectionInfo*,    // before incoming, incoming
                                   const CallEndInfo*,       // local ended, ended
                                   const DivertParameters*,  // divert
                                   const DtmfParameters*,    // DTMF
                                   const RemoteInfo*>;       // remote information

}  // namespace zan
