// What the settings of an account mean for the signalling, and how they change while it is registered.
#pragma once

#include "common/protocol.h"

namespace zan {

struct SipAccount;
struct SipStackSettings;
struct SipAccountSettings;
struct SipStartSettings;
struct SipSignallingAbilities;
struct SipSignallingManner;
struct SipServerChoice;

// While an account is registered, what its registration depends on is parked: the account logs out, takes the values
// over and comes back.
uint32_t park_settings(uint32_t account, uint32_t protocol);
uint32_t stop_parking_settings(uint32_t account, uint32_t protocol);

uint32_t check_server(uint32_t account, uint32_t protocol);
inline uint32_t check_sip_server(uint32_t account) { return check_server(account, protocol_sip); }

// An account's settings as the SIP stack takes them.
uint32_t get_sip_start_settings(SipStartSettings* config, uint32_t main_account);
SipStackSettings sip_stack_settings(const SipAccountSettings& own);  // DSCP and certificate come from elsewhere
uint32_t get_sip_account(uint32_t account, SipAccount* record);
uint32_t get_sip_server_choice(uint32_t account, SipServerChoice* record);
uint32_t get_sip_signalling_manner(uint32_t account, SipSignallingManner* record);
uint32_t get_sip_signalling_abilities(uint32_t account, SipSignallingAbilities* record);
uint32_t hand_over_to_sip(uint32_t account, uint32_t rebuild);
uint32_t hand_over_to_h323(uint32_t account);
uint32_t h235_policy_of(uint32_t policy);

}  // namespace zan
