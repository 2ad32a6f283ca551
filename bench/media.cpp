// What calls cost and how steadily their packets leave, beside a bare GStreamer pipeline and a bare timer thread.
//   bench_media [seconds] [calls]
#include <gst/gst.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "measuring.h"
#include "media/far_end.h"

using namespace zan;
using namespace zan::media;
using namespace std::chrono_literals;

namespace {

// The far end in a process of its own: sends every packet back and notes how evenly they came.
struct Counts {
    // The parent sets both and the mirror's loop reads them. The numbers below are added up by the
    // mirror and cleared and read by the parent. Two processes touch them at the same time, so
    // they are atomic.
    std::atomic<bool> counts, ends;
    std::atomic<uint32_t> packets, missing;
    std::atomic<uint64_t> square_sum_us;  // of the deviations from 20 ms
    std::atomic<uint32_t> worst_us;
};
// The mirror opens this many lines beforehand, and call n sends to port first_mirror + 2 * n: call
// 3 goes to 45006. Numbers of calls have to stay below this limit.
constexpr uint32_t most_calls = 64;
constexpr uint16_t first_mirror = 45000;

// Runs in the child until the parent sets ends. It goes round all lines, and each keeps the time
// and number of its own last packet, so calls don't mix in the figures.
void mirror(Counts& counts) {
    struct Line {
        PortPair ports;
        ArrivalTime last{};
        uint16_t sequence = 0;
    };
    std::vector<Line> lines;
    for (uint32_t i = 0; i < most_calls; ++i) {
        const auto port = static_cast<uint16_t>(first_mirror + 2 * i);
        // The range is just one pair wide, so line i gets the ports that call i sends to, or none.
        lines.push_back({*PortPair::bind_in({port, static_cast<uint16_t>(port + 1)})});
    }
    while (!counts.ends) {
        for (Line& line : lines)
            line.ports.receive(PortPair::rtp, [&](std::span<uint8_t> packet, const Endpoint& from, ArrivalTime at) {
                // Sent back before anything is worked out, so the counting adds nothing to its
                // way, and packets too short to be counted return as well.
                line.ports.send(PortPair::rtp, from, packet);
                if (packet.size() < rtp_head_size) return;
                const uint16_t sequence = read16(&packet[2]);
                // A distance needs two packets, so the first one of a line after counting has
                // begun only sets last.
                if (counts.counts && line.last != ArrivalTime{}) {
                    const auto off = std::chrono::duration_cast<std::chrono::microseconds>(at - line.last - 20ms);
                    const auto distance = static_cast<uint64_t>(std::abs(off.count()));
                    ++counts.packets;
                    // The cast to 16 bits keeps this right where the numbers begin anew: 0 after
                    // 65535 gives 0 missing, and 13 after 10 gives 2.
                    counts.missing += static_cast<uint16_t>(sequence - line.sequence - 1);
                    counts.square_sum_us += distance * distance;
                    if (distance > counts.worst_us) counts.worst_us = static_cast<uint32_t>(distance);
                }
                // Cleared while nothing is counted, or the pause between two measurements would be
                // taken for one very late packet.
                line.last = counts.counts ? at : ArrivalTime{};
                line.sequence = sequence;
            });
        std::this_thread::sleep_for(2ms);
    }
}

// Lets what was started run, and prints its share of a core for each call.
double measure(const char* name, uint32_t calls, int seconds, Counts& counts) {
    // Lets the start of the calls pass, so that neither its processor time nor its first uneven
    // packets are measured.
    std::this_thread::sleep_for(1s);
    // Cleared while counts is still false, as the mirror adds to them from the moment it is set.
    counts.packets = counts.missing = counts.worst_us = 0;
    counts.square_sum_us = 0;
    counts.counts = true;
    const double before = processor_seconds();
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    // 2 s of processor time in 10 s with 10 calls are 100 * 2 / 10 / 10 = 2 % each. The mirror's
    // work is not in it, because it runs in another process.
    const double share = 100 * (processor_seconds() - before) / seconds / calls;
    counts.counts = false;
    const uint32_t packets = counts.packets;
    // The deviation is taken from the beat of 20 ms, not from the mean: 100, 300 and 500 us give
    // the root of 350000 / 3, about 342 us. Without packets the divisor is 1, and 0 is printed.
    std::printf(
        "%-34s %3u calls  %.3f %% of a core a call  %4ld threads  %u packets, %u missing, off the beat: sd %.0f us, "
        "worst %.1f ms\n",
        name, calls, share, entries("/proc/self/task"), packets, counts.missing.load(),
        std::sqrt(static_cast<double>(counts.square_sum_us) / std::max(packets, 1u)), counts.worst_us / 1000.0);
    // Packets come every 20 ms, so several reach each running line in this time and clear its last
    // before the caller stops the calls.
    std::this_thread::sleep_for(100ms);
    return share;
}

// The number picks the line of the mirror, so two calls that stand at the same time need different
// ones. A step that fails ends the program, as a call less would falsify the share of each.
uint32_t start_call(uint32_t number, bool is_secure, const AudioParams& sound = {}) {
    uint32_t session = 0;
    if (media::create_session(number, 0, false, &session) != done) std::abort();
    if (media::let_pass(session, media::everything) != done) std::abort();
    ChannelRecord channel;
    channel.direction = send_receive;
    channel.srtp_encrypted = is_secure;
    channel.audio_parameters = sound;
    channel.audio_parameters.remote_address = address("127.0.0.1", static_cast<uint16_t>(first_mirror + 2 * number));
    CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    // Call 3 has a key of nothing but threes. One key serves both directions, because the mirror
    // returns the packets as they were sent.
    for (uint8_t& byte : key.key) byte = static_cast<uint8_t>(number);
    if (is_secure && media::set_keys(session, media::audio, send_receive, key) != done) std::abort();
    if (media::open_channel(session, channel) != done) std::abort();
    if (media::start_channel(session, media::audio, send_receive) != done) std::abort();
    return session;
}

double engine_calls(const char* name, uint32_t calls, bool is_secure, int seconds, Counts& counts,
                    const AudioParams& sound = {}) {
    std::vector<uint32_t> sessions;
    for (uint32_t i = 0; i < calls; ++i) sessions.push_back(start_call(i, is_secure, sound));
    const double share = measure(name, calls, seconds, counts);
    uint32_t lost = 0;
    // The statistic is asked for by the session's number, so it has to be read before the session
    // is deleted.
    for (const uint32_t session : sessions) {
        AudioStatistic statistic;
        media::get_audio_statistic(session, &statistic);
        lost += statistic.receive.lost_packets;
        media::delete_session(session);
    }
    if (lost) std::printf("  the engine missed %u packets\n", lost);
    return share;
}

// What it costs to hear more than a telephone usually plays
void wider_calls(uint32_t calls, int seconds, Counts& counts) {
    for (const uint32_t rate : {16000, 24000, 48000}) {
        AudioCaps caps;
        caps.sample_rate = rate;
        media::set_audio_capabilities(caps);
        const std::string name = "engine, Opus at " + std::to_string(rate / 1000) + " kHz";
        engine_calls(name.c_str(), calls, false, seconds, counts, {.codec = &codec_named("OPUS"), .payload_type = 112});
    }
    // The capabilities hold for the engine, not for one call, so the usual rate is put back for
    // what is measured afterwards.
    AudioCaps usual;
    usual.sample_rate = usual_rate;
    media::set_audio_capabilities(usual);
}

double bare_pipelines(uint32_t calls, int seconds, Counts& counts) {
    std::vector<GstElement*> pipelines;
    for (uint32_t i = 0; i < calls; ++i) {
        // 160 samples at 8000 a second are 20 ms, and the payloader is held to the same 20,000,000
        // ns, so the mirror sees the same beat as from the engine.
        const std::string text =
            "audiotestsrc is-live=true samplesperbuffer=160 ! audio/x-raw,rate=8000,channels=1 ! mulawenc ! "
            "rtppcmupay min-ptime=20000000 max-ptime=20000000 ! udpsink name=out async=false host=127.0.0.1 port=" +
            std::to_string(first_mirror + 2 * i) +
            " udpsrc name=in port=0 caps=application/x-rtp,media=audio,clock-rate=8000,encoding-name=PCMU,payload=0 ! "
            "rtppcmudepay ! mulawdec ! fakesink sync=false async=false";
        GstElement* pipeline = gst_parse_launch(text.c_str(), nullptr);
        // Both ends share one port, as a call does.
        GstElement* in = gst_bin_get_by_name(GST_BIN(pipeline), "in");
        GstElement* out = gst_bin_get_by_name(GST_BIN(pipeline), "out");
        // udpsrc opens its socket on the way to READY, so it goes there ahead of the pipeline;
        // before that there would be no socket to hand over.
        gst_element_set_state(in, GST_STATE_READY);
        GObject* socket = nullptr;
        g_object_get(in, "used-socket", &socket, nullptr);
        // udpsrc opened the socket and closes it, so udpsink is told not to.
        g_object_set(out, "socket", socket, "close-socket", FALSE, nullptr);
        // Reading the property and looking up the elements each gave a reference, which is
        // returned here; the pipeline keeps its own.
        g_object_unref(socket);
        gst_object_unref(in);
        gst_object_unref(out);
        gst_element_set_state(pipeline, GST_STATE_PLAYING);
        pipelines.push_back(pipeline);
    }
    const double share = measure("GStreamer, send and receive only", calls, seconds, counts);
    for (GstElement* pipeline : pipelines) {
        // An element has to be back in NULL before its last reference goes.
        gst_element_set_state(pipeline, GST_STATE_NULL);
        gst_object_unref(pipeline);
    }
    return share;
}

// Nothing but a clock and a socket: as even as it gets on this machine.
void bare_timer(int seconds, Counts& counts) {
    std::atomic<bool> ends{false};
    std::thread thread([&] {
        auto ports = *PortPair::bind_in({47000, 47999});
        // 12 bytes of RTP head and 160 of sound, as many as 20 ms of G.711 take.
        std::array<uint8_t, 172> packet{};
        timespec next;
        clock_gettime(CLOCK_MONOTONIC, &next);
        for (uint16_t i = 0; !ends; ++i) {
            write_rtp_head(std::span(packet).first<rtp_head_size>(), {.sequence = i});
            ports.send(PortPair::rtp, *parse_endpoint("127.0.0.1", first_mirror), packet);
            next.tv_nsec += 20'000'000;
            // The nanoseconds have to stay below a second: 990 ms and 20 ms become one second more
            // and 10 ms.
            if (next.tv_nsec >= 1'000'000'000) ++next.tv_sec, next.tv_nsec -= 1'000'000'000;
            // Sleeps until a point in time, not for a length of time, so the time that sending
            // takes and a late waking don't add up from packet to packet.
            clock_nanosleep(CLOCK_MONOTONIC, TIMER_ABSTIME, &next, nullptr);
        }
    });
    measure("a bare timer thread", 1, seconds, counts);
    ends = true;
    thread.join();
}

// Ten calls stand while short sessions come and go beside them. The first 200 sessions let the
// engine grow to its usual size, so that the difference over the next 1000 shows what stays
// behind. The ten are not deleted here and run until the engine stops.
void thousand_sessions() {
    const auto round = [](uint32_t count) {
        for (uint32_t i = 0; i < count; ++i) {
            const uint32_t session = start_call(10 + i % 16, i % 2);
            // 25 ms are longer than the beat, so one in twenty lives long enough for sound to
            // flow. These waits are in the printed time: 50 of them and the 100 ms below make up
            // at least 1.35 ms for each of 1000 sessions.
            if (i % 20 == 0) std::this_thread::sleep_for(25ms);
            media::delete_session(session);
        }
        std::this_thread::sleep_for(100ms);
    };
    for (uint32_t i = 0; i < 10; ++i) start_call(i, false);
    round(200);
    const long memory = resident_kb(), files = entries("/proc/self/fd"), threads = entries("/proc/self/task");
    const auto start = std::chrono::steady_clock::now();
    round(1000);
    const double time = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    std::printf("1000 sessions beside 10 calls: %+ld KB, %+ld descriptors, %+ld threads, %.2f ms each\n",
                resident_kb() - memory, entries("/proc/self/fd") - files, entries("/proc/self/task") - threads,
                time / 1000);
}

}  // namespace

int main(int argc, char** argv) {  // NOLINT(bugprone-exception-escape): ends with what went wrong
    const int seconds = argc > 1 ? std::atoi(argv[1]) : 10;
    const uint32_t calls = std::min(argc > 2 ? static_cast<uint32_t>(std::atoi(argv[2])) : 10, most_calls);
    // Shared, so that both processes see the same numbers after the fork; in private memory the
    // parent would only ever read its own zeros.
    void* shared = mmap(nullptr, sizeof(Counts), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& counts = *new (shared) Counts{};
    // Forks before the engine has started threads, since a child gets only the thread that forks.
    const pid_t far_end = fork();
    if (far_end == 0) {
        mirror(counts);
        // Leaves without the exit handlers and buffered output that the child has copied from its
        // parent.
        _exit(0);
    }
    setenv("ZAN_CALL_AUDIO_IN", "tone:440", 0);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 0);
    Config config;
    config.audio.ports = PortRange{46000, 46999};
    media::configure(config);
    media::start();

    const double own = engine_calls("engine, G.711", calls, false, seconds, counts);
    const double bare = bare_pipelines(calls, seconds, counts);
    std::printf("  a call costs %.2f of a bare pipeline\n", own / bare);
    engine_calls("engine, G.711, SRTP", 24, true, seconds, counts);
    wider_calls(calls, seconds, counts);
    bare_timer(seconds, counts);
    thousand_sessions();

    media::stop();
    // Only after the last measurement, since all of them need the mirror; its loop then ends and
    // waitpid can return.
    counts.ends = true;
    waitpid(far_end, nullptr, 0);
}
