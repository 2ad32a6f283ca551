// A voice beside the pictures of a moving scene, on lines that carry little, lose packets or get worse: how much of it
// is heard, and what is left for the pictures. The router in between keeps what it can't pass on for 400 ms, as many
// do.
//   bench_narrow_line [rarely] [seconds] [line ...]
// `rarely`: the far end reports every 5 s and only asks for whole pictures, as telephones of many makers do.
// A line: `500` kbit/s, `10000,loss=2` (percent), `10000,later=500` (from the tenth second on), `500,covered` (the
// camera, for ten seconds). Without any all those are measured that were ever troublesome, and the voice has to be
// good.
#include <sys/wait.h>

#include <cstdio>
#include <cstdlib>
#include <queue>

#include "media/picture_test.h"
#include "media_session.h"

using namespace zan;
using namespace zan::media;

namespace {

// Sends a tone and a film from one session to another through a Router that limits, delays and
// drops packets as the text of a line says. main draws the scene once, writes it as a film and
// forks a process for each line, where measure sets up the engine, both sessions and the router.
// The router's own thread moves the packets, while see takes the pictures that arrive and shares
// the latest with measure under seen_mutex. Picture rate and sharpness are printed each second,
// but a line is judged by how much of the recorded voice is heard.
constexpr uint32_t width = 1280, height = 720, steps = 50;
constexpr uint32_t kbits_agreed = 1920;
constexpr auto time_of_change = 10s;
bool reports_rarely = false;

struct Road {
    // atoi stops at the first character that is no digit, so `10000,later=500` starts with 10000
    // kbit/s. The number must not be 0, because the router divides by it.
    explicit Road(const std::string& text) : kbits(static_cast<uint32_t>(std::atoi(text.c_str()))) {
        const auto fact = [&](const std::string& name) {
            const size_t at = text.find(name);
            // Reads on right behind the name: `loss=` in `10000,loss=2` gives 2. A name that isn't
            // there gives 0.
            return static_cast<uint32_t>(at == std::string::npos ? 0 : std::atoi(&text[at + name.size()]));
        };
        loss = fact("loss=");
        later = fact("later=");
        is_covered = text.ends_with("covered");
    }
    uint32_t kbits, loss = 0, later = 0;  // later: kbit/s, 0: as before
    bool is_covered = false;
};

// Carries so much from the left to the right, and all that comes the other way.
class Router {
public:
    explicit Router(const Road& road) : road_(road) {}
    ~Router() {
        // The thread works on the members until its loop ends, so the flag is set and the thread
        // awaited before they go. This needs a start beforehand, as there would be nothing to
        // join.
        ends_ = true;
        thread_.join();
    }

    // Between two ports and their neighbours. Answers where each end sends to.
    std::pair<uint16_t, uint16_t> connect(uint16_t left, uint16_t right) {
        // To be called before start, as the thread goes through the ways without a lock. What
        // comes in at one door leaves by the other, so each end hears from the very port that it
        // sends to.
        Way& way = ways_.emplace_back(Way{left, right, *PortPair::bind_in(doors), *PortPair::bind_in(doors)});
        return {way.to_left.port(PortPair::rtp), way.to_right.port(PortPair::rtp)};
    }
    void start() {
        thread_ = std::thread([this] {
            while (!ends_) {
                for (Way& way : ways_)
                    for (const auto part : {PortPair::rtp, PortPair::rtcp}) pass(way, part);
                // free_at_ never goes back, so the packets lie in the order in which they are due,
                // and the first that isn't yet due ends the search.
                for (; !queue_.empty() && queue_.front().due <= wall_clock(); queue_.pop())
                    queue_.front().out->send(queue_.front().part, queue_.front().target, queue_.front().packet);
                std::this_thread::sleep_for(500us);
            }
        });
    }

private:
    static constexpr PortRange doors{43000, 43999};
    struct Way {
        uint16_t left, right;
        PortPair to_left, to_right;
        ArrivalTime reported = wall_clock();
    };
    struct Waiting {
        PortPair::Part part;
        PortPair* out;
        Endpoint target;
        std::vector<uint8_t> packet;
        ArrivalTime due;
    };

    void pass(Way& way, PortPair::Part part) {
        const auto end = [part](uint16_t port) {
            return *parse_endpoint("127.0.0.1", static_cast<uint16_t>(port + part));
        };
        way.to_right.receive(part, [&](std::span<uint8_t> packet, const Endpoint&, ArrivalTime at) {
            // This way has no limit of rate, but it loses as large a share as the other.
            if (loses()) return;
            if (reports_rarely && part == PortPair::rtcp) packet = with_rare_reports(packet, way.reported, at);
            // Nothing may be left of a packet once its reports have been cut off, and then nothing
            // is sent.
            if (!packet.empty()) way.to_left.send(part, end(way.left), packet);
        });
        way.to_left.receive(part, [&](std::span<uint8_t> packet, const Endpoint&, ArrivalTime at) {
            constexpr ArrivalTime longest_wait = 400ms;
            constexpr size_t heads = 28;  // of IP and UDP
            // free_at_ is when the line will have passed on all it has accepted; what would wait
            // for more than 400 ms is dropped. Voice and pictures share it, so too many pictures
            // delay the voice and push it out as well.
            if (free_at_ > at + longest_wait || loses()) return;
            const uint32_t kbits = road_.later && at > begun_at_ + time_of_change ? road_.later : road_.kbits;
            // Bytes * 8000 / kbits are microseconds: 1172 bytes and 28 of heads at 500 kbit/s take
            // 19200 us. An idle line starts at the packet's arrival, so it can't save up time for
            // later.
            free_at_ = std::max(free_at_, at) + std::chrono::microseconds((packet.size() + heads) * 8000 / kbits);
            queue_.push({part, &way.to_right, end(way.right), {packet.begin(), packet.end()}, free_at_});
        });
    }

    // The dice start from a fixed number, so each run draws the same row. With a loss of 0 no
    // remainder is small enough, and nothing is lost.
    bool loses() { return dice_() % 100 < road_.loss; }

    // Wishes for pictures or packets pass at any time.
    static std::span<uint8_t> with_rare_reports(std::span<uint8_t> packet, ArrivalTime& reported, ArrivalTime now) {
        constexpr uint8_t first_wish = 205;
        // Once in 5 s a packet passes whole, reports included, the first time 5 s after the way
        // was made.
        if (now >= reported + 5s) {
            reported = now;
            return packet;
        }
        // Several RTCP packets can lie joined in one. Each tells its length in words of 4 bytes,
        // less one, so a 7 stands for 32 bytes. Those in front with a type below 205 are skipped;
        // from the first wish on all is kept. The minimum stops at the end if a length promises
        // more than there is.
        while (packet.size() >= 4 && packet[1] < first_wish)
            packet = packet.subspan(std::min(packet.size(), 4 * (size_t{read16(&packet[2])} + 1)));
        return packet;
    }

    const Road road_;
    const ArrivalTime begun_at_ = wall_clock();
    std::minstd_rand dice_{1};
    std::deque<Way> ways_;
    std::queue<Waiting> queue_;
    ArrivalTime free_at_{};
    std::atomic<bool> ends_{false};
    std::thread thread_;
};

// A detailed landscape that passes by.
std::vector<uint8_t> landscape() {
    std::mt19937 dice(1);
    std::normal_distribution<> detail(0, 8);
    // Wider than a picture by the number of steps, so the view can move 50 points to the right
    // without leaving the scene.
    std::vector<double> row(width + steps, 128);
    std::vector<uint8_t> all;
    for (uint32_t y = 0; y < height; ++y) {
        double left = 128;
        for (double& above : row) {
            // Until it is overwritten, above holds the value of the row before. 140 on the left
            // and 120 above give 128 + 0.49 * 4, about 130, and then the noise. Both factors
            // together stay below 1, which pulls the values back to 128 instead of letting them
            // drift away.
            left = above = 128 + 0.49 * (left + above - 256) + detail(dice);
            all.push_back(static_cast<uint8_t>(std::clamp(left, 0.0, 255.0)));
        }
    }
    return all;
}

void write_film(const std::string& path, const std::vector<uint8_t>& scene) {
    std::ofstream film(path, std::ios::binary);
    film << "YUV4MPEG2 W" << width << " H" << height << " F25:1 C420jpeg\n";
    // Both colour planes in one, each a quarter of the picture's size; 128 is grey.
    const std::string colour(width * height / 2, static_cast<char>(128));
    for (uint32_t i = 0; i < 2 * steps; ++i) {
        film << "FRAME\n";
        // Runs from 0 up to 50 and back down to 1, so the last picture is only one step from the
        // first and a repeated film doesn't jump.
        const uint32_t at = i < steps ? i : 2 * steps - i;
        for (uint32_t y = 0; y < height; ++y)
            film.write(reinterpret_cast<const char*>(&scene[y * (width + steps) + at]), width);
        film << colour;
    }
}

// In dB, as the picture is where it fits best; 30 is blurred, 40 is as good as the scene.
double sharpness(const Shown& shown, const std::vector<uint8_t>& scene) {
    if (shown.width != width || shown.height != height) return 0;
    double least = 255 * 255;
    // Which picture of the film is being shown isn't known, so each of the 51 places is tried and
    // the best one counts. 45 rows of 160 points are enough to compare and keep this quick.
    for (uint32_t at = 0; at <= steps; ++at) {
        double sum = 0;
        uint32_t count = 0;
        for (uint32_t y = 3; y < height; y += 16)
            for (uint32_t x = 5; x < width; x += 8, ++count) {
                const double wrong = shown.bytes[y * width + x] - scene[y * (width + steps) + at + x];
                sum += wrong * wrong;
            }
        least = std::min(least, sum / count);
    }
    // A mean square error of 65 gives 30 dB. The floor of 0.1 ends the scale at about 58 dB and
    // keeps a perfect picture from dividing by zero.
    return 10 * std::log10(255 * 255 / std::max(least, 0.1));
}

void run(uint32_t session, MediaType type, Direction direction, uint16_t far_end) {
    ChannelRecord channel;
    channel.media_type = type;
    channel.direction = direction;
    channel.bandwidth = type == media::audio ? 64 : kbits_agreed;
    channel.audio_parameters.remote_address = address("127.0.0.1", far_end);
    VideoParams& video = channel.video_parameters;
    video.payload_type = 106;
    video.frame_width = width;
    video.frame_height = height;
    video.frame_rate = 25;
    video.max_data_rate = kbits_agreed;
    video.packet_mode = 1;
    video.rtcp_pli = true;
    video.rtcp_nack = !reports_rarely;
    video.remote_address = address("127.0.0.1", far_end);
    demand(open_channel(session, channel) == done);
    demand(start_channel(session, type, direction) == done);
}

struct Heard {
    double share = 0;
    size_t longest_hole = 0;  // ms
};

Heard heard_in(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
    // The first 44 bytes are the head of the WAV file. A file that is missing or shorter than that
    // gives no samples, and in the end a share of 0.
    std::vector<int16_t> samples((bytes.size() - std::min<size_t>(bytes.size(), 44)) / 2);
    if (!samples.empty()) std::memcpy(samples.data(), &bytes[44], 2 * samples.size());
    std::vector<bool> frames;
    constexpr size_t frame_samples = usual_rate / beats_a_second;
    for (size_t i = 0; i + frame_samples <= samples.size(); i += frame_samples) {
        int sum = 0;
        for (size_t k = 0; k < frame_samples; ++k) sum += std::abs(samples[i + k]);
        // A frame counts as heard if its samples are above 1000 on average, regardless of sign.
        frames.push_back(sum > 1000 * static_cast<int>(frame_samples));
    }
    // Only what lies between the first and the last heard frame is judged, so silence before the
    // call is up or after its end is no hole.
    const auto first = std::ranges::find(frames, true);
    const auto last = std::find(frames.rbegin(), frames.rend(), true).base();
    Heard heard;
    size_t hole = 0;
    for (auto frame = first; frame < last; ++frame) {
        hole = *frame ? 0 : hole + 20;
        heard.longest_hole = std::max(heard.longest_hole, hole);
        heard.share += *frame;
    }
    // 45 heard of 50 frames give 90 %. If none was heard, last lies before first, and the 1 keeps
    // the divisor positive.
    heard.share *= 100.0 / static_cast<double>(std::max<long>(last - first, 1));
    return heard;
}

std::atomic<uint32_t> pictures{0};
std::mutex seen_mutex;
Shown seen;
std::atomic<std::chrono::steady_clock::time_point> dark_until{};

void see(uint32_t its_width, uint32_t its_height, const uint8_t* i420, uint32_t length) {
    constexpr uint8_t dark = 40;
    ++pictures;
    // The point at the left edge of the middle row stands for the whole picture. The time is that
    // of the latest dark picture, so it stops moving once the camera sees again.
    if (i420[its_width * its_height / 2] < dark) dark_until = std::chrono::steady_clock::now();
    const std::lock_guard lock(seen_mutex);
    seen = {its_width, its_height, {i420, i420 + length}};
}

bool measure(const std::string& line, int seconds, const std::string& film, const std::vector<uint8_t>& scene) {
    const Road road(line);
    const std::string sound = film + ".wav";
    setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
    setenv("ZAN_CALL_AUDIO_OUT", ("file:" + sound).c_str(), 1);
    setenv("ZAN_CALL_VIDEO_IN", ("file:" + film).c_str(), 1);
    Config config;
    config.video.ports = PortRange{48000, 48999};
    demand(configure(config) == done && media::start() == done);
    set_frame_callbacks(nullptr, see, nullptr);
    demand(show_user({.is_covered = road.is_covered}) == done);
    uint32_t speaks = 0, hears = 0;
    for (uint32_t* session : {&speaks, &hears})
        demand(create_session(1, 0, false, session) == done && let_pass(*session, everything) == done);
    Router router(road);
    std::array<std::pair<uint16_t, uint16_t>, 2> doors;
    const std::array types{media::audio, main_video};
    // The first door of a pair is where the speaking end sends to, the second is for the hearing
    // end. The channels need both, so they start only after this.
    for (size_t i = 0; i < 2; ++i) doors[i] = router.connect(port_of(speaks, types[i]), port_of(hears, types[i]));
    router.start();
    // The hearing end runs first, so that it is ready when the first packets arrive.
    for (size_t i = 0; i < 2; ++i) run(hears, types[i], media::receive, doors[i].second);
    for (size_t i = 0; i < 2; ++i) run(speaks, types[i], media::send, doors[i].first);

    const auto begin = std::chrono::steady_clock::now();
    std::printf("%s: ", line.c_str());
    std::chrono::duration<double> first{0};
    while (pictures == 0 && first < std::chrono::seconds(seconds)) {
        std::this_thread::sleep_for(5ms);
        first = std::chrono::steady_clock::now() - begin;
    }
    std::printf("first picture after %.1f s; pictures/s (dB):", first.count());
    for (int second = 1; second <= seconds; ++second) {
        const uint32_t before = pictures;
        // Seconds count from begin, not from the first picture. If that came after 2.3 s, the
        // first two rounds return at once and print 0 pictures.
        std::this_thread::sleep_until(begin + std::chrono::seconds(second));
        if (road.is_covered && std::chrono::seconds(second) == time_of_change) show_user({});
        const std::lock_guard lock(seen_mutex);
        std::printf(" %u (%.0f)", pictures - before, sharpness(seen, scene));
    }
    delete_session(speaks);
    delete_session(hears);
    stop();
    const auto [share, hole] = heard_in(sound);
    std::filesystem::remove(sound);
    std::printf("\n   voice: %.1f %%, longest hole %zu ms", share, hole);
    // Counted from the moment of uncovering: a last dark picture 10.4 s after begin gives 0.4 s.
    const std::chrono::duration<double> dark = dark_until.load() - begin - time_of_change;
    std::puts(road.is_covered ? (", uncovered after " + std::to_string(dark.count()) + " s").c_str() : "");
    // Lost packets can't be heard, so they lower what is asked for: with 2 % loss the voice needs
    // 93 %, or 88 % if reports are rare or the rate changes.
    const double possible = 100 - road.loss;
    return share >= possible - (reports_rarely || road.later ? 10 : 5);
}

}  // namespace

int main(int count, char** arguments) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    reports_rarely = count > 1 && arguments[1] == std::string_view("rarely");
    if (reports_rarely) --count, ++arguments;
    const int seconds = count > 1 ? std::atoi(arguments[1]) : 20;
    // The lines follow the seconds. Without arguments both ends of the range are the same, and the
    // list stays empty.
    std::vector<std::string> lines(arguments + std::min(count, 2), arguments + count);
    if (lines.empty())
        lines = {"300",          "500",          "800",
                 "2000",         "10000",        "10000,loss=1",
                 "10000,loss=2", "10000,loss=5", "10000,later=500",
                 "500,covered",  "2000,covered"};
    // The number of the process keeps runs beside each other apart, also for the recording, whose
    // name is made from this one.
    const std::string film = std::filesystem::temp_directory_path() / ("film" + std::to_string(getpid()) + ".y4m");
    const std::vector<uint8_t> scene = landscape();
    write_film(film, scene);
    bool is_good = true;
    for (const std::string& line : lines) {
        // Each call has an engine of its own, which opens the devices anew.
        const pid_t one = fork();
        // The child has the scene from its parent's memory. _Exit need not write out anything,
        // since the output goes line by line and measure ends with a whole line.
        if (one == 0) std::_Exit(measure(line, seconds, film, scene) ? 0 : 1);
        // Stays 1 if waiting fails. A child that aborts gives another status than 0, so its line
        // counts as bad and the next ones are still measured.
        int status = 1;
        waitpid(one, &status, 0);
        is_good = is_good && status == 0;
    }
    std::filesystem::remove(film);
    return is_good ? 0 : 1;
}
