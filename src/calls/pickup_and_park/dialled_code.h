// What the calls have in common that only dial a code of the telephone system.
#pragma once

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

}  // namespace zan
