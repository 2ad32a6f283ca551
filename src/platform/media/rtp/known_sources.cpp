#include "platform/media/rtp/known_sources.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {
// One voice at a time: another is listened to when this one has been silent for so long.
constexpr ArrivalTime pause_if_proved = 200ms;
constexpr ArrivalTime pause_if_tolerated = 2s;
// The last packets of whoever spoke before have come by then.
constexpr ArrivalTime usual_silence = 1s;
}  // namespace

void KnownSources::name(const Endpoint& far_end, ArrivalTime at) {
    if (named_ == far_end) return;
    named_ = far_end;
    named_at_ = at;
    current_ = {};
    last_spoken_ = {};
}

bool KnownSources::may_speak(const Endpoint& from, ArrivalTime at, bool is_proved) const {
    if (!named_) {
        const bool is_next = !current_ || from == current_ || has_passed(pause_if_tolerated, last_spoken_, at);
        return is_proved || (tolerance_.unnamed && is_next);
    }
    if (from == named_ || from == current_) return true;
    return takes_others(at, is_proved) && (is_proved || is_tolerated(from));
}

void KnownSources::spoke(const Endpoint& from, ArrivalTime at) {
    current_ = from;
    last_spoken_ = at;
}

void KnownSources::refused(const Endpoint& from, ArrivalTime at) {
    if (misses_far_end(at)) unheard_ = {from, named_};
}

bool KnownSources::may_report(const Endpoint& from, bool is_proved) const {
    return is_proved || from.has_address_of(named_) || from.has_address_of(current_);
}

Admission KnownSources::admission(PortPair::Part part, ArrivalTime now, bool is_proved) const {
    if (!named_ || takes_others(now, is_proved)) return {};
    if (part == PortPair::rtcp) return {true, {named_.with_port(0), current_.with_port(0)}};
    // One look at who else speaks tells the user's administrator why nothing is heard.
    if (misses_far_end(now)) return {};
    return {true, {named_, current_}};
}

bool KnownSources::is_tolerated(const Endpoint& from) const {
    if (names_other_kind() && from.is_ipv4() == own_.is_ipv4() && from.port == named_.port) return true;
    return (tolerance_.other_port || from.port == named_.port) &&
           (tolerance_.other_address || from.has_address_of(named_));
}

bool KnownSources::misses_far_end(ArrivalTime now) const {
    return !unheard_ && named_ && has_passed(usual_silence, current_ ? last_spoken_ : named_at_, now);
}

bool KnownSources::takes_others(ArrivalTime now, bool is_proved) const {
    if (is_proved) return has_passed(pause_if_proved, last_spoken_, now);
    // Whoever has been heard from where he said needs no tolerance.
    const bool tolerates_any = tolerance_.other_port || tolerance_.other_address || names_other_kind();
    if (current_ == named_ || !tolerates_any) return false;
    return has_passed(pause_if_tolerated, last_spoken_, now);
}

}  // namespace zan::media
