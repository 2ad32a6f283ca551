/*
 * Settles the size, frame rate and data rates of a presentation by changing the channel record it
 * is given. The agreed picture is first brought within the formats that the far end shows, unless
 * custom_max_fs is set. If data_capture_function is set, a second step follows: either a row of
 * the account's resolution table sets size and rates, or the screen size and the configured rates
 * do. An account without settings leaves the record untouched.
 */
#include "calls/presentation/slide_fitting.h"

#include <algorithm>

#include "calls/media/picture_fitting.h"
#include "config/config_readers.h"
#include "config/video_policy_tables.h"

namespace zan {

namespace {

using media::VideoParams;

void show(const Picture& picture, VideoParams& video) {
    video.frame_width = picture.width;
    video.frame_height = picture.height;
    video.frame_rate = picture.frame_rate;
}

PresentationFormats shown_by_far_end(const Call& call, const MediaSettings& settings, const VideoParams& video) {
    if (is_h263(video.codec)) return h263_presentation_formats(call.media.negotiated, settings.aux_cif);
    constexpr uint32_t between_two = 1, in_conference = 2;
    return presentation_formats(call.remote.product, call.protocol == Protocol::h323, settings.data_format_upgrade,
                                call.conference.focus ? in_conference : between_two, video.h264level, settings.aux_cif);
}

void take_row(const CALL_S_CFG_RESOLUTION& row, VideoParams& video) {
    show({row.width, row.height, row.frame_rate}, video);
    video.max_data_rate = row.max_bitrate;
    video.min_data_rate = row.min_bitrate;
}

void take_rates(const MediaSettings& settings, media::ChannelRecord& channel) {
    VideoParams& video = channel.video_parameters;
    if (settings.bit_rate_limited) {
        // Multiplied before it is divided, so that whole numbers lose little: 1000 becomes 850.
        // Both limits then equal the reduced bandwidth.
        channel.bandwidth = channel.bandwidth * 85 / 100;
        video.max_data_rate = video.min_data_rate = channel.bandwidth;
        return;
    }
    const CALL_S_CFG_DATA_RATE& rates = settings.data.data_rate;
    // The configured minimum counts only if it is below the maximum as it stands before the next
    // line raises it. With a maximum of 1000, a configured range of 1200 to 2000 changes only the
    // maximum.
    if (rates.min_data_rate && rates.min_data_rate < video.max_data_rate) video.min_data_rate = rates.min_data_rate;
    video.max_data_rate = std::max(video.max_data_rate, rates.max_data_rate);
}

}  // namespace

void fit_slides(const Call& call, media::ChannelRecord& channel) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    if (!settings) return;
    VideoParams& video = channel.video_parameters;
    // Who names a largest picture has said it all.
    if (!video.custom_max_fs) {
        const Picture agreed{video.frame_width, video.frame_height, video.frame_rate};
        show(within_formats(shown_by_far_end(call, *settings, video), agreed), video);
    }
    if (!settings->data_capture_function) return;

    // The first row that fits the bandwidth wins, so the rows have to run from the largest down,
    // and there must be at least one. With rows for 2000, 1000 and 500, a channel of 1200 takes
    // the second, and one of 300 falls back to the last.
    if (uses_resolution_table(call, media::presentation)) {
        const ResolutionRows& table = *resolution_table(call.account, media::presentation);
        const auto row = std::ranges::find_if(
            table, [&](const CALL_S_CFG_RESOLUTION& one) { return one.bandwidth <= channel.bandwidth; });
        return take_row(row == table.end() ? table.back() : *row, video);
    }
    const auto [width, height, frame_rate] = settings->screen_size;
    // A screen size with a zero in it counts as not set, and the picture fitted above stays.
    if (width && height && frame_rate) show(picture_of_screen({width, height, frame_rate}, video.h264level), video);
    take_rates(*settings, channel);
}

}  // namespace zan
