// An answer that is still repeated keeps the socket that it left by, after the telephone has moved away, too. Where the
// telephone comes back meanwhile, they share the new one.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct sa;

namespace zan::sip {

// Nobody else has the port then. For any thread.
bool still_answers_at(const std::string& address, uint16_t port);

// Frees a port for a new socket, and gives that to those who had it.
std::vector<int> leave_port(const ::sa& place);
void share_port(const ::sa& place, int descriptor, const std::vector<int>& former);

}  // namespace zan::sip
