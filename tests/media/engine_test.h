// A running engine whose microphone hears a tone, its notices, and sessions that are ready to talk.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <vector>

#include "media/far_end.h"

namespace zan::media {

constexpr double mic_tone = 440;
constexpr double loud = 2000, silent = 200;  // of 5000

class EngineTest : public testing::Test {
protected:
    explicit EngineTest(int = 0) {
        setenv("ZAN_CALL_AUDIO_IN", "tone:440", 0);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 0);
        set_notify_callback(
            [](uintptr_t self, const Notice& notice) {
                auto* test = reinterpret_cast<EngineTest*>(self);
                const std::lock_guard lock(test->mutex_);
                test->notices_.push_back(notice);
                return uint32_t{0};
            },
            reinterpret_cast<uintptr_t>(this));
        Config config;
        // Tests run side by side: what one's far end still sends mustn't come to the next one's call.
        config.audio.ports = PortRange{static_cast<uint16_t>(41000 + getpid() % 40 * 20), 41999};
        config.loose_port_nego = config.loose_ip_nego = 0;
        EXPECT_EQ(configure(config), done);
        EXPECT_EQ(media::start(), done);
    }
    ~EngineTest() override {
        stop();
        set_notify_callback(nullptr, 0);
        const std::string own = std::filesystem::path(file("")).filename();
        for (const auto& entry : std::filesystem::directory_iterator(testing::TempDir()))
            if (entry.path().filename().string().starts_with(own)) std::filesystem::remove(entry);
    }

    // A file of this test alone
    static std::string file(const std::string& name) {
        return testing::TempDir() + "media_" + std::to_string(getpid()) + "_" + name;
    }

    // The newest notice of this kind, of this session if one is given; waits for it, some seconds at most.
    template <class Kind>
    std::optional<Kind> notice([[maybe_unused]] uint32_t session = 0) {
        for (int i = 0; i < 300; ++i) {
            {
                const std::lock_guard lock(mutex_);
                for (auto one = notices_.rbegin(); one != notices_.rend(); ++one)
                    if (const auto* found = std::get_if<Kind>(&*one)) {
                        if constexpr (requires { found->session; })
                            if (session && found->session != session) continue;
                        return *found;
                    }
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return std::nullopt;
    }

    template <class Kind>
    long count_notices() {
        const std::lock_guard lock(mutex_);
        return std::ranges::count_if(notices_, [](const Notice& one) { return std::holds_alternative<Kind>(one); });
    }

    // In which the two sides hear and see each other.
    uint32_t new_session() {
        uint32_t session = 0;
        EXPECT_EQ(create_session(1, 0, 0, &session), done);
        EXPECT_EQ(let_pass(session, everything), done);
        return session;
    }

    uint16_t port_of(uint32_t session) {
        MediaAddress local = address("127.0.0.1", 0);
        EXPECT_EQ(get_local_address(session, media::audio, &local), done);
        return local.rtp_port;
    }

    static ChannelRecord channel_to(uint16_t port, const AudioParams& params = {}) {
        ChannelRecord channel;
        channel.direction = send_receive;
        channel.bandwidth = 64;
        channel.audio_parameters = params;
        channel.audio_parameters.remote_address = address("127.0.0.1", port);
        return channel;
    }

    // A session in a call with this far end.
    uint32_t call(FarEnd& far_end, const AudioParams& params = {}) {
        const uint32_t session = new_session();
        const ChannelRecord channel = channel_to(far_end.port(), params);
        EXPECT_EQ(open_channel(session, channel), done);
        EXPECT_EQ(start_channel(session, media::audio, send_receive), done);
        far_end.talk_to(port_of(session));
        return session;
    }

private:
    std::mutex mutex_;
    std::vector<Notice> notices_;
};

inline void settle() { std::this_thread::sleep_for(std::chrono::milliseconds(150)); }

}  // namespace zan::media
