// Whether people only hear each other, or see each other too.
#pragma once

#include "common/as_number.h"

namespace zan {

// Clients know these numbers.
enum class CallType : uint32_t { audio, video, unknown };

constexpr CallType call_type(bool with_video) { return with_video ? CallType::video : CallType::audio; }

// As a client gives it.
constexpr CallType call_type_of(uint32_t number) {
    return number < as_number(CallType::unknown) ? CallType{number} : CallType::unknown;
}

}  // namespace zan
