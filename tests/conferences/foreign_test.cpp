// A conference with telephones that others made.
#include <gtest/gtest.h>

#include <cstdlib>

#include "conferences/conferences.h"
#include "support/client.h"
#include "support/conference_server.h"
#include "support/foreign_exchange.h"
#include "support/recorded_tone.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Joins a client with two real telephones on a real exchange and proves by sound that the three
// are mixed. Each party sends a tone of its own, and the recordings at the end tell who heard
// whom. The exchange and both telephones must be up before the client registers, and both members
// must have joined before sound is measured.
TEST(ConferenceWithOthers, BringsTwoTelephonesTogether) {
    if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
    constexpr int alice_tone = 440, bob_tone = 700, carol_tone = 1100;
    const Folder folder;
    const std::string loudspeaker = folder.path("loudspeaker.wav");
    // The number repeats alice_tone. Both variables are set before the client exists, and the last
    // argument replaces a value that was there already.
    setenv("ZAN_CALL_AUDIO_IN", "tone:440", 1);
    setenv("ZAN_CALL_AUDIO_OUT", ("file:" + loudspeaker).c_str(), 1);
    const std::string exchange = own_address(5);
    const ForeignExchange kamailio(exchange);
    const ForeignPhone bob("1002", exchange, own_address(3), bob_tone);
    const ForeignPhone carol("1003", exchange, own_address(4), carol_tone);
    ASSERT_TRUE(bob.says("200 OK") && carol.says("200 OK"));

    ConferenceServer server(exchange);
    Client alice;
    ASSERT_TRUE(alice.registers_at(server.sip, "1001"));

    uint32_t id = 0, call = 0;
    on_call_thread([&] {
        // A failed ASSERT leaves only this lambda; the test itself goes on to the wait below.
        ASSERT_EQ(conferences::reserve(0, &id, &call), 0U);
        ASSERT_EQ(conferences::create(id, nullptr), 0U);
    });
    ASSERT_TRUE(alice.next(CALL_E_EVT_SERVERCONF_CONNECT_RESULT));
    // Two fields of 5 bytes each: an octal escape ends after three digits, so \000 closes "1002"
    // and "1003" starts the second field, closed by the literal's own zero.
    on_call_thread([&] { EXPECT_EQ(conferences::add_members(id, {"1002\0001003", 2, 5}), 0U); });
    ASSERT_TRUE(alice.next(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS));
    ASSERT_TRUE(alice.next(CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS));

    // Gives all three tones time to reach the end of the recordings, which is the part that is
    // measured.
    std::this_thread::sleep_for(1500ms);
    const auto hears = [](const std::string& recording, int hertz) { return tone_at_the_end(recording, hertz) > 500; };
    EXPECT_TRUE(hears(loudspeaker, bob_tone) && hears(loudspeaker, carol_tone));
    EXPECT_TRUE(hears(bob.recording(), alice_tone) && hears(bob.recording(), carol_tone));
    EXPECT_TRUE(hears(carol.recording(), alice_tone) && hears(carol.recording(), bob_tone));
    EXPECT_FALSE(hears(bob.recording(), bob_tone)) << "nobody hears himself";

    on_call_thread([&] { EXPECT_EQ(conferences::end(id), 0U); });
    EXPECT_TRUE(bob.says("session closed") && carol.says("session closed"));
}

}  // namespace
}  // namespace zan::test
