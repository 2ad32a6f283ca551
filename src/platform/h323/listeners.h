// What this side does when the H.323 stack tells or asks something. Each file sets its own part.
#pragma once

#include "platform/h323/stack_events.h"

namespace zan::h323 {

void listen_to_gatekeepers(StackEvents& events);
void listen_to_calls(StackEvents& events);
void listen_to_changes(StackEvents& events);
void listen_to_media(StackEvents& events);
void listen_to_conferences(StackEvents& events);
void give_services(StackEvents& events);

}  // namespace zan::h323
