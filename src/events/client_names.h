// Who hears of events: this client, and those that have asked to be told about accounts.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace zan {

// This client as messages know it: "P" and the process id, unless it has chosen a name before its first message.
std::string client_name();

// False: the name is in use already.
bool choose_client_name(std::string_view name);

constexpr size_t most_clients = 5;

// False: no room. A name that is there already stays where it is.
bool add_client(std::string_view name);
void remove_client(std::string_view name);
void for_each_client(const std::function<void(const std::string&)>& tell);

// The client that nearly all events go to; "" before one has registered.
std::string event_target();

// Adds or removes a client, and makes it the target or ends that.
void set_client_name(const char* name, bool is_target, bool is_add);

}  // namespace zan
