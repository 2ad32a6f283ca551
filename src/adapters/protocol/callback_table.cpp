/*
 * Keeps one table of listeners for the whole program, copied in at registration.
 */
#include "adapters/protocol/callback_table.h"

namespace zan {

static PaCallbackTable listeners;

uint32_t PaRegCallbacks(const PaCallbackTable* table) {
    if (!table) return 1;
    listeners = *table;
    return 0;
}

const PaCallbackTable& pa_callbacks() { return listeners; }

}  // namespace zan
