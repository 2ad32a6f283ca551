// What the telephone system tells beside the calls, handed on to the client.
#pragma once

#include <cstdint>

namespace zan {

struct Call;

// The sender is a number of the account's own domain, or an address elsewhere: 1002@example.org.
bool on_unified_message(uint32_t account, const char* sender, const char* body);
void on_server_link(uint32_t value);

void on_parked(Call& call);

}  // namespace zan
