// What a line tells its server next: every wish against everything that the server may know.

#include <gtest/gtest.h>

#include "accounts/line_step.h"

namespace zan {
namespace {

constexpr LineWish nobody{}, user{.logged_in = true}, user_who_asks{.logged_in = true, .asked = true},
    user_who_stays{.logged_in = true, .stays_online = true};
constexpr auto wait = LineStep::wait, log_in = LineStep::log_in, log_out = LineStep::log_out;
constexpr auto same = LineChange::none, password = LineChange::password, everything = LineChange::everything;

TEST(LineStep, FollowsFromTheWishAndFromWhatTheServerKnows) {
    const struct {
        const char* name;
        LineTold told;
        LineStep for_nobody, for_user, for_user_who_asks, for_user_who_stays;
    } cases[] = {
        {"a logout has begun", {registered, true, everything}, wait, wait, wait, wait},
        {"the server hears nothing of the logout", {deregistering, true, same}, wait, wait, wait, wait},
        {"nobody answers the logout", {deregistering, false, same}, wait, wait, log_in, wait},
        {"nobody is there, or he was refused", {unregistered, false, same}, wait, wait, log_in, wait},
        {"he was refused, and has corrected something", {unregistered, false, password}, wait, log_in, log_in, log_in},
        {"the login is on its way", {registering, false, same}, log_out, wait, wait, wait},
        {"a wrong password is on its way", {registering, false, password}, log_out, log_in, log_in, log_in},
        {"somebody else is on his way", {registering, false, everything}, log_out, log_out, log_out, log_in},
        {"he is there", {registered, false, same}, log_out, wait, log_in, wait},
        {"he is there with his old password", {registered, false, password}, log_out, log_out, log_out, log_in},
        {"somebody else is there", {registered, false, everything}, log_out, log_out, log_out, log_in},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        EXPECT_EQ(next_step(nobody, one.told), one.for_nobody);
        EXPECT_EQ(next_step(user, one.told), one.for_user);
        EXPECT_EQ(next_step(user_who_asks, one.told), one.for_user_who_asks);
        EXPECT_EQ(next_step(user_who_stays, one.told), one.for_user_who_stays);
    }
}

}  // namespace
}  // namespace zan
