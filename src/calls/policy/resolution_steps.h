// The sizes that a sender may step down to while the network is bad, from a client's own table.
#pragma once

#include "config/video_policy_tables.h"
#include "platform/media/channel_record.h"

namespace zan {

inline constexpr size_t most_steps = std::tuple_size_v<decltype(media::VideoParams::resolution_adj)>;

// The picture that the bandwidth pays for, and up to `count` sizes, this one first.
void choose_steps_by_bandwidth(const ResolutionRows& table, uint32_t bandwidth, size_t count,
                               media::VideoParams& video);

// The picture stays; the table says only what comes below it.
void choose_steps_by_size(const ResolutionRows& table, size_t count, media::VideoParams& video);

}  // namespace zan
