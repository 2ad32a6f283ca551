// Who is heard in the conference of a call, as its server says.
#pragma once

#include <cstdint>

namespace zan {

constexpr char conference_speakers_type[] = "DuzazIroziv+xml";

bool tell_conference_speakers(uint32_t call_id, const char* body);  // false: it says something else

}  // namespace zan
