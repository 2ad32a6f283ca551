#include "accounts/line_step.h"

namespace zan {

LineStep next_step(const LineWish& wish, const LineTold& told) {
    if (told.is_leaving) return LineStep::wait;
    const bool has_changed = told.change != LineChange::none;
    const bool is_there = told.state == registered || told.state == registering;
    // Nobody gets the calls of the one before.
    if (told.change == LineChange::user && (is_there || (told.may_be_called && wish.logged_in)))
        return LineStep::log_out;
    // Who was refused isn't tried again before somebody asks, or something has changed: the server would lock him out.
    if (!is_there) return wish.logged_in && (wish.asked || has_changed) ? LineStep::log_in : LineStep::wait;
    if (!wish.logged_in) return LineStep::log_out;
    if (!has_changed) return wish.asked && told.state == registered ? LineStep::log_in : LineStep::wait;
    // Nobody has to leave for a corrected password when the server hasn't let him in yet.
    const bool is_corrected = told.change == LineChange::password && told.state == registering;
    return wish.stays_online || is_corrected ? LineStep::log_in : LineStep::log_out;
}

}  // namespace zan
