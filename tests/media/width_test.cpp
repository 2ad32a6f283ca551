// How wide the sound is, all the way from a microphone through the coder and back to a loudspeaker.

#include <fstream>

#include "media/engine_test.h"
#include "support/sweep.h"

namespace zan::media {

namespace {
constexpr const Codec &opus = codec_named("OPUS"), &g722 = codec_named("G722_64K"), &g711 = codec_named("G711A");
}

class Width : public EngineTest {
protected:
    // The comma runs with_sweep() before the constructor of EngineTest and passes it the 0. The
    // body of this constructor would come too late to have the files named before the base is
    // built.
    Width() : EngineTest((with_sweep(), 0)) {}

    static void with_sweep() {
        test::write_sweep(file("sweep.wav"));
        setenv("ZAN_CALL_AUDIO_IN", ("file:" + file("sweep.wav")).c_str(), 1);
        setenv("ZAN_CALL_AUDIO_OUT", ("file:" + file("loudspeaker.wav")).c_str(), 1);
    }

    static void want(uint32_t rate) {
        AudioCaps caps;
        caps.sample_rate = rate;
        EXPECT_EQ(set_audio_capabilities(caps), done);
    }

    // The channel leads to the session's own port, so what the microphone takes in goes through
    // the coder and comes back to the same session's loudspeaker.
    uint32_t call_oneself(const AudioParams& params) {
        const uint32_t session = new_session();
        const ChannelRecord channel = channel_to(port_of(session), params);
        EXPECT_EQ(open_channel(session, channel), done);
        EXPECT_EQ(start_channel(session, media::audio, send_receive), done);
        return session;
    }

    // Samples a second of a recording that asks for no certain number.
    static uint32_t rate_of_recording(uint32_t session) {
        const RecordRequest request{.session = session, .kind = record_call, .file_name = file("call.wav")};
        EXPECT_EQ(start_recording(request), done);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_EQ(stop_recording(session), done);
        // The file is read only after this, when the recording has been stopped and had time to be
        // finished.
        settle();
        std::ifstream recording(request.file_name, std::ios::binary);
        uint32_t rate = 0;
        // In a WAV header the sample rate is the four bytes from offset 24, lowest byte first. If
        // the file is missing or too short, rate stays 0 and the comparison fails.
        recording.seekg(24).read(reinterpret_cast<char*>(&rate), sizeof rate);
        return rate;
    }
};

TEST_F(Width, IsWhatTheUserWantsAndTheCodecBears) {
    struct {
        uint32_t rate;
        AudioParams params;
        // Hz, give or take 500, where the sweep breaks off at the loudspeaker. The narrowest part
        // decides: 16000 samples a second carry 8000 Hz, a heard_rate of 24000 carries 12000, Opus
        // ends at 20000 even with 48000 samples, and G.711 with its 8000 samples carries 4000.
        double end;
    } const cases[] = {
        {16000, {.codec = &opus, .payload_type = 112}, 8000},
        {24000, {.codec = &opus, .payload_type = 112}, 12000},
        {48000, {.codec = &opus, .payload_type = 112}, 20000},
        {48000, {.codec = &opus, .payload_type = 112, .heard_rate = 24000}, 12000},
        {48000, {.codec = &g722, .payload_type = 9}, 7500},
        {48000, {.codec = &g711, .payload_type = 8}, 4000},
    };
    for (const auto& [rate, params, end] : cases) {
        SCOPED_TRACE(std::string(params.codec->shown) + " at " + std::to_string(rate));
        want(rate);
        call_oneself(params);
        std::this_thread::sleep_for(std::chrono::milliseconds(1300));
        // The engine stops before the loudspeaker's file is measured, and starts again below so
        // that the next case can set its rate and call.
        stop();
        EXPECT_NEAR(test::end_of_sweep(file("loudspeaker.wav")), end, 500);
        ASSERT_EQ(media::start(), done);
    }
}

TEST_F(Width, ChangesBetweenTwoCallsAndNotInOne) {
    uint32_t session = call_oneself({});
    // Asked for during a call, the new rate is accepted at once but must wait: this call still
    // records at 16000, and the one after it at 48000.
    want(48000);
    EXPECT_EQ(rate_of_recording(session), 16000U);
    delete_session(session);
    settle();
    session = call_oneself({});
    EXPECT_EQ(rate_of_recording(session), 48000U);
}

}  // namespace zan::media
