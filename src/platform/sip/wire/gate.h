// Who may send what: decided before a message costs anything.
#pragma once

#include <string>
#include <vector>

struct sa;
struct sip_msg;

namespace zan::sip::gate {

// For the call thread.
// The lines' servers and those that are trusted. Some are known only by their TLS connection.
void set_known_senders(std::vector<std::string> addresses, std::vector<std::string> over_tls);
void open_dialog(const std::string& call_id);
void close_dialog(const std::string& call_id);
void name_stranger(const std::string& address);  // in the log: what he sends is refused
void forget_everything();

// For the library's thread. A datagram of a stranger, before it is read.
bool sends_too_much(const ::sa& sender, size_t size);

// True: the message has been dealt with, or isn't worth an answer.
bool turns_away(const ::sip_msg* message);
void stranger_was_answered();
bool answers_too_often(const ::sip_msg* answer);  // more than anybody's telephone does who is called

bool is_known_sender(const ::sip_msg* message);
bool may_be_known(const std::string& address);  // by what it will say

}  // namespace zan::sip::gate
