#pragma once

namespace zan {

// The names of users that a client gave to the accounts.
void forget_account_names();

}  // namespace zan
