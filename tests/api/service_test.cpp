// The C interface with the true service behind it.

#include <gtest/gtest.h>
#include <unistd.h>
#include <algorithm>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "support/client.h"
#include "support/sip_peer.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/notifications.h"

using namespace zan;
using test::Client;
namespace fs = std::filesystem;

namespace {

size_t threads() {
    const fs::directory_iterator tasks("/proc/self/task");
    return static_cast<size_t>(std::distance(begin(tasks), end(tasks)));
}

std::string unnamed_threads() {
    std::string unnamed;
    for (const fs::directory_entry& task : fs::directory_iterator("/proc/self/task")) {
        std::string name;
        std::getline(std::ifstream(task.path() / "comm"), name);
        if (task.path().filename() != std::to_string(getpid()) && !name.starts_with("zan-")) unnamed += name + ' ';
    }
    return unnamed;
}

std::atomic<uint32_t> starts_told, result_within_callback;

void on_event(uint32_t event, uint32_t result, uint32_t, void*) {
    if (event != CALL_E_EVT_CALL_INIT_FINISH || result != 0) return;
    ++starts_told;
    result_within_callback = zan_call_uninit();
}

}  // namespace

TEST(Service, StartsAndStopsManyTimesAndTellsALateClientOnce) {
    size_t threads_before = 0;
    for (uint32_t round = 1; round <= 10; ++round) {
        result_within_callback = 0;
        ASSERT_EQ(zan_call_init(), 0u);
        const uint32_t time = 120;
        uint32_t stored = 0;
        EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &time), 0u);  // waits for the start
        ASSERT_EQ(zan_call_register_process_notifiy(on_event), 0u);
        EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_SESSIONTIME, &stored, sizeof stored), 0u);
        EXPECT_EQ(stored, time);
        EXPECT_EQ(zan_call_uninit(), 0u);
        EXPECT_EQ(starts_told, round);
        EXPECT_NE(result_within_callback, 0u);  // it would have waited for itself
        if (round == 2) threads_before = threads();
        if (round > 2) {
            EXPECT_EQ(threads(), threads_before);
        }
    }
}

TEST(Service, TellsTheSameCallbackOfItsNextStartUnlessThereIsANewOne) {
    static std::atomic<uint32_t> starts_told_to_second;
    ASSERT_EQ(zan_call_register_process_notifiy(on_event), 0u);
    const uint32_t time = 120;
    for (uint32_t round = 1; round <= 3; ++round) {
        ASSERT_EQ(zan_call_init(), 0u);
        // What stands behind the first one may be gone.
        if (round == 3)
            zan_call_register_process_notifiy([](uint32_t event, uint32_t result, uint32_t, void*) {
                starts_told_to_second += event == CALL_E_EVT_CALL_INIT_FINISH && result == 0;
            });
        EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_SIP_SESSIONTIME, &time), 0u);  // waits for the start
        EXPECT_EQ(zan_call_uninit(), 0u);
        EXPECT_EQ(starts_told, std::min(round, 2u));
    }
    EXPECT_EQ(starts_told_to_second, 1u);
}

TEST(Service, RefusesWrongSettingsAndKeepsTheOld) {
    Client client;
    const uint32_t too_short = 89, neither = 2;
    const std::string long_name(64, 'x');
    const struct {
        const char* name;
        uint32_t id;
        const void* value;
    } cases[] = {
        {"number", CALL_D_CFG_SIP_SESSIONTIME, &too_short},   {"switch", CALL_D_CFG_CALL_IPCALL_ENABLE, &neither},
        {"text", CALL_D_CFG_ENV_USEAGENT, long_name.c_str()}, {"unknown id", 0x7F010100, &neither},
        {"nothing", CALL_D_CFG_SIP_SESSIONTIME, nullptr},
    };
    for (const auto& [name, id, value] : cases)
        EXPECT_EQ(zan_call_set_cfg(id, value), uint32_t{CALL_E_ERR_PARAM_ERROR}) << name;
    EXPECT_EQ(zan_call_set_cfg(CALL_D_CFG_ENV_USEAGENT, long_name.c_str() + 1), 0u);

    std::vector<char> room(70000, 'x');
    for (const uint32_t wrong_size : {0u, 2u, 70000u})
        EXPECT_NE(zan_call_get_cfg(CALL_D_CFG_SIP_SESSIONTIME, room.data(), wrong_size), 0u) << wrong_size;
    EXPECT_EQ(room[2], 'x');
}

TEST(Service, RegistersByNumberAndWritesNoPasswordToItsLogs) {
    const fs::path logs = fs::temp_directory_path() / ("zan_api_" + std::to_string(getpid()));
    zan_call_log_start(3, 10000, 1, logs.c_str());
    EXPECT_EQ(zan_call_start_signal_diag(0, 10000, 1, (logs / "signals" / "sip.log").c_str()), 0u);
    EXPECT_EQ(zan_call_start_signal_diag(2, 10000, 1, (logs / "other.log").c_str()), 1u);
    {
        test::SipPeer registrar;
        registrar.add_user("1001", "Top5ecret");
        Client client;
        client.set_up_account(0, "1001", "not yet", registrar.host);
        EXPECT_EQ(zan_call_register("1001", "1001", "Top5ecret"), 0u);
        EXPECT_TRUE(client.registers());
        EXPECT_EQ(zan_call_deregister("1002"), 1u);
        EXPECT_EQ(zan_call_deregister("1001"), 0u);
        zan_call_set_cfg(CALL_D_CFG_LOGIN_PREPASSWORD, "Top5ecret");
    }
    zan_call_log_stop();
    zan_call_stop_signal_diag(0);
    for (const char* name : {"zan_call.log", "zan_callapi.log", "signals/sip.log"}) {
        std::ostringstream text;
        text << std::ifstream(logs / name).rdbuf();
        EXPECT_GT(text.str().size(), 500u) << name;
        EXPECT_EQ(text.str().find("Top5ecret"), std::string::npos) << name;
        EXPECT_EQ(text.str().find("response=\""), std::string::npos) << name;
        EXPECT_EQ(text.str().find("REGISTER sip:") != std::string::npos, std::string_view(name) == "signals/sip.log")
            << name;
    }
    EXPECT_FALSE(fs::exists(logs / "other.log"));
    fs::remove_all(logs);
}

TEST(Service, TellsItsDevicesToWhoeverOnlyListens) {
    Client client;
    // Cameras may be told of first.
    const auto events = client.all_until(CALL_E_EVT_AUDIO_DEVICE_CHANGED);
    ASSERT_TRUE(!events.empty() && events.back().id == CALL_E_EVT_AUDIO_DEVICE_CHANGED);
    const auto heard = events.back().as<CALL_S_AUDIO_DEVICE_LIST>();
    CALL_S_DEVICE_INFO microphones[CALL_D_MAX_DEVICES];
    uint32_t count = CALL_D_MAX_DEVICES;
    ASSERT_EQ(zan_call_media_get_devices(&count, microphones, 0), 0u);
    ASSERT_EQ(heard.ucInputNum, count);
    EXPECT_STREQ(heard.astInput[0].acName, microphones[0].name);
    EXPECT_TRUE(std::ranges::count(events, CALL_E_EVT_VIDEO_DEVICE_CHANGED, &zan::test::Event::id) ||
                client.next(CALL_E_EVT_VIDEO_DEVICE_CHANGED));
}

TEST(Service, NamesItsThreadsForWhoeverLooksIntoTheProcess) {
    const Client client;
    for (int tries = 0; tries < 200 && !unnamed_threads().empty(); ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(unnamed_threads(), "");
}
