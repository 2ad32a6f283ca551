// Who has logged out is forgotten by his servers, however late they listen: the next user would get his calls.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/sip/lines/line.h"

namespace zan::sip {

// Takes back these bindings, where the dialog leads. `on_answer` hears what the first try brings.
void say_farewell(DialogPtr dialog, std::vector<Binding> bindings, OnAnswer on_answer);
void say_farewells_again();  // somebody may hear us by now
void forget_farewells();
bool has_left(const std::string& number);  // and his server may not know it yet

// The line's user is back. What was on its way to the server may arrive all the same: then he has to come again.
void take_farewell_back(Line& line, const std::function<void()>& come_again);

}  // namespace zan::sip
