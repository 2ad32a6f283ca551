/*
 * Works out the picture size, frame rate and data rates of a channel record and writes them into
 * that record. fit_picture chooses by the level and the bandwidth, while follow_line goes by the
 * account's speed tables and remembers its last choice in call.media.adapted, falling back on
 * fit_picture if the tables are empty. These functions read channel.bandwidth as it stands, so
 * whoever changes it has to do so before the picture is chosen. leave_room_for_encryption derives
 * its own rate from it and belongs after the last change.
 */
#include "calls/media/picture_fitting.h"

#include <algorithm>
#include <span>

#include "calls/policy/resolution_steps.h"
#include "common/protocol.h"
#include "config/config_readers.h"
#include "config/video_policy_tables.h"

namespace zan {

namespace {

// An account without settings of its own gets the defaults. They are static, so the reference
// stays valid after the return.
const MediaSettings& settings_of(uint32_t account) {
    static const MediaSettings usual;
    const MediaSettings* own = config::media_settings_of(account);
    return own ? *own : usual;
}

const VideoStreamSettings& stream_settings(const Call& call, const media::ChannelRecord& channel) {
    const MediaSettings& settings = settings_of(call.account);
    return channel.media_type == media::main_video ? settings.video : settings.data;
}

// Gathers what the choice by bandwidth depends on. The rate and profile are copied from the
// channel, so later changes to the record don't reach a policy that was built before.
BandwidthPolicy policy_for(const Call& call, const media::ChannelRecord& channel) {
    const MediaSettings& settings = settings_of(call.account);
    BandwidthPolicy policy;
    policy.channel_rate = channel.bandwidth;
    policy.h264_profile = channel.video_parameters.h264profile;
    policy.high_as_baseline = settings.bandwidth_policy.is_h264_hp_same_with_bp;
    policy.is_main_video = channel.media_type == media::main_video;
    policy.clarity = stream_settings(call, channel).tactic == 0;
    policy.low_level = channel.video_parameters.sender_presentation;
    policy.policy_of_20_frames = settings.policy_of_20_frames;
    policy.tables = clarity_fluency_tables(call.account);
    return policy;
}

Picture picture_in(const media::VideoParams& video) {
    return {video.frame_width, video.frame_height, video.frame_rate};
}

void show(const Picture& picture, media::VideoParams& video) {
    video.frame_width = picture.width;
    video.frame_height = picture.height;
    video.frame_rate = picture.frame_rate;
}

bool is_h264(const media::ChannelRecord& channel) { return channel.video_parameters.codec == &codec_named("H264"); }

// Multiplies first to lose less in whole numbers: 85 percent of 1023 is 869. The product has to
// fit 32 bits, which with 99 percent allows rates up to about 43 million.
uint32_t part_of(uint32_t rate, uint32_t percent) { return rate * percent / 100; }

// The tables know nothing of how many pictures the user wants at most.
void keep_own_frame_rate(const Call& call, media::ChannelRecord& channel) {
    // Zero means that the user set no limit. With a limit of 15, a table's 30 becomes 15 and its
    // 10 stays. The presentation isn't limited here.
    const uint32_t most = settings_of(call.account).video.frame_rate.frame_rate;
    uint32_t& rate = channel.video_parameters.frame_rate;
    if (most && channel.media_type == media::main_video) rate = std::min(rate, most);
}

}  // namespace

// `frame_rate` is the wished one; the one in the record is overwritten by the result. The peak
// rate in the record is handed to the choice by address and may change with it.
void fit_picture(const Call& call, media::ChannelRecord& channel, uint32_t frame_rate) {
    if (!is_h264(channel)) return;  // the others come in fixed sizes
    media::VideoParams& video = channel.video_parameters;
    const BandwidthPolicy by_bandwidth = policy_for(call, channel);
    VideoChannelPolicy wanted;
    wanted.level = video.h264level;
    wanted.frame_rate = frame_rate;
    wanted.adapt_frame_rate = settings_of(call.account).adapt_frame_rate;
    wanted.clarity_fluency = stream_settings(call, channel).clarity_fluency;
    wanted.max_frame_size = video.max_fs;
    // What is sent has to fit the bandwidth as well as the level. The policy is passed by address
    // and has to live until the choice is made.
    if (channel.direction != media::receive) {
        wanted.by_bandwidth = &by_bandwidth;
        show(choose_h264_picture(wanted, &video.max_data_rate), video);
        keep_own_frame_rate(call, channel);
    }
    // For what is received the bandwidth doesn't count, so the policy is taken away again. A
    // direction that is neither plain sending nor plain receiving passes through both blocks and
    // keeps the picture of this one.
    if (channel.direction != media::send) {
        wanted.by_bandwidth = nullptr;
        show(choose_h264_picture(wanted, &video.max_data_rate), video);
    }
}

void follow_line(Call& call, media::ChannelRecord& channel, uint32_t frame_rate) {
    if (!is_h264(channel)) return;
    media::VideoParams& video = channel.video_parameters;
    // With H.323 each step starts from the largest size of the level, not from the size that an
    // earlier step left in the record.
    if (call.protocol == Protocol::h323) {
        const Picture largest = size_of_format(h264_format_of_level(video.h264level));
        video.frame_width = largest.width;
        video.frame_height = largest.height;
    }
    AdaptedSending& adapted = call.media.adapted;
    // There are separate tables for a line that gets worse and one that gets better, so
    // adapted.slower has to be set before this is called.
    const SpeedTables* tables = speed_tables(call.account, adapted.slower);
    if (channel.media_type != media::main_video || !tables) return;
    // Who wants the line to be followed needn't have tables of his own for it.
    if (std::ranges::all_of(*tables, &VideoParamRows::empty)) return fit_picture(call, channel, frame_rate);

    Picture picture = picture_in(video);
    // If no step applies, `adapted` stays as it was and the request still counts as new.
    if (!next_speed_step(video.h264level, video.h264profile, frame_rate, channel.bandwidth, *tables, &picture)) return;
    // A request for less never gives a larger picture, and one for more never a smaller one.
    const bool is_wrong_way = adapted.slower ? is_larger(picture, adapted.last) : is_larger(adapted.last, picture);
    // Only the first step after a new request is held to its direction. If the last picture was
    // 1280x720 and a request for less finds 1920x1080 in the table, 1280x720 stays.
    if (adapted.is_new && is_wrong_way) picture = adapted.last;
    adapted.is_new = false;
    // Remembered before the user's frame rate limit is applied, so that the next comparison is
    // between pictures as the tables give them.
    adapted.last = picture;
    show(picture, video);
    keep_own_frame_rate(call, channel);
}

void fit_decoders(const Call& call, media::ChannelRecord& channel) {
    if (channel.direction != media::receive || call.protocol != Protocol::sip) return;
    media::VideoParams& video = channel.video_parameters;
    // The number in the record may be larger than its array, so only rows that exist are visited.
    const size_t count = std::min<size_t>(video.payload_type_number, video.decode_payload_type.size());
    for (media::DecodePayload& format : std::span(video.decode_payload_type).first(count)) {
        if (format.codec == &codec_named("H264")) {
            // The choice wants a place for a peak rate, but a single format has none, so it is
            // thrown away.
            uint32_t no_rate = 0;
            const Picture picture = choose_h264_picture(
                {format.level, format.frame_rate, settings_of(call.account).adapt_frame_rate}, &no_rate);
            format.frame_width = picture.width;
            format.frame_height = picture.height;
            format.frame_rate = picture.frame_rate;
        } else if (format.payload_type == video.payload_type) {
            // For a codec of fixed sizes the stream takes over the size of the format that it runs
            // with. An H.264 format leaves the stream's own size alone.
            video.frame_width = format.frame_width;
            video.frame_height = format.frame_height;
        }
    }
}

// True only if the table has rows and the account's shift isn't zero. keep_reserve asks the same
// question, so both agree on whether the steps carry rates of their own.
bool uses_resolution_table(const Call& call, media::MediaType stream) {
    const ResolutionRows* table = resolution_table(call.account, stream);
    return table && !table->empty() && settings_of(call.account).resolution_range_shift;
}

// Both switches have to be on, or the record keeps the steps it has. A table that is empty, or a
// shift of zero, leads to the choice by size.
void choose_steps(const Call& call, media::ChannelRecord& channel) {
    const MediaSettings& settings = settings_of(call.account);
    if (!settings.video.ars.bArs || !settings.video.ars.bArsCtrlFrameSize) return;
    const ResolutionRows* table = resolution_table(call.account);
    if (!table) return;
    if (uses_resolution_table(call, media::main_video))
        choose_steps_by_bandwidth(*table, channel.bandwidth, settings.resolution_range_shift, channel.video_parameters);
    else
        choose_steps_by_size(*table, settings.resolution_range_shift, channel.video_parameters);
}

// Afterwards the rate lies between the least and the peak rate. With 1024 here, a far end's limit
// of 512, a least rate of 768 and a peak of 1920, the rate and the least rate become 512 and the
// peak stays. A far end's limit of zero means none.
void obey_far_end(const Call& call, media::ChannelRecord& channel) {
    if (channel.media_type != media::main_video || call.media.uses_svc) return;
    if (settings_of(call.account).bandwidth_policy.is_video_bw_include_audio == 1) return;
    // It may want less than this side would send, never more.
    if (channel.as_bandwidth) channel.bandwidth = std::min(channel.bandwidth, channel.as_bandwidth);
    media::VideoParams& video = channel.video_parameters;
    video.max_data_rate = std::max(video.max_data_rate, channel.bandwidth);
    video.min_data_rate = std::min(video.min_data_rate, channel.bandwidth);
    // Since the rate lies between them, this happens only if all three are equal. With 512 for
    // each, the least rate becomes 256, which leaves the sender room to go down.
    if (video.max_data_rate <= video.min_data_rate) video.min_data_rate = video.max_data_rate / 2;
}

// The switch is that of the main account, whichever account the call belongs to. Each run takes
// its share again, so once is enough: 1000 becomes 850, and a second run would make it 722.
void keep_reserve(const Call& call, media::ChannelRecord& channel) {
    constexpr uint32_t percent = 85;
    if (!settings_of(main_account).bit_rate_limited || channel.direction != media::send) return;
    channel.bandwidth = part_of(channel.bandwidth, percent);
    media::VideoParams& video = channel.video_parameters;
    video.max_data_rate = channel.bandwidth;
    if (!uses_resolution_table(call, media::main_video)) {
        // Without steps by bandwidth the least rate equals the peak, so the sender keeps to one
        // rate.
        video.min_data_rate = channel.bandwidth;
        return;
    }
    // Scales the steps that it finds, so they have to be chosen before.
    for (media::ResolutionStep& step : std::span(video.resolution_adj).first(video.adj_number)) {
        step.max_bit_rate = part_of(step.max_bit_rate, percent);
        step.min_bit_rate = part_of(step.min_bit_rate, percent);
    }
    // The first step's own maximum needn't match the channel's rate even after scaling, so it is
    // set to it.
    if (video.adj_number) video.resolution_adj[0].max_bit_rate = channel.bandwidth;
}

// Leaves channel.bandwidth as it is and puts the smaller rate beside it, where zero means that
// none applies. Clearing it first removes a value from an earlier run.
void leave_room_for_encryption(const Call& call, media::ChannelRecord& channel) {
    channel.encrypt_bandwidth = 0;
    if (!settings_of(main_account).reduced_bandwidth_when_encrypted) return;
    if (!channel.encrypted && !channel.srtp_encrypted) return;
    const uint32_t sound = call.media.bandwidth.rates[media::audio][media::send];
    const bool has_sound = call.media.is_started(media::audio, media::send);
    uint32_t rate = part_of(channel.bandwidth, 99);
    // Main video also pays for the sound: with 1024 for the picture and 64 for the sound, 1013
    // less 3 gives 1010. While no sound is sent, 10 is taken instead, which gives 1003. The inner
    // minimum keeps a tiny rate from wrapping below zero.
    if (channel.media_type == media::main_video) rate -= std::min(rate, has_sound ? part_of(sound, 5) : 10);
    channel.encrypt_bandwidth = rate;
}

}  // namespace zan
