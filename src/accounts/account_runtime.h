// What the service remembers of an account beside its settings.
#pragma once

#include <map>

#include "common/protocol.h"
#include "common/result.h"
#include "platform/call_thread/call_thread.h"
#include "platform/crypto/crypto.h"

namespace zan {

// Some of these are passwords.
struct ParkedValue {
    crypto::Bytes bytes;

    explicit ParkedValue(crypto::Bytes value) : bytes(std::move(value)) {}
    ParkedValue(const ParkedValue&) = delete;
    ~ParkedValue() { crypto::wipe(bytes); }
};

using enum RegistrationState;

struct AccountRuntime {
    bool wants_login = false;             // the user wants to be reached here
    bool deregistering = false;           // a deregistration runs: nothing else begins
    bool register_afterwards = false;     // H.323: as soon as it is over
    bool deregister_after_login = false;  // parked settings wait for the login
    bool given_back = false;              // free for the next user as soon as it is logged out
    bool forced_out = false;              // the server sent the account away: it doesn't come back by itself
    bool refreshing_stopped = false;
    bool register_after_calls = false;
    call_thread::TimerId deregistration_timer = 0;
    call_thread::TimerId registration_timer = 0;
    call_thread::TimerId directory_timer = 0;
    std::map<uint32_t, ParkedValue> parked;  // settings that wait for the deregistration, by id
};

// For an account below 24 and a known protocol.
AccountRuntime& account_runtime(uint32_t account, Protocol protocol);

// 0 when there is such an account.
Result check_account(uint32_t account, Protocol protocol);

void notify_register_state(Protocol protocol, uint32_t account, RegistrationState state, uint32_t reason,
                           uint32_t detail = 0);
bool is_account_enabled(uint32_t account, Protocol protocol);
bool has_number(uint32_t account, Protocol protocol);
bool has_secretary_right(uint32_t account);  // shares its lines

void register_later(uint32_t account, Protocol protocol, bool reconfigure);
Result deregister(uint32_t account, Protocol protocol, bool force);
Result deregister_later(uint32_t account, Protocol protocol, bool force);
// Takes the parked settings over and registers again, if the user still wants to.
void take_over_settings_and_log_in(uint32_t account, Protocol protocol);

void subscribe_anew(uint32_t account);  // subscribes to everything anew
void disable_directory(uint32_t account);

}  // namespace zan
