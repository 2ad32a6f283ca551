#include "platform/media/sound/sound_files.h"

#include <gst/app/gstappsink.h>
#include <gst/gst.h>

#include <array>
#include <bit>
#include <cstring>
#include <utility>

#include "common/log.h"
#include "common/private_file.h"

namespace zan::media {

static_assert(std::endian::native == std::endian::little, "samples are stored as they lie in memory");

namespace {

struct Unref {
    void operator()(GstElement* element) const {
        gst_element_set_state(element, GST_STATE_NULL);
        gst_object_unref(element);
    }
};

void append(GstSample* sample, std::vector<int16_t>& out) {
    GstBuffer* buffer = gst_sample_get_buffer(sample);
    GstMapInfo map;
    if (!buffer || !gst_buffer_map(buffer, &map, GST_MAP_READ)) return;
    const size_t before = out.size();
    out.resize(before + map.size / 2);
    std::memcpy(out.data() + before, map.data, map.size / 2 * 2);
    gst_buffer_unmap(buffer, &map);
}

class DecodedFile : public SoundReader {
public:
    DecodedFile(std::string path, GstElement* pipeline)
        : path_(std::move(path)),
          pipeline_(pipeline),
          out_(gst_bin_get_by_name(GST_BIN(pipeline), "out"), gst_object_unref) {
        GstElement* file = gst_bin_get_by_name(GST_BIN(pipeline), "file");
        g_object_set(file, "location", path_.c_str(), nullptr);
        gst_object_unref(file);
        gst_element_set_state(pipeline, GST_STATE_PLAYING);
    }

    bool read(std::vector<int16_t>& samples) override {
        GstSample* sample = gst_app_sink_try_pull_sample(GST_APP_SINK(out_.get()), 20 * GST_MSECOND);
        // A cut file plays as far as it goes.
        if (!sample) {
            if (!gst_app_sink_is_eos(GST_APP_SINK(out_.get()))) return !has_failed();
            if (is_empty_) LOG_WARNING("sound file %s: there is no sound in it", path_.c_str());
            return false;
        }
        is_empty_ = false;
        append(sample, samples);
        gst_sample_unref(sample);
        return true;
    }

private:
    // A broken file gives an error on the bus and never an end.
    bool has_failed() {
        GstBus* bus = gst_element_get_bus(pipeline_.get());
        GstMessage* message = gst_bus_pop_filtered(bus, GST_MESSAGE_ERROR);
        gst_object_unref(bus);
        if (!message) return false;
        GError* error = nullptr;
        gst_message_parse_error(message, &error, nullptr);
        LOG_WARNING("sound file %s: %s", path_.c_str(), error ? error->message : "unknown error");
        g_clear_error(&error);
        gst_message_unref(message);
        return true;
    }

    const std::string path_;
    bool is_empty_ = true;
    const std::unique_ptr<GstElement, Unref> pipeline_;
    const std::unique_ptr<GstElement, decltype(&gst_object_unref)> out_;
};

class RawFile : public SoundReader {
public:
    RawFile(std::FILE* file, uint32_t sample_rate, uint32_t rate)
        : file_(file, std::fclose), sample_rate_(sample_rate), rate_(rate) {}

    bool read(std::vector<int16_t>& samples) override {
        std::array<int16_t, 8000> part;
        const size_t count = std::fread(part.data(), 2, part.size(), file_.get());
        resampler_.append(std::span(part).first(count), sample_rate_, rate_, samples);
        return count > 0;
    }

private:
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
    const uint32_t sample_rate_, rate_;
    Resampler resampler_;
};

}  // namespace

std::unique_ptr<SoundReader> open_sound_file(const std::string& path, uint32_t rate) {
    GError* error = nullptr;
    const std::string elements = "filesrc name=file ! decodebin ! audioconvert ! audioresample ! " +
                                 caps_of_sound(rate) + " ! appsink name=out sync=false max-buffers=100";
    GstElement* pipeline = gst_parse_launch(elements.c_str(), &error);
    if (!error) return std::make_unique<DecodedFile>(path, pipeline);
    LOG_ERROR("sound files can't be read: %s", error->message);
    g_clear_error(&error);
    if (pipeline) gst_object_unref(pipeline);
    return nullptr;
}

std::unique_ptr<SoundReader> open_raw_file(const std::string& path, uint32_t sample_rate, uint32_t rate) {
    std::FILE* file = std::fopen(path.c_str(), "rbe");
    if (file) return std::make_unique<RawFile>(file, sample_rate, rate);
    LOG_WARNING("sound file %s can't be opened", path.c_str());
    return nullptr;
}

std::optional<std::vector<int16_t>> read_sound_file(const std::string& path, uint32_t rate) {
    const auto file = open_sound_file(path, rate);
    std::vector<int16_t> samples;
    while (file && samples.size() < an_hour(rate) && file->read(samples)) {
    }
    if (samples.empty()) return std::nullopt;
    return samples;
}

void SoundWriter::note(bool is_written) {
    if (!is_written && is_whole_.exchange(false)) LOG_WARNING("a recording isn't complete: is the disk full?");
}

std::unique_ptr<WavWriter> WavWriter::create(const std::string& path, uint32_t sample_rate) {
    std::FILE* file = begin_private_file(path) ? std::fopen(path.c_str(), "wbe") : nullptr;
    if (!file) return nullptr;
    std::unique_ptr<WavWriter> writer(new WavWriter(file, sample_rate));
    if (!writer->write_head()) return nullptr;
    return writer;
}

bool WavWriter::write_head() {
    struct Head {
        char riff[4] = {'R', 'I', 'F', 'F'};
        uint32_t riff_bytes;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        uint32_t format_bytes = 16;
        uint16_t pcm = 1, channels = 1;
        uint32_t rate, bytes_a_second;
        uint16_t bytes_a_sample = 2, bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        uint32_t data_bytes;
    };
    static_assert(sizeof(Head) == 44);
    Head head;
    head.riff_bytes = data_bytes_ + 36;
    head.rate = sample_rate_;
    head.bytes_a_second = sample_rate_ * 2;
    head.data_bytes = data_bytes_;
    return std::fseek(file_.get(), 0, SEEK_SET) == 0 && std::fwrite(&head, sizeof head, 1, file_.get()) == 1 &&
           std::fseek(file_.get(), 0, SEEK_END) == 0 && std::fflush(file_.get()) == 0;
}

void WavWriter::write(std::span<const int16_t> samples, uint32_t rate) {
    if (samples.empty()) return;
    if (std::exchange(follows_sound_, false)) sample_rate_ = rate;
    resampled_.clear();
    resampler_.append(samples, rate, sample_rate_, resampled_);
    constexpr uint32_t largest_file = 0xffff0000;
    if (data_bytes_ > largest_file - resampled_.size() * 2) return;
    const size_t written = std::fwrite(resampled_.data(), 2, resampled_.size(), file_.get());
    data_bytes_ += static_cast<uint32_t>(written * 2);
    note(write_head() && written == resampled_.size());
}

}  // namespace zan::media
