// The pictures of one call: usually one stream. Beside it there may be our picture in smaller sizes, and what else the
// far end shows at the same time.
#pragma once

#include <memory>
#include <vector>

#include "platform/media/picture/picture_stream.h"

namespace zan::media {

class CallPictures {
public:
    // As a PictureStream has them.
    CallPictures(uint32_t session, MediaType type, const std::shared_ptr<RtpStream>& stream,
                 const std::shared_ptr<RtpStream>& voice, PictureSource& source, const PictureStream::Tell& tell,
                 const PictureStream::SoundDelay& sound_delay);

    PictureStream& first() { return first_; }
    const PictureStream& first() const { return first_; }

    bool open(Direction direction, const VideoParams& params, const PictureRules& rules);
    void start(Direction direction);
    void stop(Direction direction);
    void pause(Direction direction, Pause why, bool on);
    void let_pass(bool sent, bool received);
    void send_key_frame();

    // Each but the first is decoded only while somebody looks. False: there is no such source.
    bool show_source_to(uint32_t ssrc, PictureTaker taker);

    void describe(VideoStatistics& statistics) const;  // by source

private:
    void open_further(Direction direction, const VideoParams& params, const PictureRules& rules);
    void run_further(Direction direction);

    const std::shared_ptr<RtpStream> stream_;
    const std::function<std::unique_ptr<PictureStream>(std::shared_ptr<RtpStream> stream)> make_further_;
    PictureStream first_;
    struct Further {
        std::shared_ptr<RtpStream> stream;
        std::unique_ptr<PictureStream> pictures;
    };
    std::vector<Further> further_;
};

}  // namespace zan::media
