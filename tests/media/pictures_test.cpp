// Two ends see each other: what arrives is compared by its colours and by a mark that moves.

#include <array>

#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

struct Colour {
    int y, u, v;
};
constexpr Colour background{72, 180, 106}, ball{208, 16, 152};

struct Shown {
    uint32_t width = 0, height = 0;
    std::vector<uint8_t> bytes;

    Colour at(uint32_t x, uint32_t y) const {
        const size_t area = size_t{width} * height, half = size_t{y / 2} * ((width + 1) / 2) + x / 2;
        return {bytes[size_t{y} * width + x], bytes[area + half],
                bytes[area + size_t{(width + 1) / 2} * ((height + 1) / 2) + half]};
    }
    bool is(uint32_t x, uint32_t y, Colour colour) const {
        const Colour seen = at(x, y);
        return std::abs(seen.y - colour.y) < 25 && std::abs(seen.u - colour.u) < 25 && std::abs(seen.v - colour.v) < 25;
    }
    // The middle of the ball
    std::pair<int, int> mark() const {
        int count = 0, x_sum = 0, y_sum = 0;
        for (uint32_t y = 0; y < height; y += 2)
            for (uint32_t x = 0; x < width; x += 2)
                if (is(x, y, ball)) ++count, x_sum += static_cast<int>(x), y_sum += static_cast<int>(y);
        return count < 8 ? std::pair{-1, -1} : std::pair{x_sum / count, y_sum / count};
    }
    double share_of(Colour colour) const {
        int count = 0, all = 0;
        for (uint32_t y = 0; y < height; y += 4)
            for (uint32_t x = 0; x < width; x += 4) ++all, count += is(x, y, colour);
        return all ? static_cast<double>(count) / all : 0;
    }
};

// What the client's own callback got
std::mutex shown_mutex;
Shown newest;
uint32_t shown_count = 0;

void take_frame(uint32_t width, uint32_t height, const uint8_t* i420, uint32_t length) {
    const std::lock_guard lock(shown_mutex);
    newest = {width, height, {i420, i420 + length}};
    ++shown_count;
}

}  // namespace

class PictureTest : public EngineTest {
protected:
    PictureTest() : EngineTest((setenv("ZAN_CALL_VIDEO_IN", "test", 0), 0)) {
        Config config;
        config.video.ports = PortRange{44000, 44999};
        EXPECT_EQ(MEDIA_Config(&config), done);
        MEDIA_SetExRenderFrameCallBack(nullptr, take_frame, nullptr);
    }

    static uint16_t picture_port(uint32_t session) {
        MediaAddress local = address("127.0.0.1", 0);
        EXPECT_EQ(MEDIA_GetLocalAddr(session, main_video, &local), done);
        return local.usRtpPort;
    }

    static ChannelRecord video_to(uint16_t port, Direction direction) {
        ChannelRecord channel;
        channel.enMediaType = main_video;
        channel.enDir = direction;
        VideoParams& video = channel.stVideoParams;
        video.uiPayloadType = 106;
        video.uiFrameWidth = 640;
        video.uiFrameHeight = 360;
        video.uiFrameRate = 25;
        video.uiMaxDataRate = 800;
        video.bRtcpPli = 1;
        video.stRemoteAddr = address("127.0.0.1", port);
        return channel;
    }

    static void run(uint32_t session, const ChannelRecord& channel) {
        ASSERT_EQ(MEDIA_OpenChannel(session, &channel), done);
        ASSERT_EQ(MEDIA_StartChannel(session, main_video, channel.enDir), done);
    }

    // The next picture that fits, some seconds at most.
    template <class Fits>
    Shown wait_for(Fits fits, std::chrono::milliseconds time = 5s) {
        const auto end = std::chrono::steady_clock::now() + time;
        uint32_t looked_at = 0;
        {
            const std::lock_guard lock(shown_mutex);
            looked_at = shown_count;
        }
        while (std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(5ms);
            Shown shown;
            {
                const std::lock_guard lock(shown_mutex);
                if (shown_count == looked_at) continue;
                looked_at = shown_count;
                shown = newest;
            }
            if (fits(shown)) return shown;
        }
        return {};
    }
    static bool shows_ball(const Shown& shown) { return shown.mark().first >= 0 && shown.share_of(background) > 0.7; }
};

TEST_F(PictureTest, ReachTheFarEndWithTheirColoursAndMove) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));

    const Shown first = wait_for(shows_ball);
    ASSERT_EQ(first.width, 640);
    EXPECT_EQ(first.height, 360);
    EXPECT_TRUE(wait_for([&](const Shown& later) {
                    const auto [x, y] = later.mark();
                    return x >= 0 && std::hypot(x - first.mark().first, y - first.mark().second) > 30;
                }).width);

    const auto size = notice<VideoFrameSize>();
    ASSERT_TRUE(size);
    EXPECT_EQ(std::tuple(size->session, size->width, size->height), std::tuple(sees, 640, 360));
    ASSERT_TRUE(notice<VideoDecoded>());
}

}  // namespace zan::media
