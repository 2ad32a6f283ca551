/*
 * Keeps, per line, the hops that a call for help went to and when, so that the next such call can
 * avoid one where nothing rang; ringing removes the entry.
 */
#include "platform/sip/calls/way_to_help.h"

#include <algorithm>

#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

// With a limit only younger entries go: hanging up after 2 s clears the hop, after 10 s it stays
// marked.
void forget_way(const Call& call, milliseconds longest = milliseconds::max()) {
    std::erase_if(call.line->calls_for_help, [&](const CallForHelp& last) {
        return last.hop == call.dialog->hop && timers::now() - last.since < longest;
    });
}

}  // namespace

void on_help_called(const Call& call) {
    forget_way(call);
    call.line->calls_for_help.push_back({call.dialog->hop, timers::now()});
}

void on_help_rings(const Call& call) { forget_way(call); }

// Who hangs up at once has called by mistake.
void on_help_given_up(const Call& call) { forget_way(call, seconds(3)); }

// Entries older than an hour stay in the list but no longer count.
bool rings_nowhere(const Line& line, const Target& hop) {
    constexpr std::chrono::hours longest_failure{1};
    return std::ranges::any_of(line.calls_for_help, [&](const CallForHelp& last) {
        return last.hop == hop && timers::now() - last.since < longest_failure;
    });
}

void forget_calls_for_help() {
    for (Line& line : lines) line.calls_for_help.clear();
}

}  // namespace zan::sip
