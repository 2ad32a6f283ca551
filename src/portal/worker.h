// The threads that wait for web servers, so that no call has to.
#pragma once

#include <chrono>
#include <functional>
#include <stop_token>

namespace zan::portal {

void start_workers();
void stop_workers();  // within moments, whatever a server does

// All of this runs away from the call thread: no setting is read and no event told there. False: too much waits
// already.

// For a login. It posts its results to the call thread. The token stops when the user cancels, also while it still
// waits.
bool post_to_worker(std::function<void(std::stop_token)> work);

// Stops everything that was posted until now.
void cancel_work();

// What a user wants of a server while he is logged in. Nobody waits to log in because one of them is slow, nor for his
// messages because the other is.
enum class Concern { mailbox, conferences };

// What the call thread does with an answer. It doesn't when the user has logged out by then.
using TakeAnswer = std::function<void()>;

// A question ends with the login.
bool ask_for_user(uint32_t account, Concern concern, std::function<TakeAnswer(const std::stop_token&)> question);
// What he has asked for is done all the same.
bool do_for_user(uint32_t account, Concern concern, std::function<TakeAnswer(const std::stop_token&)> errand);

// False: stopped before the time was over.
bool pause(std::chrono::milliseconds time, const std::stop_token& stop);

}  // namespace zan::portal
