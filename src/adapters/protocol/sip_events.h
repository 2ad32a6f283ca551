// What the SIP stack calls: every event and question goes on to its slot of the callback table.
#pragma once

#include "platform/sip/sip_api.h"

namespace zan {

const SipCallFnTable& sip_events();

}  // namespace zan
