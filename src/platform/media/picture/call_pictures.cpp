/*
 * Runs the picture streams of one call together: first_ leads, and those in further_ follow it.
 * open shares the bit rate out among the sizes and adds a branch of the RTP stream for each source
 * beyond the first. Every later start, stop, pause or request to show a source ends in
 * run_further, which starts or stops the further streams by what first_ and they themselves say at
 * that moment.
 */
#include "platform/media/picture/call_pictures.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zan::media {

namespace {

// Of several sizes each has half the width and height of the one before, and the bits that so many pixels need.
VideoParams in_size(VideoParams params, size_t step) {
    // Half the width and height is a quarter of the pixels. With a rate of 2100 for three sizes
    // the shares 1, 1/4 and 1/16 add up to 1.3125, so the sizes get 1600, 400 and 100.
    const auto share = [](size_t size) { return std::pow(0.25, size); };
    double all = 0;
    for (size_t size = 0; size < std::max(params.source_count, 1u); ++size) all += share(size);
    params.max_data_rate = static_cast<uint32_t>(std::lround(params.max_data_rate * share(step) / all));
    // The least rate may not lie above a share that has become smaller than it.
    params.min_data_rate = std::min(params.min_data_rate, params.max_data_rate);
    params.frame_width >>= step;
    params.frame_height >>= step;
    return params;
}

}  // namespace

CallPictures::CallPictures(uint32_t session, MediaType type, const std::shared_ptr<RtpStream>& stream,
                           const std::shared_ptr<RtpStream>& voice, PictureSource& source,
                           const PictureStream::Tell& tell, const PictureStream::SoundDelay& sound_delay)
    : stream_(stream),
      make_further_([=, &source](std::shared_ptr<RtpStream> branch) {
          // Notices of further streams are dropped, so tell hears from the first one alone. The
          // source is held by reference and has to outlive this object.
          return std::make_unique<PictureStream>(
              session, type, std::move(branch), voice, source, [](const Notice&) {}, sound_delay);
      }),
      first_(session, type, stream, voice, source, tell, sound_delay) {}

bool CallPictures::open(Direction direction, const VideoParams& params, const PictureRules& rules) {
    if (!first_.open(direction, in_size(params, 0), rules)) return false;
    open_further(direction, params, rules);
    return true;
}

void CallPictures::open_further(Direction direction, const VideoParams& params, const PictureRules& rules) {
    const size_t count = std::min<size_t>(params.source_count, params.sources.size());
    if (count && direction == media::send) stream_->speak_as(params.sources[0]);
    // Three sources make two further streams. The 1 is added on the left because count may be 0.
    // Streams stay when a later open names fewer sources.
    while (further_.size() + 1 < count) {
        const auto branch = stream_->branch();
        further_.push_back({branch, make_further_(branch)});
    }
    for (size_t i = 0; i < further_.size(); ++i) {
        const auto& [stream, pictures] = further_[i];
        // A stream left over from an earlier open gets source 0, and run_further stops those whose
        // source is 0.
        const uint32_t ssrc = i + 1 < count ? params.sources[i + 1] : 0;
        direction == media::send ? stream->speak_as(ssrc) : stream->follow(ssrc);
        VideoParams its_own = in_size(params, i + 1);
        // To its own stream this size is the sole one; its share was reckoned just before with the
        // full count.
        its_own.sources = {ssrc};
        its_own.source_count = 0;
        pictures->open(direction, its_own, rules);
    }
    run_further(direction);
}

// Those that are sent go along with the first one; of the far end's only those that somebody looks at.
void CallPictures::run_further(Direction direction) {
    for (const Direction one : {media::send, media::receive}) {
        if (direction != send_receive && direction != one) continue;
        for (const auto& [stream, pictures] : further_) {
            const bool is_wanted = one == media::send || pictures->seen().is_source_shown();
            if (first_.runs(one) && pictures->source(one) && is_wanted)
                pictures->start(one);
            else
                pictures->stop(one);
        }
    }
}

void CallPictures::start(Direction direction) {
    first_.start(direction);
    run_further(direction);
}

void CallPictures::stop(Direction direction) {
    first_.stop(direction);
    run_further(direction);
}

void CallPictures::pause(Direction direction, Pause why, bool on) {
    first_.pause(direction, why, on);
    run_further(direction);
}

void CallPictures::let_pass(bool sent, bool received) {
    pause(media::send, Pause::kept_away, !sent);
    pause(media::receive, Pause::kept_away, !received);
}

void CallPictures::send_key_frame() {
    first_.send_key_frame();
    for (const Further& one : further_) one.pictures->send_key_frame();
}

bool CallPictures::show_source_to(uint32_t ssrc, PictureTaker taker) {
    const auto its_own =
        std::ranges::find(further_, ssrc, [](const Further& one) { return one.pictures->source(media::receive); });
    const bool is_first = ssrc && ssrc == first_.source(media::receive);
    if (its_own == further_.end() && !is_first) return false;
    PictureStream& found = its_own == further_.end() ? first_ : *its_own->pictures;
    found.seen().show_source_to(std::move(taker));
    // Whether the source is shown may just have changed, and decoding starts or stops with that.
    run_further(media::receive);
    return true;
}

void CallPictures::describe(VideoStatistics& statistics) const {
    first_.describe(statistics[0]);
    // Slot 0 belongs to the first stream; further ones that find no room in statistics are left
    // out.
    for (size_t i = 0; i < std::min(further_.size(), statistics.size() - 1); ++i)
        further_[i].pictures->describe(statistics[i + 1]);
}

}  // namespace zan::media
