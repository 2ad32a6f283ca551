// The portal's reply to a login: who the user is, which servers the accounts have, and what they may do.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/result.h"
#include "config/protected_secret.h"
#include "portal/servers.h"
#include "zan_call/portal_records.h"

namespace zan::portal {

// Passwords and PINs lie enciphered in their places.
struct AccountReply {
    SR_S_AA_RESULT record{};
    SecretKey sip_password, conference_password, mailbox_pin;
};

// A number of the same user that has to be logged in by itself.
struct MoreNumber {
    std::string number;  // in quotes
    bool done = false;
};

struct LoginReply {
    std::vector<AccountReply> accounts;  // one; a UC account may bring up to 24
    std::vector<MoreNumber> more_numbers;
    SR_S_AA_RESULT for_more{};  // what their accounts have in common with these
};

// The outer reply: the enciphered login, or why there is none. 0: it is in `enciphered`.
Result open_reply(std::string_view xml, std::string& enciphered);

// The deciphered reply, which is wiped. False: it is none, or names nobody.
bool read_login(std::string xml, const Servers& asked, LoginReply& reply);
bool read_uc_login(std::string xml, const Servers& asked, LoginReply& reply);

// Adds the accounts of more numbers to those of an earlier login.
bool read_more_logins(std::string xml, const Servers& asked, LoginReply& reply);

}  // namespace zan::portal
