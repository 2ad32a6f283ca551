/*
 * Fills a VideoParams record with the picture to send and the smaller sizes to fall back to, from
 * a table that has to run from its richest row to its poorest. choose_steps_by_bandwidth takes the
 * first row that bandwidth and far end allow and rewrites the picture and its bit rates from it;
 * choose_steps_by_size leaves the picture alone and lists steps from it downwards. adj_number says
 * how many entries of resolution_adj count.
 */
#include "calls/policy/resolution_steps.h"

#include <algorithm>

#include "calls/policy/video_policy.h"

namespace zan {

namespace {

using Row = CALL_S_CFG_RESOLUTION;

// The frame rate is left out, so neighbouring rows that differ in it alone make one step.
bool same_size(const Row& one, const Row& other) { return one.width == other.width && one.height == other.height; }

media::ResolutionStep step_of(const Row& row) {
    return {row.width, row.height, row.frame_rate, row.min_frame_rate, row.max_bitrate, row.min_bitrate};
}

// Without rates: those of the stream stay.
media::ResolutionStep size_in(const Row& row) {
    return {row.width, row.height, row.frame_rate, row.min_frame_rate, 0, 0};
}
media::ResolutionStep size_in(const media::VideoParams& video) {
    return {video.frame_width, video.frame_height, video.frame_rate, video.min_frame_rate, 0, 0};
}

// What the far end decodes: as it says, or what its level stands for.
uint32_t most_pixels(const media::VideoParams& video) {
    constexpr uint32_t pixels_of_macroblock = 256;
    if (video.max_fs) return video.max_fs * pixels_of_macroblock;
    const Picture picture = size_of_format(h264_format_of_level(video.h264level));
    return picture.width * picture.height;
}

void show(const media::ResolutionStep& step, media::VideoParams& video) {
    video.frame_width = step.frame_width;
    video.frame_height = step.frame_height;
    video.frame_rate = step.frame_rate;
    video.min_frame_rate = step.min_frame_rate;
    video.max_data_rate = step.max_bit_rate;
    video.min_data_rate = step.min_bit_rate;
}

}  // namespace

void choose_steps_by_bandwidth(const ResolutionRows& table, uint32_t bandwidth, size_t count,
                               media::VideoParams& video) {
    if (table.empty() || bandwidth == 0 || count == 0 || count > most_steps) return;
    const uint32_t room = most_pixels(video);
    const auto first = std::ranges::find_if(
        table, [&](const Row& row) { return row.bandwidth <= bandwidth && row.width * row.height <= room; });
    // Nothing fits, so the poorest row is shown even beyond the limits; adj_number and the steps
    // stay as they came.
    if (first == table.end()) return show(step_of(table.back()), video);

    video.adj_number = 0;
    const size_t most = std::min<size_t>(count, table.end() - first);
    for (auto row = first; row != table.end() && video.adj_number < most; ++row) {
        // Of neighbouring rows with the same size only the first, the richest, becomes a step.
        if (row != first && same_size(*row, row[-1])) continue;
        video.resolution_adj[video.adj_number++] = step_of(*row);
        if (same_size(*row, table.back())) break;
    }
    // The last step goes as far down as the table does.
    video.resolution_adj[video.adj_number - 1].min_bit_rate = table.back().min_bitrate;
    show(video.resolution_adj[0], video);
    // Only the stream's ceiling rises: with a row's maximum of 1024 and a bandwidth of 1200, the
    // stream shows 1200 while resolution_adj[0] keeps 1024.
    video.max_data_rate = std::max(video.max_data_rate, bandwidth);
}

void choose_steps_by_size(const ResolutionRows& table, size_t count, media::VideoParams& video) {
    constexpr size_t most = 3;
    video.adj_number = 0;
    const uint32_t pixels = video.frame_width * video.frame_height;
    const auto row = std::ranges::find_if(table, [&](const Row& one) { return one.width * one.height <= pixels; });
    if (row == table.end() || count == 0) return;

    const bool is_in_table = row->width * row->height == pixels;
    video.resolution_adj[0] = is_in_table ? size_in(*row) : size_in(video);
    video.adj_number = static_cast<uint32_t>(std::min<size_t>({most, count, size_t(table.end() - row)}));
    // From rows of 1024x576, 704x576 and 352x288, a picture of 1024x576 takes all three; one of
    // 1280x720 stands first itself, followed by 1024x576 and 704x576, hence step - 1.
    for (uint32_t step = 1; step < video.adj_number; ++step)
        video.resolution_adj[step] = size_in(row[is_in_table ? step : step - 1]);
}

}  // namespace zan
