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

// The amplitude of one frequency in what was heard.
inline double tone_in(const std::vector<int16_t>& samples, double hertz) {
    double sine = 0, cosine = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        sine += samples[i] * std::sin(2 * M_PI * hertz * static_cast<double>(i) / engine_rate);
        cosine += samples[i] * std::cos(2 * M_PI * hertz * static_cast<double>(i) / engine_rate);
    }
    return samples.empty() ? 0 : 2 * std::hypot(sine, cosine) / static_cast<double>(samples.size());
}

inline MediaAddress address(const char* text, uint16_t port) {
    MediaAddress made{.uiFamily = ipv4, .acAddr = {}, .usRtpPort = port, .usRtcpPort = 0};
    copy_text(made.acAddr.data(), made.acAddr.size(), text);
    return made;
}

class FarEnd {
public:
    FarEnd(AudioParams params, double tone) : sound_(0, *PortPair::bind_in({42000, 42999})), tone_(tone, 0, 5000) {
        params_ = params;
    }
    ~FarEnd() { hang_up(); }

    uint16_t port() const { return sound_.stream().port(PortPair::rtp); }
    CallSound& sound() { return sound_; }

    void set_key(const CryptoRecord& ours, const CryptoRecord& theirs) {
        sound_.stream().set_key(media::send, ours);
        sound_.stream().set_key(media::receive, theirs);
        sound_.stream().set_secure(media::send, true);
        sound_.stream().set_secure(media::receive, true);
    }

    void talk_to(uint16_t port, const char* host = "127.0.0.1") {
        const auto rtp = *parse_endpoint(host, port);
        sound_.stream().send_to(rtp, rtp.with_port(static_cast<uint16_t>(port + 1)));
        sound_.open(send_receive, params_);
        sound_.start(send_receive);
        thread_ = std::thread([this] { run(); });
    }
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
        std::this_thread::sleep_for(time);
        const std::lock_guard lock(mutex_);
        return heard_;
    }

private:
    void run() {
        auto next = std::chrono::steady_clock::now();
        while (!ends_) {
            const auto now = std::chrono::duration_cast<std::chrono::milliseconds>(next.time_since_epoch());
            const Frame frame = sound_.hear(now);
            sound_.speak(tone_.next());
            sound_.stream().exchange_reports();
            {
                const std::lock_guard lock(mutex_);
                heard_.insert(heard_.end(), frame.begin(), frame.end());
            }
            std::this_thread::sleep_until(next += beat);
        }
    }

    CallSound sound_;
    AudioParams params_;
    Tone tone_;
    std::mutex mutex_;
    std::vector<int16_t> heard_;
    std::atomic<bool> ends_{false};
    std::thread thread_;
};

}  // namespace zan::media
