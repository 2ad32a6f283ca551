// What a picture costs both ways, beside a bare GStreamer pipeline with the same codec, size and rate; and whether
// calls with pictures leave anything behind.
// Each thread that ends leaves free memory behind in its part of the heap: MALLOC_ARENA_MAX=1 shows what is really
// kept.
//   bench_pictures [seconds of each turn] [rounds] [width height rate kbit/s] [sizes at once]
#include <gst/gst.h>
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "measuring.h"
#include "media/far_end.h"

using namespace zan;
using namespace zan::media;
using namespace std::chrono_literals;

namespace {

// Measures the processor time of a video call through the engine against bare GStreamer pipelines,
// then starts and ends many calls and looks at what has grown. A forked process, the mirror, sends
// each packet back to its sender, so one call both encodes and decodes. main() puts the settings
// into the globals below, forks, starts the engine, and runs compare() and many_calls(). Both go
// through start_call(), whose requests also feed the longest wait that many_calls() prints at the
// end.
constexpr uint16_t mirror_port = 45000;
uint32_t width = 640, height = 360, rate = 25, kbits = 800, sizes = 1;

// The far end in a process of its own sends every packet back.
void mirror() {
    // The range holds exactly one pair of ports, 45000 and 45001. If it is taken, there is no pair
    // to use.
    auto ports = *PortPair::bind_in({mirror_port, mirror_port + 1});
    for (;;) {
        // Packets go back to the address they came from, so one mirror serves any number of
        // senders, whatever their ports. The loop never ends, and so the child never runs on into
        // the rest of main(); a signal stops it.
        for (const auto part : {PortPair::rtp, PortPair::rtcp})
            ports.receive(part, [&](std::span<uint8_t> packet, const Endpoint& from, ArrivalTime) {
                ports.send(part, from, packet);
            });
        std::this_thread::sleep_for(1ms);
    }
}

// What one turn of either side has cost. The share can exceed 100 when several threads keep more
// than one core busy.
struct Cost {
    double share = 0;  // in % of a core
    uint32_t pictures = 0;
    long threads = 0;
};

template <class Rate>
Cost measure(int seconds, Rate pictures_a_second) {
    // The first second, with its setting up, isn't counted. Afterwards 0.8 s of processor time in
    // a turn of 4 s make 20 %.
    std::this_thread::sleep_for(1s);
    const double before = processor_seconds();
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    // The parts of a braced list are worked out from left to right, so the processor time is read
    // before the pictures are asked for, and that question doesn't count.
    return {100 * (processor_seconds() - before) / seconds, pictures_a_second(), entries("/proc/self/task")};
}

// Only request() raises it. So it covers the starts of calls in compare() as well, but deletions
// only where many_calls() makes them.
double longest_wait = 0;  // of a caller, in ms

// Runs one request and keeps the longest time a caller was blocked. A request that fails aborts
// the program, since the costs of half a call would mean nothing.
void request(const auto& what) {
    const auto from = std::chrono::steady_clock::now();
    if (what() != done) std::abort();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - from;
    longest_wait = std::max(longest_wait, time.count());
}

// Opens a session with video in both directions towards the mirror. The session must exist before
// its channels, and each channel is opened before it is started. The caller owns the session and
// has to delete it.
uint32_t start_call() {
    uint32_t session = 0;
    request([&] { return create_session(1, 0, false, &session); });
    request([&] { return let_pass(session, everything); });
    ChannelRecord channel;
    channel.media_type = main_video;
    VideoParams& video = channel.video_parameters;
    video.payload_type = 106;
    video.frame_width = width;
    video.frame_height = height;
    video.frame_rate = rate;
    video.max_data_rate = kbits;
    video.packet_mode = 1;
    video.rtcp_pli = true;
    video.remote_address = address("127.0.0.1", mirror_port);
    // Sources are named only when there are several sizes: three sizes give 1001, 1002 and 1003,
    // while a single size leaves the list empty.
    for (uint32_t size = 0; sizes > 1 && size < sizes; ++size) video.sources[video.source_count++] = 1001 + size;
    for (const Direction direction : {media::send, media::receive}) {
        channel.direction = direction;
        request([&] { return open_channel(session, channel); });
        request([&] { return start_channel(session, main_video, direction); });
    }
    constexpr uint32_t window = 1;  // without a display nothing appears, but it is decoded
    // Begins at 1: the first source gets no request of its own here. With one size the loop does
    // nothing.
    for (uint32_t size = 1; size < sizes; ++size)
        request([&] { return show_source(session, video.sources[size], window); });
    return session;
}

Cost engine(int seconds) {
    const uint32_t session = start_call();
    const Cost cost = measure(seconds, [&] {
        VideoStatistics statistics;
        get_video_statistics(session, &statistics);
        uint32_t pictures = 0;
        // With several sizes the rates add up, as the common counter of the bare pipelines does.
        for (const VideoStatistic& one : statistics) pictures += one.receive_frame_rate;
        return pictures;
    });
    delete_session(session);
    std::this_thread::sleep_for(300ms);
    return cost;
}

// One size of the picture, both ways.
class BarePipeline {
public:
    // Each step halves both sides: from 640 x 360, step 1 makes 320 x 180 and step 2 makes 160 x
    // 90. The counter is raised from a thread of the pipeline, so it is atomic, and it has to
    // outlive this object.
    BarePipeline(uint32_t step, uint32_t bit_rate, std::atomic<uint32_t>& pictures) {
        const std::string form = "width=" + std::to_string(width >> step) +
                                 ",height=" + std::to_string(height >> step) + ",framerate=" + std::to_string(rate) +
                                 "/1";
        // The encoder sends a full picture every ten seconds, 250 pictures at a rate of 25.
        // Payload type 106 is the same as in start_call(). With async=false neither sink holds up
        // the start until its first buffer arrives; "end" gets one only after the way through the
        // mirror.
        const std::string text =
            "videotestsrc is-live=true pattern=ball background-color=0xff2040c0 foreground-color=0xffffe000 "
            "animation-mode=wall-time ! video/x-raw,format=I420," +
            form + " ! openh264enc usage-type=camera rate-control=bitrate complexity=low multi-thread=1 gop-size=" +
            std::to_string(10 * rate) + " bitrate=" + std::to_string(bit_rate) +
            " ! video/x-h264,profile=constrained-baseline ! rtph264pay pt=106 mtu=1200 ! "
            "udpsink name=out async=false host=127.0.0.1 port=" +
            std::to_string(mirror_port) +
            " udpsrc name=back port=0 "
            "caps=application/x-rtp,media=video,clock-rate=90000,encoding-name=H264,payload=106 ! "
            "rtph264depay ! avdec_h264 max-threads=1 ! "
            "fakesink name=end signal-handoffs=true sync=false async=false";
        pipeline_ = gst_parse_launch(text.c_str(), nullptr);
        GstElement* in = gst_bin_get_by_name(GST_BIN(pipeline_), "back");
        GstElement* out = gst_bin_get_by_name(GST_BIN(pipeline_), "out");
        GstElement* end = gst_bin_get_by_name(GST_BIN(pipeline_), "end");
        // The plus turns the lambda into a plain function pointer, which G_CALLBACK needs for its
        // cast.
        const auto count = +[](GstElement*, GstBuffer*, GstPad*, gpointer counter) {
            ++*static_cast<std::atomic<uint32_t>*>(counter);
        };
        g_signal_connect(end, "handoff", G_CALLBACK(count), &pictures);
        // udpsrc opens its socket on the way to READY, with a free port since port is 0. Before
        // that there would be no socket to hand on.
        gst_element_set_state(in, GST_STATE_READY);
        GObject* socket = nullptr;
        g_object_get(in, "used-socket", &socket, nullptr);
        // Sending from the socket that also receives makes the mirror's answers arrive at "back",
        // as they return to the sender's port. udpsink mustn't close the socket, which belongs to
        // udpsrc.
        g_object_set(out, "socket", socket, "close-socket", FALSE, nullptr);
        g_object_unref(socket);
        gst_element_set_state(pipeline_, GST_STATE_PLAYING);
        // gst_bin_get_by_name() gave a reference to each, and these are given back; the pipeline
        // goes on holding its elements.
        for (GstElement* element : {in, out, end}) gst_object_unref(element);
    }
    BarePipeline(const BarePipeline&) = delete;
    ~BarePipeline() {
        // A pipeline has to be at NULL before its last reference goes. This also stops its
        // threads, so the counter isn't touched any more.
        gst_element_set_state(pipeline_, GST_STATE_NULL);
        gst_object_unref(pipeline_);
    }

private:
    GstElement* pipeline_;
};

Cost bare_pipelines(int seconds) {
    double all = 0, share = 1;
    // Each smaller size has a quarter of the pixels and gets a quarter of the bits. With three
    // sizes the shares 1, 1/4 and 1/16 add up to 1.3125, so 800 kbit/s are split into about 610,
    // 152 and 38.
    for (uint32_t size = 0; size < sizes; ++size, share /= 4) all += share;
    // Declared before the pipelines, so that it is destroyed after them: they count into it until
    // they stop.
    std::atomic<uint32_t> pictures{0};
    std::vector<std::unique_ptr<BarePipeline>> pipelines;
    share = 1;
    for (uint32_t size = 0; size < sizes; ++size, share /= 4)
        pipelines.push_back(
            std::make_unique<BarePipeline>(size, static_cast<uint32_t>(kbits * 1000 * share / all), pictures));
    // The counter has run since the pipelines began, including the second that measure() waits
    // first. So 125 pictures in a turn of 4 s are 125 / 5 = 25 a second.
    return measure(seconds, [&] { return pictures / static_cast<uint32_t>(seconds + 1); });
}

// Prints the share of each turn, but threads and pictures of the last one only. It returns the
// sum, not the mean: with equally many turns on both sides the ratio is the same. The list mustn't
// be empty.
double tell(const char* name, const std::vector<Cost>& costs) {
    double sum = 0;
    std::printf("%-10s", name);
    for (const Cost& cost : costs) {
        sum += cost.share;
        std::printf(" %4.1f", cost.share);
    }
    std::printf(" %% of a core, %ld threads, %u pictures/s\n", costs.back().threads, costs.back().pictures);
    return sum;
}

// Both take turns, since the machine itself is a tenth faster or slower from minute to minute.
void compare(int seconds) {
    constexpr int turns = 12;
    std::vector<Cost> own, bare;
    for (int turn = 0; turn < turns; ++turn) {
        own.push_back(engine(seconds));
        bare.push_back(bare_pipelines(seconds));
    }
    // Kept in a variable of its own so that the engine's row is printed before GStreamer's.
    const double ours = tell("engine", own);
    std::printf("a call with pictures costs %.2f of a bare pipeline\n", ours / tell("GStreamer", bare));
}

void many_calls(uint32_t rounds) {
    const auto run = [&](uint32_t count) {
        for (uint32_t i = 0; i < count; ++i) {
            const uint32_t session = start_call();
            std::this_thread::sleep_for(60ms);
            request([&] { return delete_session(session); });
        }
        // Threads and descriptors of the last calls get a second to go away before they are
        // counted.
        std::this_thread::sleep_for(1s);
        // What is free but not given back yet isn't lost.
        malloc_trim(0);
    };
    // The first 50 calls fill what is set up once and then kept, so that the comparison below
    // shows only what grows with the number of calls.
    run(50);
    const long memory = resident_kb(), files = entries("/proc/self/fd"), threads = entries("/proc/self/task");
    run(rounds);
    std::printf("%u calls: %+ld KB, %+ld descriptors, %+ld threads; a caller waited %.1f ms at most\n", rounds,
                resident_kb() - memory, entries("/proc/self/fd") - files, entries("/proc/self/task") - threads,
                longest_wait);
}

}  // namespace

int main(int argc, char** argv) {
    const auto argument = [&](int number, uint32_t usual) {
        return argc > number ? static_cast<uint32_t>(std::atoi(argv[number])) : usual;
    };
    const int seconds = static_cast<int>(argument(1, 4));
    width = argument(3, width), height = argument(4, height), rate = argument(5, rate), kbits = argument(6, kbits);
    sizes = std::clamp<uint32_t>(argument(7, sizes), 1, most_pictures);
    // Forks before the engine starts: a child gets only the thread that forks, and locks held by
    // others would stay locked in it. The settings are already in place then.
    const pid_t far_end = fork();
    if (far_end == 0) mirror();
    // The last argument 0 keeps a value that the environment already has, so other devices can be
    // chosen from outside. They are set before the engine starts, with test pictures and no sound
    // as the usual choice.
    setenv("ZAN_CALL_AUDIO_IN", "none", 0);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 0);
    setenv("ZAN_CALL_VIDEO_IN", "test", 0);
    media::start();

    compare(seconds);
    many_calls(argument(2, 250));

    stop();
    // The mirror has no end of its own; it is stopped by a signal and then waited for, so that no
    // dead process remains.
    kill(far_end, SIGTERM);
    waitpid(far_end, nullptr, 0);
}
