// Before the service ends, everybody else hears of it.
#pragma once

namespace zan {

// Far ends are hung up on, callers are refused, servers forget the accounts. Waits a short time for their answers.
void say_last_words();

}  // namespace zan
