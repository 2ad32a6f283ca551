// Tones and ring, played from the files of a device.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "adapters/media/media_adapter.h"
#include "adapters/media/tone_files.h"
#include "support/client.h"
#include "zan_call/calls.h"
#include "zan_call/media.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

class Tones : public testing::Test {
protected:
    // The paths of a device are looked up below this root, so a test touches nothing outside its
    // temporary directory. Members are built before the constructor's body, so root_ is ready
    // here.
    Tones() { setenv("ZAN_CALL_ROOT", root_.c_str(), 1); }
    ~Tones() override { std::filesystem::remove_all(root_); }

    // So many milliseconds of silence.
    std::string add(const std::string& path, int length = 40) {
        // The leading slash has to go: joining an absolute path with / would drop root_ and write
        // to the real /var or /system.
        const auto file = root_ / path.substr(1);
        std::filesystem::create_directories(file.parent_path());
        // A millisecond takes 16 bytes, so the usual 40 make 640. The files have no header,
        // whatever their ending says.
        std::ofstream(file, std::ios::binary) << std::string(static_cast<size_t>(length) * 16, '\0');
        return file;
    }

    const std::filesystem::path root_ = std::filesystem::temp_directory_path() / ("tones" + std::to_string(getpid()));
};

TEST_F(Tones, SoundAsInTheirCountry) {
    // The four countries get all four tones. Where a case below expects another country's file, it
    // is therefore by rule and not because the country's own is missing: France/busy.wav exists,
    // yet America/busy.wav is wanted.
    for (const char* country : {"America", "Australia", "Brazil", "France"})
        for (const char* tone : {"busy", "back", "dial", "wait"})
            add("/var/resource/signaltone/original/" + std::string(country) + "/" + tone + ".wav");
    add("/data/CorvelQ7/signaltone/other/dial.pcm");
    // The same digit lies in two places, and the case for it expects the one under /system, so
    // that place goes first.
    add("/system/CorvelQ7/medres/dtmf5.pcm");
    add("/var/resource/signaltone/medres/dtmf5.pcm");

    constexpr uint32_t france = 3, germany = 4, britain = 5, other = 10, unknown = 12;
    struct Case {
        uint32_t tone, country;
        std::string path;
    };
    const std::string shared = "/var/resource/signaltone/original/";
    const Case cases[] = {
        {engine::tone_dial, france, shared + "France/dial.wav"},
        {engine::tone_busy, france, shared + "America/busy.wav"},
        {engine::tone_call_waiting, france, shared + "America/wait.wav"},
        {engine::tone_ringback, germany, shared + "Brazil/back.wav"},
        {engine::tone_ringback, britain, shared + "Australia/back.wav"},
        {engine::tone_dial, britain, shared + "America/dial.wav"},
        {engine::tone_dial, other, "/data/CorvelQ7/signaltone/other/dial.pcm"},
        {engine::tone_digit_0 + 5, unknown - 1, "/system/CorvelQ7/medres/dtmf5.pcm"},
        {engine::tone_dial, unknown, ""},
        {engine::tone_flash, france, ""},
    };
    // An empty path means that there is no file for the tone, so the root must not be put before
    // it.
    for (const Case& one : cases)
        EXPECT_EQ(tone_file(one.tone, one.country).path, one.path.empty() ? "" : root_.string() + one.path) << one.tone;
}

TEST_F(Tones, EndByThemselvesAndLeaveTheRingAlone) {
    setenv("ZAN_CALL_AUDIO_IN", "none", 1);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
    add("/system/CorvelQ7/original/America/wait.pcm");
    // The ring lasts 5000 ms and the waiting tone 40, so the ring is still playing when the tone's
    // end is reported.
    const std::string ring = add("/var/ring.pcm", 5000);
    Client client;
    EXPECT_EQ(zan_call_media_play_ring_tone(ring.c_str(), 7), 0U);
    on_call_thread([] { EXPECT_EQ(engine::play_tone(engine::tone_call_waiting, false, 1, false), 0U); });
    EXPECT_TRUE(client.next(CALL_E_EVT_AUDIO_END_FILE));
    // A stop answers 0 if it ended something and 1 if there was nothing of that owner to end. The
    // ring was started for 7: 8 can't stop it, 7 can, and a second 7 finds nothing.
    on_call_thread([] {
        EXPECT_EQ(engine::stop_tone(1), 1U) << "it has ended";
        EXPECT_EQ(engine::stop_ring(8), 1U) << "somebody else's";
        EXPECT_EQ(engine::stop_ring(7), 0U);
        EXPECT_EQ(engine::stop_ring(7), 1U);
    });
}

TEST_F(Tones, TheRingHasAVolumeOfItsOwn) {
    setenv("ZAN_CALL_AUDIO_IN", "none", 1);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
    const std::string ring = add("/var/ring.pcm", 100);
    // This replaces the silence by steady bytes that give a level to measure. 1600 bytes are 100
    // ms, less than the wait in level, so the ring has to repeat to be heard there.
    std::ofstream(ring, std::ios::binary) << std::string(1600, '\x20');
    Client client;
    constexpr uint32_t loudspeaker = 0, of_ring = 6;
    const auto level = [] {
        // The wait gives a new volume time to show in the level.
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        uint32_t now = 0;
        EXPECT_EQ(zan_call_media_get_speak_level(&now), 0U);
        return now;
    };
    ASSERT_EQ(zan_call_media_play_ring_tone(ring.c_str(), 7), 0U);
    const uint32_t loud = level();
    EXPECT_GT(loud, 50U);
    EXPECT_EQ(zan_call_media_set_speak_volume(of_ring, 20), 0U);
    const uint32_t soft = level();
    // The numbers are unsigned: loud has to be above 20, or the subtraction would wrap. The check
    // for more than 50 covers that.
    EXPECT_LT(soft, loud - 20);
    // The loudspeaker's volume goes to 0 while the ring plays through it; the level must stay
    // where the ring's own volume of 20 put it.
    EXPECT_EQ(zan_call_media_set_speak_volume(loudspeaker, 0), 0U);
    EXPECT_NEAR(level(), soft, 2) << "voices are turned off, the ring isn't";
    EXPECT_EQ(zan_call_media_stop_ring_tone(7), 0U);
    ASSERT_EQ(zan_call_media_play_ring_tone(ring.c_str(), 7), 0U);
    EXPECT_NEAR(level(), soft, 2) << "of the next call";
}

TEST_F(Tones, OfOneCallGoOnWhenAnotherCallEnds) {
    setenv("ZAN_CALL_AUDIO_IN", "none", 1);
    setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
    for (const char* tone : {"America/busy", "China/dial"})
        add(std::string("/system/CorvelQ7/original/") + tone + ".pcm", 5000);
    Client client;
    // Tones that clients play for calls are stopped under the one number for_calls, whichever call
    // they were started for.
    constexpr uint32_t dial = 0, busy = 2, for_calls = 0xFFFFFFFF;
    uint32_t refused = 0, next = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &refused), 0U);
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &next), 0U);
    // The order matters: the dial tone of the next call starts last, so it is the one playing when
    // the refused call ends.
    EXPECT_EQ(zan_call_play_signaltone(refused, busy), 0U);
    EXPECT_EQ(zan_call_play_signaltone(next, dial), 0U);
    zan_call_end_call(refused);
    // The event shows that the call is gone and its clearing up has had its chance to stop the
    // wrong tone. A 0 from stop_tone then proves that the dial tone was still there.
    ASSERT_TRUE(client.next(CALL_E_EVT_CALL_DESTROY));
    on_call_thread([] { EXPECT_EQ(engine::stop_tone(for_calls), 0U) << "nobody hears the dial tone"; });
}

}  // namespace
}  // namespace zan::test
