// What a line tells its server next: every wish against everything that the server may know.

#include <gtest/gtest.h>

#include "accounts/line_step.h"

namespace zan {
namespace {

// Checks next_step, which decides what a line does next, against a table of situations. A row sets
// what the server has been told beside the step expected for each of four wishes: nobody on the
// line, a user, a user who asks to log in, and one who wants to stay online during a change. The
// single test walks through the rows.
constexpr LineWish nobody{}, user{.logged_in = true}, user_who_asks{.logged_in = true, .asked = true},
    user_who_stays{.logged_in = true, .stays_online = true};
constexpr auto wait = LineStep::wait, log_in = LineStep::log_in, log_out = LineStep::log_out;
constexpr auto same = LineChange::none, password = LineChange::password, way = LineChange::way,
               somebody_else = LineChange::user;
// leaves and maybe are both true. They just make the second and the third part of a LineTold
// readable in the table.
constexpr bool leaves = true, maybe = true, no = false;

TEST(LineStep, FollowsFromTheWishAndFromWhatTheServerKnows) {
    // The third part decides whether a new user may log in at once. After an unregistered line
    // with no, somebody else gets log_in; with maybe the server could still have the former user,
    // so log_out comes first. A changed password or way makes a registered user log out, unless he
    // stays online: then it is log_in directly.
    const struct {
        const char* name;
        LineTold told;
        // Rows are filled by position, so these columns must keep the order nobody, user, asks,
        // stays.
        LineStep for_nobody, for_user, for_user_who_asks, for_user_who_stays;
    } cases[] = {
        {"a logout has begun", {registered, leaves, maybe, somebody_else}, wait, wait, wait, wait},
        {"the server has still to hear of it", {deregistering, leaves, maybe, same}, wait, wait, wait, wait},
        {"nobody is there, or he was refused", {unregistered, no, no, same}, wait, wait, log_in, wait},
        {"he has corrected something", {unregistered, no, no, password}, wait, log_in, log_in, log_in},
        {"after him somebody else comes", {unregistered, no, no, somebody_else}, wait, log_in, log_in, log_in},
        {"his server is silent", {unregistered, no, maybe, same}, wait, wait, log_in, wait},
        {"then somebody else comes", {unregistered, no, maybe, somebody_else}, wait, log_out, log_out, log_out},
        {"he is on his way", {registering, no, maybe, same}, log_out, wait, wait, wait},
        {"with a wrong password", {registering, no, maybe, password}, log_out, log_in, log_in, log_in},
        {"to the old port", {registering, no, maybe, way}, log_out, log_out, log_out, log_in},
        {"or he was, before the other came",
         {registering, no, maybe, somebody_else},
         log_out,
         log_out,
         log_out,
         log_out},
        {"he is there", {registered, no, maybe, same}, log_out, wait, log_in, wait},
        {"with his old password", {registered, no, maybe, password}, log_out, log_out, log_out, log_in},
        {"from the old port", {registered, no, maybe, way}, log_out, log_out, log_out, log_in},
        {"but somebody else should be", {registered, no, maybe, somebody_else}, log_out, log_out, log_out, log_out},
    };
    for (const auto& one : cases) {
        // The row's name appears with a failure, and since EXPECT_EQ doesn't stop the test, the
        // remaining wishes and rows are still checked.
        SCOPED_TRACE(one.name);
        EXPECT_EQ(next_step(nobody, one.told), one.for_nobody);
        EXPECT_EQ(next_step(user, one.told), one.for_user);
        EXPECT_EQ(next_step(user_who_asks, one.told), one.for_user_who_asks);
        EXPECT_EQ(next_step(user_who_stays, one.told), one.for_user_who_stays);
    }
}

}  // namespace
}  // namespace zan
