#include "config/telephone_system.h"

#include <algorithm>
#include <iterator>

#include "config/read.h"

namespace zan::config {
namespace {

constexpr TelephoneSystem systems[] = {
    {.number = 0,
     .pairs_telephones = true,
     .lists_busy_lamps = true,
     .pickup_is_for_all = true,
     .tells_picked_up_caller = true,
     .recording_needs_right = true,
     .has_secretary_lines = true,
     .seizes_further_lines_again = true,
     .anyone_may_be_conference = true},
    {.number = 1,
     .has_portal = true,
     .pairs_telephones = true,
     .codes_end_with_hash = true,
     .star_parts_code_and_number = true,
     .parking_ends_with_transfer = true,
     .joins_calls_on_lines = true,
     .line_stays_seized = true},
    {.number = 2},
    {.number = 3, .unparks_without_number = true},
    {.number = 4},
    {.number = 5, .pairs_telephones = true, .calls_over_controller = true},
    {.number = 6,
     .has_portal = true,
     .has_reach_number = true,
     .pairs_telephones = true,
     .codes_end_with_hash = true,
     .switches_call_waiting = true,
     .tells_free_lines = true,
     .joins_calls_on_lines = true,
     .line_stays_seized = true,
     .video_returns_after_hold = true,
     .refuses_redirection = true},
    {.number = 7},
    {.number = 8,
     .has_outgoing_prefix = true,
     .has_one_call = true,
     .holds_silently = true,
     .loses_early_changes = true,
     .names_conference_after_chairman = true},
    {.number = 9, .numbers_end_with_hash = true, .refuses_redirection = true},
    {.number = 10},
    {.number = 11},
    {.number = 12, .is_unknown = true},
};

}  // namespace

const TelephoneSystem& telephone_system(uint32_t account) {
    const TelephoneSystem& unknown = *std::rbegin(systems);
    const uint32_t number = environment<&PhoneEnvironment::solution>(account, unknown.number);
    return systems[std::min(number, unknown.number)];
}

}  // namespace zan::config
