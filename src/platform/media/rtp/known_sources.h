// Who may speak on a stream: the address that the far end's description names. Another one only if the call can vouch
// for it: its packets are proved by SRTP, or the user allows other ports or addresses. Who has IPv6 beside IPv4 and
// names the one may speak from the other, at which we have reached him.
#pragma once

#include <optional>

#include "platform/media/rtp/packet_filter.h"
#include "platform/media/rtp/port_pair.h"

namespace zan::media {

struct Tolerance {
    bool other_port = false;
    bool other_address = false;
    bool unnamed = false;  // where no far end was named: whoever comes first
};

// Somebody who speaks, but not from where the far end said.
struct Unheard {
    Endpoint from, expected;
};

class KnownSources {
public:
    void name(const Endpoint& far_end, ArrivalTime at);
    const Endpoint& named() const { return named_; }
    void tell_own(const Endpoint& address) { own_ = address; }  // what the far end knows of us
    void set_tolerance(Tolerance tolerance) { tolerance_ = tolerance; }

    // `is_proved`: a packet of anybody else won't open.
    bool may_speak(const Endpoint& from, ArrivalTime at, bool is_proved) const;
    void spoke(const Endpoint& from, ArrivalTime at);
    void refused(const Endpoint& from, ArrivalTime at);
    // While nothing is heard of the far end; the first one alone.
    const std::optional<Unheard>& unheard() const { return unheard_; }

    // Reports often come from a port that nobody named: there the address must do.
    bool may_report(const Endpoint& from, bool is_proved) const;

    // What needn't even reach us: so a flood can't crowd out the far end.
    Admission admission(PortPair::Part part, ArrivalTime now, bool is_proved) const;

private:
    bool names_other_kind() const { return own_ && own_.is_ipv4() != named_.is_ipv4(); }
    bool is_tolerated(const Endpoint& from) const;
    bool takes_others(ArrivalTime now, bool is_proved) const;
    bool misses_far_end(ArrivalTime now) const;

    Tolerance tolerance_;
    Endpoint own_, named_;
    ArrivalTime named_at_{};
    Endpoint current_;  // who spoke last
    ArrivalTime last_spoken_{};
    std::optional<Unheard> unheard_;
};

}  // namespace zan::media
