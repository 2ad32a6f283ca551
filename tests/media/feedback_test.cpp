// What a receiver of pictures asks their sender for, and a stream that is served as its packets come.

#include <gtest/gtest.h>

#include <future>

#include "platform/media/rtp/stream_driver.h"
#include "support/clocks.h"

namespace zan::media {

using namespace std::chrono_literals;

// Each wish is written into a report, compared byte by byte and read back. The missing packets run
// across the end of the numbers: 14 is 16 after 65534, as far as one entry reaches, so 15, which
// is 17 after it, needs a second entry.
TEST(Wishes, TravelAsEveryoneWritesThem) {
    constexpr uint32_t we = 0x01020304, they = 0xa1a2a3a4;
    struct {
        const char* name;
        Wishes wishes;
        std::vector<uint8_t> bytes;
    } const cases[] = {
        {"picture loss", {.ssrc = they, .picture_lost = true}, {0x81, 206, 0, 2, 1, 2, 3, 4, 0xa1, 0xa2, 0xa3, 0xa4}},
        {"full picture, the seventh request",
         {.ssrc = they, .picture_request = 7},
         {0x84, 206, 0, 4, 1, 2, 3, 4, 0, 0, 0, 0, 0xa1, 0xa2, 0xa3, 0xa4, 7, 0, 0, 0}},
        {"packets 65534, 65535, 14 and 15",
         {.ssrc = they, .missing_packets = {65534, 65535, 14, 15}},
         {0x81, 205, 0, 4, 1, 2, 3, 4, 0xa1, 0xa2, 0xa3, 0xa4, 0xff, 0xfe, 0x80, 0x01, 0, 15, 0, 0}},
        // 512000 = 128000 * 2^2
        {"at most 512 kbit/s", {.ssrc = they, .most_kbits = 512}, {0x83, 205,  0,    4,    1,    2,    3,    4, 0, 0, 0,
                                                                   0,    0xa1, 0xa2, 0xa3, 0xa4, 0x0b, 0xe8, 0, 40}},
        {"64 kbit/s are kept to",
         {.ssrc = they, .granted_kbits = 64},
         {0x84, 205, 0, 4, 1, 2, 3, 4, 0, 0, 0, 0, 0xa1, 0xa2, 0xa3, 0xa4, 0x01, 0xf4, 0, 40}},
        // 300000 = 150000 * 2
        {"300 kbit/s get through",
         {.ssrc = they, .carried_kbits = 300},
         {0x8f, 206, 0, 5, 1, 2, 3, 4, 0, 0, 0, 0, 'R', 'E', 'M', 'B', 1, 0x06, 0x49, 0xf0, 0xa1, 0xa2, 0xa3, 0xa4}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        std::array<uint8_t, 512> packet;
        const size_t size = write_report(packet, {.ssrc = we, .wishes = one.wishes}, "we");
        // Also guards the subtraction below, which would wrap around if the packet were shorter
        // than the bytes expected.
        ASSERT_GT(size, one.bytes.size());
        EXPECT_EQ(packet[1], 201) << "a report comes first";
        // The wishes stand at the end, behind the report and the name, so the tail is compared and
        // the part before may have any length.
        EXPECT_EQ(std::vector<uint8_t>(&packet[size - one.bytes.size()], &packet[size]), one.bytes);

        // Read as the one the wishes are meant for, so all of them have to come back, and those
        // that weren't made have to stay empty.
        const auto read = read_report(std::span(packet).first(size), they);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->ssrc, we);
        EXPECT_EQ(read->wishes.picture_lost, one.wishes.picture_lost);
        EXPECT_EQ(read->wishes.picture_request, one.wishes.picture_request);
        EXPECT_EQ(read->wishes.missing_packets, one.wishes.missing_packets);
        EXPECT_EQ(read->wishes.most_kbits, one.wishes.most_kbits);
        EXPECT_EQ(read->wishes.granted_kbits, one.wishes.granted_kbits);
        EXPECT_EQ(read->wishes.carried_kbits, one.wishes.carried_kbits);

        // The same packet read by someone else, whose number is 5: it is still a valid report, but
        // neither the request for a picture nor the missing packets concern him.
        const auto to_another = read_report(std::span(packet).first(size), 5);
        EXPECT_FALSE(to_another->wishes.picture_lost || to_another->wishes.picture_request ||
                     !to_another->wishes.missing_packets.empty());
    }
}

// The other end is made of bare packets.
class Pictures : public testing::Test {
protected:
    // What stream_ sends arrives at ports_, where the test looks at the bare bytes. Only the last
    // 16 packets are kept for sending again, which the tests below count on.
    Pictures() {
        stream_->send_to(here(PortPair::rtp), here(PortPair::rtcp));
        stream_->set_clock_rate(90000);
        stream_->keep_sent(16);
    }

    Endpoint here(PortPair::Part part) const { return *parse_endpoint("127.0.0.1", ports_.port(part)); }
    // The assertion leaves only this method when it fails; the test itself goes on.
    void tell(PortPair::Part part, std::span<const uint8_t> packet) {
        ASSERT_TRUE(ports_.send(part, *parse_endpoint("127.0.0.1", stream_->port(part)), packet));
    }
    void tell(const Report& report) {
        std::array<uint8_t, 512> packet;
        tell(PortPair::rtcp, std::span(packet).first(write_report(packet, report, "they")));
    }
    // Takes away what has come so far: a second call shows only what came after the first. The
    // bytes are copied, so that packets can still be compared later.
    std::vector<std::vector<uint8_t>> arrived(PortPair::Part part) {
        std::vector<std::vector<uint8_t>> packets;
        ports_.receive(part,
                       [&](std::span<uint8_t> bytes, auto&&...) { packets.emplace_back(bytes.begin(), bytes.end()); });
        return packets;
    }

    PortPair ports_ = *PortPair::bind_in({43000, 43999});
    const std::shared_ptr<RtpStream> stream_ = std::make_shared<RtpStream>(*PortPair::bind_in({43000, 43999}));
};

TEST_F(Pictures, AreSentAnewAndPacketsAgainWhenTheFarEndMissesThem) {
    const uint8_t payload[] = {1, 2, 3};
    // Twenty are sent and sixteen kept, so those with index 0 to 3 are forgotten and 4 to 19 can
    // still be had.
    for (uint32_t i = 0; i < 20; ++i) ASSERT_TRUE(stream_->send(96, 3000 * i, true, payload));
    const auto sent = arrived(PortPair::rtp);
    ASSERT_EQ(sent.size(), 20);
    // In the head of an RTP packet the sequence number stands at byte 2, the timestamp at byte 4
    // and the SSRC at byte 8. The first number isn't known beforehand, so it is read from what was
    // sent.
    const uint32_t ssrc = read32(&sent[0][8]);
    const auto number = [&](size_t i) { return read16(&sent[i][2]); };

    tell({.ssrc = 9, .wishes = {.ssrc = ssrc, .missing_packets = {number(1), number(17), number(18)}}});
    // Reports that have come are read here, and what they ask for is sent within the same call.
    // Without it the wish would just lie in the socket.
    stream_->exchange_reports();
    EXPECT_EQ(arrived(PortPair::rtp), (std::vector{sent[17], sent[18]})) << "the first is too old";
    EXPECT_FALSE(stream_->take_picture_request());

    // The order comes twice, in case one gets lost.
    for (int i = 0; i < 2; ++i) tell({.ssrc = 9, .wishes = {.ssrc = ssrc, .picture_request = 3}});
    // Both copies are read in one go and make one request, since they carry the same number.
    // Taking the request clears it.
    stream_->exchange_reports();
    EXPECT_TRUE(stream_->take_picture_request());
    // Number 3 has been served already, so a copy that comes late mustn't cost another full
    // picture.
    tell({.ssrc = 9, .wishes = {.ssrc = ssrc, .picture_request = 3}});
    stream_->exchange_reports();
    EXPECT_FALSE(stream_->take_picture_request());
    // A lost picture is told without a number, so there is nothing to recognise a repetition by:
    // it counts although an order was served just before.
    tell({.ssrc = 9, .wishes = {.ssrc = ssrc, .picture_lost = true}});
    stream_->exchange_reports();
    EXPECT_TRUE(stream_->take_picture_request());
}

// A packet that was handed out is blocked until has_left_again tells when it really left, here at
// 30 ms. A request of 29 ms is older than that and gets nothing; one of 31 ms is newer, so the
// second copy is missing as well.
TEST(SentPackets, LeaveAgainOnceForWhoAsksTwice) {
    SentPackets sent;
    sent.keep(4);
    // Twelve bytes of head with the sequence number 7, and two of payload.
    const std::array<uint8_t, 14> packet{0x80, 96, 0, 7};
    sent.add(packet, 0);
    EXPECT_FALSE(sent.again(7, 10ms).packet.empty());
    EXPECT_TRUE(sent.again(7, 20ms).packet.empty()) << "it waits to leave";
    sent.has_left_again(7, 30ms);
    EXPECT_TRUE(sent.again(7, 29ms).packet.empty()) << "it is on its way";
    EXPECT_FALSE(sent.again(7, 31ms).packet.empty()) << "it got lost, too";
}

// Some far ends count each packet that comes, others each that was missing until the end.
TEST_F(Pictures, AreSentTwiceAndTheirLossesCountedWhoeverCounts) {
    stream_->send_copies(1);
    // The far end tells its losses as a total since the beginning, so the second round is judged
    // by the difference from the first.
    const auto send_and_hear = [&](int32_t lost) {
        for (uint32_t i = 0; i < 10; ++i) ASSERT_TRUE(stream_->send(96, 3000 * i, true, std::array<uint8_t, 2>{1, 2}));
        const auto sent = arrived(PortPair::rtp);
        ASSERT_EQ(sent.size(), 20);
        // A copy follows its packet directly and is the same to the last byte, sequence number
        // included.
        for (size_t i = 0; i < sent.size(); i += 2) EXPECT_EQ(sent[i], sent[i + 1]);
        tell({.ssrc = 9, .block = ReportBlock{.ssrc = read32(&sent[0][8]), .lost = lost}});
        stream_->exchange_reports();
    };
    send_and_hear(1);
    EXPECT_EQ(stream_->counters().far_lost_packets, 1);
    EXPECT_FALSE(stream_->counters().far_counts_copies);
    // The total falls from 1 to -7, by 8. Ten copies came on top of the ten packets, so 10 - 8 = 2
    // were lost this time, and 1 + 2 = 3 in all. A total below zero is possible only where copies
    // are counted.
    send_and_hear(-7);  // ten more than were sent have come, but for two
    EXPECT_EQ(stream_->counters().far_lost_packets, 3);
    EXPECT_TRUE(stream_->counters().far_counts_copies);

    constexpr bool matters_more = true;
    // What matters more gets one copy beyond the usual one: three packets instead of two.
    ASSERT_TRUE(stream_->send(96, 0, true, std::array<uint8_t, 2>{1, 2}, matters_more));
    EXPECT_EQ(arrived(PortPair::rtp).size(), 3);
}

// There some far ends would miss thousands, and show nothing for ten seconds.
TEST_F(Pictures, AreSentOnceWhenTheirNumbersHaveJustBegunAnew) {
    const auto send = [&] { return stream_->send(96, 0, true, std::array<uint8_t, 2>{1, 2}); };
    ASSERT_TRUE(send());
    // Uses up the numbers until 65535 has been sent, so that the next is 0. Had the first been
    // 65533, two more would be sent here. Whether they arrive doesn't matter.
    for (int number = read16(&arrived(PortPair::rtp).at(0)[2]); number < 0xffff; ++number) send();
    // Empties the socket until nothing is left, so that below only the packet with number 0 is
    // counted.
    while (!arrived(PortPair::rtp).empty()) {
    }
    // Asked for only now, so the many packets above leave once each. The one that follows would
    // have a copy if its number weren't 0.
    stream_->send_copies(1);
    ASSERT_TRUE(send());
    const auto sent = arrived(PortPair::rtp);
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(read16(&sent[0][2]), 0);
}

TEST_F(Pictures, ComeAgainAsAStreamOfTheirOwn) {
    // Replaces the plain way of sending again that the fixture has set: what is sent anew now
    // leaves as payload type 97, and the far end has to turn it back into 96.
    stream_->keep_sent(16, 97);
    RtpStream far_end(*PortPair::bind_in({43000, 43999}));
    far_end.expect_resent({{97, 96}});
    CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    // Both ends use one key in both directions, so it needn't be told apart whose it is.
    for (RtpStream* stream : {stream_.get(), &far_end})
        for (const Direction direction : {send, receive}) {
            stream->set_secure(direction, true);
            ASSERT_TRUE(stream->set_key(direction, key));
        }
    // Neither end can be told the other's ports before both are bound. For stream_ this replaces
    // the address of the bare ports.
    const auto meet = [](RtpStream& one, const RtpStream& other) {
        one.send_to(*parse_endpoint("127.0.0.1", other.port(PortPair::rtp)),
                    *parse_endpoint("127.0.0.1", other.port(PortPair::rtcp)));
    };
    meet(*stream_, far_end);
    meet(far_end, *stream_);

    std::vector<RtpPacket> got;
    const auto read = [&] {
        got.clear();
        far_end.receive(no_event_type, [&](const RtpPacket& packet, auto&&...) {
            got.push_back(packet);
            // Compared in here, while the bytes are at hand; afterwards only the fields of the
            // head are looked at. It holds for the packet sent again, too, whose payload must come
            // without any wrapping.
            EXPECT_EQ(std::vector(packet.payload.begin(), packet.payload.end()), (std::vector<uint8_t>{1, 2, 3}));
        });
        return got.size();
    };
    // Only the middle one bears the marker, and it is the one asked for again, so a marker that
    // gets lost on the way would be noticed.
    for (uint32_t i = 0; i < 3; ++i) ASSERT_TRUE(stream_->send(96, 3000 * i, i == 1, std::array<uint8_t, 3>{1, 2, 3}));
    ASSERT_EQ(read(), 3);
    const RtpPacket second = got[1];
    ASSERT_TRUE(far_end.ask_for_packets(std::array{second.sequence}));
    // Reads the far end's request and sends the packet again. The far end has to read once more to
    // get it.
    stream_->exchange_reports();
    ASSERT_EQ(read(), 1);
    EXPECT_EQ(std::tuple(got[0].payload_type, got[0].sequence, got[0].timestamp, got[0].marker, got[0].ssrc),
              std::tuple(second.payload_type, second.sequence, second.timestamp, second.marker, second.ssrc));
    // Three and not four: a packet sent again doesn't count as received, or the loss would look
    // smaller than it is.
    EXPECT_EQ(far_end.counters().received_packets, 3) << "the line is as bad as it is";
}

TEST_F(Pictures, AreWholeThoughSecretPacketsGetLost) {
    constexpr CorrectionTypes types{.payload_type = 120, .wrapped_as = 121};
    stream_->correct(types, 0, 64);
    RtpStream far_end(*PortPair::bind_in({43000, 43999}));
    far_end.expect_corrections(types);
    far_end.send_to(here(PortPair::rtp), here(PortPair::rtcp));
    const CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    stream_->set_secure(send, true);
    far_end.set_secure(receive, true);
    ASSERT_TRUE(stream_->set_key(send, key) && far_end.set_key(receive, key));

    // Four packets of one picture, the last with the marker. The payload begins with the index, by
    // which they are told apart below.
    for (uint8_t i = 0; i < 4; ++i) ASSERT_TRUE(stream_->send(96, 3000, i == 3, std::array<uint8_t, 2>{i, 7}));
    const auto sent = arrived(PortPair::rtp);
    // The fifth is the correction, made from the four before it.
    ASSERT_EQ(sent.size(), 5);
    // The packets are carried on by hand and the one with index 2 is left out.
    for (const size_t one : {0, 1, 3, 4})
        ASSERT_TRUE(ports_.send(PortPair::rtp, *parse_endpoint("127.0.0.1", far_end.port(PortPair::rtp)), sent[one]));
    std::string got;
    far_end.receive(no_event_type, [&](const RtpPacket& packet, auto&&...) {
        // The correction has another payload type and is passed over here. The marker is written
        // as "!" in place of the blank, so "0 1 3!2 " means that packet 2 comes last, made anew
        // once the correction is there.
        if (packet.payload_type == 96) got += std::to_string(packet.payload[0]) + (packet.marker ? "!" : " ");
    });
    EXPECT_EQ(got, "0 1 3!2 ");
}

TEST_F(Pictures, LeaveBitByBitAndNotAtAllOnceTheyAreStopped) {
    constexpr uint32_t kbits = 800;
    constexpr size_t count = 40, bytes = 1000;  // 400 ms
    // 800 kbit/s are 100 bytes a millisecond: 1000 bytes take 10 ms, and 40 packets 400 ms. From
    // here on send() only queues, and the thread in send_waiting() lets the packets go.
    stream_->pace(kbits);
    std::jthread sending([&] { stream_->send_waiting(); });
    const auto begin = std::chrono::steady_clock::now();
    for (size_t i = 0; i < count; ++i) stream_->send(96, 3000, i + 1 == count, std::vector<uint8_t>(bytes));
    EXPECT_GT(stream_->wait(), 300ms);
    size_t came = 0, most = 0;
    while (came < count / 2) {
        came += arrived(PortPair::rtp).size();
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - begin;
        // What may have left by now: 800 * 125 = 100000 bytes a second are 100 packets, so after
        // 0.1 s ten, and two to spare. The time is taken after the packets were counted, so the
        // limit is never too low for them.
        most = static_cast<size_t>(passed.count() * kbits * 125 / bytes) + 2;
        ASSERT_LE(came, most);
        ASSERT_LT(passed, 5s);
        std::this_thread::sleep_for(1ms);
    }
    // The user holds, or hangs up.
    stream_->pace(0);
    // Pacing with 0 makes send_waiting() return. Only after the join is it certain that no further
    // packet leaves while the rest is counted.
    sending.join();
    came += arrived(PortPair::rtp).size();
    EXPECT_LT(came, count);
    std::this_thread::sleep_for(50ms);
    // What was still waiting is dropped, not sent late.
    EXPECT_EQ(arrived(PortPair::rtp).size(), 0);
    EXPECT_TRUE(stream_->send(96, 6000, true, std::vector<uint8_t>(bytes)));
    EXPECT_EQ(arrived(PortPair::rtp).size(), 1) << "at once, as sound does";
}

TEST_F(Pictures, MakeWayForAWholeOneWhereTheLineHasBecomeNarrow) {
    constexpr uint32_t old_ones = 3000, whole = 6000;
    stream_->pace(80);
    std::jthread sending([&] { stream_->send_waiting(); });
    // 80 kbit/s are 10 bytes a millisecond, so each packet takes 100 ms. Nearly all of them still
    // wait when drop_waiting() is called.
    for (int i = 0; i < 40; ++i) stream_->send(96, old_ones, false, std::vector<uint8_t>(1000));  // four seconds
    stream_->drop_waiting();
    stream_->send(96, whole, true, std::vector<uint8_t>(1000));
    // Without the drop it would be about four seconds, and the new picture would come behind all
    // the old ones.
    EXPECT_LT(stream_->wait(), 500ms);
    std::vector<std::vector<uint8_t>> came;
    // Looks for one second at most, and stops as soon as the newest packet bears the timestamp of
    // the whole picture.
    for (int i = 0; i < 100 && (came.empty() || read32(&came.back()[4]) != whole); ++i) {
        std::this_thread::sleep_for(10ms);
        std::ranges::move(arrived(PortPair::rtp), std::back_inserter(came));
    }
    ASSERT_FALSE(came.empty());
    EXPECT_LT(came.size(), 10);
    EXPECT_EQ(read32(&came.back()[4]), whole);
    // Lets send_waiting() return; the jthread, which joins when the test ends, would wait for it
    // forever.
    stream_->pace(0);
}

// No picture is sent here, so the single packet is the one that keeps the way open. After the
// clock went back an hour it must not wait an hour and 20 s; the third call comes too early for
// another.
TEST_F(Pictures, KeepTheirWayOpenAlsoAfterTheClockWasSetBack) {
    stream_->set_keep_alive(20s);
    stream_->exchange_reports();
    EXPECT_EQ(arrived(PortPair::rtp).size(), 1);
    test::time_of_day_is_changed(-1h);
    stream_->exchange_reports();
    EXPECT_EQ(arrived(PortPair::rtp).size(), 1);
    stream_->exchange_reports();
    EXPECT_EQ(arrived(PortPair::rtp).size(), 0);
}

TEST_F(Pictures, AreReadAsTheyComeAndAskedForAtOnce) {
    std::promise<uint16_t> first;
    std::atomic<bool> knows_clock{false};
    // One moment for both the sender's report and the question for the age, so that the result
    // doesn't depend on how long the test takes.
    const ArrivalTime now = wall_clock();
    {
        const StreamDriver driver(stream_, [&](RtpStream& stream) {
            // The promise can be kept only once, a second set_value would throw: the test may send
            // just one RTP packet while the driver runs.
            stream.receive(no_event_type,
                           [&](const RtpPacket& packet, auto&&...) { first.set_value(packet.sequence); });
            stream.exchange_reports();
            knows_clock = stream.age_of(0, wall_clock()).has_value();
            return 100ms;
        });
        // Gives the driver time to be waiting already when the packet comes.
        std::this_thread::sleep_for(30ms);
        std::array<uint8_t, 20> packet{};
        write_rtp_head(std::span(packet).first<rtp_head_size>(), {.sequence = 500, .ssrc = 77});
        tell(PortPair::rtp, packet);
        auto arrival = first.get_future();
        ASSERT_EQ(arrival.wait_for(2s), std::future_status::ready);
        EXPECT_EQ(arrival.get(), 500);

        tell({.ssrc = 77, .sender = SenderInfo{.ntp = ntp_time(now.count()), .timestamp = 4500}});
        for (int i = 0; i < 200 && !knows_clock; ++i) std::this_thread::sleep_for(10ms);
    }
    // The report ties timestamp 4500 to this moment. 90000 ticks less are one second earlier, and
    // the question is put 250 ms later: 1.25 s.
    const auto age = stream_->age_of(4500 - 90000, now + 250ms);
    ASSERT_TRUE(age);
    EXPECT_NEAR(std::chrono::duration<double>(*age).count(), 1.25, 0.001);

    // Throws away the reports sent while the driver ran, so that just the two requests are
    // counted.
    arrived(PortPair::rtcp);
    EXPECT_TRUE(stream_->ask_for_picture(PictureRequest::order));
    EXPECT_TRUE(stream_->ask_for_packets(std::array<uint16_t, 1>{501}));
    // Nobody has called exchange_reports() since: each request left by itself, at once, in a
    // packet of its own.
    const auto asked = arrived(PortPair::rtcp);
    ASSERT_EQ(asked.size(), 2);
    EXPECT_EQ(read_report(asked[0], 77)->wishes.picture_request, 1);
    EXPECT_EQ(read_report(asked[1], 77)->wishes.missing_packets, std::vector<uint16_t>{501});
}

}  // namespace zan::media
