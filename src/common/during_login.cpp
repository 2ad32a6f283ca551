/*
 * Keeps a stop source for each account, whose tokens end together at logout.
 */
#include "common/during_login.h"

#include <array>

#include "common/during_run.h"
#include "common/protocol.h"

namespace zan {

static DuringRun<std::array<std::stop_source, account_count>> logins;

std::stop_token login_of(uint32_t account) { return logins->at(account).get_token(); }

void end_questions_of(uint32_t account) {
    std::stop_source over;
    // A fresh source is in place before the old one stops, so later questions get a live token.
    std::swap(over, logins->at(account));
    over.request_stop();
}

}  // namespace zan
