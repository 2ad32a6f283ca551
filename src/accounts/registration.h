// Accounts log in at their servers, and out. The client hears of every change of state.
#pragma once

#include <functional>
#include <string>

#include "common/account_of_call.h"
#include "common/result.h"
#include "platform/signalling/signalling_records.h"

struct CALL_S_SIPACCOUNT_INFO;

namespace zan {

Result log_account_in(uint32_t account, Protocol protocol);
Result log_account_out(uint32_t account, Protocol protocol);
Result deregister(uint32_t account, Protocol protocol);  // without a word to those who still use it
Result deregister_after_cancelled_login();
// For the next user, who must not get this one's calls: a registered account logs out first.
Result give_account_back(uint32_t account, Protocol protocol);
// The line leaves its server, and what belonged to its user is gone.
void empty_account(uint32_t account);
void log_out_everywhere();  // at once: the service ends

// A setting that a registration depends on has changed. It holds at once while the account is logged out; otherwise the
// account logs out, takes it over and comes back.
bool is_logged_out(uint32_t account, Protocol protocol);
void follow_wish_later(uint32_t account, Protocol protocol);  // several may change together
Result register_again(uint32_t account, Protocol protocol);   // also when nothing has changed
void listens_at_port(uint32_t account, uint32_t port);        // not at the one that was set

// The portal has let the user in, or not: then he waits for his next try.
void rights_are_loaded();
void stay_logged_out(uint32_t account);
bool login_has_failed(uint32_t account);  // and nobody has asked for another one

void tell_refused_login(Protocol protocol, uint32_t account, uint32_t reason);
Result get_all_account_infos(CALL_S_SIPACCOUNT_INFO* accounts, uint32_t* count);
Result server_link_state(uint32_t server_index);

Result stop_refreshing_registration(uint32_t account);
Result start_refreshing_registration(uint32_t account);
void register_again_on_new_network(bool address_changed, bool all_zero_address);
void register_h323_again(bool address_changed);

// The signalling tells what became of it ...
void on_registered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail);
void on_deregistered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail);
void on_server_changed(uint32_t account);
void on_convene_refused(uint32_t account, const uint32_t* flag);
void register_between_calls(uint32_t account);

// ... that the server sends the account away ...
void on_log_out(uint32_t account);
void on_relogin_request(uint32_t account);

// ... which gatekeepers there are, and asks what a server wants to know.
void on_alternate_gatekeepers(uint32_t count, const IpAddress* gatekeepers);
void on_gatekeeper_found(const IpAddress* gatekeeper);
std::function<std::string()> password_of(uint32_t account, Protocol protocol);

}  // namespace zan
