// What is true while the rights from a portal aren't kept: they are told to the client alone.

#include "service_rights/rights_of_reply.h"

#include "zan_call/errors.h"

namespace zan {

uint32_t save_rights_of_reply(uint32_t, const RightsOfReply&) { return CALL_E_ERR_GET_SERVICE_RIGHT_FAILED; }

}  // namespace zan
