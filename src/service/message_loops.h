// The two call threads: one answers clients that wait, the other handles everything else in its order.
#pragma once

#include <cstdint>
#include <thread>

namespace zan::message_loops {

// From here on messages for module "call" are taken; they wait until the loops run.
uint32_t open();

// Afterwards every waiting sender has its answer or an error.
void close();

// Answers clients on this thread until refuse_requests().
void answer_requests();

// From here on clients are told that nobody serves them; the stacks go on.
void refuse_requests();

// Handles what was posted until end(), which comes after refuse_requests().
std::thread start_call_thread();

void end();

}  // namespace zan::message_loops
