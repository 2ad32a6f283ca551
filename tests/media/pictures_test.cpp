// Two ends see each other: what arrives is compared by its colours and by a mark that moves.

#include <array>
#include <cstring>
#include <fstream>
#include <random>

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

// The network between two ends, as bad as a test wants it.
class Line {
public:
    Line(uint16_t left, uint16_t right) : left_(left), right_(right) {
        thread_ = std::thread([this] {
            while (!ends_) {
                for (const auto part : {PortPair::rtp, PortPair::rtcp}) {
                    forward(part, to_left_, to_right_, right_);
                    forward(part, to_right_, to_left_, left_);
                }
                std::this_thread::sleep_for(1ms);
            }
        });
    }
    ~Line() {
        ends_ = true;
        thread_.join();
    }

    // Where each end sends to
    uint16_t left_door() const { return to_left_.port(PortPair::rtp); }
    uint16_t right_door() const { return to_right_.port(PortPair::rtp); }

    std::atomic<int> loss{0};         // percent of the media
    std::atomic<int> damage{0};       // percent that arrives changed or cut
    std::atomic<bool> repeats{true};  // requests for missing packets get through

private:
    void forward(PortPair::Part part, PortPair& from, PortPair& out, uint16_t port) {
        const Endpoint target = *parse_endpoint("127.0.0.1", static_cast<uint16_t>(port + part));
        from.receive(part, [&](std::span<uint8_t> packet, const Endpoint&, ArrivalTime) {
            const auto happens = [this](int percent) { return static_cast<int>(random_() % 100) < percent; };
            if (part == PortPair::rtp && happens(loss)) return;
            constexpr size_t report = 32;
            if (part == PortPair::rtcp && !repeats && packet.size() > report && packet[packet.size() - 15] == 205)
                return;
            if (part == PortPair::rtp && happens(damage) && packet.size() > rtp_head_size + 4) {
                const size_t body = packet.size() - rtp_head_size;
                if (random_() % 2) packet = packet.first(rtp_head_size + random_() % body);
                for (int i = 0; i < 3 && packet.size() > rtp_head_size; ++i)
                    packet[rtp_head_size + random_() % std::min<size_t>(packet.size() - rtp_head_size, 40)] =
                        static_cast<uint8_t>(random_());
            }
            out.send(part, target, packet);
        });
    }

    const uint16_t left_, right_;
    PortPair to_left_ = *PortPair::bind_in({43000, 43999}), to_right_ = *PortPair::bind_in({43000, 43999});
    std::minstd_rand random_{7};
    std::atomic<bool> ends_{false};
    std::thread thread_;
};

void write_bmp(const std::string& path, uint32_t width, uint32_t height, uint8_t red, uint8_t green, uint8_t blue) {
    std::vector<uint8_t> bytes(54);
    const auto word = [&](size_t at, uint32_t value) { std::memcpy(&bytes[at], &value, 4); };
    for (uint32_t i = 0; i < width * height; ++i) bytes.insert(bytes.end(), {blue, green, red});
    bytes[0] = 'B', bytes[1] = 'M';
    word(2, static_cast<uint32_t>(bytes.size()));
    word(10, 54), word(14, 40), word(18, width), word(22, height), word(26, 1 | 24 << 16);
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<char*>(bytes.data()), static_cast<long>(bytes.size()));
}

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

    static uint32_t pictures_shown() {
        const std::lock_guard lock(shown_mutex);
        return shown_count;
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
    static bool shows_ball(const Shown& shown) { return shown.mark().first >= 0 && shown.share_of(background) > 0.95; }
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

TEST_F(PictureTest, AreWholeAgainWithinASecondAfterLoss) {
    const uint32_t shows = new_session(), sees = new_session();
    Line line(picture_port(shows), picture_port(sees));
    run(sees, video_to(line.right_door(), media::receive));
    run(shows, video_to(line.left_door(), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);

    for (const bool repeats : {true, false}) {
        SCOPED_TRACE(repeats);
        line.repeats = repeats;
        line.loss = 5;
        const uint32_t before = pictures_shown();
        std::this_thread::sleep_for(2s);
        std::printf("with 5 %% loss: %u pictures of 50\n", pictures_shown() - before);
        line.loss = 100;
        std::this_thread::sleep_for(300ms);
        line.loss = 0;
        EXPECT_TRUE(wait_for(shows_ball, 1s).width);
    }
}

TEST_F(PictureTest, SurviveBrokenPackets) {
    const uint32_t shows = new_session(), sees = new_session();
    Line line(picture_port(shows), picture_port(sees));
    run(sees, video_to(line.right_door(), media::receive));
    run(shows, video_to(line.left_door(), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);
    for (int i = 0; i < 4; ++i) {
        line.damage = 20 + 20 * i;
        std::this_thread::sleep_for(500ms);
        line.damage = 0;
        EXPECT_TRUE(wait_for(shows_ball, 2s).width);
    }
}

TEST_F(PictureTest, ChangeTheirFormWhileTheyRun) {
    const uint32_t shows = new_session(), sees = new_session();
    ChannelRecord channel = video_to(picture_port(sees), media::send);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, channel);
    ASSERT_TRUE(wait_for(shows_ball).width);

    VideoParams& video = channel.stVideoParams;
    video.uiFrameWidth = 320;
    video.uiFrameHeight = 240;
    video.uiFrameRate = 10;
    video.uiMaxDataRate = 100;
    ASSERT_EQ(MEDIA_UpdateChannel(shows, &channel), done);
    const Shown small = wait_for([](const Shown& shown) { return shown.width == 320 && shown.mark().first >= 0; });
    EXPECT_EQ(small.height, 240);

    std::this_thread::sleep_for(2500ms);
    VideoStatistic statistic;
    ASSERT_EQ(MEDIA_GetSessVideoStatistic(sees, main_video, &statistic), done);
    EXPECT_NEAR(statistic.receive_frame_rate, 10, 2);
    EXPECT_LT(statistic.receive.bit_rate, 150);
    EXPECT_STREQ(statistic.decode_name.data(), "H264");
    EXPECT_STREQ(statistic.decoder_size.data(), "320x240");
}

TEST_F(PictureTest, AreCoveredReplacedAndFrozen) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);

    constexpr Colour black{16, 128, 128};
    MEDIA_SetVideoMute(1);
    EXPECT_TRUE(wait_for([&](const Shown& shown) { return shown.share_of(black) > 0.99; }).width);
    MEDIA_SetVideoMute(0);
    EXPECT_TRUE(wait_for(shows_ball).width);

    ASSERT_EQ(MEDIA_FreezeDecoder(sees, 1), done);
    std::this_thread::sleep_for(100ms);
    const uint32_t frozen = pictures_shown();
    std::this_thread::sleep_for(400ms);
    EXPECT_EQ(pictures_shown(), frozen);
    ASSERT_EQ(MEDIA_SendIdr(shows, main_video), done);
    EXPECT_TRUE(wait_for(shows_ball, 1s).width);

    VideoCaps caps{.session = shows, .capture_file = file("green.bmp")};
    write_bmp(*caps.capture_file, 36, 36, 0, 200, 0);
    ASSERT_EQ(MEDIA_SetVideoCaps(&caps), done);
    constexpr Colour green{117, 69, 54};
    const Shown image = wait_for([&](const Shown& shown) { return shown.is(320, 180, green); });
    ASSERT_TRUE(image.width);
    EXPECT_TRUE(image.is(40, 180, black)) << "a square in a wide picture has bars: nothing is stretched";
    caps.capture_file = "";
    ASSERT_EQ(MEDIA_SetVideoCaps(&caps), done);
    EXPECT_TRUE(wait_for(shows_ball).width);
}

}  // namespace zan::media
