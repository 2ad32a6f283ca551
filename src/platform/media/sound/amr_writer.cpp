/*
 * Records speech as an AMR file at 12.2 kbit/s. Sound of any rate is resampled to 8000 Hz and
 * gathered until 160 samples, 20 ms, make a frame; the rest waits for the next call, so 500
 * waiting samples give three frames and leave 20.
 */
#include "platform/media/sound/amr_writer.h"

#include <opencore-amrnb/interf_enc.h>

#include <array>

#include "common/private_file.h"

namespace zan::media {

namespace {
constexpr uint32_t amr_rate = 8000;
constexpr size_t amr_frame = 160;  // samples
}  // namespace

std::unique_ptr<AmrWriter> AmrWriter::create(const std::string& path) {
    std::FILE* file = begin_private_file(path) ? std::fopen(path.c_str(), "wbe") : nullptr;
    if (!file) return nullptr;
    // From here on the writer owns the file: if the header can't be written, its end closes it.
    std::unique_ptr<AmrWriter> writer(new AmrWriter(file));
    return std::fputs("#!AMR\n", file) >= 0 ? std::move(writer) : nullptr;
}

AmrWriter::AmrWriter(std::FILE* file)
    : file_(file, std::fclose), encoder_(Encoder_Interface_init(0), Encoder_Interface_exit) {}

void AmrWriter::write(std::span<const int16_t> samples, uint32_t rate) {
    resampler_.append(samples, rate, amr_rate, waiting_);
    size_t written = 0;
    bool is_whole = true;
    for (; waiting_.size() - written >= amr_frame; written += amr_frame) {
        // A frame at this rate takes exactly 32 bytes: one of header and 244 bits of speech.
        std::array<uint8_t, 32> packed;
        const int size = Encoder_Interface_Encode(encoder_.get(), MR122, &waiting_[written], packed.data(), 0);
        if (size > 0) is_whole &= std::fwrite(packed.data(), static_cast<size_t>(size), 1, file_.get()) == 1;
    }
    waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<ptrdiff_t>(written));
    note(std::fflush(file_.get()) == 0 && is_whole);
}

}  // namespace zan::media
