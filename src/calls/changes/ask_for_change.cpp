/*
 * Offers capabilities first, then sends the change. A failed offer leaves `pending` untouched; a
 * failed request sets it to none, so that nothing waits for an answer.
 */
#include "calls/changes/ask_for_change.h"

#include "adapters/protocol/protocol_adapter.h"

namespace zan {

Result ask_for_change(Call& call, CallChange change, Pending pending, const CapabilityControl& offered) {
    if (const Result error = offer_capabilities(call, &offered)) return error;
    // Some far ends answer at once.
    call.pending = pending;
    const Result error = signalling::modify_connection(call.connection, call.protocol, change);
    if (error) call.pending = Pending::none;
    return error;
}

}  // namespace zan
