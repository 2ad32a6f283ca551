// What the calls have in common that only dial a code of the telephone system.
#pragma once

#include <string>

#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "common/result.h"

namespace zan {

// A call that can't reach its purpose goes.
template <typename Dial>
Result dial_or_end(Call& call, Dial dial) {
    const uint32_t call_id = call.id;
    const uint32_t result = dial(call);
    if (result && find_call(call_id)) logged(for_call<end_call>(call_id));
    return result;
}

inline std::string with_star(std::string_view code) {
    std::string text(code);
    if (!text.ends_with('*')) text += '*';
    return text;
}

}  // namespace zan
