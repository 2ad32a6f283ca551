/*
 * Feeds samples to a GStreamer pipeline that encodes them at a constant 64 kbit/s and writes the
 * file. create() starts it, write() stamps and queues the buffers, and the destructor ends the
 * stream before it waits.
 */
#include "platform/media/sound/mp3_writer.h"

#include "common/private_file.h"
#include "platform/media/sound/frame.h"

namespace zan::media {

std::unique_ptr<Mp3Writer> Mp3Writer::create(const std::string& path) {
    if (!begin_private_file(path)) return nullptr;
    auto writer = std::make_unique<Mp3Writer>();
    writer->file_ = Pipeline::make(
        "appsrc name=in format=time ! lamemp3enc target=bitrate bitrate=64 cbr=true ! filesink name=file "
        "buffer-mode=unbuffered",
        {});
    if (!writer->file_) return nullptr;
    writer->file_->set("file", "location", path.c_str());
    return writer->file_->start() ? std::move(writer) : nullptr;
}

void Mp3Writer::write(std::span<const int16_t> samples, uint32_t rate) {
    if (samples.empty()) return;
    // Only the first samples set the rate, so later ones must keep to it.
    if (time_.count() == 0) file_->set_caps("in", caps_of_sound(rate));
    GstBuffer* buffer = gst_buffer_new_memdup(samples.data(), samples.size_bytes());
    GST_BUFFER_PTS(buffer) = static_cast<GstClockTime>(time_.count());
    // 320 samples at 16000 advance the time by 20 ms.
    time_ += std::chrono::nanoseconds(std::chrono::seconds(1)) * samples.size() / rate;
    file_->put("in", buffer);
    note(!file_->has_failed());
}

Mp3Writer::~Mp3Writer() {
    if (!file_) return;
    file_->end("in");
    file_->wait_until_written();
}

}  // namespace zan::media
