// Who in the service hears what the signalling stacks report.
#pragma once

namespace zan {

void listen_to_signalling();

}  // namespace zan
