// Everything that comes from the network starts here.
#pragma once

namespace zan::sip {

void listen_for_requests();

}  // namespace zan::sip
