// The other end of a call: speaks a tone, listens, and tells which tones it heard how loud.
#pragma once

#include <atomic>
#include <cmath>
#include <thread>
#include <vector>

#include "common/text.h"
#include "platform/media/media_api.h"
#include "platform/media/sound/call_sound.h"
#include "platform/media/sound/sound_files.h"

namespace zan::media {

// The amplitude of one frequency in what was heard. A gap, as when a busy machine stands still, takes its share and no
// more: the sound behind it has another phase, and must not cancel the sound before it.
inline double tone_in(const std::vector<int16_t>& samples, double hertz, uint32_t rate = usual_rate) {
    // Each block of three beats is measured by itself and only its strength is added up, so where
    // a gap shifts the phase, at most the block it falls in suffers. One sum over everything could
    // cancel out.
    const size_t block = 3 * rate / beats_a_second;
    double sum = 0;
    for (size_t from = 0; from < samples.size(); from += block) {
        double sine = 0, cosine = 0;
        for (size_t i = from; i < std::min(from + block, samples.size()); ++i) {
            // The index runs on from the first sample rather than from the block's. That only
            // turns the block's phase, which hypot below leaves out.
            sine += samples[i] * std::sin(2 * M_PI * hertz * static_cast<double>(i) / rate);
            cosine += samples[i] * std::cos(2 * M_PI * hertz * static_cast<double>(i) / rate);
        }
        sum += std::hypot(sine, cosine);
    }
    // A sine of amplitude A over n samples gives A * n / 2, hence the 2: a tone of 5000 over 8000
    // samples sums up to 20000000 and comes out as 5000 again.
    return samples.empty() ? 0 : 2 * sum / static_cast<double>(samples.size());
}

inline MediaAddress address(const char* text, uint16_t port) {
    MediaAddress made{.family = ipv4, .address = {}, .rtp_port = port, .rtcp_port = 0};
    copy_text(made.address.data(), made.address.size(), text);
    return made;
}

// The port is bound on construction, so a call can be opened to it before talk_to starts the
// thread. From then on the thread hears and speaks once a beat, and shares heard_ with listen()
// under mutex_.
class FarEnd {
public:
    FarEnd(AudioParams params, double tone) : params_(params), tone_(tone, 0, 5000) { sound_.passage = everything; }
    ~FarEnd() { hang_up(); }

    uint16_t port() const { return stream_->port(PortPair::rtp); }
    CallSound& sound() { return sound_; }
    const RtpStream& stream() const { return *stream_; }

    void set_key(const CryptoRecord& ours, const CryptoRecord& theirs) {
        stream_->set_key(media::send, ours);
        stream_->set_key(media::receive, theirs);
        stream_->set_secure(media::send, true);
        stream_->set_secure(media::receive, true);
    }

    void speak_from(const std::string& host) { stream_->send_from(*parse_endpoint(host, 1)); }
    // Once for each object: assigning to a thread that still runs ends the program, and after
    // hang_up ends_ stays set.
    void talk_to(uint16_t port, const char* host = "127.0.0.1") {
        const auto rtp = *parse_endpoint(host, port);
        stream_->send_to(rtp, rtp.with_port(static_cast<uint16_t>(port + 1)));
        sound_.open(send_receive, params_);
        sound_.start(send_receive);
        thread_ = std::thread([this] { run(); });
    }
    // May be called twice, as the destructor calls it too. The thread must be joined before the
    // members it uses are gone.
    void hang_up() {
        ends_ = true;
        if (thread_.joinable()) thread_.join();
    }

    // Only what is heard from now on.
    std::vector<int16_t> listen(std::chrono::milliseconds time) {
        {
            const std::lock_guard lock(mutex_);
            heard_.clear();
        }
        // Slept without the lock, or run() couldn't add anything meanwhile.
        std::this_thread::sleep_for(time);
        const std::lock_guard lock(mutex_);
        return heard_;
    }

private:
    void run() {
        auto next = std::chrono::steady_clock::now();
        while (!ends_) {
            const auto now = std::chrono::duration_cast<std::chrono::milliseconds>(next.time_since_epoch());
            const Frame frame = sound_.hear(now, usual_rate);
            sound_.speak(tone_.next(usual_rate));
            stream_->exchange_reports();
            {
                const std::lock_guard lock(mutex_);
                heard_.insert(heard_.end(), frame.begin(), frame.end());
            }
            // Counted on from the last beat, not from now, so a late beat is caught up with and
            // the lateness doesn't add up.
            std::this_thread::sleep_until(next += beat);
        }
    }

    const std::shared_ptr<RtpStream> stream_ = std::make_shared<RtpStream>(*PortPair::bind_in({42000, 42999}));
    // Stands after stream_, from which it is made: members are initialised in the order of their
    // declaration.
    CallSound sound_{0, stream_};
    AudioParams params_;
    Tone tone_;
    std::mutex mutex_;
    std::vector<int16_t> heard_;
    std::atomic<bool> ends_{false};
    std::thread thread_;
};

}  // namespace zan::media
