// What the functions of the C interface ask of the service, and what they answer without it.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <thread>

#include "platform/call_thread/call_queue.h"
#include "service/client_work.h"
#include "support/client.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/notifications.h"

using namespace zan;

namespace {

// Zeroed room for cases that need a pointer other than null while another argument is the wrong
// one. It is aligned so that records can be laid over it.
alignas(16) std::byte empty_records[65536];

}  // namespace

// These need true arguments; the tests below and the service's own cover them.
constexpr std::string_view with_tests_of_their_own[] = {
    "zan_call_init",
    "zan_call_uninit",
    "zan_call_set_feature",
    "zan_call_register_process_notifiy",
    "zan_call_register_process_notifiy_ex",
    "zan_call_deregister_process_notifiy_ex",
    "zan_call_set_notify_client_name",
    "zan_call_register_call_event_proc",
    "zan_call_set_cfg",
    "zan_call_set_cfg_asyn",
    "zan_call_set_cfg_ex",
    "zan_call_get_cfg",
    "zan_call_start_signal_diag",
    "zan_call_debug_command",
    "zan_call_enable_test_callback",
    "zan_call_register_capture_screen_func",
    "zan_call_start_call",
    "zan_call_start_call_ex",
    "zan_call_anonymous_call",
    "zan_call_start_anonymous_call",
    "zan_call_register",
    "zan_call_register_with_protocol",
    "zan_call_deregister",
    "zan_call_start_refreshregister",
    "zan_call_stop_refreshregister",
    "zan_call_enable_ipaddr_call",
    "zan_call_disable_ipaddr_call",
    "zan_call_set_call_capability",
    "zan_call_sync_service_right",
    "zan_call_serverconf_create",
    "zan_call_serverconf_create_videoconf",
    "zan_call_serverconf_access_reservedconf",
    "zan_call_serverconf_access_reservedconf_ex",
    "zan_call_serverconf_p2p_transferto_dataconf",
    "zan_call_media_startplay_ex",
    "zan_call_media_startplay_ex_for_account_id",
    "zan_call_media_startrecord",
    "zan_call_media_get_devices",
    "zan_call_media_get_account_devices",
    "zan_call_set_mboile_video_orient",
    "zan_call_set_mboile_video_render",
};

TEST(Requests, AreTestedForEachDeclaredFunction) {
    // The names come from two places, the list above and functions.def; a new function has to be
    // entered in one of them. Being a set, it counts a name in both only once.
    std::set<std::string, std::less<>> tested(std::begin(with_tests_of_their_own), std::end(with_tests_of_their_own));
    tested.insert({
#define FUNCTION(name) #name,
#include "api/functions.def"
#undef FUNCTION
    });
    // Both markers count as declarations, so functions that are refused need a test too.
    const std::regex declaration("ZAN_CALL_API(?:_REFUSED)? uint32_t (zan_call_\\w+)\\(");
    size_t declared = 0;
    for (const auto& header : std::filesystem::directory_iterator(ZAN_HEADERS)) {
        std::ifstream file(header.path());
        for (std::string line; std::getline(file, line);)
            if (std::smatch match; std::regex_search(line, match, declaration)) {
                ++declared;
                EXPECT_TRUE(tested.contains(match[1].str())) << match[1];
            }
    }
    // The loop finds functions without a test; the count finds the reverse, a name still listed
    // here after its declaration has gone from the headers.
    EXPECT_EQ(declared, tested.size());
}

TEST(Requests, ACallIsStartedUnderTheIdThatTheServiceMade) {
    test::Client client;
    uint32_t id = CALL_D_INVALID_ID;
    EXPECT_EQ(zan_call_start_call(&id, CALL_E_CALL_TYPE_AUDIO, "1001"), 0u);
    // The id that the client got from the call must be the first parameter of the event, since
    // that is how a client matches the two.
    const auto told = client.next(CALL_E_EVT_CALL_STARTCALL_RESULT);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, id);

    // One wrong argument at a time: a call type of 2, an empty number, and a number of 256 digits.
    const std::string too_long(256, '1');
    EXPECT_EQ(zan_call_start_call(&id, 2, "1001"), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(zan_call_start_call(&id, 0, ""), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(zan_call_start_call(&id, 0, too_long.c_str()), uint32_t{CALL_E_ERR_PARAM_ERROR});
    EXPECT_EQ(zan_call_create_callid(24, 0, 0, &id), uint32_t{CALL_E_ERR_MESSAGE_ERROR});  // no such account
}

TEST(Requests, MissingArgumentsGetTheCodeThatClientsKnow) {
    const struct {
        const char* name;
        // The functions are called while the table is being built, so result already holds the
        // answer when the loop compares it. No client is made in this test, so no answer can come
        // from a running service.
        uint32_t result, expected;
    } cases[] = {
        {"voicemail", zan_call_onekey_transferto_VM(1, nullptr, 0), 1},
        {"park", zan_call_direct_callpark(1, nullptr), CALL_E_ERR_MESSAGE_ERROR},
        {"codec", zan_call_set_vyre_codec(0, nullptr), 1},
        {"transfer", zan_call_blind_transfer(1, nullptr), CALL_E_ERR_PARAM_ERROR},
        {"registration", zan_call_register_with_protocol("1", nullptr, "1", nullptr), 1},
        {"protocol", zan_call_deregister_with_protocol(2), CALL_E_ERR_PARAM_ERROR},
        {"access code", zan_call_serverconf_access_reserved_conf_directly(1, ""), CALL_E_ERR_MESSAGE_ERROR},
        {"access record", zan_call_serverconf_access_reserved_conf_directly_ex(1, 0, nullptr), 1},
        {"attendees", zan_call_serverconf_add_attendee(1, 1, "1", 257), CALL_E_ERR_PARAM_ERROR},
        {"too many windows",
         zan_call_create_video_window(205, static_cast<call_s_videownd_info*>(static_cast<void*>(empty_records))),
         CALL_E_ERR_PARAM_ERROR},
        {"window type", zan_call_destroy_video_window(4), CALL_E_ERR_PARAM_ERROR},
        {"volume", zan_call_media_set_mic_volume(7, 101), CALL_E_ERR_PARAM_ERROR},
        {"direction", zan_call_media_set_mic_volume(8, 100), CALL_E_ERR_PARAM_ERROR},
        {"test device", zan_call_eqpt_test_start_record(9, 0, 0), CALL_E_ERR_PARAM_ERROR},
        {"record type", zan_call_media_startrecord(1, "a.AVI", 1), 1},
        {"no record type", zan_call_media_startrecord(1, "a", 0), 1},
        {"device list", zan_call_media_get_devices(nullptr, nullptr, 0), CALL_E_ERR_PARAM_ERROR},
        {"tc address", zan_call_get_tc_ipaddr(nullptr), CALL_E_ERR_MESSAGE_ERROR},
        {"capability", zan_call_set_call_capability(1, 0, 10, empty_records), CALL_E_ERR_PARAM_ERROR},
        {"capture", zan_call_register_capture_screen_func(nullptr), CALL_E_ERR_PARAM_ERROR},
        {"callbacks", zan_call_register_call_event_proc(nullptr), 1},
    };
    // There is no common code for a missing argument: voicemail answers 1, park
    // CALL_E_ERR_MESSAGE_ERROR and transfer CALL_E_ERR_PARAM_ERROR. Making them alike would change
    // what clients see.
    for (const auto& [name, result, expected] : cases) EXPECT_EQ(result, expected) << name;
}

TEST(Requests, ACamerasPictureIsChangedWithinBounds) {
    test::Client client;
    call_s_hardware_params now{};
    ASSERT_EQ(zan_call_get_hardware_params(&now), 0u);
    // These are the values before anybody has changed them; the wrong records below differ from
    // them in one field each.
    EXPECT_EQ(std::tie(now.bright, now.contrast, now.digitalzoom), std::tuple(50, 50, 100));
    // Brightness and contrast end at 100, and the zoom goes from 100 to 400. 306 is 256 + 50: cut
    // down to a byte it would pass as 50, so the check has to see the full number.
    for (const call_s_hardware_params& wrong :
         {call_s_hardware_params{101, 50, 100}, {50, 101, 100}, {50, 50, 99}, {50, 50, 401}, {306, 50, 100}})
        EXPECT_EQ(zan_call_set_hardware_params(&wrong), uint32_t{CALL_E_ERR_PARAM_ERROR});
    // The bounds themselves are allowed, here the lowest brightness with the highest contrast and
    // zoom. Reading them back shows that they were kept and not just accepted.
    const call_s_hardware_params dark{0, 100, 400};
    EXPECT_EQ(zan_call_set_hardware_params(&dark), 0u);
    ASSERT_EQ(zan_call_get_hardware_params(&now), 0u);
    EXPECT_EQ(std::tie(now.bright, now.contrast, now.digitalzoom), std::tuple(0, 100, 400));
}

TEST(Requests, AnAnswerNeverWritesBeyondTheClientsRoom) {
    test::Client client;
    // The nines mark places that nobody has written to.
    uint32_t ids[3], calls[4] = {9, 9, 9, 9};
    for (uint32_t& id : ids) ASSERT_EQ(zan_call_create_callid(0, 0, 0, &id), 0u);
    // The count goes both ways: the client gives its room and gets the number of calls. Three
    // calls don't fit into two places, so the request fails as a whole and even the first place
    // keeps its 9.
    uint32_t count = 2;
    EXPECT_NE(zan_call_get_account_callids(0, calls, &count), 0u);
    EXPECT_EQ(calls[0], 9u);
    // With room for four, three ids are written in the order of their making, the count becomes 3
    // and the last place stays untouched.
    count = 4;
    EXPECT_EQ(zan_call_get_account_callids(0, calls, &count), 0u);
    EXPECT_EQ(count, 3u);
    EXPECT_EQ(calls[2], ids[2]);
    EXPECT_EQ(calls[3], 9u);
}

TEST(Requests, AreDoneInTheirOrderWhetherTheClientWaitsOrNot) {
    test::Client client;
    // In each round three settings are sent without waiting, and then one request waits for its
    // answer. If that one overtook the others, or they changed places, it would find 600, 700 or
    // the value of the round before. Many rounds give a rare mix-up the chance to show.
    for (uint32_t wanted = 300; wanted < 500; ++wanted) {
        const uint32_t before[] = {600, 700, wanted};
        for (const uint32_t& value : before)
            ASSERT_EQ(zan_call_set_cfg_asyn(CALL_D_CFG_SIP_REGIST_TIMEOUT, &value), 0u);
        uint32_t found = 0;
        ASSERT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_REGIST_TIMEOUT, &found, sizeof found), 0u);
        ASSERT_EQ(found, wanted);
    }
}

TEST(Requests, AServiceThatIsSilentOrGoneIsToldApart) {
    uint32_t conference = 0, call_id = 0, handle = 0;
    // Without a service the answer comes at once and says that nobody receives. Creating a
    // conference has its own code for this, and sets the conference to CALL_D_INVALID_ID.
    EXPECT_EQ(zan_call_hold_call(1), static_cast<uint32_t>(ZAN_MSG_ERR_NO_RECEIVER));
    EXPECT_EQ(zan_call_reinvite(1), static_cast<uint32_t>(ZAN_MSG_ERR_NO_RECEIVER));
    EXPECT_EQ(zan_call_serverconf_create_confid(&conference, &call_id), uint32_t{CALL_E_ERR_MESSAGE_ERROR});
    EXPECT_EQ(conference, CALL_D_INVALID_ID);

    // Requests are now accepted, but no thread takes them from the queue, so a client waits until
    // its time is over.
    open_to_clients();  // and nobody works
    // This request waits on a thread of its own, so that its time runs alongside that of the next
    // one and the test doesn't last for both in turn. Silence gives it CALL_E_ERR_SYSTEM_ERROR,
    // where an absent service gave CALL_E_ERR_MESSAGE_ERROR.
    std::thread waits_too([&] {
        EXPECT_EQ(zan_call_serverconf_create_confid(&conference, &call_id), uint32_t{CALL_E_ERR_SYSTEM_ERROR});
    });
    // Playing answers silence in its own way, with the result 0 and the handle 5.
    EXPECT_EQ(zan_call_media_startplay(1, "ring.wav", &handle), 0u);
    EXPECT_EQ(handle, 5u);
    // The thread writes to conference and call_id by reference, so it has to be done before they
    // go out of scope.
    waits_too.join();

    // A service that stops lets go of whoever waits.
    std::thread stops([] {
        // The 50 ms let the request below begin its wait before the service closes. Closing and
        // clearing the queue must then wake it.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        close_to_clients();
        call_queue::clear();
    });
    const auto begin = std::chrono::steady_clock::now();
    // The waiting client gets the same code as if there had been no service at all, and gets it
    // well before two seconds are over.
    EXPECT_EQ(zan_call_hold_call(1), static_cast<uint32_t>(ZAN_MSG_ERR_NO_RECEIVER));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2));
    stops.join();
}

TEST(ErrorText, IsFoundForEachSectionAndKeepsItsGaps) {
    const struct {
        uint32_t code;
        const char* text;
    } cases[] = {
        {0x8002101, "CALL-genaral error"},
        {0x8002113, "CALL-the call id is not exist"},
        {0x8002150, "the error number is not in valid call service error section"},
        {0x800215A, "CALL-set h323 info error"},
        {0x800215B, "the error number is not in valid call service error section"},
        {0x80168004, "MOSK-bad receiver"},
        {0x80168034, "the error number is not in valid MOSK error section"},
        {0x8002316, "the error number is not in valid SIPC error section"},
        {0x8003005, "MEDIA-the call has no such stream"},
        {0x12000000, "the error number is not in any valid error section"},
    };
    // Sections have their own text for numbers without a meaning: 0x8002150 lies in a gap of the
    // CALL section, and 0x800215B comes right after 0x800215A, which still has a text. 0x12000000
    // belongs to no section and gets the general answer. The texts are compared letter by letter,
    // so even their spelling is fixed.
    for (const auto& [code, text] : cases) EXPECT_STREQ(zan_call_get_err_description(code), text);
}
