// Which packets belong to the stream that the far end sends, how many of them were lost and how unevenly they come.
#pragma once

#include <cstdint>

#include "platform/media/rtp/port_pair.h"
#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

class Reception {
public:
    enum class Verdict {
        ignored,    // stray, or the first sign of a new beginning
        taken,      // goes on with the stream
        restarted,  // the first packet of a new source or of a new count
    };

    // Event packets repeat one timestamp: they count, but say nothing about the jitter.
    Verdict take(const RtpPacket& packet, ArrivalTime at, bool is_timed);

    void set_clock_rate(uint32_t clock_rate);

    // So many ignored packets in a row may be the beginning of another source, or of a new count.
    uint32_t candidates() const { return candidates_; }

    bool has_source() const { return has_source_; }
    uint32_t ssrc() const { return ssrc_; }
    uint32_t received() const { return received_before_ + received_; }
    uint32_t expected() const;
    uint32_t lost() const;
    uint32_t highest() const { return static_cast<uint32_t>(highest_); }  // with its rounds above the lower 16 bits
    uint32_t jitter() const { return static_cast<uint32_t>(jitter_); }    // in units of the clock
    double jitter_ms() const { return jitter_ * 1000 / clock_rate_; }

private:
    bool follows_candidate(const RtpPacket& packet);
    void begin(const RtpPacket& packet);
    uint32_t missed_in_outage(const RtpPacket& packet, ArrivalTime at) const;
    uint32_t transit_of(const RtpPacket& packet, ArrivalTime at) const;

    uint32_t clock_rate_ = 8000;
    bool has_source_ = false;
    uint32_t ssrc_ = 0;
    int64_t first_ = 0, highest_ = 0;  // go on where the number in the packets begins anew
    uint32_t received_ = 0;
    uint32_t received_before_ = 0, expected_before_ = 0;
    ArrivalTime last_arrival_{};

    uint32_t candidates_ = 0;
    uint32_t candidate_ssrc_ = 0;
    uint16_t candidate_next_ = 0;

    bool has_transit_ = false;
    int64_t base_ns_ = 0;
    uint32_t transit_ = 0;
    double jitter_ = 0;
};

}  // namespace zan::media
