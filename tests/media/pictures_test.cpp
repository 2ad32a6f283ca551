// Two ends see each other: what arrives is compared by its colours and by a mark that moves.

#include <deque>

#include "media/picture_test.h"
#include "platform/media/engine.h"
#include "platform/media/picture/shared_screen.h"
#include "support/camera_picture.h"

namespace zan::media {

namespace {

using Clock = std::chrono::steady_clock;

// Our own pictures, and when they were taken
std::mutex taken_mutex;
std::deque<std::pair<Clock::time_point, Shown>> taken;

void note_taken(uint32_t width, uint32_t height, const uint8_t* i420, uint32_t length) {
    const std::lock_guard lock(taken_mutex);
    taken.push_back({Clock::now(), {width, height, {i420, i420 + length}}});
    // At 25 pictures a second this is the last second. A picture that takes longer to arrive can't
    // be found again by age_of.
    if (taken.size() > 25) taken.pop_front();
}

// From the moment when this picture was taken until now
std::chrono::milliseconds age_of(const Shown& shown) {
    // Read before the search, so that the time spent on comparing marks isn't added to the age.
    const auto now = Clock::now();
    // Looking for the mark takes its time: the camera mustn't wait for it.
    const auto recent = [] {
        const std::lock_guard lock(taken_mutex);
        return taken;
    }();
    const auto [x, y] = shown.mark();
    // Finds our own picture whose ball is nearest to the one shown. Coding changes the pixels a
    // little, so the positions needn't be equal. With equal distances the oldest wins. There must
    // be at least one picture in recent, as the result is dereferenced.
    const auto same = std::ranges::min_element(recent, {}, [x = x, y = y](const auto& one) {
        const auto mark = one.second.mark();
        return std::hypot(mark.first - x, mark.second - y);
    });
    return std::chrono::duration_cast<std::chrono::milliseconds>(now - same->first);
}

}  // namespace

// One session sends and another receives, both in the same engine. The ports are asked for before
// the channels open, because each side has to name the other's. The receiver runs first, so that
// it's there for the first picture.
TEST_F(PictureTest, ReachTheFarEndWithTheirColoursAndMove) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));

    const Shown first = wait_for(shows_ball);
    ASSERT_EQ(first.width, 640);
    EXPECT_EQ(first.height, 360);
    EXPECT_TRUE(wait_for([&](const Shown& later) {
                    const auto [x, y] = later.mark();
                    // A ball that moved by 20 and 25 pixels is about 32 away, which is enough. A
                    // picture without a ball is left out first, as its mark of -1, -1 would look
                    // like a long way.
                    return x >= 0 && std::hypot(x - first.mark().first, y - first.mark().second) > 30;
                }).width);

    const auto size = notice<VideoFrameSize>();
    ASSERT_TRUE(size);
    EXPECT_EQ(std::tuple(size->session, size->width, size->height), std::tuple(sees, 640, 360));
    // The first of them is told each time that they begin.
    for (const long times : {1, 2}) {
        // Waits up to 3 s for the notice. The pause further down then gives a surplus one time to
        // show itself before the exact count is compared.
        for (int i = 0; i < 300 && count_notices<VideoDecoded>() < times; ++i) std::this_thread::sleep_for(10ms);
        ASSERT_EQ(freeze_decoder(sees, false), done);  // any other change is no new beginning
        std::this_thread::sleep_for(300ms);
        EXPECT_EQ(count_notices<VideoDecoded>(), times);
        // Stopping and starting is what makes a new beginning: the second round expects exactly
        // one notice more than the first.
        ASSERT_EQ(stop_channel(sees, main_video, media::receive), done);
        ASSERT_EQ(start_channel(sees, main_video, media::receive), done);
    }
}

// Both ends send to a port pair held by the test, which looks at each packet before handing it on.
// So the rules for packet mode 0 are checked on the wire and not only by whether the decoder
// copes.
TEST_F(PictureTest, TravelWithoutPiecesWhereTheFarEndCantJoinThem) {
    const uint32_t shows = new_session(), sees = new_session();
    PortPair between = *PortPair::bind_in({43000, 43999});
    const uint16_t port = between.port(PortPair::rtp);
    ChannelRecord channel = video_to(port, media::send);
    constexpr uint32_t slice_size = 500;
    channel.video_parameters.packet_mode = 0;
    // Without joining at the far end, each slice has to fit a packet by itself, so the encoder
    // must keep to this size.
    channel.video_parameters.slice_size = slice_size;
    run(sees, video_to(port, media::receive));
    run(shows, channel);

    const Endpoint eyes = *parse_endpoint("127.0.0.1", picture_port(sees));
    uint32_t pictures = 0;
    const auto end = Clock::now() + 10s;
    // Goes on until more than 25 pictures have passed and the ball is seen, but for 10 s at most.
    // The expectation after the loop decides, since running out of time ends it as well.
    while (Clock::now() < end && !(pictures > 25 && shows_ball(newest_shown()))) {
        between.receive(PortPair::rtp, [&](std::span<uint8_t> bytes, const Endpoint&, ArrivalTime) {
            const auto packet = read_rtp(bytes);
            if (!packet || packet->payload.empty()) return;
            // The low five bits of the first payload byte are the H.264 unit type. From 24 on they
            // stand for packets that join several units or carry a fragment of one, and neither
            // may appear here.
            constexpr uint8_t type_bits = 0x1f, several = 24;
            EXPECT_LT(packet->payload[0] & type_bits, several);
            EXPECT_LE(packet->payload.size(), slice_size);
            // The marker is set on the last packet of a picture, so adding it counts pictures and
            // not packets.
            pictures += packet->marker;
            between.send(PortPair::rtp, eyes, bytes);
        });
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_TRUE(shows_ball(newest_shown()));
}

// Sends 640x360, 320x180 and 160x90 in turn. The receiving channel is always set up for 640x360,
// so it has to take the size from the stream itself.
TEST_F(PictureTest, OfOneCameraLeaveInEverySize) {
    for (const uint32_t part : {1u, 2u, 4u}) {
        const uint32_t shows = new_session(), sees = new_session();
        ChannelRecord channel = video_to(picture_port(sees), media::send);
        channel.video_parameters.frame_width = 640 / part;
        channel.video_parameters.frame_height = 360 / part;
        run(sees, video_to(picture_port(shows), media::receive));
        run(shows, channel);
        // The width is part of the condition because the sessions of earlier rounds are still
        // running and show their pictures through the same callback.
        EXPECT_TRUE(wait_for([&](const Shown& any) { return any.width == 640 / part && shows_ball(any); }).width)
            << part;
    }
}

// Asks for a new picture about every 10 ms for 3 s, so up to 300 times. The sender has to answer
// some of these requests but not each, or the stream would consist of large key frames.
TEST_F(PictureTest, AreNotAllKeyFramesForWhoAsksAllTheTime) {
    const uint32_t shows = new_session();
    RtpStream asks(*PortPair::bind_in({43000, 43999}));
    const auto there = [&](PortPair::Part part) {
        return *parse_endpoint("127.0.0.1", static_cast<uint16_t>(picture_port(shows) + part));
    };
    asks.send_to(there(PortPair::rtp), there(PortPair::rtcp));
    run(shows, video_to(asks.port(PortPair::rtp), media::send));
    int pictures = 0, key_frames = 0;
    for (const auto end = std::chrono::steady_clock::now() + 3s; std::chrono::steady_clock::now() < end;) {
        asks.receive(no_event_type, [&](const RtpPacket& packet, auto&&...) {
            // A sequence set goes out with a key frame, so counting the sets counts the key frames
            // without decoding anything.
            constexpr uint8_t type_bits = 0x1f, sequence_set = 7;
            pictures += packet.marker;
            key_frames += !packet.payload.empty() && (packet.payload[0] & type_bits) == sequence_set;
        });
        asks.ask_for_picture(PictureRequest::loss);
        std::this_thread::sleep_for(10ms);
    }
    // About 75 pictures are due in 3 s. More than 20 must come in spite of the requests, and from
    // 3 to 13 of them may be key frames.
    EXPECT_GT(pictures, 20);
    EXPECT_GT(key_frames, 2);
    EXPECT_LT(key_frames, 14);
}

// Hands on what arrives, as far as `lets_through` says, without a gap in the numbers.
template <class Filter>
void pass_on(PortPair& between, const Endpoint& eyes, std::chrono::milliseconds time, Filter lets_through) {
    constexpr uint8_t type_bits = 0x1f;
    // Polls once a millisecond until the time is over. The pause stands in the loop's step, so it
    // follows each round of receiving.
    for (const auto end = Clock::now() + time; Clock::now() < end; std::this_thread::sleep_for(1ms))
        between.receive(PortPair::rtp, [&](std::span<uint8_t> bytes, const Endpoint&, ArrivalTime) {
            const auto packet = read_rtp(bytes);
            // The filter also serves as an observer: some tests count or collect in it and return
            // false, so that nothing is handed on.
            if (!packet || packet->payload.empty() || !lets_through(packet->payload[0] & type_bits, *packet)) return;
            // Static, because tests call this again and again with the same filter and the numbers
            // must run on between the calls. Each type of filter has its own count.
            static uint16_t number = 0;
            // Bytes 2 and 3 of an RTP packet hold its sequence number. Left as they were, the
            // packets held back would look lost to the receiver, which could then ask for them
            // again.
            write16(&bytes[2], ++number);
            between.send(PortPair::rtp, eyes, bytes);
        });
}
constexpr uint8_t sequence_set = 7, picture_set = 8;

// Works in two steps. First the parameter sets are taken out of the stream and put into
// decoder_setup, while nothing reaches the receiver. Then the receiver opens with them and gets
// everything but the sets, so a picture can only come from what the signalling brought.
TEST_F(PictureTest, AreSeenThoughTheirParametersCameInTheSignalling) {
    const uint32_t shows = new_session(), sees = new_session();
    PortPair between = *PortPair::bind_in({43000, 43999});
    const Endpoint eyes = *parse_endpoint("127.0.0.1", picture_port(sees));
    run(shows, video_to(between.port(PortPair::rtp), media::send));
    ChannelRecord channel = video_to(between.port(PortPair::rtp), media::receive);
    std::vector<uint8_t>& setup = channel.video_parameters.decoder_setup;
    const auto keep_sets = [&](uint8_t type, const RtpPacket& packet) {
        if (type != sequence_set && type != picture_set) return false;
        // Each set gets the start code 0 0 0 1 in front, as in an H.264 byte stream, so that
        // several can stand one after the other in a single buffer.
        setup.insert(setup.end(), {0, 0, 0, 1});
        setup.insert(setup.end(), packet.payload.begin(), packet.payload.end());
        return false;
    };
    // Forty tries of 250 ms make 10 s at most. Sets that come more than once within a try are
    // simply added again.
    for (int tries = 0; tries < 40 && setup.empty(); ++tries) pass_on(between, eyes, 250ms, keep_sets);
    ASSERT_FALSE(setup.empty());
    run(sees, channel);
    // The stream has been running for a while, and pictures that build on earlier ones are of no
    // use to a decoder that begins now. It needs one that stands alone.
    ASSERT_EQ(send_key_frame(shows, main_video), done);
    const auto is_no_set = [](uint8_t type, auto&&) { return type != sequence_set && type != picture_set; };
    for (int tries = 0; tries < 40 && !shows_ball(newest_shown()); ++tries) pass_on(between, eyes, 250ms, is_no_set);
    EXPECT_TRUE(shows_ball(newest_shown()));
}

// Each sequence set that arrives is answered at once with a new request. If the sender obeys each
// time, the beginnings feed themselves and their number grows; if it holds back, it stays at one
// or two within the 2 s.
TEST_F(PictureTest, BeginAnewOnceForManyWhoAsk) {
    const uint32_t shows = new_session();
    struct Case {
        const char* name;
        PictureRequest request;
        uint32_t gap;  // ms
        bool begin_often;
    };
    for (const auto& [name, request, gap, begin_often] :
         {Case{"somebody joins", PictureRequest::order, 0, true},
          Case{"many join", PictureRequest::order, 10'000, false},
          Case{"what was lost before is on its way", PictureRequest::loss, 0, false}}) {
        // A new port pair for each case, so that packets still on their way from the case before
        // aren't counted.
        PortPair between = *PortPair::bind_in({43000, 43999});
        ChannelRecord channel = video_to(between.port(PortPair::rtp), media::send);
        channel.video_parameters.fir_response_interval = gap;
        run(shows, channel);
        const Endpoint asked = *parse_endpoint("127.0.0.1", picture_port(shows) + 1);
        uint8_t beginnings = 0;
        // The endpoint is left empty because the filter always returns false and nothing is sent
        // to it.
        for (int i = 0; i < 8; ++i)
            pass_on(between, {}, 250ms, [&](uint8_t type, const RtpPacket& packet) {
                if (type != sequence_set) return false;
                ++beginnings;
                std::array<uint8_t, 512> report;
                Wishes wishes{.ssrc = packet.ssrc, .picture_lost = request == PictureRequest::loss};
                // The request carries the current count as its number, which makes each one a new
                // request and not the repetition of the last.
                if (request == PictureRequest::order) wishes.picture_request = beginnings;
                between.send(PortPair::rtcp, asked,
                             std::span(report).first(write_report(report, {.ssrc = 9, .wishes = wishes}, "they")));
                return false;
            });
        // The count is a uint8_t, which would print as a character without int{}.
        EXPECT_EQ(beginnings > 2, begin_often) << name << ": " << int{beginnings};
    }
}

// Runs once with requests for missing packets getting through and once without. In the second
// round the receiver has to be helped by a new picture that stands alone.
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
        // Whoever has sent packets again so far is waited for once more.
        std::this_thread::sleep_for(1s);
        // The difference of two readings is what counts, since shown_count runs on. In 2 s at 25 a
        // second 50 pictures are due, and at 5 percent loss more than 15 of them have to be shown.
        const uint32_t before = pictures_shown();
        std::this_thread::sleep_for(2s);
        EXPECT_GT(pictures_shown() - before, 15) << "of 50";
        // For 300 ms no media gets through at all, about seven pictures in a row. After that a
        // whole picture has to be there within a second.
        line.loss = 100;
        std::this_thread::sleep_for(300ms);
        line.loss = 0;
        EXPECT_TRUE(wait_for(shows_ball, 1s).width);
    }
}

// Side by side, so that a busy machine slows all of them down alike.
TEST_F(PictureTest, HardlyStandStillWhenLostPacketsComeAgain) {
    // The Line is held by pointer because its thread keeps the address of the object, so it can't
    // be moved once it runs.
    struct Pair {
        const char* name;
        bool repeats;
        uint32_t resent_type;
        std::unique_ptr<Line> line{};
    };
    // The first pair is the measure for the other two. With a type of 107 lost packets are sent
    // again under a payload type of their own, and with 0 as they were.
    std::array<Pair, 3> pairs{{{"nothing comes again", false, 0},
                               {"packets come again as they were", true, 0},
                               {"packets come again as a stream of their own", true, 107}}};
    for (Pair& pair : pairs) {
        const uint32_t shows = new_session(), sees = new_session();
        pair.line = std::make_unique<Line>(picture_port(shows), picture_port(sees));
        pair.line->repeats = pair.repeats;
        for (const auto& [session, direction] : {std::pair{sees, media::receive}, {shows, media::send}}) {
            const uint16_t door = direction == media::send ? pair.line->left_door() : pair.line->right_door();
            ChannelRecord channel = video_to(door, direction);
            channel.video_parameters.resent_payload_type = pair.resent_type;
            run(session, channel);
        }
    }
    ASSERT_TRUE(wait_for(shows_ball).width);
    std::this_thread::sleep_for(1s);
    // What was asked for while the streams began doesn't count. The loss starts only now, so that
    // all three have the same time to suffer from it.
    for (Pair& pair : pairs) pair.line->given_up = 0, pair.line->loss = 5;
    // Waits until the pair without repeats has given up ten times, or for 20 s. A fixed time would
    // give too few events on some machines to compare.
    for (int tries = 0; tries < 200 && pairs[0].line->given_up < 10; ++tries) std::this_thread::sleep_for(100ms);
    for (const Pair& pair : pairs)
        std::printf("%s: %d packets lost, given up %d times\n", pair.name, pair.line->lost.load(),
                    pair.line->given_up.load());
    // Whole numbers: against 10 of the first pair, at most 4 are allowed here.
    EXPECT_LT(pairs[1].line->given_up, pairs[0].line->given_up / 2);
    EXPECT_LT(pairs[2].line->given_up, pairs[0].line->given_up / 2);
}

// Over a long way lost packets come again, but late. Side by side, so that a busy machine holds up both lines alike.
TEST_F(PictureTest, MoveOnWhereCorrectionsMakeUpForLostPackets) {
    Config config;
    config.video.mtu = 250;  // the test picture is small, others fill several packets
    ASSERT_EQ(configure(config), done);
    struct Pair {
        CorrectionTypes corrections;
        // Both streams end in the same callback, and shown_by_width can only tell them apart if
        // their widths differ.
        uint32_t width;  // by which its pictures are known
        uint32_t shows = 0, shown = 0;
        // Pictures that were missing in long gaps, as end_gap adds them up.
        double missed = 0;
        std::chrono::steady_clock::time_point last{};
        std::unique_ptr<Line> line{};
    };
    std::array<Pair, 2> pairs{{{{}, 640}, {{120, 121, 122}, 624}}};
    for (Pair& pair : pairs) {
        const uint32_t sees = new_session();
        pair.shows = new_session();
        pair.line = std::make_unique<Line>(picture_port(pair.shows), picture_port(sees));
        // Each way takes 150 ms, so a packet asked for again comes 300 ms later at the earliest,
        // more than seven pictures at 25 a second. Corrections come along with the media and need
        // no round trip.
        pair.line->delay = 150;
        for (const auto& [session, direction] : {std::pair{sees, media::receive}, {pair.shows, media::send}}) {
            const uint16_t door = direction == media::send ? pair.line->left_door() : pair.line->right_door();
            ChannelRecord channel = video_to(door, direction);
            channel.video_parameters.frame_width = pair.width;
            channel.video_parameters.resent_payload_type = 107;
            channel.video_parameters.corrections = pair.corrections;
            run(session, channel);
        }
    }
    for (const Pair& pair : pairs)
        EXPECT_TRUE(wait_for([&](const Shown& shown) { return shown.width == pair.width && shows_ball(shown); }).width);
    for (Pair& pair : pairs) pair.line->loss = 5;
    // Gives both ends time to get used to the loss before anything is measured.
    std::this_thread::sleep_for(3s);

    constexpr std::chrono::duration<double, std::milli> usual = 40ms;
    const auto end_gap = [&](Pair& pair) {
        const auto now = std::chrono::steady_clock::now(), last = std::exchange(pair.last, now);
        // Up to 120 ms between two pictures is taken as ordinary unevenness. A gap of 200 ms
        // counts as 200 / 40 - 1 = 4 missed pictures, as the one that ends it did come.
        if (now - last > 3 * usual) pair.missed += (now - last) / usual - 1;
    };
    const auto begin = std::chrono::steady_clock::now();
    // Both start from the same moment, so that a stream which stands still from the beginning is
    // charged for it.
    for (Pair& pair : pairs) pair.last = begin, pair.shown = pictures_shown(pair.width);
    while (std::chrono::steady_clock::now() - begin < 6s) {
        std::this_thread::sleep_for(2ms);
        for (Pair& pair : pairs) {
            const uint32_t shown = pictures_shown(pair.width);
            // Looks every 2 ms whether the count for this width has changed. Several pictures
            // within one look end a single gap.
            if (std::exchange(pair.shown, shown) != shown) end_gap(pair);
        }
    }
    // Without this, a stream that stops for good would have no next picture to end its gap, and
    // would look better than one that stutters.
    std::ranges::for_each(pairs, end_gap);  // one may stand still to the end
    for (const Pair& pair : pairs) {
        VideoStatistic sent;
        EXPECT_EQ(get_video_statistic(pair.shows, main_video, &sent), done);
        std::printf("%.0f of 150 pictures weren't there in time, %u kbit/s\n", pair.missed, sent.send.bit_rate);
    }
    EXPECT_LT(pairs[1].missed, pairs[0].missed / 2);
}

TEST_F(PictureTest, SurviveBrokenPackets) {
    const uint32_t shows = new_session(), sees = new_session();
    Line line(picture_port(shows), picture_port(sees));
    run(sees, video_to(line.right_door(), media::receive));
    run(shows, video_to(line.left_door(), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);
    for (int i = 0; i < 4; ++i) {
        // The share of damaged packets rises from 20 to 40, 60 and 80 percent. After each half
        // second the line is sound again, and the decoder has to recover from whatever it was
        // given within 3 s.
        line.damage = 20 + 20 * i;
        std::this_thread::sleep_for(500ms);
        line.damage = 0;
        EXPECT_TRUE(wait_for(shows_ball, 3s).width);
    }
}

// Changes size, rate and bit rate through update_channel only. Neither side stops its channel, and
// the receiver isn't told: it has to follow the stream.
TEST_F(PictureTest, ChangeTheirFormWhileTheyRun) {
    const uint32_t shows = new_session(), sees = new_session();
    ChannelRecord channel = video_to(picture_port(sees), media::send);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, channel);
    ASSERT_TRUE(wait_for(shows_ball).width);

    VideoParams& video = channel.video_parameters;
    video.frame_width = 320;
    video.frame_height = 240;
    video.frame_rate = 10;
    video.max_data_rate = 100;
    ASSERT_EQ(update_channel(shows, channel), done);
    // Asks for the mark alone and not for shows_ball, which would also want 95 percent of
    // background.
    const Shown small = wait_for([](const Shown& shown) { return shown.width == 320 && shown.mark().first >= 0; });
    EXPECT_EQ(small.height, 240);

    // Lets the old form leave the statistics, so that the rates read next belong to 10 pictures a
    // second and 100 kbit/s.
    std::this_thread::sleep_for(2500ms);
    VideoStatistic statistic;
    ASSERT_EQ(get_video_statistic(sees, main_video, &statistic), done);
    EXPECT_NEAR(statistic.receive_frame_rate, 10, 2);
    EXPECT_LT(statistic.receive.bit_rate, 150);
    EXPECT_STREQ(statistic.decode_name.data(), "H264");
    EXPECT_STREQ(statistic.decoder_size.data(), "320x240");
}

TEST_F(PictureTest, AreSeenHereBeforeTheyAreSent) {
    const uint32_t shows = new_session(), sees = new_session();
    ChannelRecord channel = video_to(picture_port(sees), media::send);
    channel.video_parameters.is_video_preview = true;
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, channel);
    // Waits up to 3 s for the camera. That it runs shows that the next expectation isn't met
    // merely because there was nothing to send.
    for (int i = 0; i < 300 && !camera_picture(); ++i) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(camera_picture().width, 640);
    EXPECT_EQ(pictures_shown(), 0);
    channel.video_parameters.is_video_preview = false;
    // The same channel begins to send when the preview flag is taken back, with no need to open or
    // start it again.
    ASSERT_EQ(update_channel(shows, channel), done);
    EXPECT_TRUE(wait_for(shows_ball).width);
}

// Goes through the ways in which the sent picture can change, one after the other in a single
// call. Each part puts back what it changed and waits for the ball where the next part builds on
// it.
TEST_F(PictureTest, AreCoveredReplacedAndFrozen) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);

    constexpr Colour black{16, 128, 128};
    ASSERT_EQ(show_user({.is_covered = true}), done);
    EXPECT_TRUE(wait_for([&](const Shown& shown) { return shown.share_of(black) > 0.99; }).width);
    ASSERT_EQ(show_user({}), done);
    EXPECT_TRUE(wait_for(shows_ball).width);

    ASSERT_EQ(freeze_decoder(sees, 1), done);
    // Pictures that were already being decoded may still come out. Only after this pause is the
    // count expected to stand still.
    std::this_thread::sleep_for(100ms);
    const uint32_t frozen = pictures_shown();
    std::this_thread::sleep_for(400ms);
    EXPECT_EQ(pictures_shown(), frozen);
    // The freeze isn't lifted by another call to freeze_decoder: a picture that stands alone ends
    // it by itself.
    ASSERT_EQ(send_key_frame(shows, main_video), done);
    EXPECT_TRUE(wait_for(shows_ball, 1s).width);

    VideoCaps held{.session = shows, .orientation = VideoOrientation{.choice = 1, .portrait_angle = 1}};
    ASSERT_EQ(set_video_capabilities(held), done);
    // shows_ball wants more than 95 percent of background, so black bars beside or above the
    // turned picture would make it fail, not only a wrong size.
    const Shown upright = wait_for([&](const Shown& shown) { return shown.width < shown.height && shows_ball(shown); });
    EXPECT_EQ(std::pair(upright.width, upright.height), std::pair(360u, 640u)) << "without bars";
    held.orientation = VideoOrientation{};
    ASSERT_EQ(set_video_capabilities(held), done);

    VideoCaps caps{.session = shows, .capture_file = file("green.bmp")};
    write_bmp(*caps.capture_file, 36, 36, 0x00c800, 0x00c800);
    ASSERT_EQ(set_video_capabilities(caps), done);
    // The 0x00c800 of the file in limited range: 200 of green gives y = 16 + 0.504 * 200, about
    // 117.
    constexpr Colour green{117, 69, 54};
    const Shown image = wait_for([&](const Shown& shown) { return shown.is(320, 180, green); });
    ASSERT_TRUE(image.width);
    // Fitted into 640x360, the square is 360 wide and reaches from x = 140 to 500. So 320 lies in
    // the image and 40 in the bar on the left.
    EXPECT_TRUE(image.is(40, 180, black)) << "a square in a wide picture has bars: nothing is stretched";
    caps.capture_file = "";
    ASSERT_EQ(set_video_capabilities(caps), done);
    EXPECT_TRUE(wait_for(shows_ball).width);
}

// Covering is a matter of privacy: it mustn't wait in line behind other work on the pictures.
TEST_F(PictureTest, AreCoveredAtOnceWhateverElseTakesItsTime) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);
    // Keeps the picture worker busy for 3 s. The checks that follow end after 1.3 s, so the cover
    // can't have come by way of this worker's queue.
    Access().engine->picture_worker.post([] { std::this_thread::sleep_for(3s); });
    ASSERT_EQ(show_user({.is_covered = true}), done);
    std::this_thread::sleep_for(300ms);  // what is on its way
    // Here it's the empty result that is wanted: for a whole second no picture may show the ball.
    EXPECT_FALSE(wait_for(shows_ball, 1s).width);
    ASSERT_EQ(show_user({}), done);
    // Uncovering may wait for the worker, which is why this has more time than the 3 s it sleeps.
    EXPECT_TRUE(wait_for(shows_ball, 10s).width);
}

// Runs both forms of H.263 at once, each in its own pair of sessions and as a presentation. First
// the size is checked, then whether the bit rate agreed on is kept with a picture that is hard to
// code.
TEST_F(PictureTest, KeepTheirRateInH263) {
    struct Pair {
        const Codec& codec;
        uint32_t sees = 0, shows = 0;
        ChannelRecord out{};
    };
    Pair pairs[] = {{codec_named("H263")}, {codec_named("H263_1998")}};
    // Pictures of a presentation come through the third callback, those of the main video through
    // the second.
    set_frame_callbacks(nullptr, nullptr, take_frame);
    for (Pair& pair : pairs) {
        pair.shows = new_session();
        pair.sees = new_session();
        pair.out = video_to(picture_port(pair.sees, presentation), media::send, presentation);
        ChannelRecord in = video_to(picture_port(pair.shows, presentation), media::receive, presentation);
        // Both directions need the same codec and payload type, or the receiver would not know
        // what it gets.
        for (ChannelRecord* channel : {&pair.out, &in}) {
            channel->video_parameters.codec = &pair.codec;
            channel->video_parameters.payload_type = pair.codec.payload_type;
        }
        run(pair.sees, in);
        run(pair.shows, pair.out);
    }
    const Shown shown = wait_for([](const Shown& any) { return any.is(176, 144, ball); });
    ASSERT_TRUE(shown.width);
    // The 640x360 asked for isn't among the sizes of H.263. 352x288 is the largest that isn't
    // wider or higher than that, except that it lacks nothing in shape: bars or scaling make up
    // for the rest.
    EXPECT_EQ(std::pair(shown.width, shown.height), std::pair(352u, 288u)) << "the next smaller of its five sizes";

    // Nothing has more bits than noise: as many as were agreed go out, not more.
    SecondVideoCaps noise;
    // The plus turns the lambda, which captures nothing, into a plain function pointer, and only
    // that can be cast to void*. For the same reason the generator inside is static.
    noise.capture_function =
        reinterpret_cast<void*>(+[](const void* pixels, const uint32_t* width, const uint32_t* height) {
            static std::minstd_rand random;
            const uint32_t size = *width * *height * 3;
            auto* bytes = static_cast<uint8_t*>(const_cast<void*>(pixels));
            // Runs of 64 bytes with one random value each. Sharp edges between them in every row
            // and every picture leave the encoder nothing to predict from.
            for (uint32_t i = 0; i < size; i += 64) std::fill_n(bytes + i, 64, static_cast<uint8_t>(random()));
            return size;
        });
    ASSERT_EQ(set_second_video_capabilities(noise), done);
    for (Pair& pair : pairs) {
        // The limit changes while the noise is already being sent, so the encoder has to find its
        // way down from a running stream.
        pair.out.bandwidth = 300;
        ASSERT_EQ(update_channel(pair.shows, pair.out), done);
    }
    for (const Pair& pair : pairs) {
        SCOPED_TRACE(pair.codec.name);
        VideoStatistic statistic;
        const auto keeps_rate = [&] {
            EXPECT_EQ(get_video_statistic(pair.sees, presentation, &statistic), done);
            // Around the 300 agreed on there is room both ways, as the rate is measured over a
            // short time. The lower limit makes sure that pictures still flow.
            return statistic.receive.bit_rate > 100 && statistic.receive.bit_rate < 450;
        };
        // A busy machine takes longer to find out how coarse they have to be.
        std::this_thread::sleep_for(4s);
        bool is_kept = keeps_rate();
        // Up to 25 more looks, a second apart. The comma in the step takes a new reading after
        // each pause, and the loop ends with the first that fits.
        for (int tries = 0; tries < 25 && !is_kept; ++tries, is_kept = keeps_rate()) std::this_thread::sleep_for(1s);
        EXPECT_TRUE(is_kept) << statistic.receive.bit_rate;
        EXPECT_EQ(statistic.decode_name.data(), pair.codec.name);
    }
}

// More than the line has time for becomes coarser, not slower.
TEST_F(PictureTest, OfADetailedSceneStayFluentInH263) {
    SecondVideoCaps grain;
    grain.capture_function =
        reinterpret_cast<void*>(+[](const void* pixels, const uint32_t* width, const uint32_t* height) {
            static std::minstd_rand random;
            const uint32_t size = *width * *height * 3;
            auto* bytes = static_cast<uint8_t*>(const_cast<void*>(pixels));
            // Values from 0 to 39 only, so the scene is dark with weak contrast: full of detail,
            // but not as hopeless as the noise of the test before.
            for (uint32_t i = 0; i < size; i += 64) std::fill_n(bytes + i, 64, static_cast<uint8_t>(random() % 40));
            return size;
        });
    ASSERT_EQ(set_second_video_capabilities(grain), done);
    const uint32_t shows = new_session(), sees = new_session();
    ChannelRecord out = video_to(picture_port(sees, presentation), media::send, presentation);
    ChannelRecord in = video_to(picture_port(shows, presentation), media::receive, presentation);
    in.video_parameters.codec = out.video_parameters.codec = &codec_named("H263");
    run(sees, in);
    run(shows, out);
    VideoStatistic statistic;
    const auto is_fluent = [&] {
        EXPECT_EQ(get_video_statistic(shows, presentation, &statistic), done);
        // Both have to hold together. Dropping pictures to save bits fails the first, and making
        // them so coarse that the line stands half empty fails the second.
        return statistic.send_frame_rate > 22 && statistic.send.bit_rate > 300;
    };
    for (int tries = 0; tries < 20 && !is_fluent(); ++tries) std::this_thread::sleep_for(1s);
    EXPECT_TRUE(is_fluent()) << statistic.send_frame_rate << " at " << statistic.send.bit_rate << " kbit/s";
}

// Two streams run side by side in the same two sessions, each encrypted with a key of its own. If
// the streams or their keys were mixed up, one of them at least couldn't be decoded.
TEST_F(PictureTest, TravelBesideAPresentationAndSecretly) {
    const uint32_t shows = new_session(), sees = new_session();
    set_frame_callbacks(nullptr, nullptr, take_frame);
    CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    for (const MediaType type : {main_video, presentation}) {
        ChannelRecord in = video_to(picture_port(shows, type), media::receive, type);
        ChannelRecord out = video_to(picture_port(sees, type), media::send, type);
        in.srtp_encrypted = out.srtp_encrypted = true;
        in.video_parameters.h264profile = 100;
        // The key is filled with the number of the media type, so it differs between the two
        // streams but is the same at both ends.
        key.key.fill(static_cast<uint8_t>(type));
        // The keys are set before the channels are opened, so that the first packet is already
        // encrypted.
        for (const uint32_t session : {shows, sees}) ASSERT_EQ(set_keys(session, type, send_receive, key), done);
        run(sees, in);
        run(shows, out);
    }
    // The presented test picture is nearly all in the colour of the ball, while in the main video
    // the ball covers less than 5 percent. So one can't be taken for the other.
    const auto presented = [](const Shown& shown) { return shown.share_of(ball) > 0.95; };
    EXPECT_TRUE(wait_for(presented).width) << "in the colours of a presentation";
    for (const MediaType type : {main_video, presentation}) {
        VideoStatistic statistic;
        ASSERT_EQ(get_video_statistic(sees, type, &statistic), done);
        EXPECT_TRUE(statistic.is_srtp);
        EXPECT_STREQ(statistic.decoder_profile.data(), "HP");
    }
    set_frame_callbacks(nullptr, take_frame, nullptr);
    EXPECT_TRUE(wait_for(shows_ball).width);

    // The client draws what it presents.
    SecondVideoCaps drawing;
    drawing.capture_function =
        reinterpret_cast<void*>(+[](const void* pixels, const uint32_t* width, const uint32_t* height) {
            const uint32_t size = *width * *height * 3;
            auto* out = static_cast<uint8_t*>(const_cast<void*>(pixels));
            // Three bytes a pixel, of which the middle one is set. It is green whether red or blue
            // comes first, so the test doesn't depend on that order.
            for (uint32_t i = 0; i < size; ++i) out[i] = i % 3 == 1 ? 200 : 0;
            return size;
        });
    set_frame_callbacks(nullptr, nullptr, take_frame);
    ASSERT_EQ(set_second_video_capabilities(drawing), done);
    constexpr Colour green{117, 69, 54};
    EXPECT_TRUE(wait_for([&](const Shown& shown) { return shown.share_of(green) > 0.95; }).width);
}

// The client draws what it presents, and needn't expect two threads.
TEST_F(PictureTest, AreDrawnOneAfterTheOther) {
    // Static, because a lambda without captures can use them, and so it fits where a plain
    // function is expected.
    static std::atomic<int> drawing = 0, at_once = 0, drawn = 0;
    Worker worker;
    SharedScreen screen(worker);
    screen.draw_with([](const void* pixels, const uint32_t*, const uint32_t*) {
        // drawing++ gives the number before this call, so anything above 0 means that another call
        // is still inside. The 5 ms of sleep make such an overlap likely to be seen.
        at_once += drawing++ > 0;
        std::this_thread::sleep_for(5ms);
        *static_cast<uint8_t*>(const_cast<void*>(pixels)) = 1;
        --drawing;
        return uint32_t(++drawn);
    });
    const uint32_t look = screen.look({{64, 36}, 30}, [](const Picture&) {});
    for (int i = 0; i < 50; ++i) {
        std::this_thread::sleep_for(10ms);
        // Each change may cause a drawing beside those that come by the clock, which is just when
        // two could meet.
        screen.change(look, {{64, 36}, 30});  // looks whether the client has something to draw
    }
    worker.finish();
    // Half a second at 30 a second gives about 15 drawings. More than 55 are reached only if the
    // 50 changes lead to drawings too.
    EXPECT_GT(drawn, 55);
    EXPECT_EQ(at_once, 0);
}

// As a window does whose thread shows the pictures, and ends the telephone.
TEST_F(PictureTest, EndAlsoWhileTheClientWaitsForWhoEndsThem) {
    // Static, as the callback can't capture it and may still be holding on to it when this
    // function is left.
    static std::mutex window;
    static std::atomic<bool> is_waiting;
    const uint32_t shows = new_session(), sees = new_session();
    // Taken before the callback is set, so the first picture that arrives is sure to get stuck in
    // it.
    std::unique_lock closing(window);
    const auto show = [](uint32_t, uint32_t, const uint8_t*, uint32_t) {
        is_waiting = true;
        const std::lock_guard shown(window);
    };
    set_frame_callbacks(nullptr, show, nullptr);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    while (!is_waiting) std::this_thread::sleep_for(1ms);
    // Called while the callback waits for a lock that this very thread holds. If stop() waited for
    // the callback to return, neither would ever go on.
    EXPECT_EQ(stop(), done);
    closing.unlock();
}

// The far end is only a port pair here, so the test writes and reads the reports itself. It covers
// both directions: a limit asked for and granted, and a limit the far end announces.
TEST_F(PictureTest, AreFewerBitsWhenTheFarEndAsks) {
    PortPair far_end = *PortPair::bind_in({43000, 43999});
    const uint32_t session = new_session(), asker = 9;
    run(session, video_to(far_end.port(PortPair::rtp), media::send));
    // Polls until find gives something other than 0, or until the patience runs out. 0 therefore
    // means nothing found, and the comparison with the expected value fails.
    const auto hear = [&](PortPair::Part part, auto find) {
        const auto end = std::chrono::steady_clock::now() + test::patience;
        uint32_t found = 0;
        while (!found && std::chrono::steady_clock::now() < end) {
            far_end.receive(part, [&](std::span<uint8_t> packet, auto&&...) { found = std::max(found, find(packet)); });
            std::this_thread::sleep_for(5ms);
        }
        return found;
    };
    // Bytes 8 to 11 of an RTP packet hold the SSRC of its sender. The reports have to name it, or
    // they wouldn't be meant for this stream.
    const uint32_t ssrc = hear(PortPair::rtp, [](std::span<uint8_t> packet) { return read32(&packet[8]); });
    const auto tell = [&](Wishes wishes) {
        wishes.ssrc = ssrc;
        std::array<uint8_t, 512> packet;
        const size_t size = write_report(packet, {.ssrc = asker, .wishes = wishes}, "far end");
        // The reports go to the port after that of the media, where this session listens for RTCP.
        const auto port = static_cast<uint16_t>(picture_port(session) + 1);
        EXPECT_TRUE(far_end.send(PortPair::rtcp, *parse_endpoint("127.0.0.1", port), std::span(packet).first(size)));
    };

    tell({.most_kbits = 256});
    const auto asked = notice<FlowControlRequested>();
    ASSERT_TRUE(asked);
    EXPECT_EQ(std::tuple(asked->session, asked->channel_type, asked->rate), std::tuple(session, 1u, 256u));
    // The client may grant less than was asked: 250 instead of 256. The far end has to read that
    // very number in a report addressed to it.
    ASSERT_EQ(tell_flow_control(session, main_video, 250), done);
    EXPECT_EQ(hear(PortPair::rtcp,
                   [](std::span<uint8_t> packet) {
                       const auto report = read_report(packet, asker);
                       return report ? report->wishes.granted_kbits.value_or(0) : 0;
                   }),
              250u);
    tell({.granted_kbits = 200});
    const auto told = notice<FlowControlIndicated>();
    ASSERT_TRUE(told);
    EXPECT_EQ(std::pair(told->session, told->rate), std::pair(session, 200u));
}

// Measures how old pictures are when they are shown, first without sound and then with sound that
// is held back in a long jitter buffer. The pictures have to grow older too, or lips and voice
// would drift apart.
TEST_F(PictureTest, WaitForTheSoundThatBelongsToThem) {
    const uint32_t shows = new_session(), sees = new_session();
    set_frame_callbacks(note_taken, take_frame, nullptr);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    ASSERT_TRUE(wait_for(shows_ball).width);
    const auto usual_age = [&] {
        std::vector<std::chrono::milliseconds> ages;
        while (ages.size() < 10) ages.push_back(age_of(wait_for(shows_ball)));
        std::ranges::sort(ages);
        // The middle one of ten, so that a few pictures that were late or matched wrongly don't
        // count.
        return ages[ages.size() / 2];
    };
    const auto alone = usual_age();

    ASSERT_EQ(set_jitter_buffer(300, 600, 0), done);
    // Sound goes both ways between the same two sessions, though the pictures go only one way.
    for (const auto& [from, to] : {std::pair(shows, sees), std::pair(sees, shows)}) {
        const ChannelRecord sound = channel_to(port_of(to));
        ASSERT_EQ(open_channel(from, sound), done);
        ASSERT_EQ(start_channel(from, media::audio, send_receive), done);
    }
    std::this_thread::sleep_for(200ms);
    // After a gap so much sound is gathered before it is heard.
    ASSERT_EQ(stop_channel(shows, media::audio, media::send), done);
    std::this_thread::sleep_for(500ms);
    ASSERT_EQ(start_channel(shows, media::audio, media::send), done);
    std::this_thread::sleep_for(3s);  // both have told their times by then
    // The buffer holds at least 300 ms. Half of it is asked for, since the pictures have a delay
    // of their own that counts towards the sound's.
    EXPECT_GT(usual_age(), alone + 150ms);
}

// Records a call and the own side at the same time, then plays each file in place of the camera.
// So the sound is checked from the file and the pictures by the same marks as in a live call.
TEST_F(PictureTest, AreRecordedTogetherWithTheSound) {
    const uint32_t shows = new_session(), sees = new_session();
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));
    run(sees, channel_to(port_of(shows)));
    ASSERT_TRUE(wait_for(shows_ball).width);

    const RecordRequest call{.session = sees, .kind = record_call_video, .file_name = file("call.avi")},
        user{.kind = record_local_video, .file_name = file("user.avi")};
    for (const RecordRequest* request : {&call, &user}) ASSERT_EQ(start_recording(*request), done);
    std::this_thread::sleep_for(2s);
    for (const RecordRequest* request : {&call, &user}) ASSERT_EQ(stop_recording(request->session), done);
    for (const RecordRequest* request : {&call, &user}) {
        SCOPED_TRACE(request->file_name);
        std::optional<std::vector<int16_t>> heard;
        // Tries for up to 5 s, as a file that isn't finished yet can't be read.
        for (int tries = 0; tries < 50 && !heard; ++tries) {  // the end has to be written
            std::this_thread::sleep_for(100ms);
            heard = read_sound_file(request->file_name);
        }
        ASSERT_TRUE(heard);
        EXPECT_GT(heard->size(), usual_rate);
        EXPECT_GT(tone_in(*heard, mic_tone), loud);
        // While the camera is being replaced by the film no pictures are taken in, so a late one
        // from the camera can't pass for the film.
        set_frame_callbacks(nullptr, nullptr, nullptr);
        VideoCaps film{.session = shows, .capture_file = request->file_name};
        ASSERT_EQ(set_video_capabilities(film), done);
        std::this_thread::sleep_for(500ms);
        set_frame_callbacks(nullptr, take_frame, nullptr);
        const Shown first = wait_for(shows_ball);
        ASSERT_TRUE(first.width);
        EXPECT_TRUE(wait_for([&](const Shown& later) {
                        const auto [x, y] = later.mark();
                        return x >= 0 && std::hypot(x - first.mark().first, y - first.mark().second) > 30;
                    }).width);
    }
}

// Neither a camera nor a far end asks whether somebody records.
TEST_F(PictureTest, AreRecordedWhateverFormTheyTake) {
    const RecordRequest user{.kind = record_local_video, .file_name = file("turned.avi")};
    ASSERT_EQ(start_recording(user), done);
    // Half a second for each quarter turn, so the recorded pictures change between wide and
    // upright three times while the file is being written.
    for (const uint8_t quarters : {0, 1, 2, 3}) {
        VideoCaps turned{.capture_rotation = quarters};
        ASSERT_EQ(set_video_capabilities(turned), done);
        std::this_thread::sleep_for(500ms);
    }
    ASSERT_EQ(stop_recording(user.session), done);
    ASSERT_EQ(stop(), done);  // once all is written
    const auto heard = read_sound_file(user.file_name);
    ASSERT_TRUE(heard);
    // 1.8 s of sound out of the 2 s that were recorded: turning the picture mustn't cost any
    // noticeable part of it.
    EXPECT_GT(heard->size(), usual_rate * 18 / 10);

    // Sets the rotation back to 0, as the last round left it at 3 and the film would be turned
    // once more.
    VideoCaps film{.capture_file = user.file_name, .capture_rotation = 0};
    ASSERT_EQ(media::start(), done);
    ASSERT_EQ(set_video_capabilities(film), done);
    VideoPreview preview;
    set_frame_callbacks(take_frame, nullptr, nullptr);
    ASSERT_EQ(start_video_preview(&preview), done);
    // An upright picture fitted into a wide one leaves black on both sides, so a point 8 pixels
    // from the left edge tells the two forms apart.
    const auto has_bars = [](const Shown& shown) { return shown.is(8, shown.height / 2, Colour{16, 128, 128}); };
    EXPECT_TRUE(wait_for(has_bars).width) << "upright";
    // The three waits follow the order of the film: a quarter turn with bars, the half turn
    // without, then three quarters with bars again.
    EXPECT_TRUE(wait_for([&](const Shown& shown) { return !has_bars(shown); }).width);
    EXPECT_TRUE(wait_for(has_bars).width) << "and upright again";
}

}  // namespace zan::media
