// Who may speak on a stream: the address that the far end's description names. Another one only if the call can vouch
// for it: its packets are proved by SRTP, or the user allows other ports or addresses.
#pragma once

#include "platform/media/rtp/packet_filter.h"
#include "platform/media/rtp/port_pair.h"

namespace zan::media {

struct Tolerance {
    bool other_port = false;
    bool other_address = false;
    bool unnamed = false;  // where no far end was named: whoever comes first
};

class KnownSources {
public:
    void name(const Endpoint& far_end);
    void set_tolerance(Tolerance tolerance) { tolerance_ = tolerance; }

    // `is_proved`: a packet of anybody else won't open.
    bool may_speak(const Endpoint& from, ArrivalTime at, bool is_proved) const;
    void spoke(const Endpoint& from, ArrivalTime at);

    // Reports often come from a port that nobody named: there the address must do.
    bool may_report(const Endpoint& from, bool is_proved) const;

    // What needn't even reach us: so a flood can't crowd out the far end.
    Admission admission(PortPair::Part part, ArrivalTime now, bool is_proved) const;

private:
    bool is_tolerated(const Endpoint& from) const;
    bool takes_others(ArrivalTime now, bool is_proved) const;

    Tolerance tolerance_;
    Endpoint named_;
    Endpoint current_;  // who spoke last
    ArrivalTime last_spoken_{};
};

}  // namespace zan::media
