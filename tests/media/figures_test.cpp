// Loss, jitter and delay as they are measured and told.

#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

class Figures : public EngineTest {};

// A far end of bare packets, so that some of them can be left out.
TEST_F(Figures, ShowExactlyThePacketsThatWereLost) {
    // One notice each second, so that one has come by the end of the three seconds of sending.
    ASSERT_EQ(set_mos_time(1), done);
    const uint32_t session = new_session();
    auto ports = *PortPair::bind_in({43000, 43999});
    const ChannelRecord channel = channel_to(ports.port(PortPair::rtp));
    ASSERT_EQ(open_channel(session, channel), done);
    ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
    const auto target = *parse_endpoint("127.0.0.1", port_of(session));

    // Known only once the engine's first packet has come. The report below needs it, or the engine
    // couldn't tell that it is meant.
    uint32_t ssrc_of_engine = 0;
    const auto start = std::chrono::steady_clock::now();
    auto next = start;
    for (uint16_t i = 0; i < 150; ++i) {
        std::array<uint8_t, 172> packet{};
        // What this thread is late on a busy machine is no jitter of the network.
        const auto samples = (std::chrono::steady_clock::now() - start) / 125us;
        // 125 us are one sample at 8000 Hz, so a packet that leaves 30 ms late also bears a
        // timestamp 240 higher. The sequence numbers start at 65500 and pass from 65535 to 0 at
        // the 37th packet, which must not count as loss.
        write_rtp_head(
            std::span(packet).first<rtp_head_size>(),
            {.sequence = static_cast<uint16_t>(65500 + i), .timestamp = static_cast<uint32_t>(samples), .ssrc = 77});
        // Leaves out 5, 15 and so on up to 145: 15 of 150. The last packet is sent, so each gap
        // has one behind it that shows it.
        if (i % 10 != 5) ports.send(PortPair::rtp, target, packet);
        ports.receive(PortPair::rtp,
                      [&](std::span<uint8_t> bytes, auto&&...) { ssrc_of_engine = read_rtp(bytes)->ssrc; });
        if (i == 60) {  // the far end tells that a quarter of our packets got lost
            std::array<uint8_t, 512> report;
            // The lost share is told in 256ths: 64 are 25 %. A jitter of 80 samples at 8000 Hz is
            // 10 ms. Both are checked below.
            const ReportBlock block{.ssrc = ssrc_of_engine, .fraction_lost = 64, .lost = 9, .jitter = 80};
            const size_t size = write_report(report, {.ssrc = 77, .block = block}, "far");
            ports.send(PortPair::rtcp, target.with_port(static_cast<uint16_t>(target.port + 1)),
                       std::span(report).first(size));
        }
        std::this_thread::sleep_until(next += beat);
    }
    // Taken before the pause: notice() gives the newest one, and after it that might be of a
    // second in which nothing came.
    const auto mos = notice<MosValue>();  // of the last whole second
    std::this_thread::sleep_for(1100ms);
    AudioStatistic statistic;
    ASSERT_EQ(get_audio_statistic(session, &statistic), done);
    EXPECT_EQ(statistic.receive.lost_packets, 15);
    EXPECT_EQ(statistic.receive.packets, 135);
    EXPECT_NEAR(statistic.receive.net_loss, 10, 1) << "of the last seconds";
    EXPECT_LT(statistic.receive.jitter, 5);
    EXPECT_EQ(statistic.send.lost_packets, 9);
    EXPECT_EQ(statistic.send.loss, 25);
    EXPECT_EQ(statistic.send.jitter, 10);
    EXPECT_STREQ(statistic.encode_protocol.data(), "PCMU");

    ASSERT_TRUE(mos);
    EXPECT_EQ(mos->session, session);
    EXPECT_GT(mos->mos, 2000);
    EXPECT_LT(mos->mos, 4000) << "10 % loss is heard";
    EXPECT_TRUE(notice<AudioNetwork>());
    EXPECT_EQ(notice<SessionCodec>()->name, "PCMU");
}

TEST_F(Figures, ReportEachOtherTheWayBetweenTwoEnds) {
    FarEnd bob({}, 1000);
    const uint32_t session = call(bob);
    StreamFigures send;
    // Waits for the engine's first report, eight seconds at most; without one, the zero losses
    // below would prove nothing.
    for (int i = 0; i < 80 && bob.stream().counters().reports_about_us == 0; ++i) std::this_thread::sleep_for(100ms);
    const StreamCounters far = bob.stream().counters();
    EXPECT_GT(far.reports_about_us, 0);
    EXPECT_EQ(far.far_lost_packets, 0);
    AudioStatistic statistic;
    ASSERT_EQ(get_audio_statistic(session, &statistic), done);
    // 8000 samples a second of 8 bits each, without the heads of the packets.
    EXPECT_NEAR(statistic.send.bit_rate, 64, 8);
    EXPECT_NEAR(statistic.receive.bit_rate, 64, 8);
    EXPECT_LT(statistic.send.delay, 5);
}

TEST(Quality, CountsEverySecondSinceItWasAskedFor) {
    Quality quality;
    Quality::Sample sample;
    // The counters are totals that only grow, as those of a stream do, so Quality has to find out
    // itself what each second added.
    const auto second = [&](uint32_t lost) {
        sample.counters.expected_packets += 50;
        sample.counters.lost_packets += lost;
        sample.at += 1s;
        quality.second(sample, nullptr, &codec_named("G711U"), {});
    };
    // 15 of 50 are 30 %. Four such seconds and one without loss make 60 of 250, which is 24 %.
    for (const uint32_t lost : {15, 15, 15, 15, 0}) second(lost);
    EXPECT_LT(quality.mos_since_asked(), 3) << "most of the time nobody was understood";
    EXPECT_FLOAT_EQ(quality.means_since_asked().net_loss, 24);
    second(0);
    // The count began anew when it was asked for above, so only the one clean second is in it.
    // means() goes on from the start: 60 of 300 are 20 %.
    EXPECT_GT(quality.mos_since_asked(), 4);
    EXPECT_FLOAT_EQ(quality.means_since_asked().net_loss, 0);
    EXPECT_FLOAT_EQ(quality.means().net_loss, 20) << "so far";
}

// Against the first line, each of the others changes either the loss or the delay alone, so a
// failure shows which of them is weighed wrongly.
TEST(OpinionScore, FallsWithLossAndDelay) {
    const Codec& telephone = codec_named("G711U");
    EXPECT_NEAR(opinion_score(telephone, 0, 60), 4.4, 0.1);
    EXPECT_NEAR(opinion_score(telephone, 5, 60), 3.9, 0.4);
    EXPECT_LT(opinion_score(telephone, 20, 60), 3);
    EXPECT_LT(opinion_score(telephone, 0, 600), 3.2);
}

}  // namespace zan::media
