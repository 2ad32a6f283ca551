// What SIP servers tell an account about its rights and features. 0 when it was taken.
#pragma once

#include <cstdint>

namespace zan {

// A feature was switched, or several.
void on_feature_event(uint32_t account, const char* xml);

// All features as the account has them now.
void on_user_profile(uint32_t account, const char* xml);

// Rights and forward numbers, in a message of their own.
void on_rights_message(uint32_t account, const char* xml);

// Whether such news will come.
void on_feature_events_subscribed(uint32_t account, uint32_t result);
void on_user_profile_subscribed(uint32_t account, uint32_t result);

}  // namespace zan
