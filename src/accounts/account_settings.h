// What the settings of an account mean for the signalling, and how they change while it is registered.
#pragma once

#include "common/protocol.h"
#include "common/result.h"

namespace zan {

struct SipAccount;
struct RepetitionTimes;
struct SessionTimerSettings;
struct SipAccountSettings;
struct SipStartSettings;
struct SipSignallingAbilities;
struct SipSignallingManner;
struct SipServerChoice;

Result check_server(uint32_t account, Protocol protocol);
inline Result check_sip_server(uint32_t account) { return check_server(account, Protocol::sip); }

// For a call for help: the preferred one, if it reaches a server.
Result select_emergency_account(uint32_t preferred, uint32_t* account);

// An account's settings as the SIP stack takes them.
Result get_sip_start_settings(SipStartSettings* config, uint32_t main_account);
SessionTimerSettings session_timer_of(const SipAccountSettings& own);
RepetitionTimes repetition_of(const SipAccountSettings& own);
Result get_sip_account(uint32_t account, SipAccount* record);
Result get_sip_server_choice(uint32_t account, SipServerChoice* record);
Result hand_over_to_sip(uint32_t account, bool rebuild);
Result hand_over_to_h323(uint32_t account);
uint32_t h235_policy_of(uint32_t policy);

}  // namespace zan
