// How long a word takes from a mouth to an ear, through sound cards and the network.

#include <future>

#include "media/engine_test.h"
#include "media/simulated_card.h"
#include "platform/media/plugged_devices.h"
#include "platform/timers/timers.h"
#include "support/patience.h"

namespace zan::media {

using namespace std::chrono_literals;

class Delay : public EngineTest {
protected:
    explicit Delay(int = 0) : EngineTest((with_cards(), 0)) {}

    static void with_cards() {
        setenv("ZAN_CALL_AUDIO_IN", "", 1);
        setenv("ZAN_CALL_AUDIO_OUT", "", 1);
        simulated_card::plug_in();
    }

    // A call whose far end is its own port: what is said here is heard here.
    void call_oneself() {
        const uint32_t session = new_session();
        const ChannelRecord channel = channel_to(port_of(session));
        ASSERT_EQ(open_channel(session, channel), done);
        ASSERT_EQ(start_channel(session, media::audio, send_receive), done);
    }

    // A machine that is busy with other things may hold up all sound for a moment, however urgent it is: a calm one is
    // waited for. By then a little more is held in reserve than on a machine that never stands still.
    static bool one_can_talk() {
        for (int i = 0; i < 25; ++i) {
            const auto heard = simulated_card::listen(1s);
            const bool is_short = std::ranges::all_of(heard.delays, [](auto delay) { return delay < 200ms; });
            if (!heard.delays.empty() && is_short && heard.gaps == 0ms) return true;
        }
        return false;
    }
};

TEST_F(Delay, IsShortEnoughToTalk) {
    call_oneself();
    EXPECT_TRUE(one_can_talk());
}

TEST_F(Delay, ShrinksAgainAfterTheCardStoodStill) {
    call_oneself();
    EXPECT_TRUE(one_can_talk());
    simulated_card::stall(400ms);
    std::this_thread::sleep_for(1s);
    EXPECT_TRUE(one_can_talk());
}

TEST_F(Delay, IsAllThatIsLeftWhenTheSoundServerIsBack) {
    call_oneself();
    EXPECT_TRUE(one_can_talk());
    simulated_card::lose_server();
    std::this_thread::sleep_for(3s);  // tried in vain several times
    EXPECT_TRUE(simulated_card::listen(100ms).delays.empty());
    simulated_card::regain_server();
    EXPECT_TRUE(one_can_talk());
}

TEST_F(Delay, IsAsBeforeWhenAnotherProgramHasGivenTheCardsBack) {
    call_oneself();
    EXPECT_TRUE(one_can_talk());
    ASSERT_EQ(switch_sound(false), done);
    const auto end = std::chrono::steady_clock::now() + test::patience;
    while (simulated_card::in_use() && std::chrono::steady_clock::now() < end) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(simulated_card::in_use(), 0);
    ASSERT_EQ(mute_microphone_device(true), done);
    ASSERT_EQ(switch_sound(true), done);
    std::this_thread::sleep_for(500ms);
    EXPECT_TRUE(simulated_card::listen(1s).delays.empty()) << "the user has muted himself meanwhile";
    ASSERT_EQ(mute_microphone_device(false), done);
    EXPECT_TRUE(one_can_talk());
}

class DelayAfterLogin : public Delay {
protected:
    DelayAfterLogin() : Delay((simulated_card::lose_server(), 0)) {}
};

TEST_F(DelayAfterLogin, EndsWhenTheSoundServerHasStartedToo) {
    call_oneself();
    timers::advance(10s);
    EXPECT_TRUE(simulated_card::listen(100ms).delays.empty());
    simulated_card::regain_server();
    timers::advance(10s);
    EXPECT_TRUE(one_can_talk());
    EXPECT_EQ(notice<AudioDevicesChanged>()->outputs.front().name, "Audio/Sink");
}

class DelayOfSoundServer : public Delay {
protected:
    DelayOfSoundServer() : Delay((simulated_card::stand_still(true), 0)) {}
};

TEST_F(DelayOfSoundServer, HoldsUpNeitherTheStartNorTheEnd) {
    call_oneself();
    simulated_card::stand_still(false);
    EXPECT_TRUE(one_can_talk());
    simulated_card::stand_still(true);
    auto end = std::async(std::launch::async, stop);
    EXPECT_EQ(end.wait_for(10s), std::future_status::ready);
    simulated_card::stand_still(false);
}

TEST_F(Delay, DoesntComeFromAskingWhichDevicesThereAre) {
    const PluggedDevices plugged({"Audio/Source", "Audio/Sink"}, [] {});
    const auto devices = plugged.now();
    ASSERT_EQ(devices.size(), 2U);
    PluggedDevices::ask_anew();
    EXPECT_EQ(plugged.now(), devices) << "another one would be opened anew";
}

}  // namespace zan::media
