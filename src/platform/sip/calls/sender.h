// Who speaks to a line: decided for each request where it enters. Everything above asks only for the answer.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

// Whoever knows of a dialog over the server's TLS connection has heard of it there, and speaks there.
bool comes_the_way_of(const Dialog& dialog, const Message& request);

// The domain of the account. Servers let nobody say that he is there without his password. One that stands in for the
// line's server may have a domain of its own, and colleagues are registered there.
bool is_at_home(const Line& line, const Message& request);

Sender sender_of(const Line& line, const Message& request);

// Conferences may be the business of a machine behind the server. The one that answers at the number for them speaks
// for the server from then on.
void learn_conference_server(Line& line, std::string_view number, const Message& answer);

// Of his words the user needn't know more than the number. `sender` is known already.
bool is_of_own_domain(const Line& line, const Message& request);

// The machine that has begun the request and given it to the line's server. It can write what it likes, but the server
// adds from where the request really came: both must be the same.
bool stands_behind_server(const Message& request, const std::string& address);

}  // namespace zan::sip
