// Two ends with pictures: what the client sees of the far end, and a network between them that may be bad.
#pragma once

#include <cmath>
#include <cstring>
#include <deque>
#include <fstream>
#include <map>
#include <random>

#include "media/engine_test.h"
#include "support/patience.h"

namespace zan::media {

using namespace std::chrono_literals;

struct Colour {
    int y, u, v;
};
// The two lie 136 apart in y and 164 in u, so no pixel can pass for both, even with the coarse
// tolerance of mark().
constexpr Colour background{72, 180, 106}, ball{208, 16, 152};

// One picture as I420: the y plane, then u, then v, with no padding between rows. A width of 0
// means no picture, which is why tests check the width of what wait_for returns.
struct Shown {
    uint32_t width = 0, height = 0;
    std::vector<uint8_t> bytes;

    Colour at(uint32_t x, uint32_t y) const {
        // Each u and v covers two by two pixels. At (320, 180) of 640x360, y is at 180 * 640 + 320
        // = 115520, half is 90 * 320 + 160 = 28960, u is at 230400 + 28960 and v another 57600
        // further. Callers keep x and y inside the picture.
        const size_t area = size_t{width} * height, half = size_t{y / 2} * ((width + 1) / 2) + x / 2;
        return {bytes[size_t{y} * width + x], bytes[area + half],
                bytes[area + size_t{(width + 1) / 2} * ((height + 1) / 2) + half]};
    }
    bool is(uint32_t x, uint32_t y, Colour colour, int tolerance = 25) const {
        const Colour seen = at(x, y);
        return std::abs(seen.y - colour.y) < tolerance && std::abs(seen.u - colour.u) < tolerance &&
               std::abs(seen.v - colour.v) < tolerance;
    }
    // The middle of the ball
    std::pair<int, int> mark() const {
        constexpr int coarse = 35;  // as H.263 shows small things at a low rate
        int count = 0, x_sum = 0, y_sum = 0;
        for (uint32_t y = 0; y < height; y += 2)
            for (uint32_t x = 0; x < width; x += 2)
                if (is(x, y, ball, coarse)) ++count, x_sum += static_cast<int>(x), y_sum += static_cast<int>(y);
        // Fewer than eight hits, with one pixel in four looked at, count as no ball. Callers test
        // for first >= 0 before they use the position.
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
inline std::mutex shown_mutex;
inline Shown newest;
inline uint32_t shown_count = 0;
inline std::map<uint32_t, uint32_t> shown_by_width;

// Copies the bytes under the lock, so that tests can look at them after the callback has returned.
inline void take_frame(uint32_t width, uint32_t height, const uint8_t* i420, uint32_t length) {
    const std::lock_guard lock(shown_mutex);
    newest = {width, height, {i420, i420 + length}};
    ++shown_count;
    ++shown_by_width[width];
}

// The network between two ends, as bad as a test wants it.
class Line {
public:
    // What arrives at to_left_ leaves through to_right_ and the other way round, so each end hears
    // from the same port that it sends to. The thread starts in the body, when the members it uses
    // are ready.
    Line(uint16_t left, uint16_t right) : left_(left), right_(right) {
        thread_ = std::thread([this] {
            while (!ends_) {
                for (const auto part : {PortPair::rtp, PortPair::rtcp}) {
                    forward(part, to_left_, to_right_, right_);
                    forward(part, to_right_, to_left_, left_);
                }
                // The queue is in order of arrival, not of due time: after delay is lowered, later
                // packets still wait behind earlier ones and none overtakes.
                for (; !on_the_way_.empty() && on_the_way_.front().due <= wall_clock(); on_the_way_.pop_front()) {
                    const auto& [part, out, target, packet, due] = on_the_way_.front();
                    out->send(part, target, packet);
                }
                std::this_thread::sleep_for(1ms);
            }
        });
    }
    // Joins before the members go, because the thread uses the ports and the queue until its last
    // round.
    ~Line() {
        ends_ = true;
        thread_.join();
    }

    // Where each end sends to
    uint16_t left_door() const { return to_left_.port(PortPair::rtp); }
    uint16_t right_door() const { return to_right_.port(PortPair::rtp); }

    std::atomic<int> loss{0};         // percent of the media
    std::atomic<int> loses_every{0};  // so many packets one
    std::atomic<int> delay{0};        // ms, each way
    std::atomic<int> damage{0};       // percent that arrives changed or cut
    std::atomic<bool> repeats{true};  // requests for missing packets get through

    // What happened on it
    std::atomic<int> lost{0};      // packets of the media
    std::atomic<int> given_up{0};  // so often an end asked for a picture that stands alone: it lacked something

private:
    void forward(PortPair::Part part, PortPair& from, PortPair& out, uint16_t port) {
        const Endpoint target = *parse_endpoint("127.0.0.1", static_cast<uint16_t>(port + part));
        from.receive(part, [&](std::span<uint8_t> packet, const Endpoint&, ArrivalTime) {
            // Draws 0 to 99, so 0 percent never happens and 100 always does.
            const auto happens = [this](int percent) { return static_cast<int>(random_() % 100) < percent; };
            // packets_ counts both directions together and leaves out what loss has already
            // dropped. With loses_every at 10, the 10th, 20th and 30th counted packets go.
            if (part == PortPair::rtp && (happens(loss) || (loses_every && ++packets_ % loses_every == 0))) {
                ++lost;
                return;
            }
            // The type alone may stand in a random name, too.
            const auto ends_with_wish = [&](size_t size, uint8_t type) {
                constexpr size_t report = 32;
                // The check of the size also keeps packet.last in range, as at most 28 bytes are
                // asked for.
                if (part != PortPair::rtcp || packet.size() <= report) return false;
                const auto wish = packet.last(size);
                return wish[0] == 0x81 && wish[1] == type;
            };
            // A picture loss indication is 12 bytes long: a head and two SSRCs.
            if (ends_with_wish(12, 206)) ++given_up;
            // Four bytes for seventeen packets
            for (const size_t size : {16, 20, 24, 28})
                if (!repeats && ends_with_wish(size, 205)) return;
            if (part == PortPair::rtp && happens(damage) && packet.size() > rtp_head_size + 4) {
                const size_t body = packet.size() - rtp_head_size;
                // Half of the damaged packets are cut, to between 0 and body - 1 bytes of payload.
                if (random_() % 2) packet = packet.first(rtp_head_size + random_() % body);
                // The size is checked each time because a cut may have left no payload, and then
                // the remainder below would divide by zero.
                for (int i = 0; i < 3 && packet.size() > rtp_head_size; ++i)
                    packet[rtp_head_size + random_() % std::min<size_t>(packet.size() - rtp_head_size, 40)] =
                        static_cast<uint8_t>(random_());
            }
            // The packet is copied because it outlives this callback. The delay is read now, so
            // changing it later leaves queued packets as they are.
            on_the_way_.push_back(
                {part, &out, target, {packet.begin(), packet.end()}, wall_clock() + std::chrono::milliseconds(delay)});
        });
    }

    struct OnTheWay {
        PortPair::Part part;
        PortPair* out;
        Endpoint target;
        std::vector<uint8_t> packet;
        ArrivalTime due;
    };
    std::deque<OnTheWay> on_the_way_;
    int packets_ = 0;
    const uint16_t left_, right_;
    PortPair to_left_ = *PortPair::bind_in({43000, 43999}), to_right_ = *PortPair::bind_in({43000, 43999});
    std::minstd_rand random_{7};
    std::atomic<bool> ends_{false};
    std::thread thread_;
};

// Colours as 0xRRGGBB; `left` fills the left eighth.
inline void write_bmp(const std::string& path, uint32_t width, uint32_t height, uint32_t colour, uint32_t left) {
    std::vector<uint8_t> bytes(54);
    const auto word = [&](size_t at, uint32_t value) { std::memcpy(&bytes[at], &value, 4); };
    // The shifts write blue, green, red. Rows get no padding, so the width has to be a multiple of
    // 4: 36 pixels make 108 bytes a row, and the leftmost 36 / 8 = 4 take the other colour.
    for (uint32_t i = 0; i < width * height; ++i)
        for (const int shift : {0, 8, 16})
            bytes.push_back(static_cast<uint8_t>((i % width < width / 8 ? left : colour) >> shift));
    bytes[0] = 'B', bytes[1] = 'M';
    word(2, static_cast<uint32_t>(bytes.size()));
    word(10, 54), word(14, 40), word(18, width), word(22, height), word(26, 1 | 24 << 16);
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<char*>(bytes.data()), static_cast<long>(bytes.size()));
}

class PictureTest : public EngineTest {
protected:
    // The variable is set while the argument is worked out, before the base class is constructed.
    // The last 0 keeps a value that is already set.
    PictureTest() : PictureTest((setenv("ZAN_CALL_VIDEO_IN", "test", 0), 0)) {}
    explicit PictureTest(int) {
        Config config;
        config.video.ports = PortRange{48000, 48999};
        EXPECT_EQ(configure(config), done);
        set_frame_callbacks(nullptr, take_frame, nullptr);
    }

    static uint16_t picture_port(uint32_t session, MediaType type = main_video) {
        MediaAddress local = address("127.0.0.1", 0);
        EXPECT_EQ(get_local_address(session, type, &local), done);
        return local.rtp_port;
    }

    static ChannelRecord video_to(uint16_t port, Direction direction, MediaType type = main_video) {
        ChannelRecord channel;
        channel.media_type = type;
        channel.direction = direction;
        VideoParams& video = channel.video_parameters;
        video.payload_type = 106;
        video.frame_width = 640;
        video.frame_height = 360;
        video.frame_rate = 25;
        video.max_data_rate = 800;
        video.packet_mode = 1;
        video.rtcp_pli = true;
        video.remote_address = address("127.0.0.1", port);
        return channel;
    }

    // A failed ASSERT leaves only this helper; the test itself goes on.
    static void run(uint32_t session, const ChannelRecord& channel) {
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, channel.media_type, channel.direction), done);
    }

    static uint32_t pictures_shown() {
        const std::lock_guard lock(shown_mutex);
        return shown_count;
    }
    static uint32_t pictures_shown(uint32_t width) {
        const std::lock_guard lock(shown_mutex);
        return shown_by_width[width];
    }

    static Shown newest_shown() {
        const std::lock_guard lock(shown_mutex);
        return newest;
    }

    // The next picture that fits, some seconds at most.
    template <class Fits>
    Shown wait_for(Fits fits, std::chrono::milliseconds time = test::patience) {
        const auto end = std::chrono::steady_clock::now() + time;
        uint32_t looked_at = 0;
        {
            const std::lock_guard lock(shown_mutex);
            // Pictures shown before the call don't count, so a test that has just changed
            // something isn't content with an old one.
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
            // Looked at without the lock, so a slow search doesn't hold up take_frame. Pictures
            // that come meanwhile are skipped, except the newest.
            if (fits(shown)) return shown;
        }
        return {};
    }
    static bool shows_ball(const Shown& shown) { return shown.mark().first >= 0 && shown.share_of(background) > 0.95; }
};

}  // namespace zan::media
