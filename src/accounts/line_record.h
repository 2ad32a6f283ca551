// What the client wants of a line, and what its server has been told.
#pragma once

#include <optional>

#include "accounts/line_login.h"
#include "common/protocol.h"
#include "common/result.h"
#include "platform/call_thread/call_thread.h"

namespace zan {

struct LineRecord {
    // The wish. Who logs in, and where, stands in the settings.
    bool wants_login = false;         // the user wants to be reached here
    bool asked = false;               // for a registration, since the latest one began
    bool given_back = false;          // free for the next user as soon as it is logged out
    bool refreshing_stopped = false;  // until the next registration

    // What the server knows.
    std::optional<LineLogin> told;  // with the latest registration, whatever became of it
    bool is_leaving = false;        // a logout has begun: nothing else does until it is over

    bool register_after_calls = false;
    call_thread::TimerId logout_timer = 0;
    call_thread::TimerId registration_timer = 0;
    call_thread::TimerId directory_timer = 0;
};

// For an account below 24 and a known protocol.
LineRecord& line_record(uint32_t account, Protocol protocol);

// Who the line is for its server: until it has logged out, not who its settings say it will be next.
LineLogin current_login(uint32_t account, Protocol protocol);

// A logout because of changed settings: whoever is to come back does.
void begin_leaving(uint32_t account, Protocol protocol);
// What couldn't change before the end of it.
Result take_settings_over(uint32_t account, Protocol protocol);

// 0 when there is such an account.
Result check_account(uint32_t account, Protocol protocol);

void notify_register_state(Protocol protocol, uint32_t account, RegistrationState state, uint32_t reason,
                           uint32_t detail = 0);
bool is_account_enabled(uint32_t account, Protocol protocol);
bool has_number(uint32_t account, Protocol protocol);
bool has_secretary_right(uint32_t account);  // shares its lines

void subscribe_anew(uint32_t account);  // subscribes to everything anew
void disable_directory(uint32_t account);

}  // namespace zan
