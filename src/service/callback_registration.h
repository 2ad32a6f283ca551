// Who in the service hears what the signalling stacks and the accounts report.
#pragma once

namespace zan {

void listen_to_signalling();
void listen_to_accounts();

}  // namespace zan
