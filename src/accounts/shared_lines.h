// Lines that several telephones share: who uses them, and who may.
#pragma once

#include "common/account_of_call.h"
#include "common/result.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

Result subscribe_to_shared_lines(uint32_t account);
Result unsubscribe_from_shared_lines(uint32_t account, bool force);
// As its server has said last.
bool somebody_else_is_on(uint32_t account, uint32_t line, bool is_held_here);
Result seize_line(uint32_t account, uint32_t line);
Result release_line(uint32_t account, uint32_t line);
void leave_line_to_colleague(uint32_t account, uint32_t line);  // who has taken the call on it
void watch_shared_lines_again(uint32_t account);                // after the network was gone
void refresh_shared_line_subscription(uint32_t account);        // after a change of rights

// The signalling tells how that went, and the news.
void on_shared_lines_subscribed(uint32_t account, uint32_t result);
void on_shared_lines_unsubscribed(uint32_t account, uint32_t result);
void on_shared_line_states(uint32_t account, const SharedLineState* lines, uint32_t count);
void on_line_seize_subscribed(uint32_t account, uint32_t line, uint32_t result);
void on_line_seize_unsubscribed(uint32_t account, uint32_t line, uint32_t result);
void on_line_seized(uint32_t account, uint32_t line, uint32_t result);

}  // namespace zan
