// What the call thread remembers of logins at the portal.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>

#include "common/account_of_call.h"
#include "portal/login.h"

namespace zan::portal {

using AttemptPointer = std::shared_ptr<Attempt>;

struct OwnAccount {
    AttemptPointer attempt;             // runs, until its registration has ended
    AttemptPointer next;                // was wanted meanwhile
    std::stop_source questions;         // that its latest login asks the portal
    std::optional<AccountReply> reply;  // what the portal said of it
    bool is_saved = false;              // and whether its settings say so, too
    bool is_further_line = false;       // of whoever logged in with the main account

    void forget_reply() {
        reply.reset();
        is_saved = false;
    }
};

// Numbers of the same user that are logged in as soon as the first ones work.
struct MoreNumbers {
    Attempt attempt;
    LoginReply reply;
};

struct State {
    std::array<OwnAccount, account_count> accounts;
    std::shared_ptr<MoreNumbers> more_numbers;
    SR_S_AA_DEVICE_INFO device{};
    std::string user;           // who logged in last with the main account
    bool loads_rights = false;  // of who logged in last: whoever comes next waits for the end of it
    bool wants_rights = false;  // he hasn't logged out since
};
extern State state;

// What a login has brought for further lines, and the latest one doesn't name, is nobody's any more.
void empty_unnamed_lines(std::span<const MoreNumber> named = {});

// Starts what was wanted while another attempt ran.
void begin_next(uint32_t account);

}  // namespace zan::portal
