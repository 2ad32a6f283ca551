// What travels: keys, digits, marks, numbers, and what strangers send.

#include <malloc.h>

#include <random>

#include "common/text_page.h"
#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

class Stream : public EngineTest {
protected:
    static CryptoRecord key(uint8_t seed, uint32_t suite = aes_cm_128_hmac_sha1_80) {
        // The shorter suites take 16 bytes of key and 14 of salt, 30 together; AES-256 takes 32
        // and 14, which makes 46.
        CryptoRecord record{.crypto_type = srtp, .suite = suite, .key_length = suite < 2 ? 30u : 46u};
        for (uint8_t& byte : record.key) byte = seed++;
        return record;
    }

    static StreamFigures received(uint32_t session) {
        AudioStatistic statistic;
        EXPECT_EQ(get_audio_statistic(session, &statistic), done);
        return statistic.receive;
    }
};

TEST_F(Stream, IsEncryptedOrSilentOnceSrtpIsAgreed) {
    for (const uint32_t suite : {aes_cm_128_hmac_sha1_80, aes_cm_128_hmac_sha1_32, aes_256_cm_hmac_sha1_80}) {
        SCOPED_TRACE(suite);
        FarEnd bob({}, 1000);
        bob.set_key(key(50, suite), key(1, suite));
        const uint32_t session = new_session();
        ChannelRecord channel = channel_to(bob.port());
        // The channel is told to encrypt before it has a key. In that state it has to keep quiet,
        // as sending in the clear would give away the call.
        channel.srtp_encrypted = true;
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
        bob.talk_to(port_of(session));
        settle();
        EXPECT_EQ(bob.stream().counters().received_packets, 0) << "nothing leaves before the key is there";

        const CryptoRecord ours = key(1, suite), theirs = key(50, suite);
        ASSERT_EQ(set_keys(session, media::audio, media::send, ours), done);
        ASSERT_EQ(set_keys(session, media::audio, media::receive, theirs), done);
        // Asked again below, after the channel was opened anew without new keys: then the answer
        // must be 0, since reopening alone is no change of key.
        EXPECT_EQ(keys_changed(session, media::audio, media::send), 1);
        settle();
        EXPECT_GT(tone_in(bob.listen(300ms), mic_tone), loud);
        EXPECT_GT(received(session).packets, 0);

        // A re-INVITE opens the channel again: packets go on as if nothing had happened.
        ASSERT_EQ(stop_channel(session, media::audio, send_receive), done);
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
        EXPECT_EQ(keys_changed(session, media::audio, media::send), 0);
        settle();
        EXPECT_GT(tone_in(bob.listen(300ms), mic_tone), loud);

        // Bob still has key(1), so he can't open what is sent with this one. His silence also
        // shows that the tone before came through encryption.
        const CryptoRecord wrong = key(99, suite);
        ASSERT_EQ(set_keys(session, media::audio, media::send, wrong), done);
        settle();
        EXPECT_LT(tone_in(bob.listen(300ms), mic_tone), silent);
        delete_session(session);
    }
    CryptoRecord cut = key(1);
    // Sixteen bytes would hold the key but not the salt. The suite needs 30, so the record is
    // refused instead of being filled up.
    cut.key_length = 16;
    EXPECT_EQ(set_keys(new_session(), media::audio, media::send, cut), no_key);
}

TEST_F(Stream, CarriesDigitsAsEventsBothWays) {
    const AudioParams params{.telephone_event_payload_type = 97};
    FarEnd bob(params, 1000);
    const uint32_t session = call(bob, params);
    settle();
    // 11 is the # key, and the two equal digits at the end must stay two presses. Bob answers each
    // digit with 15 less it: 14, 13, 4, 13, 13, which are C, B, 4, B, B.
    for (const uint32_t digit : {1, 2, 11, 2, 2}) {
        const DigitRequest request{session, digit, true};
        ASSERT_EQ(send_digits(request), done);
        bob.sound().send_digit(15 - digit, true);
    }
    // Digits are only queued by send_digits(); each takes its time on the wire, one after the
    // other.
    std::this_thread::sleep_for(1500ms);
    EXPECT_EQ(bob.sound().dialled(), "12#22");
    TextPage page;
    ASSERT_EQ(print_sessions(page), done);
    EXPECT_NE(page.text().find("dialled CB4BB"), std::string::npos) << page.text();
    EXPECT_GT(tone_in(bob.listen(300ms), mic_tone), loud) << "the voice goes on afterwards";
    // Bob's digits travel in the same numbered stream as his voice, so the change between the two
    // must leave no hole in the count.
    EXPECT_EQ(received(session).lost_packets, 0);
}

TEST_F(Stream, CarriesDigitsAsTonesWhereNoEventsWereAgreed) {
    FarEnd bob({}, 1000);
    const uint32_t session = call(bob);
    settle();
    const DigitRequest five{session, 5, true};
    ASSERT_EQ(send_digits(five), done);
    const auto sound = bob.listen(200ms);
    // A key is two tones at once, that of its row and that of its column. For 5 these are 770 and
    // 1336 Hz.
    EXPECT_GT(tone_in(sound, 770), 1500);
    EXPECT_GT(tone_in(sound, 1336), 1500);
    // 16 is a real event, but one that can't be played as a tone, so it fails for want of an
    // agreed event type. 17 is beyond the range and fails as a parameter.
    const DigitRequest flash{session, 16, false}, none{session, 17, true};
    EXPECT_EQ(send_digits(flash), no_channel) << "a flash has no sound";
    EXPECT_EQ(send_digits(none), bad_parameter);
}

TEST_F(Stream, KeepsDigitsFromWhoeverIsThereAfterAHold) {
    const AudioParams params{.telephone_event_payload_type = 97};
    FarEnd bob(params, 1000);
    const uint32_t session = call(bob, params);
    settle();
    const auto types = [&](std::initializer_list<uint32_t> digits) {
        for (const uint32_t digit : digits) {
            const DigitRequest request{session, digit, true};
            ASSERT_EQ(send_digits(request), done);
        }
    };
    // Sending stops right after these are queued. The first may already be on its way; the others
    // are still waiting and have to be forgotten.
    types({1, 2, 3, 4, 5});
    ASSERT_EQ(stop_channel(session, media::audio, media::send), done);
    settle();
    settle();
    ASSERT_EQ(start_channel(session, media::audio, media::send), done);
    types({6, 7, 8});
    // The second way to silence a call: the channel stays started, but nothing may pass. What is
    // queued has to go here too.
    ASSERT_EQ(let_pass(session, {}), done);
    settle();
    ASSERT_EQ(let_pass(session, everything), done);
    types({9});
    std::this_thread::sleep_for(1s);
    const std::string heard = bob.sound().dialled();
    // 1 and 6 are left out of the search, since each may have begun before its stop came. The 9,
    // typed when all was open again, must arrive and be the last.
    EXPECT_EQ(heard.find_first_of("234578"), std::string::npos) << heard;
    EXPECT_TRUE(heard.ends_with("9")) << heard;
}

TEST_F(Stream, SurvivesWhatStrangersSend) {
    FarEnd bob({.telephone_event_payload_type = 97}, 1000);
    const uint32_t session = call(bob, {.telephone_event_payload_type = 97});
    settle();
    auto stranger = *PortPair::bind_in({43000, 43999});
    const auto target = *parse_endpoint("127.0.0.1", port_of(session));
    // A fixed seed, so that a failure comes back with the same packets.
    std::mt19937 random(7);
    for (int i = 0; i < 3000; ++i) {
        // Lengths run from 0 to 299, so empty packets and ones shorter than a header are among
        // them.
        std::vector<uint8_t> junk(random() % 300);
        for (uint8_t& byte : junk) byte = static_cast<uint8_t>(random());
        if (i % 2 && junk.size() > 2) {  // close enough to RTP or RTCP to be read further
            // Sets version 2 and keeps the lower six bits random, so padding, extension and the
            // number of sources make claims that the packet needn't fulfil.
            junk[0] = static_cast<uint8_t>(0x80 | (junk[0] & 0x3f));
            // 0, 8 and 97 are payload types, the last one agreed for digits in this call; 200, 201
            // and 203 are RTCP's sender report, receiver report and goodbye.
            junk[1] = std::array<uint8_t, 6>{0, 97, 200, 201, 203, 8}[random() % 6];
        }
        stranger.send(PortPair::rtp, target, junk);
        stranger.send(PortPair::rtcp, target.with_port(static_cast<uint16_t>(target.port + 1)), junk);
        // A short rest after each hundred gives the receiver time to read them, so that they
        // aren't merely dropped at a full socket.
        if (i % 100 == 0) std::this_thread::sleep_for(5ms);
    }
    RecordRequest recording{.session = session, .kind = record_call, .file_name = file("after_strangers.wav")};
    ASSERT_EQ(start_recording(recording), done);
    std::this_thread::sleep_for(300ms);
    ASSERT_EQ(stop_recording(recording.session), done);
    settle();
    EXPECT_GT(tone_in(*read_sound_file(file("after_strangers.wav")), 1000), loud);
}

// The packets of one stream, fed by hand: {number, source, comes at ms}.
TEST(JumpsOfTheFarEnd, AreFollowedAfterTwoPacketsInARow) {
    struct Step {
        uint16_t sequence;
        uint32_t ssrc;
        int at;
        Reception::Verdict verdict;
    };
    using enum Reception::Verdict;
    // 5105 is a jump and is ignored; 106 then goes on as before, so 5106 starts the proof again
    // and 5107 completes it. Source 2 fails with 7 and 8, as source 1 was heard 10 and 15 ms
    // earlier, but succeeds with 9 and 10 after more than 200 ms of silence. 65535 comes late,
    // from before the wrap, and isn't a jump. Source 3 takes over with its third packet in a row.
    const Step steps[] = {
        {100, 1, 0, restarted},  {101, 1, 20, taken},     {105, 1, 100, taken},    {103, 1, 101, taken},
        {5105, 1, 120, ignored}, {106, 1, 121, taken},    {5106, 1, 140, ignored}, {5107, 1, 160, restarted},
        {5108, 1, 180, taken},   {7, 2, 190, ignored},    {8, 2, 195, ignored},    {5109, 1, 200, taken},
        {9, 2, 420, ignored},    {10, 2, 440, restarted}, {65535, 2, 460, taken},  {11, 2, 461, taken},
        {90, 3, 480, ignored},   {91, 3, 500, ignored},   {92, 3, 520, restarted},
    };
    Reception reception;
    for (const Step& step : steps) {
        const RtpPacket packet{.sequence = step.sequence, .ssrc = step.ssrc, .payload = {}};
        EXPECT_EQ(reception.take(packet, std::chrono::milliseconds(1000 + step.at), true), step.verdict)
            << "packet " << step.sequence << " of source " << step.ssrc;
    }
    EXPECT_EQ(reception.received(), 11);
    // A restart adds nothing to the loss: the step from 106 to 5107 isn't counted as 5000 missing
    // packets.
    EXPECT_EQ(reception.lost(), 2) << "102 and 104";
}

// {number, timestamp, comes at s} of the first packet after ten that came in time.
TEST(Outages, CountAsLossHoweverLongTheyTake) {
    struct Case {
        const char* name;
        int sequence, seconds;
        uint32_t timestamp, lost;
    };
    // Ten packets, 0 to 9, come first, so a next number of 210 means that 10 to 209 are lost. A
    // packet is 20 ms or 160 ticks. 33,010 is more than half of the 16-bit range ahead, where the
    // number alone would look like a step back. In the last two cases number, timestamp and time
    // passed don't agree on an outage: the quiet end skipped no number, and the other one has a
    // timestamp that 6 seconds don't explain.
    for (const auto& [name, sequence, seconds, timestamp, lost] : {
             Case{"four seconds", 210, 4, 210 * 160, 200},
             {"six seconds", 310, 6, 310 * 160, 300},
             {"ten minutes", 30'010, 600, 30'010 * 160, 30'000},
             {"eleven minutes", 33'010, 660, 33'010 * 160, 33'000},
             {"the far end was quiet", 10, 6, 310 * 160, 0},
             {"it began to count anew", 5'000, 6, 0x4000'0000, 0},
         }) {
        Reception reception;
        const auto take = [&](int number, uint32_t time, std::chrono::milliseconds at) {
            const RtpPacket packet{
                .sequence = static_cast<uint16_t>(number), .timestamp = time, .ssrc = 1, .payload = {}};
            reception.take(packet, 1s + at, true);
        };
        for (int i = 0; i < 10; ++i) take(i, static_cast<uint32_t>(i) * 160, i * 20ms);
        // Five in a row, so that a receiver which wants more than one packet before it believes a
        // jump gets them.
        for (int i = 0; i < 5; ++i)
            take(sequence + i, timestamp + static_cast<uint32_t>(i) * 160, 200ms + seconds * 1s + i * 20ms);
        EXPECT_EQ(reception.lost(), lost) << name;
    }
}

TEST(PicturesOverALongWay, GoOnWhenPacketsComeAgainLate) {
    Reception reception;
    reception.set_clock_rate(90'000);
    const auto take = [&](uint16_t number) {
        return reception.take({.sequence = number, .ssrc = 1, .payload = {}}, 1s + number * 2ms, true);
    };
    for (uint16_t number = 0; number < 1000; ++number)
        if (number != 600 && number != 601) take(number);
    // They are 399 and 398 behind the highest number and follow each other, which is also what a
    // far end that counts anew looks like. They must pass as late ones, and be taken off the loss
    // again.
    for (const uint16_t again : {600, 601}) EXPECT_EQ(take(again), Reception::Verdict::taken);
    EXPECT_EQ(take(1000), Reception::Verdict::taken);
    EXPECT_EQ(reception.lost(), 0);
}

TEST(KeysOfTheFarEnd, AreHeardWhateverTimeAnotherSourceBeginsWith) {
    // Against the first source's 0x40000000 these lie behind, ahead, and behind again if the
    // difference is read as a signed 32-bit number. Compared across sources, a press could pass
    // for an old one.
    for (const uint32_t time : {100u, 0x7fff'0000u, 0xffff'0000u}) {
        Listener listener;
        ASSERT_TRUE(listener.open({.telephone_event_payload_type = 97}));
        // The event 5, without the mark of its end, after 160 ticks. Both sources send the same,
        // and it has to count as two presses.
        const uint8_t five[] = {5, 0, 0, 160};
        const RtpPacket key{.payload_type = 97, .sequence = 1, .timestamp = 0x4000'0000, .ssrc = 1, .payload = five};
        listener.put(key, true);
        listener.put({.payload_type = 97, .sequence = 7, .timestamp = time, .ssrc = 2, .payload = five}, true);
        EXPECT_EQ(listener.dialled(), "55") << time;
    }
}

TEST(SourcesOfTheFarEnd, TakeTurnsWithoutLosingAWord) {
    RtpStream stream(*PortPair::bind_in({42000, 42999}));
    const auto target = *parse_endpoint("127.0.0.1", stream.port(PortPair::rtp));
    PortPair server = *PortPair::bind_in({43000, 43999});
    const auto there = *parse_endpoint("127.0.0.1", server.port(PortPair::rtp));
    stream.send_to(there, there);
    std::vector<uint32_t> heard;
    const auto say = [&](uint32_t ssrc, uint16_t sequence) {
        std::array<uint8_t, rtp_head_size + 1> packet{};
        write_rtp_head(std::span(packet).first<rtp_head_size>(), {8, false, sequence, sequence * 160u, ssrc});
        server.send(PortPair::rtp, target, packet);
        std::this_thread::sleep_for(20ms);
        stream.receive(no_event_type, [&](const RtpPacket& one, ArrivalTime, bool) { heard.push_back(one.sequence); });
    };
    for (const uint16_t number : {1, 2, 3}) say(7, number);
    // Source 8 begins right after source 7. Its first packets alone don't prove a change of
    // source, yet they must come out as well, once each and in order.
    for (const uint16_t number : {51, 52, 53, 54, 55}) say(8, number);
    EXPECT_EQ(heard, (std::vector<uint32_t>{1, 2, 3, 51, 52, 53, 54, 55}));
}

// An hour of pictures in a moment. Every hundredth packet is lost, another comes late, the first one last.
TEST(LongCalls, CountTheirLossesAsShortOnesDo) {
    // Enough to go round the 16-bit numbers six times. The first wrap comes early, at packet 536,
    // because counting starts from 65,000.
    constexpr int packets = 400'000;
    Reception reception;
    const auto take = [&](int number) {
        const RtpPacket packet{.sequence = static_cast<uint16_t>(65'000 + number), .ssrc = 1, .payload = {}};
        EXPECT_EQ(reception.take(packet, 1s + number * 1ms, true) == Reception::Verdict::ignored, false) << number;
    };
    // Counting begins with packet 1. Packet 0 is older than the start: it has to be accepted, but
    // isn't among the expected, which are therefore packets - 1 at the end.
    take(1);
    take(0);
    for (int number = 2; number < packets; ++number) {
        if (number % 100 == 50) continue;
        // Swaps 70 and 71 of each hundred, so that one packet arrives after its successor and must
        // not remain counted as lost.
        take(number % 100 == 70 ? number + 1 : number % 100 == 71 ? number - 1 : number);
        if (number % 20'000 == 0) {
            // After 20,000 packets numbers 50, 150 and so on up to 19,950 are missing, which are
            // 200. The check comes at full hundreds, where no swap is half done.
            ASSERT_EQ(reception.lost(), reception.expected() / 100) << "after " << number << " packets";
        }
    }
    EXPECT_EQ(reception.expected(), packets - 1);
    // The highest number includes the wraps: 464,999, and not what is left of it in 16 bits.
    EXPECT_EQ(reception.highest(), 65'000u + packets - 1);
}

// The far end goes on while nothing of it reaches us.
TEST(LongCalls, StayReadableAfterAPauseInWhichTheFarEndWentOn) {
    CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    SecureRtp ours(SecureRtp::Use::open), theirs(SecureRtp::Use::protect);
    ASSERT_TRUE(theirs.set_key(key));
    uint16_t sequence = 20'000;
    std::array<uint8_t, 200> bytes;
    size_t size = 0;
    const auto next = [&] {
        write_rtp_head(std::span(bytes).first<rtp_head_size>(), {.sequence = sequence++, .ssrc = 7, .payload = {}});
        // Set anew for each packet, because rtp() gets it by reference and the protected packet is
        // longer than the 20 bytes that went in.
        size = 20;
        EXPECT_TRUE(theirs.rtp(bytes, size));
    };
    // Gives the number of the first packet that opens, counted from 1, or 0 if none of 69 does.
    const auto packets_until_heard = [&] {
        for (int packet = 1; packet < 70; ++packet) {
            next();
            if (ours.rtp(std::span(bytes).first(size), size)) return packet;
        }
        return 0;
    };
    // SRTP counts the wraps of the number and protects packets with that count, but doesn't send
    // it. From 20,000 on, 100,000 packets pass one wrap, of which a receiver that gets its key now
    // knows nothing. It has to find out from the packets that fail.
    for (int i = 0; i < 100'000; ++i) next();
    ASSERT_TRUE(ours.set_key(key));
    EXPECT_EQ(packets_until_heard(), 2) << "the key came after the numbers had begun anew";
    // Kept with its protection opened or not as rtp() left it; it is offered again at the very
    // end.
    const auto old = bytes;
    const size_t old_size = size;

    // 32,000 and 33,000 lie on both sides of half the range, where a guess of the wrap changes;
    // 65,600 is just over a full round, and a million is fifteen of them.
    for (const int pause : {10, 32'000, 33'000, 50'000, 65'600, 99'000, 1'000'000}) {
        SCOPED_TRACE(pause);
        for (int i = 0; i < pause; ++i) next();
        const int first = packets_until_heard();
        EXPECT_GE(first, 1);
        // One more failed packet is allowed for each round missed, and one for a wrap at the edge:
        // at most 2 after 10 packets, 17 after a million.
        EXPECT_LE(first, 1 + pause / 65'536 + 1);
        // More than a full round, so at least one ordinary wrap is passed, and there not a single
        // packet may fail.
        for (int i = 0; i < 70'000; ++i) ASSERT_EQ(packets_until_heard(), 1) << "packet " << i << " after it";
    }
    // One refusal wouldn't prove much, since after a pause the first packets fail too and a later
    // one opens. Each try gets a fresh copy, as rtp() may write to the bytes.
    for (int i = 0; i < 200; ++i) {
        auto copy = old;
        size = old_size;
        EXPECT_FALSE(ours.rtp(std::span(copy).first(size), size)) << "somebody plays it again";
    }
}

// Some telephones name a new key with each change of the call, and go on with the old one.
TEST(Keys, HoldUntilTheNextOneIsUsed) {
    const CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    CryptoRecord next = key;
    next.key[0] = 1;
    SecureRtp ours(SecureRtp::Use::open), before(SecureRtp::Use::protect), after(SecureRtp::Use::protect);
    ASSERT_TRUE(ours.set_key(key) && before.set_key(key) && after.set_key(next));
    // Both far ends share one running number, so that a refusal can't come from a number that was
    // used before.
    auto hears = [&, sequence = uint16_t{1}](SecureRtp& far_end) mutable {
        std::array<uint8_t, 60> packet{};
        write_rtp_head(std::span(packet).first<rtp_head_size>(), {.sequence = sequence++, .ssrc = 7, .payload = {}});
        size_t size = 20;
        return far_end.rtp(packet, size) && ours.rtp(std::span(packet).first(size), size);
    };
    EXPECT_TRUE(hears(before));
    // Two keys are announced and never used. The old one must outlive them both, not just the
    // latest change.
    for (uint8_t change = 2; change < 4; ++change) {
        CryptoRecord unused = key;
        unused.key[0] = change;
        ASSERT_TRUE(ours.set_key(unused));
        EXPECT_TRUE(hears(before));
    }
    ASSERT_TRUE(ours.set_key(next));
    // This packet is what ends the old key. Asked in the other order, the old one would still be
    // heard.
    EXPECT_TRUE(hears(after));
    EXPECT_FALSE(hears(before));
}

TEST(Sources, TakeNoMemoryHoweverManyAFarEndHas) {
    const CryptoRecord key{.crypto_type = srtp, .key_length = 30};
    SecureRtp ours(SecureRtp::Use::open), theirs(SecureRtp::Use::protect);
    ASSERT_TRUE(ours.set_key(key) && theirs.set_key(key));
    std::vector<std::array<uint8_t, 60>> packets(5000);
    size_t size = 0;
    for (uint32_t source = 0; source < packets.size(); ++source) {
        write_rtp_head(std::span(packets[source]).first<rtp_head_size>(), {.ssrc = source, .payload = {}});
        // All packets are protected before the memory is measured, so what the sender allocates
        // stays out of the figure. They have equal lengths, so the last size serves for all.
        ASSERT_TRUE(theirs.rtp(packets[source], size = 20));
    }
    const size_t before = mallinfo2().uordblks;
    for (auto& packet : packets) {
        // A copy for each packet, because rtp() changes the length that it is given.
        size_t length = size;
        EXPECT_TRUE(ours.rtp(std::span(packet).first(size), length));
    }
    // 50,000 bytes for 5000 sources are 10 for each, too few to keep a state per source.
    EXPECT_LT(mallinfo2().uordblks, before + 50'000);
}

}  // namespace zan::media
