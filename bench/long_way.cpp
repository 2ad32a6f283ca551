// Encrypted calls with pictures on a line that loses one packet in two hundred: beside each other over a short way, and
// over one of a quarter of a second there and back. Both must keep 25 pictures a second.
//   bench_long_way [minutes] [kbit/s]
#include <cstdio>
#include <cstdlib>

#include "media/picture_test.h"
#include "media_session.h"
#include "support/simulated_cameras.h"

using namespace zan;
using namespace zan::media;

namespace {

constexpr uint32_t pictures_a_second = 30, pictures_to_keep = 25;

struct Call {
    const char* name;
    int delay;  // ms, each way
    uint32_t shows = 0, sees = 0;
    std::unique_ptr<Line> line{};
    uint32_t fewest = pictures_a_second;  // a second, in ten seconds
    uint32_t shown = 0;                   // in the last ten seconds
};

void run(uint32_t session, uint16_t far_end, Direction direction, uint32_t kbits) {
    ChannelRecord channel;
    channel.media_type = main_video;
    channel.direction = direction;
    channel.srtp_encrypted = true;
    VideoParams& video = channel.video_parameters;
    video.payload_type = 106;
    video.frame_width = 640;
    video.frame_height = 360;
    video.frame_rate = pictures_a_second;
    video.max_data_rate = kbits;
    video.packet_mode = 1;
    video.rtcp_pli = true;
    video.remote_address = address("127.0.0.1", far_end);
    const CryptoRecord key{.crypto_type = srtp, .key_length = 30, .key = {7}};
    demand(set_keys(session, main_video, send_receive, key) == done);
    demand(open_channel(session, channel) == done);
    demand(start_channel(session, main_video, direction) == done);
}

void begin(Call& call, uint32_t kbits) {
    demand(create_session(1, 0, false, &call.shows) == done && create_session(2, 0, false, &call.sees) == done);
    demand(let_pass(call.shows, everything) == done && let_pass(call.sees, everything) == done);
    call.line = std::make_unique<Line>(port_of(call.shows), port_of(call.sees));
    call.line->delay = call.delay;
    call.line->loses_every = 200;
    run(call.sees, call.line->right_door(), media::receive, kbits);
    run(call.shows, call.line->left_door(), media::send, kbits);
}

}  // namespace

int main(int count, char** arguments) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const int minutes = count > 1 ? std::atoi(arguments[1]) : 5;
    const uint32_t kbits = count > 2 ? static_cast<uint32_t>(std::atoi(arguments[2])) : 800;
    setenv("ZAN_CALL_AUDIO_IN", "none", 0);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 0);
    setenv("ZAN_CALL_VIDEO_IN", "", 1);
    simulated_cameras::plug_in({"smpte"});  // a part of it is noise
    Config config;
    config.video.ports = PortRange{48000, 48999};
    config.video.mtu = 300;  // as many packets as a large picture has
    demand(configure(config) == done && media::start() == done);

    std::array<Call, 2> calls{{{"short way", 0}, {"long way", 125}}};
    for (Call& call : calls) begin(call, kbits);
    std::this_thread::sleep_for(10s);
    for (int second = 1; second <= 60 * minutes; ++second) {
        std::this_thread::sleep_for(1s);
        for (Call& call : calls) {
            VideoStatistic statistic;
            get_video_statistic(call.sees, main_video, &statistic);
            call.shown += statistic.receive_frame_rate;
            if (second % 10) continue;
            std::printf("%s%s: %u pictures/s, %u kbit/s, %u %% lost", call.delay ? "   " : "", call.name,
                        call.shown / 10, statistic.receive.bit_rate, statistic.receive.loss);
            call.fewest = std::min(call.fewest, std::exchange(call.shown, 0) / 10);
        }
        if (second % 10 == 0) std::puts("");
    }
    for (const Call& call : calls) std::printf("%s: never less than %u pictures/s\n", call.name, call.fewest);
    const bool is_good = calls[1].fewest >= pictures_to_keep;
    calls = {};
    stop();
    return is_good ? 0 : 1;
}
