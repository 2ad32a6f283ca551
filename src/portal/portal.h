// The portal server: who logs in there with a number and a password learns servers, credentials and rights.
//
// For the call thread. A result is 0 or one of zan_call/errors.h; how it went comes as an event.
#pragma once

#include <cstdint>

namespace zan::portal {

// From the start of the service to its end.
uint32_t start();
void stop();

// Logs the account in at the portal where the network has one, and registers it with what the portal says.
struct Login {
    uint32_t account = 0;
    const char* number = nullptr;
    const char* name = nullptr;
    const char* password = nullptr;
    uint32_t address_changed = 0;
};
uint32_t log_in(const Login& login);

// An account of the company's directory instead of a telephone number.
uint32_t log_in_by_directory(uint32_t account, const char* name, const char* password);

// Ends what is on its way to the portal, whoever asked for it.
void cancel();

// Once more from what the portal said: rights, servers, and the other accounts. The client hears of it.
uint32_t load_rights();

// The registration that a login led to has ended.
void registration_ended(uint32_t account, bool registered);

// The client is asked to log in again as soon as the rights are loaded.
void ask_for_login_after_loading();

}  // namespace zan::portal
