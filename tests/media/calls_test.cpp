// A call's sound as the two people hear it.

#include "media/engine_test.h"

namespace zan::media {

using namespace std::chrono_literals;

class Calls : public EngineTest {};

// Bob sends a tone of 1000 Hz and listens for the microphone's. The recording has to hold both,
// which tells that each direction was encoded and decoded rightly.
TEST_F(Calls, AreHeardOnBothEndsWithEveryCodec) {
    struct {
        const char* name;
        AudioParams params;
    } const cases[] = {
        {"PCMU", {.codec = &codec_named("G711U"), .payload_type = 0}},
        {"PCMA, 40 ms", {.codec = &codec_named("G711A"), .payload_type = 8, .packet_time = 40}},
        {"G722", {.codec = &codec_named("G722_64K"), .payload_type = 9}},
        {"G722, 10 ms", {.codec = &codec_named("G722_64K"), .payload_type = 9, .packet_time = 10}},
        {"opus", {.codec = &codec_named("OPUS"), .payload_type = 112}},
        {"opus, 60 ms", {.codec = &codec_named("OPUS"), .payload_type = 112, .packet_time = 60, .opus_fec = true}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        FarEnd bob(one.params, 1000);
        const uint32_t session = call(bob, one.params);
        RecordRequest recording{.session = session, .kind = record_call, .file_name = file("both_ends.wav")};
        settle();
        ASSERT_EQ(start_recording(recording), done);
        // This lies between the start and the stop of the recording, so it is also the time in
        // which the file gets its sound.
        EXPECT_GT(tone_in(bob.listen(500ms), mic_tone), loud);
        ASSERT_EQ(stop_recording(recording.session), done);
        EXPECT_EQ(delete_session(session), done);
        settle();
        const auto both = read_sound_file(file("both_ends.wav"));
        ASSERT_TRUE(both);
        EXPECT_GT(tone_in(*both, mic_tone), loud);
        EXPECT_GT(tone_in(*both, 1000), loud);
    }
}

TEST_F(Calls, SendFiftyPacketsASecondFromThePortTheyName) {
    FarEnd bob({}, 1000);
    const uint32_t session = call(bob);
    settle();
    // Packets came during settle() already, so the difference of two readings counts.
    const uint32_t before = bob.stream().counters().received_packets;
    std::this_thread::sleep_for(1s);
    // 50 a second are packets of 20 ms, 1000 / 20. The 3 leave room for a sleep that isn't exact.
    EXPECT_NEAR(bob.stream().counters().received_packets - before, 50, 3);

    auto ports = *PortPair::bind_in({43000, 43999});
    const ChannelRecord elsewhere = channel_to(ports.port(PortPair::rtp));
    ASSERT_EQ(update_channel(session, elsewhere), done);
    settle();
    // If nothing comes, this stays as it is made here, and the comparisons below fail.
    Endpoint from;
    ports.receive(PortPair::rtp, [&](auto, const Endpoint& source, auto) { from = source; });
    // Packets must leave from the port that the far end was told, also after the call has been
    // sent to another address.
    EXPECT_EQ(from.port, port_of(session));
    EXPECT_EQ(from.text(), "127.0.0.1");
}

}  // namespace zan::media
