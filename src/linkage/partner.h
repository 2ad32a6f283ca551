// The way to the user's other telephone: what it is told arrives in the order in which it happened.
#pragma once

#include <functional>

#include "platform/signalling/partner.h"

namespace zan::linkage {

// `telephone` is the name of the one that answered.
using OnAnswer = std::function<void(PartnerAnswer answer, const std::string& telephone)>;

void tell_partner(uint32_t account, PartnerMessage message, OnAnswer on_answer = nullptr);

// Out of turn, for what can't wait: who takes his time, or is gone, counts as nobody.
void ask_partner_at_once(uint32_t account, PartnerMessage message, OnAnswer on_answer);

// It may have given up a partner that slept or had no network. One that keeps silent may be back in a moment.
void ask_whether_paired(uint32_t account);

// From now on only this telephone is meant, and listened to.
void choose_partner(uint32_t account, const std::string& telephone);
bool is_partner(uint32_t account, const std::string& telephone);

// What it hasn't been told yet, it never will be.
void forget_partner(uint32_t account);
void say_goodbye(uint32_t account, OnAnswer on_answer = nullptr);  // and forget it

}  // namespace zan::linkage
