#include "calls/notices/system_notices.h"

#include "calls/call_record.h"
#include "config/telephone_system.h"
#include "events/accounts.h"
#include "events/telephone_services.h"

namespace zan {

void on_server_link(uint32_t value) { tell(events::server_link_ok, static_cast<uint8_t>(value)); }

void on_parked(Call& call) {
    if (config::telephone_system(call.account).parking_ends_with_transfer) tell(events::call_park_success, call.id);
}

}  // namespace zan
