// What an account asks its servers to tell, and what they tell.
#pragma once

#include <span>
#include <string_view>

#include "common/account_of_call.h"
#include "common/result.h"
#include "platform/signalling/signalling_records.h"
#include "platform/signalling/subscribed_event.h"
#include "zan_call/accounts.h"

namespace zan {

Result subscribe(uint32_t account, SubscribedEvent event, SubscribeMethod method);
Result unsubscribe(uint32_t account, SubscribedEvent event, bool force);
void subscribe_later(uint32_t account, SubscribedEvent event, SubscribeMethod method);  // a moment later
void refresh_subscriptions_later(uint32_t account);
Result get_subscription_state(uint32_t account, SubscribedEvent event, RegistrationState* state);

// Whether a colleague talks, and when somebody who is busy now can be called back. Their kind doesn't matter.
Result watch_contact(uint32_t account, uint32_t kind, const char* number);
Result forget_contact(uint32_t account, const char* number);
// How contacts are, as event 104 told last; an error when one isn't watched, which stays as it was.
Result get_contact_states(std::span<call_s_contact_status> contacts);
void remember_state(uint32_t account, std::string_view number, uint32_t state);
void forget_state(uint32_t account, std::string_view number);
void forget_states(uint32_t account);

// All colleagues of an account at once: those of the list, or without one those that the server knows of.
Result set_contacts(std::span<const CALL_S_BLF_ENTRY> entries);
Result watch_contacts(uint32_t account);
Result forget_contacts(uint32_t account);
Result wait_for_callee(uint32_t account, uint32_t kind, const char* number);
Result give_callee_up(uint32_t account, const char* number);

// What the account's owner does, for those who watch him.
Result publish_activity(uint32_t account, uint32_t activity);

// The signalling tells how that went, and the news.
void on_voicemail_subscribed(uint32_t account, uint32_t failed);
void on_contact_subscribed(uint32_t account, const char* number, uint32_t result);
void on_contacts_subscribed(uint32_t account, uint32_t result);
void on_presence_subscribed(uint32_t account, uint32_t result);
void on_directory_subscribed(uint32_t account, uint32_t failed);
void on_call_completion_subscribed(uint32_t account, const char* number, uint32_t result);
void on_presence(uint32_t account, const PresenceList* list);
void on_net_addresses(uint32_t account, uint32_t count, const NetAddress* addresses, bool is_last);
void on_access_numbers(uint32_t account, const AccessNumbers* numbers);
void on_meeting_room(uint32_t account, const MeetingRoom* room);
void on_call_completion(uint32_t account, const char* number, bool waited_too_long);
void on_authentication_type(uint32_t account, uint32_t type);
void subscribe_to_directory(uint32_t account);

}  // namespace zan
