// A client tunes its devices. These machines have none: what goes in and out is silent, the settings are real.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// The two variables must be set before the client starts. A plain member would be built before the
// constructor's body runs, so the optional puts the client off until emplace, and it lets a test
// end the client early with reset.
class Devices : public testing::Test {
protected:
    Devices() {
        setenv("ZAN_CALL_AUDIO_IN", "none", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "none", 1);
        client_.emplace();
    }
    std::optional<Client> client_;
};

TEST_F(Devices, KeepTheirVolumeAndGain) {
    constexpr uint32_t loudspeaker = 0, bluetooth = 1;
    uint32_t volume = 0;
    // Each of the two devices keeps its own volume, and the getter answers for the one in use:
    // after 40 for the loudspeaker and 90 for bluetooth it still reads 40.
    EXPECT_EQ(zan_call_media_set_speak_volume(loudspeaker, 40), 0U);
    EXPECT_EQ(zan_call_media_set_speak_volume(bluetooth, 90), 0U) << "not in use: only kept";
    EXPECT_EQ(zan_call_media_get_speak_volume(&volume), 0U);
    EXPECT_EQ(volume, 40U);
    EXPECT_NE(zan_call_media_set_speak_volume(loudspeaker, 101), 0U);

    // Routes are numbered apart from the devices of the volume: bluetooth is 2 here and 1 above.
    // The switch alone brings back the 90 that was kept.
    constexpr uint32_t bluetooth_route = 2;
    EXPECT_EQ(zan_call_media_set_audio_outdev(bluetooth_route), 0U);
    EXPECT_EQ(zan_call_media_get_speak_volume(&volume), 0U);
    EXPECT_EQ(volume, 90U);

    float gain = 0;
    EXPECT_EQ(zan_call_media_set_audio_ingain(1.5F), 0U);
    EXPECT_EQ(zan_call_media_get_audio_ingain(&gain), 0U);
    EXPECT_EQ(gain, 1.5F);
}

TEST_F(Devices, AreTunedByRecordsAndPresets) {
    constexpr uint32_t loudspeaker = 0;
    call_s_audio_eq_config equalizer{};
    equalizer.paramsdirection = 2;
    equalizer.mode = 1;
    equalizer.band_8k.samplerate = 8000;
    equalizer.band_8k.nband = 3;
    strcpy(equalizer.volmap, "0,5,10");
    equalizer.micvolume = 60;
    EXPECT_EQ(zan_call_set_EQ_param(&equalizer, loudspeaker), 0U);

    call_s_audio_eq_config read{};
    // The record carries the question as well as the answer, so its direction is set before the
    // read, to the same 2 that was written.
    read.paramsdirection = 2;
    EXPECT_EQ(zan_call_get_EQ_param(&read, loudspeaker), 0U);
    EXPECT_EQ(read.band_8k.nband, 3U);
    // Steps that weren't given read as 0. The text comes back longer than it was written, so only
    // its first eight characters are compared.
    EXPECT_EQ(std::string(read.volmap).substr(0, 8), "0,5,10,0");
    EXPECT_EQ(read.micvolume, 60U);

    EXPECT_EQ(zan_call_set_preset_EQ_param(3), 0U);
    EXPECT_NE(zan_call_set_preset_EQ_param(4), 0U);
}

TEST_F(Devices, RefuseWhatIsNotThere) {
    EXPECT_NE(zan_call_open_preview(1, 0), 0U);
    EXPECT_NE(zan_call_media_mute_mic(0x12345600, 1), 0U) << "no such call";
    uint32_t handle = 0;
    EXPECT_NE(zan_call_media_startplay(1, "/nowhere.wav", &handle), 0U);
    EXPECT_NE(zan_call_media_stoprecord(0), 0U) << "nothing is recorded";
}

TEST_F(Devices, RecordACall) {
    SipPhone bob;
    ASSERT_TRUE(client_->registers_at(bob, "1000"));
    uint32_t call = 0;
    ASSERT_EQ(zan_call_start_call(&call, 0, "2000"), 0U);
    SipLeg leg = bob.takes_call();
    ASSERT_TRUE(client_->next(CALL_E_EVT_CALL_CONNECTED));

    const auto file = std::filesystem::temp_directory_path() / ("call" + std::to_string(getpid()) + ".wav");
    EXPECT_EQ(zan_call_media_startrecord(call, file.c_str(), 0), 0U);
    // The call goes on until Bob has heard something, so that the file has sound to hold when its
    // size is checked.
    EXPECT_TRUE(bob.media.hears(25));
    EXPECT_EQ(zan_call_end_call(call), 0U);
    leg.is_hung_up_on();
    EXPECT_TRUE(client_->next(CALL_E_EVT_CALL_DESTROY));
    // The recording ends with the call, and its file is whole.
    client_.reset();
    EXPECT_GT(std::filesystem::file_size(file), 10000U);
    std::filesystem::remove(file);
}

}  // namespace
}  // namespace zan::test
