// The thread on which the SIP library lives: sockets, parser and transactions. Everything else is the call thread's.
#pragma once

#include <functional>

struct sip;

namespace zan::sip::engine {

bool start();
void stop();  // open requests end without an answer

// Work for the library's thread, in this order. Dropped while the engine doesn't run.
void post(std::function<void()> work);

// For the library's thread only.
struct ::sip* stack();

}  // namespace zan::sip::engine
