// The portal server: who logs in there with a number and a password learns servers, credentials and rights.
//
// For the call thread. A result is 0 or one of zan_call/errors.h; how it went comes as an event.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan::portal {

// From the start of the service to its end.
Result start();
void stop();

// Logs the account in at the portal, where the network has one, and registers it with what the portal says. One login
// at a time: a second one begins as soon as the first has ended.
Result log_in(uint32_t account, const char* number, const char* name, const char* password);

// Asks for the SIP account behind an account of the company's directory. The client logs in with it.
Result ask_for_directory_account(const char* account, const char* password);

// Ends whatever is on its way to the portal; or lets what comes for one account be, because its user logs out.
void cancel();
void give_up(uint32_t account);

void log_in_other_accounts();  // one after another

// The main account is registered, or works without its server: rights and the other accounts follow. The client hears
// of everything that the portal said.
Result load_rights();

// A registration has ended; 0: the account is registered.
void on_login_result(uint32_t account, uint32_t reason);
// Who has typed the same twice is logged in once.
void forget_repeated_login(uint32_t account);
// What the portal waits for after it.
void registration_ended(uint32_t account);

}  // namespace zan::portal
