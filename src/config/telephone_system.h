// What telephone systems do differently. The networking environment of an account says which one it belongs to.
#pragma once

#include <cstdint>

namespace zan::config {

struct TelephoneSystem {
    uint32_t number = 0;  // as clients and log files name it
    bool is_unknown = false;

    // Logging in.
    bool has_portal = false;
    bool has_reach_number = false;  // one number rings all telephones of a person
    bool pairs_telephones = false;  // its desk phones work together with PC clients
    bool lists_busy_lamps = false;  // where the rights of others list presence

    // Codes that are dialled.
    bool codes_end_with_hash = false;
    bool numbers_end_with_hash = false;  // that follow a code
    bool star_parts_code_and_number = false;
    bool has_outgoing_prefix = false;  // a call leaves the building with it
    bool switches_call_waiting = false;
    bool pickup_is_for_all = false;  // nobody needs a right to pick up a colleague's call
    bool tells_picked_up_caller = false;
    bool recording_needs_right = false;
    bool unparks_without_number = false;  // one call is parked at a time
    bool parking_ends_with_transfer = false;

    // Lines that several telephones share.
    bool tells_free_lines = false;  // the clients needn't
    bool has_secretary_lines = false;
    bool joins_calls_on_lines = false;
    bool line_stays_seized = false;  // by the call that goes out on it
    bool seizes_further_lines_again = false;

    // Calls.
    bool has_one_call = false;  // a client's telephone; its devices are muted rather than the call
    bool holds_silently = false;
    bool video_returns_after_hold = false;  // by the far end
    bool refuses_redirection = false;
    bool loses_early_changes = false;    // that follow the answer too closely
    bool calls_over_controller = false;  // the paired conference controller carries them

    // Conferences.
    bool anyone_may_be_conference = false;  // its calls come from any number
    bool names_conference_after_chairman = false;
};

const TelephoneSystem& telephone_system(uint32_t account);

}  // namespace zan::config
