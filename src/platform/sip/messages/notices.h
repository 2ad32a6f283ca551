// Reads what servers tell in a NOTIFY or MESSAGE and tells it to call control.
#pragma once

#include "platform/sip/messages/subscription.h"
#include "platform/sip/wire/message.h"

namespace zan::sip {

// `subscription` is null when nobody had asked. False: it isn't understood.
bool tell_notice(Line& line, std::string_view event, const Message& message, Subscription* subscription);

// Of the server for the telephone, or of somebody for its user. Gives the status to answer with: 403 to whoever gives
// orders that are the server's, 415 for what no client is told of.
uint32_t tell_message(Line& line, const Message& message);

}  // namespace zan::sip
