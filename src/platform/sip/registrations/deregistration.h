// How a registration ends. Who has logged out is forgotten by his servers, however late they listen: the next user
// would get his calls.
#pragma once

#include <functional>
#include <string>

#include "platform/sip/lines/line.h"

namespace zan::sip {

void withdraw_registration(Line& line);  // who was let in once may still be called here
void forget_registration(Line& line);

void forget_farewells();
bool has_left(const std::string& number);  // and his server may not know it yet

// The line's user is back. What was on its way to the server may arrive all the same: then he has to come again.
void take_farewell_back(Line& line, const std::function<void()>& come_again);

}  // namespace zan::sip
