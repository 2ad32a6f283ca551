// Only the far end is heard, and only the far end hears us, whoever else knows the port of a call.

#include "media/engine_test.h"
#include "support/diary.h"

namespace zan::media {

using namespace std::chrono_literals;

class Strangers : public EngineTest {
protected:
    // Each party has a pitch of its own, so one recording tells who was heard in it.
    static constexpr double far_tone = 1000, strange_tone = 1800;

    // Consecutive bytes from the seed on: key(1) is 1, 2, 3 and so on, key(50) is 50, 51, 52. Both
    // ends can thus make the same key without passing it around.
    static CryptoRecord key(uint8_t seed) {
        CryptoRecord record{.crypto_type = srtp, .key_length = 30};
        for (uint8_t& byte : record.key) byte = seed++;
        return record;
    }

    // Our end goes where packets come from, as some networks need it.
    uint32_t new_session(bool is_secure) {
        uint32_t session = 0;
        EXPECT_EQ(create_session(1, 0, 1, &session), done);
        EXPECT_EQ(let_pass(session, everything), done);
        // We send with key(1) and receive with key(50). The tests give their far end the same two
        // the other way round, its sending key first.
        const CryptoRecord ours = key(1), theirs = key(50);
        if (is_secure) {
            EXPECT_EQ(set_keys(session, media::audio, media::send, ours), done);
            EXPECT_EQ(set_keys(session, media::audio, media::receive, theirs), done);
        }
        return session;
    }

    // The port is the one that the call names, which need not be the one that packets come from. A
    // failing ASSERT leaves this function alone; the test that called it runs on.
    static void answer(uint32_t session, uint16_t named_port, bool is_secure) {
        ChannelRecord channel = channel_to(named_port);
        channel.srtp_encrypted = is_secure;
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
    }

    // Takes what the engine recorded of the call, which includes whoever it let in. Each call uses
    // the same file name, so a recording is read before the next one begins. If it can't be read,
    // the result is an empty sound.
    std::vector<int16_t> heard(uint32_t session, std::chrono::milliseconds time) {
        const RecordRequest recording{.session = session, .kind = record_call, .file_name = file("heard.wav")};
        EXPECT_EQ(start_recording(recording), done);
        std::this_thread::sleep_for(time);
        EXPECT_EQ(stop_recording(recording.session), done);
        settle();
        return read_sound_file(file("heard.wav")).value_or(std::vector<int16_t>());
    }
};

TEST_F(Strangers, AreNeitherHeardNorTold) {
    for (const bool is_secure : {false, true}) {
        SCOPED_TRACE(is_secure ? "SRTP" : "clear");
        const uint32_t session = new_session(is_secure);
        FarEnd bob({}, far_tone), mallory({}, strange_tone);
        // He talks before the call is answered, so his packets are the first at our port, and for
        // a while the only ones. Being first must not make him the far end.
        mallory.talk_to(port_of(session));
        settle();
        if (is_secure) bob.set_key(key(50), key(1));
        answer(session, bob.port(), is_secure);
        settle();
        EXPECT_LT(tone_in(heard(session, 300ms), strange_tone), silent) << "before the far end speaks";
        EXPECT_LT(tone_in(mallory.listen(100ms), mic_tone), silent);

        bob.talk_to(port_of(session));
        settle();
        EXPECT_GT(tone_in(heard(session, 300ms), far_tone), loud);
        EXPECT_GT(tone_in(bob.listen(300ms), mic_tone), loud);

        // Bob stops sending but still listens. For more than half a second all that arrives is
        // from mallory, who must not inherit the call.
        bob.sound().stop(media::send);
        std::this_thread::sleep_for(500ms);
        EXPECT_LT(tone_in(heard(session, 300ms), strange_tone), silent) << "while the far end pauses";
        bob.sound().start(media::send);
        settle();
        // Bob needs no new negotiation to be heard again, and our voice has gone on to him and not
        // to mallory.
        EXPECT_GT(tone_in(heard(session, 300ms), far_tone), loud);
        EXPECT_GT(tone_in(bob.listen(300ms), mic_tone), loud);
        EXPECT_LT(tone_in(mallory.listen(300ms), mic_tone), silent);
        delete_session(session);
    }
}

TEST_F(Strangers, CantDrownTheFarEnd) {
    for (const bool is_secure : {false, true}) {
        SCOPED_TRACE(is_secure ? "SRTP" : "clear");
        const uint32_t session = new_session(is_secure);
        const auto target = *parse_endpoint("127.0.0.1", port_of(session));
        std::atomic<bool> ends{false};
        // Runs from before the call is answered until ends is set. The body of this test must not
        // return before the join, since destroying a thread that still runs ends the process; that
        // is why the checks from here on are EXPECTs, and the ASSERTs sit inside answer().
        std::thread flood([&] {
            auto ports = *PortPair::bind_in({43000, 43999});
            std::array<uint8_t, 1000> packet{};
            auto next = std::chrono::steady_clock::now();
            for (uint32_t i = 0; !ends; ++i) {
                // Packets come in pairs with the same number and source, and each pair claims a
                // new source: i = 0 and 1 are source 0, i = 2 and 3 are source 1. The receiver
                // can't settle on any of them for long.
                write_rtp_head(std::span(packet).first<rtp_head_size>(),
                               {.sequence = static_cast<uint16_t>(i / 2), .timestamp = i, .ssrc = i / 2});
                ports.send(PortPair::rtp, target, packet);
                // Fifty packets for each 5 ms. The deadline moves in fixed steps, so a sleep that
                // lasts too long is followed by a burst and the average stays.
                if (i % 50 == 0) std::this_thread::sleep_until(next += 5ms);  // 10,000 a second
            }
        });
        FarEnd bob({}, far_tone);
        if (is_secure) bob.set_key(key(50), key(1));
        answer(session, bob.port(), is_secure);
        bob.talk_to(port_of(session));
        settle();
        EXPECT_GT(tone_in(heard(session, 700ms), far_tone), loud);
        EXPECT_GT(tone_in(bob.listen(300ms), mic_tone), loud);
        AudioStatistic statistic;
        EXPECT_EQ(get_audio_statistic(session, &statistic), done);
        // Whoever falls silent for a moment, as on a busy machine, finds the room taken when he goes on.
        EXPECT_LE(statistic.receive.lost_packets, statistic.receive.packets / 5);

        // Now the flood has the port to itself for 400 ms, in which it must neither replace bob
        // nor keep him out afterwards.
        bob.sound().stop(media::send);
        std::this_thread::sleep_for(400ms);
        bob.sound().start(media::send);
        settle();
        EXPECT_GT(tone_in(heard(session, 300ms), far_tone), loud) << "after a pause";
        // The order counts: without the flag the join would wait forever.
        ends = true;
        flood.join();
        delete_session(session);
    }
}

TEST_F(Strangers, LeaveRoomForWhoeverHasJustSpoken) {
    // Two bare streams without an engine, so that the test decides when packets are read.
    RtpStream bob(*PortPair::bind_in({42000, 42999})), ours(*PortPair::bind_in({41000, 41999}));
    auto mallory = *PortPair::bind_in({43000, 43999});
    const auto target = *parse_endpoint("127.0.0.1", ours.port(PortPair::rtp));
    bob.set_key(media::send, key(50));
    bob.set_secure(media::send, true);
    bob.send_to(target, {});
    ours.set_key(media::receive, key(50));
    ours.set_secure(media::receive, true);
    // Names bob's port as the far end, which sets his packets apart from those that mallory sends
    // to the same port.
    ours.send_to(target.with_port(bob.port(PortPair::rtp)), {});

    int heard = 0;
    for (uint32_t packet = 1; packet <= 2; ++packet) {
        bob.send(0, packet * 160, false, std::array<uint8_t, 160>{});
        ours.receive(0, [&](const RtpPacket&, ArrivalTime, bool) { ++heard; });
        // Nothing is read while these arrive. Bob's second packet therefore comes to a port that
        // has just been sent 500 others, and still has to find room. The first byte, 0x80, is that
        // of a plain RTP packet of version 2; the rest is zero.
        for (int i = 0; i < 500; ++i) mallory.send(PortPair::rtp, target, std::array<uint8_t, 20>{0x80});
    }
    EXPECT_EQ(heard, 2);
}

// Some servers speak from another port or address than the one they listen on.
TEST_F(Strangers, AreTheFarEndWhenTheCallVouchesForThem) {
    // In each case the call names the port of a silent socket while the server speaks from its
    // own. other_port and other_address are what the configuration allows, named is the address in
    // the call, and is_heard is expected for both directions. The last case allows neither and
    // still succeeds, because the right key proves who is speaking.
    struct {
        const char* name;
        bool is_secure, other_port, other_address;
        const char* named;
        bool is_heard;
    } const cases[] = {
        {"another port", false, false, false, "127.0.0.1", false},
        {"another port, allowed", false, true, false, "127.0.0.1", true},
        {"another address, though only ports are free", false, true, false, "127.0.0.2", false},
        {"another address and port, allowed", false, true, true, "127.0.0.2", true},
        {"proved by SRTP", true, false, false, "127.0.0.2", true},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        Config config;
        config.loose_port_nego = one.other_port;
        config.loose_ip_nego = one.other_address;
        ASSERT_EQ(configure(config), done);
        const uint32_t session = new_session(one.is_secure);
        // Stays bound through the case, so that the named port is a real one and can't be the
        // server's.
        auto named = *PortPair::bind_in({43000, 43999});
        FarEnd server({}, far_tone);
        if (one.is_secure) server.set_key(key(50), key(1));
        ChannelRecord channel = channel_to(named.port(PortPair::rtp));
        // channel_to() gets no more than a port, so the address is written over to let the cases
        // name 127.0.0.2.
        channel.audio_parameters.remote_address = address(one.named, named.port(PortPair::rtp));
        channel.srtp_encrypted = one.is_secure;
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
        server.talk_to(port_of(session));
        settle();
        // Comparing the two truth values lets one line check both kinds of case: loud where it is
        // expected, and not loud where it isn't.
        EXPECT_EQ(tone_in(heard(session, 300ms), far_tone) > loud, one.is_heard);
        EXPECT_EQ(tone_in(server.listen(300ms), mic_tone) > loud, one.is_heard);
        delete_session(session);
    }
}

// It has IPv6 beside IPv4, names the one, and speaks from the other, at which it was reached.
TEST_F(Strangers, AreNotTheFarEndThatNamedItsOtherAddress) {
    const uint32_t session = new_session(false);
    FarEnd bob({}, far_tone), mallory({}, strange_tone);
    ChannelRecord channel = channel_to(bob.port());
    channel.audio_parameters.remote_address = address("::1", bob.port());
    mallory.talk_to(port_of(session));
    ASSERT_EQ(open_channel(session, channel), done);
    ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
    settle();
    bob.talk_to(port_of(session));
    settle();
    // Both pitches are sought in one recording, so that bob's presence and mallory's absence hold
    // for the same moment.
    const std::vector<int16_t> sound = heard(session, 300ms);
    EXPECT_GT(tone_in(sound, far_tone), loud);
    EXPECT_LT(tone_in(sound, strange_tone), silent);
    delete_session(session);
}

TEST_F(Strangers, AreNamedOnceInTheLogWhileTheFarEndIsMissed) {
    const test::Diary diary;
    const uint32_t session = new_session(false), other = new_session(false);
    // In the first call bob is expected and never speaks, while server does. In the second carol
    // speaks as expected, and mallory talks beside her.
    FarEnd bob({}, far_tone), server({}, strange_tone), carol({}, far_tone), mallory({}, strange_tone);
    answer(session, bob.port(), false);
    answer(other, carol.port(), false);
    server.talk_to(port_of(session));
    carol.talk_to(port_of(other));
    mallory.talk_to(port_of(other));
    // The dropped packets go on arriving all this time, so a line for each of them, or one that is
    // repeated every second, would show.
    std::this_thread::sleep_for(3500ms);
    const std::string text = "sound from 127.0.0.1 port " + std::to_string(server.port()) +
                             " dropped, expected from 127.0.0.1 port " + std::to_string(bob.port());
    // The whole list is compared: a second line about server fails as much as any line about
    // mallory.
    EXPECT_EQ(diary.lines_with("sound from"), std::vector{text}) << "nobody is missed in the other call";
}

}  // namespace zan::media
