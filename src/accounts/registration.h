// Accounts log in at their servers, and out. The client hears of every change of state.
#pragma once

#include "common/account_of_call.h"
#include "common/result.h"
#include "platform/signalling/signalling_records.h"

struct CALL_S_SIPACCOUNT_INFO;

namespace zan {

Result log_account_in(uint32_t account, Protocol protocol);
Result log_account_out(uint32_t account, Protocol protocol, bool force);
// Reconfigure: the line keeps its transport and takes the changed settings over.
Result register_account(uint32_t account, bool address_changed, bool reconfigure, Protocol protocol);
Result deregister_after_cancelled_login();
// For the next user, who must not get this one's calls: a registered account logs out first.
Result give_account_back(uint32_t account, Protocol protocol);
void log_out_everywhere();  // at once: the service ends

// The portal has let the user in, or not: the accounts follow their settings by themselves, or wait for the next try.
void rights_are_loaded();
void stay_logged_out(uint32_t account);

void tell_sip_registration_state(uint32_t account, RegistrationState state, uint32_t reason);
void tell_h323_registration_state(uint32_t account, RegistrationState state, uint32_t reason, uint32_t detail);
Result get_all_account_infos(CALL_S_SIPACCOUNT_INFO* accounts, uint32_t* count);
Result server_link_state(uint32_t server_index);

Result stop_refreshing_registration(uint32_t account);
Result start_refreshing_registration(uint32_t account);
void register_again_on_new_network(bool address_changed, bool all_zero_address);
void register_h323_again(bool address_changed);
Result prepare_log_out(uint32_t account);

// The signalling tells what became of it ...
void on_registered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail, const char* text);
void on_deregistered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail);
void on_server_changed(uint32_t account);
void on_convene_refused(uint32_t account, const uint32_t* flag);
void register_at_backup_server(uint32_t account, bool address_changed, bool reconfigure);

// ... that the server sends the account away ...
void on_log_out(uint32_t account);
void on_relogin_request(uint32_t account);

// ... which gatekeepers there are, and asks what a server wants to know.
void on_alternate_gatekeepers(uint32_t count, const IpAddress* gatekeepers);
void on_gatekeeper_found(const IpAddress* gatekeeper);
Result get_password(uint32_t account, Protocol protocol, uint8_t* buffer, uint32_t* length);

}  // namespace zan
