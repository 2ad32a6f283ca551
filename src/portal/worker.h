// The threads that wait for web servers, so that no call has to.
#pragma once

#include <chrono>
#include <functional>
#include <stop_token>

namespace zan::portal {

void start_workers();
void stop_workers();  // within moments, whatever a server does

// One after another, away from the call thread: no setting is read and no event told there; results are posted to the
// call thread. False: too much waits already. The token stops when the user cancels, also while the work still waits.
bool post_to_worker(std::function<void(std::stop_token)> work);
// Nobody waits to log in because a mailbox is slow.
bool post_to_mailbox_worker(std::function<void(std::stop_token)> work);

// Stops everything that was posted until now.
void cancel_work();

// False: stopped before the time was over.
bool pause(std::chrono::milliseconds time, const std::stop_token& stop);

}  // namespace zan::portal
