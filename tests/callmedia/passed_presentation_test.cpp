// Two of our telephones present to each other in one call, turn by turn.

#include <filesystem>
#include <functional>

#include "callmedia/two_telephones.h"
#include "calls/find_call.h"
#include "support/client.h"
#include "support/foreign_program.h"
#include "zan_call/calls.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Runs two clients in one call, Bob's in a process of its own, and lets them present by turns.
// Alice's side makes the call and holds the test's checks; Bob's side is a function whose number
// comes back through ends(). Both sides learn of each other through client events and through the
// colour of the slides, red from Alice and blue from Bob. An even number of turns is needed, as it
// is halved between the two.
constexpr int turns = 10;

// Fills the picture with one colour, three bytes to a pixel, and answers its size in bytes: 4 by 2
// pixels give 24. The colour is a template argument because the client takes a plain function
// pointer, which can't carry it along.
template <uint8_t r, uint8_t g, uint8_t b>
uint32_t paints(const void* pixels, const uint32_t* width, const uint32_t* height) {
    // The callback's signature has the pixels const, though they are what it has to write.
    auto* bytes = static_cast<uint8_t*>(const_cast<void*>(pixels));
    const uint32_t size = *width * *height * 3;
    for (uint32_t i = 0; i + 2 < size; i += 3) bytes[i] = r, bytes[i + 1] = g, bytes[i + 2] = b;
    return size;
}

// As clients do that only know how much room a picture needs.
uint32_t paints_nothing(const void*, const uint32_t* width, const uint32_t* height) { return *width * *height * 3; }

void can_present(Client& client, uint32_t (*paints)(const void*, const uint32_t*, const uint32_t*)) {
    looks_at_screen();
    client.set_up_account(0, "1000", "secret", own_address(9));
    client.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
    client.set(CALL_D_CFG_MEDIA_ENABLE_BFCP, 1u);
    client.set(CALL_D_CFG_MEDIA_ENABLE_DATA, 1u);
    client.set(CALL_D_CFG_DATA_CAPTURE_FUNC, reinterpret_cast<void*>(paints));
}

// Bob takes the call that comes, and stays until its end. Answers what his part of it did.
int takes_part(const std::string& address, const std::function<int(Client& client, uint32_t call)>& part) {
    uses_camera("test");
    Client client(address);
    can_present(client, paints<0, 0, 255>);
    const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
    if (!call || zan_call_accept_call(call->p1, with_picture) != 0) return 100;
    const int result = part(client, call->p1);
    client.next(CALL_E_EVT_CALL_ENDED, 60s);
    return result;
}

// 0: he hasn't taken it.
uint32_t calls(Client& client, const std::string& bob) {
    std::this_thread::sleep_for(1s);  // he has to be there
    uint32_t call = 0;
    EXPECT_EQ(zan_call_start_call(&call, with_picture, bob.c_str()), 0U);
    return client.next(CALL_E_EVT_CALL_CONNECTED, 10s) ? call : 0;
}

// Each presents as soon as it has seen the other's slides. Answers how many it has seen. A client may hide what was
// presented when it ends: the end of its own comes before the other's slides.
int takes_turns(Client& client, uint32_t call, Colour others, bool presents) {
    for (int seen = 0; seen < turns / 2; ++seen, presents = true) {
        const std::vector<Event> events = client.all_until(CALL_E_EVT_DATA_RECVING, 20s);
        if (events.empty() || events.back().id != CALL_E_EVT_DATA_RECVING) return seen;
        // Being compared with a bool, the count must be exactly 0 or 1. Bob starts with false,
        // since he has presented nothing that could stop; from the second round on, his own slides
        // must have ended once.
        if (std::ranges::count(events, CALL_E_EVT_DATA_STOPPED, &Event::id) != presents) return seen;
        // Forgets the slides of the round before, which had the same colour and would pass at
        // once.
        sees_nothing();
        if (!sees([&](const Shown& shown) { return is_all(shown, others); }, 20s, newest_slide)) return seen;
        zan_call_start_data(call);
        if (!client.next(CALL_E_EVT_DATA_SENDING)) return seen;
    }
    return turns / 2;
}

// What arrives of sound, in kbit/s
uint32_t sound_of(uint32_t call) {
    media::RealTimeInfo figures;
    // The call is looked up on the call thread. The figures are written through a reference, so
    // they can be read below only because this waits until the lambda is done.
    on_call_thread([&] { media::get_real_time_info(find_call(call)->media_session, &figures); });
    return figures.audio_receive.bit_rate;
}

TEST(Presentation, PassesBackAndForthWhilePictureAndSoundGoOn) {
    const std::string alices = own_address(1), bobs = own_address(2);
    OtherProcess bob([&] {
        return takes_part(bobs, [](Client& client, uint32_t call) { return takes_turns(client, call, red, false); });
    });

    uses_camera("test");
    Client alice(alices);
    can_present(alice, paints<255, 0, 0>);
    const uint32_t call = calls(alice, bobs);
    ASSERT_TRUE(call);
    ASSERT_TRUE(sees(is_test_picture));
    ASSERT_EQ(zan_call_start_data(call), 0U);
    ASSERT_TRUE(alice.next(CALL_E_EVT_DATA_SENDING));
    // She has already started once, so from the first round on a stop of her own is expected.
    EXPECT_EQ(takes_turns(alice, call, blue, true), turns / 2);

    EXPECT_TRUE(sees(is_test_picture)) << "the camera's picture went on";
    EXPECT_GT(sound_of(call), 50U);
    EXPECT_EQ(zan_call_end_call(call), 0U);
    const std::vector<Event> end = alice.all_until(CALL_E_EVT_CALL_DESTROY);
    // Her last start in takes_turns was answered by nobody, so she still presents when the call
    // ends, and that end is told once.
    EXPECT_EQ(std::ranges::count(end, CALL_E_EVT_DATA_STOPPED, &Event::id), 1);
    EXPECT_EQ(bob.ends(), turns / 2);
}

TEST(Presentation, WithNothingToShowIsToldAsFailedAndGivesTheOtherHisTurn) {
    const std::string alices = own_address(1), bobs = own_address(2);
    OtherProcess bob([&] {
        return takes_part(bobs, [](Client& client, uint32_t call) {
            // Bob hears of the failed attempt as a stop. That is his sign to start, and Alice then
            // receives him.
            if (!client.next(CALL_E_EVT_DATA_STOPPED, 20s)) return 1;
            zan_call_start_data(call);
            return 0;
        });
    });

    uses_camera("none");
    Client alice(alices);
    can_present(alice, paints_nothing);
    const uint32_t call = calls(alice, bobs);
    ASSERT_TRUE(call);
    ASSERT_EQ(zan_call_start_data(call), 0U);
    EXPECT_TRUE(alice.next(CALL_E_EVT_DATA_START_ERR));
    EXPECT_TRUE(alice.next(CALL_E_EVT_DATA_RECVING, 10s));
    EXPECT_EQ(zan_call_end_call(call), 0U);
    EXPECT_EQ(bob.ends(), 0);
}

TEST(Presentation, CanBeginAgainAfterAHold) {
    // Files in this folder are the signals from Bob's process to the test: he writes one after
    // each time he has seen red. It is declared before him because his part refers to it.
    const Folder folder;
    const std::string alices = own_address(1), bobs = own_address(2);
    OtherProcess bob([&] {
        return takes_part(bobs, [&](Client& client, uint32_t) {
            for (const char* time : {"first", "second"}) {
                if (!client.next(CALL_E_EVT_DATA_RECVING, 20s)) return 1;
                // Without this the red from before the hold would count as the second time.
                sees_nothing();
                if (!sees([](const Shown& shown) { return is_all(shown, red); }, 20s, newest_slide)) return 2;
                folder.write(time, "");
            }
            return 0;
        });
    });

    uses_camera("test");
    Client alice(alices);
    can_present(alice, paints<255, 0, 0>);
    const uint32_t call = calls(alice, bobs);
    ASSERT_TRUE(call);
    const auto is_seen_for_the = [&](const char* time) {
        // 400 tries of 50 ms give Bob 20 seconds. The file is looked for once more at the end, so
        // one that comes during the last pause still counts.
        for (int tries = 0; tries < 400 && !std::filesystem::exists(folder.path(time)); ++tries)
            std::this_thread::sleep_for(50ms);
        return std::filesystem::exists(folder.path(time));
    };
    ASSERT_EQ(zan_call_start_data(call), 0U);
    ASSERT_TRUE(is_seen_for_the("first"));
    ASSERT_EQ(zan_call_hold_call(call), 0U);
    EXPECT_TRUE(alice.next(CALL_E_EVT_DATA_STOPPED));
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    ASSERT_EQ(zan_call_unhold_call(call), 0U);
    ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    // The hold has stopped her slides, so she starts them anew once the call is resumed.
    ASSERT_EQ(zan_call_start_data(call), 0U);
    EXPECT_TRUE(is_seen_for_the("second"));
    EXPECT_EQ(zan_call_end_call(call), 0U);
    EXPECT_EQ(bob.ends(), 0);
}

}  // namespace
}  // namespace zan::test
