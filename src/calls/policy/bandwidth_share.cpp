/*
 * Splits what a call may send between its two picture streams and the sound, and keeps the result
 * in the caller's BandwidthShare. A picture stream gets the least of what is wanted, its own limit
 * and what the total leaves beside the other stream's stored rate, so the order counts: the stream
 * that goes first has to be stored before the other is worked out. Receiving is held to the
 * stream's own limit alone, and a rate in `waiting` is used up by the first take.
 */
#include "calls/policy/bandwidth_share.h"

#include <algorithm>
#include <utility>

namespace zan {

namespace {

using media::audio, media::main_video, media::MediaType, media::presentation;
using media::receive, media::send;

MediaType other_than(MediaType stream) { return stream == main_video ? presentation : main_video; }

uint32_t within_own_limit(const BandwidthLimits& limits, MediaType stream, uint32_t wanted) {
    const uint32_t own = stream == main_video ? limits.picture : limits.presentation;
    return own ? std::min(wanted, own) : wanted;
}

// Where less is there than has to be left, the difference wraps around, and nothing is taken away: a call with a tiny
// bandwidth would have no picture at all.
uint32_t limit_beside(const BandwidthShare& share, uint32_t total, uint32_t reserved, bool with_sound) {
    return total - reserved - (with_sound ? share.rates[audio][send] : 0);
}

}  // namespace

uint32_t share_sending(BandwidthShare& share, const BandwidthLimits& limits, MediaType stream, uint32_t wanted,
                       bool with_sound) {
    const uint32_t limit = limit_beside(share, limits.total, share.rates[other_than(stream)][send], with_sound);
    return share.rates[stream][send] = std::min(within_own_limit(limits, stream, wanted), limit);
}

uint32_t share_anew(BandwidthShare& share, const BandwidthLimits& limits, MediaType stream, uint32_t wanted,
                    bool with_sound) {
    constexpr uint32_t least = 32;  // for the other stream
    const uint32_t limit = limit_beside(share, limits.total, least, with_sound);
    // Stored before the other stream is shared out, as share_sending reads it from there. With a
    // total of 1920, 64 of it sound, 1500 wanted and no own limits, this stream gets 1500 (1824 at
    // most) and the other one 356.
    const uint32_t rate = share.rates[stream][send] = std::min(within_own_limit(limits, stream, wanted), limit);

    const MediaType other = other_than(stream);
    // A stream that sends nothing isn't started here, and its waiting rate stays.
    if (share.rates[other][send] == 0) return rate;
    if (share_sending(share, limits, other, limit_beside(share, limits.total, rate, with_sound), with_sound))
        take_waiting(share, limits, other, send, with_sound);
    share.waiting[other][send] = 0;
    return rate;
}

uint32_t share_receiving(BandwidthShare& share, const BandwidthLimits& limits, MediaType stream, uint32_t wanted) {
    return share.rates[stream][receive] = within_own_limit(limits, stream, wanted);
}

uint32_t take_waiting(BandwidthShare& share, const BandwidthLimits& limits, MediaType stream,
                      media::Direction direction, bool with_sound) {
    // Emptied before use, so a request counts once; zero means none.
    const uint32_t wanted = std::exchange(share.waiting[stream][direction], 0);
    if (wanted == 0) return share.rates[stream][direction];
    return direction == send ? share_sending(share, limits, stream, wanted, with_sound)
                             : share_receiving(share, limits, stream, wanted);
}

}  // namespace zan
