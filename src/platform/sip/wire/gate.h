// Who may send what: decided before a message costs anything.
#pragma once

#include <string>
#include <vector>

struct sip_msg;

namespace zan::sip::gate {

// For the call thread.
void set_known_senders(std::vector<std::string> addresses);  // the lines' servers and those that are trusted
void open_dialog(const std::string& call_id);
void close_dialog(const std::string& call_id);
void forget_everything();

// For the library's thread. True: the message has been dealt with, or isn't worth an answer.
bool turns_away(const ::sip_msg* message);
void stranger_was_answered();

bool is_known_sender(const ::sip_msg* message);
bool is_known_sender(const std::string& address);

}  // namespace zan::sip::gate
