// The server tells how many messages wait in the account's mailboxes.
#pragma once

#include <cstdint>

namespace zan {

struct MessageSummary;

void on_messages_waiting(uint32_t account, uint32_t count, const MessageSummary* summaries);

}  // namespace zan
