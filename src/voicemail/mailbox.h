// The server that keeps voice messages is asked by addresses that say everything: the mailbox, its password, what to
// do.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "zan_call/config_records.h"

namespace zan::voicemail {

struct Mailbox {
    std::vector<CALL_S_CFG_SERVER> servers;  // the second one stands in for the first
    bool secure = false;
    std::string number, password;  // the password as the server takes it

    Mailbox() = default;
    Mailbox(const Mailbox&) = delete;
    Mailbox& operator=(const Mailbox&) = delete;
    ~Mailbox();
};

using Addresses = std::vector<std::string>;  // one for each server

Addresses to_list(const Mailbox& mailbox, std::string_view after_message, uint32_t limit);
Addresses to_forward(const Mailbox& mailbox, std::string_view own_number, std::string_view message,
                     std::string_view target);
Addresses to_delete(const Mailbox& mailbox, std::string_view message);
Addresses to_delete_all(const Mailbox& mailbox);

// Whether the reply to a list is one.
bool is_list(std::string_view reply);
// Of the rest: some servers say no in a good answer, others say nothing there.
bool is_refusal(std::string_view reply);

}  // namespace zan::voicemail
