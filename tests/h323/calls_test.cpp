// Two services call each other over H.323, with the functions that they use over SIP.

#include <gtest/gtest.h>

#include <atomic>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "accounts/registration.h"
#include "callmedia/two_telephones.h"
#include "h323/h323_client.h"
#include "messages/message_sending.h"
#include "platform/call_thread/call_thread.h"
#include "platform/h323/calls.h"
#include "platform/h323/listeners.h"
#include "platform/h323/stack.h"
#include "platform/timers/timers.h"
#include "support/clocks.h"
#include "support/foreign_program.h"
#include "support/recorded_tone.h"
#include "zan_call/config.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Two different tones, so a recording shows whose voice is in it.
constexpr double alices_tone = 440, bobs_tone = 660;

// Bob lives in a process of his own, and writes down what happens to him.
class H323Calls : public testing::Test {
protected:
    // Starts both sides and returns when both are registered. Bob's checks can't fail this test
    // directly from his process, so his life returns a number: 0 when all went well, otherwise the
    // step that failed. The test reads it with bob_->ends().
    void bob_lives(const std::function<int(H323Client& bob)>& life) {
        bob_.emplace([this, life] {
            use_devices(bobs_tone, "bob.wav", bobs_camera_);
            install_h323_stack();
            H323Client bob(own_address(2));
            // 100 is out of the way of the small numbers that the lives return.
            if (!bob.registers(gatekeeper_.address, "1002", "secret")) return 100;
            folder_.write("registered", "");
            return life(bob);
        });
        // Bob has been started by now. The devices are set through the environment, so each
        // process sets its own before its stack and client exist.
        use_devices(alices_tone, "alice.wav", "test");
        install_h323_stack();
        alice_.emplace(own_address(1));
        ASSERT_TRUE(alice_->registers(gatekeeper_.address, "1001", "secret"));
        ASSERT_TRUE(appears("registered"));
    }

    // The cast makes "tone:440" of 440.0, where to_string of the double would give
    // "tone:440.000000". The 1 replaces values that are already set.
    void use_devices(double tone, const char* recording, const std::string& camera) const {
        setenv("ZAN_CALL_AUDIO_IN", ("tone:" + std::to_string(static_cast<int>(tone))).c_str(), 1);
        setenv("ZAN_CALL_AUDIO_OUT", ("file:" + folder_.path(recording)).c_str(), 1);
        setenv("ZAN_CALL_VIDEO_IN", camera.c_str(), 1);
    }

    // What one of the two writes down for the other.
    bool appears(const std::string& name) const {
        // 300 tries of 100 ms, so at most about 30 seconds.
        for (int tries = 0; tries < 300; ++tries) {
            if (std::filesystem::exists(folder_.path(name))) return true;
            std::this_thread::sleep_for(100ms);
        }
        return false;
    }

    // Waits up to about ten seconds until the end of the recording has the tone, or, with wanted
    // false, until it no longer has it. Because just the end counts, sound from earlier in the
    // call doesn't disturb the answer.
    bool hears(const char* recording, double tone, bool wanted = true) const {
        for (int tries = 0; tries < 100; ++tries) {
            std::this_thread::sleep_for(100ms);
            if ((tone_at_the_end(folder_.path(recording), tone) > 500) == wanted) return true;
        }
        return false;
    }

    // Waits for a call, answers it and returns its number once it is connected. CALL_D_INVALID_ID
    // stands for a failure at any of these steps.
    static uint32_t accepts(H323Client& client, uint32_t with_picture = 0) {
        const auto call = client.next(CALL_E_EVT_CALL_INCOMING, 30s);
        if (!call || zan_call_accept_call(call->p1, with_picture) != 0) return CALL_D_INVALID_ID;
        return client.next(CALL_E_EVT_CALL_CONNECTED, 10s) ? call->p1 : CALL_D_INVALID_ID;
    }

    const Folder folder_;
    // A test that wants another camera for Bob has to change this before bob_lives.
    std::string bobs_camera_ = "test";
    // Declared before the two telephones, so it is there when they register and outlives them.
    const H323Gatekeeper gatekeeper_{own_address(3), {{"1001", "secret"}, {"1002", "secret"}}};
    std::optional<OtherProcess> bob_;
    std::optional<H323Client> alice_;
};

// The simplest call: Alice rings, both hear the tone of the other, and Alice hangs up. Bob's 0 at
// the end shows that he was told of it too.
TEST_F(H323Calls, CarrySoundBothWaysUntilSomebodyHangsUp) {
    bob_lives([&](H323Client& bob) {
        if (accepts(bob) == CALL_D_INVALID_ID) return 1;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 2;
    });
    const uint32_t call = alice_->calls("1002");
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_RINGBACK, 10s));
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    EXPECT_TRUE(hears("alice.wav", bobs_tone));
    EXPECT_TRUE(hears("bob.wav", alices_tone));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

TEST_F(H323Calls, AreHeldAndTakenBack) {
    bob_lives([&](H323Client& bob) {
        if (accepts(bob) == CALL_D_INVALID_ID) return 1;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 2;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    // The tone must be there before the hold, or its absence afterwards would prove nothing.
    ASSERT_TRUE(hears("bob.wav", alices_tone));
    EXPECT_EQ(zan_call_hold_call(call), 0u);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_TRUE(hears("bob.wav", alices_tone, false));
    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    EXPECT_TRUE(hears("bob.wav", alices_tone));
    EXPECT_TRUE(hears("alice.wav", bobs_tone));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Puts a function in place of the stack's own that reports the change while it is still being
// called. The library thus hears of the success before its request has returned, and must cope
// with that order.
TEST_F(H323Calls, AreHeldAndTakenBackByAStackThatSaysSoBeforeItAnswers) {
    bob_lives([&](H323Client& bob) {
        if (accepts(bob) == CALL_D_INVALID_ID) return 1;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 2;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    on_call_thread([] {
        // Static because it has to outlive this function, and because the lambda below can then
        // use it without a capture, which it needs to become a plain function pointer.
        static h323::StackEvents events;
        h323::listen_to_changes(events);
        constexpr auto agrees_at_once = [](uint32_t connection, uint32_t, uint32_t) -> uint32_t {
            // The stack is asked with the number of a connection, but the news carries the id of
            // the call, so it is looked up first. The 0 stands for success.
            events.change_result(h323::find_connection(connection)->id, 0);
            return 0;
        };
        h323::stack.H323C_ReTCS.bind(reinterpret_cast<void*>(+agrees_at_once));
    });
    // Twice, so that anything left over from the first early answer would spoil the second round.
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(zan_call_hold_call(call), 0u);
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
        EXPECT_EQ(zan_call_unhold_call(call), 0u);
        EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_UNHOLD_SUCCESS));
    }
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Both sides ask for pictures when the call is set up, so no later change is needed. Each has to
// decode the other's picture.
TEST_F(H323Calls, HavePicturesFromTheStart) {
    constexpr uint32_t with_picture = 1;
    bob_lives([&](H323Client& bob) {
        if (accepts(bob, with_picture) == CALL_D_INVALID_ID) return 1;
        if (!bob.next(CALL_E_EVT_DECODE_SUCCESS, 30s)) return 2;
        folder_.write("bob sees alice", "");
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 3;
    });
    const uint32_t call = alice_->calls("1002", CALL_E_CALL_TYPE_VIDEO);
    const auto connected = alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s);
    ASSERT_TRUE(connected);
    EXPECT_EQ(connected->as<CALL_S_CALL_INFO>().stCallStateInfo.enCallType, uint32_t{CALL_E_CALL_TYPE_VIDEO});
    EXPECT_TRUE(alice_->next(CALL_E_EVT_DECODE_SUCCESS, 30s));
    // Alice must not hang up before Bob has seen her, or he would wait in vain and return 2.
    EXPECT_TRUE(appears("bob sees alice"));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Alice shows slides, is held in between and stops in the end. Bob therefore sees them come and go
// twice: once ended by the hold and once by Alice.
TEST_F(H323Calls, CarryAPresentationBesideThePictures) {
    constexpr uint32_t with_picture = 1;
    bob_lives([&](H323Client& bob) {
        bob.set(CALL_D_CFG_MEDIA_ENABLE_DATA, 1u);
        // Tells Alice that his setting is made. She calls after that, so the call already finds
        // it.
        folder_.write("bob wants slides", "");
        if (accepts(bob, with_picture) == CALL_D_INVALID_ID) return 1;
        for (int times = 0; times < 2; ++times) {
            if (!bob.next(CALL_E_EVT_DATA_RECVING, 30s)) return 2;
            if (!bob.next(CALL_E_EVT_DATA_STOPPED, 30s)) return 3;
        }
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 4;
    });
    alice_->set(CALL_D_CFG_MEDIA_ENABLE_DATA, 1u);
    ASSERT_TRUE(appears("bob wants slides"));
    const uint32_t call = alice_->calls("1002", CALL_E_CALL_TYPE_VIDEO);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    EXPECT_EQ(zan_call_start_data(call), 0u);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_DATA_SENDING, 10s));
    // It waits while the call is held.
    EXPECT_EQ(zan_call_hold_call(call), 0u);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_HOLD_SUCCESS));
    EXPECT_EQ(zan_call_unhold_call(call), 0u);
    // The presentation comes back by itself: nobody calls zan_call_start_data a second time.
    EXPECT_TRUE(alice_->next(CALL_E_EVT_DATA_SENDING, 10s));
    // Lets the second presentation run for a moment, so that Bob gets to see it before it stops.
    std::this_thread::sleep_for(500ms);
    EXPECT_EQ(zan_call_stop_data(call), 0u);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_DATA_STOPPED, 10s));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Starts with sound alone. Alice asks for a picture, Bob is asked and agrees, and then both see
// each other while the sound goes on.
TEST_F(H323Calls, GetAPictureWhenTheOtherSideAgrees) {
    bob_lives([&](H323Client& bob) {
        const uint32_t call = accepts(bob);
        if (call == CALL_D_INVALID_ID) return 1;
        if (!bob.next(CALL_E_EVT_CALL_ADD_VIDEO, 30s) || zan_call_reply_add_video(call, 1) != 0) return 2;
        if (!bob.next(CALL_E_EVT_DECODE_SUCCESS, 30s)) return 3;
        folder_.write("bob sees alice", "");
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 4;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    EXPECT_EQ(zan_call_add_video(call), 0u);
    const auto changed = alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, 20s);
    ASSERT_TRUE(changed);
    // In this event p2 is the result: 0 when the other side agreed, something else when it
    // refused.
    EXPECT_EQ(changed->p2, 0u);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_DECODE_SUCCESS, 30s));
    EXPECT_TRUE(hears("bob.wav", alices_tone));
    // As long as this hasn't been written, hanging up would take the picture from Bob before he
    // has it.
    EXPECT_TRUE(appears("bob sees alice"));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

TEST_F(H323Calls, StayWithoutAPictureAsLongAsTheOtherSideDoesNotWantOne) {
    // Both sides go through the same list, Bob to answer and Alice to know what to expect. Two
    // refusals in a row and then a consent show that a refusal neither sticks nor blocks the next
    // question.
    constexpr bool answers[] = {false, false, true};
    bob_lives([&](H323Client& bob) {
        const uint32_t call = accepts(bob);
        for (const bool answer : answers)
            if (!bob.next(CALL_E_EVT_CALL_ADD_VIDEO, 30s) || zan_call_reply_add_video(call, answer) != 0) return 2;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 3;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    for (const bool answer : answers) {
        EXPECT_EQ(zan_call_add_video(call), 0u);
        const auto changed = alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, 20s);
        ASSERT_TRUE(changed);
        EXPECT_EQ(changed->p2 == 0, answer);
    }
    // The sound has to survive all the refused and accepted changes.
    EXPECT_TRUE(hears("bob.wav", alices_tone));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Bob refuses Alice's picture and later wants one himself. Alice's earlier wish must not count as
// her consent: she has to be asked like anybody else.
TEST_F(H323Calls, ShowNobodyWhoWasRefusedBeforeWithoutAskingHim) {
    bob_lives([&](H323Client& bob) {
        const uint32_t call = accepts(bob);
        if (!bob.next(CALL_E_EVT_CALL_ADD_VIDEO, 30s) || zan_call_reply_add_video(call, 0) != 0) return 2;
        // Waits until Alice has the refusal, so that Bob's own request doesn't cross with hers.
        if (!appears("alice has heard")) return 3;
        if (zan_call_add_video(call) != 0) return 4;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 3;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    EXPECT_EQ(zan_call_add_video(call), 0u);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, 20s));
    folder_.write("alice has heard", "");
    // The question itself is the proof, so she hangs up without answering it.
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_ADD_VIDEO, 10s));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Starts with pictures, takes them away and asks for them twice; Bob refuses the first time and
// agrees the second.
TEST_F(H323Calls, LoseTheirPictureAndGetItAgainWhenTheOtherSideAgrees) {
    constexpr uint32_t with_picture = 1;
    bob_lives([&](H323Client& bob) {
        const uint32_t call = accepts(bob, with_picture);
        // Bob isn't asked about the removal, he is just told.
        if (!bob.next(CALL_E_EVT_CALL_DEL_VIDEO, 30s)) return 1;
        for (const uint32_t agrees : {0, 1})
            if (!bob.next(CALL_E_EVT_CALL_ADD_VIDEO, 30s) || zan_call_reply_add_video(call, agrees) != 0) return 2;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 3;
    });
    const uint32_t call = alice_->calls("1002", CALL_E_CALL_TYPE_VIDEO);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    EXPECT_EQ(zan_call_del_video(call), 0u);
    // Removing is confirmed by the same event as adding. It has to be taken here, or the loop
    // below would mistake it for Bob's first answer.
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, 20s));
    for (const bool agrees : {false, true}) {
        EXPECT_EQ(zan_call_add_video(call), 0u);
        const auto changed = alice_->next(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, 20s);
        ASSERT_TRUE(changed);
        EXPECT_EQ(changed->p2 == 0, agrees);
        // Any news of his picture counts as his answer: let him say the last of it.
        std::this_thread::sleep_for(200ms);
    }
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// The host has a module that steers conferences; what it says goes to its like at the other end.
TEST_F(H323Calls, CarryTheWordsOfConferenceControls) {
    // The same words have two message numbers: one on the way from the module to the call, the
    // other when they come out at the far end.
    constexpr uint32_t to_far_end = 10009, from_far_end = 10005;
    constexpr std::string_view words = "raise hand";
    bob_lives([&](H323Client& bob) {
        // Atomic because the handler may run on another thread than the one that reads it at the
        // end.
        std::atomic<bool> has_heard = false;
        messaging::open("confctrl", [&](const CallMessage& message) {
            // The body may be longer than the words, so just its beginning is compared, after its
            // size has been checked. One match is enough; later messages don't undo it.
            const auto body = message.body();
            has_heard = has_heard || (message.id() == from_far_end && body.size() >= words.size() &&
                                      std::memcmp(body.data(), words.data(), words.size()) == 0);
            return true;
        });
        if (accepts(bob) == CALL_D_INVALID_ID || !bob.next(CALL_E_EVT_CALL_ENDED, 30s)) return 1;
        // The handler refers to has_heard, so the mailbox is closed before that goes away.
        messaging::close("confctrl");
        return has_heard ? 0 : 2;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    const auto bytes = std::as_bytes(std::span(words));
    // Sent in the name of the conference module to the call module. The first parameter says which
    // call carries the words.
    EXPECT_EQ(send_message(CallMessage(to_far_end, {call}, bytes), {"confctrl"}, {call_module}), 0u);
    // No event tells Alice that the words have arrived, so they get a little time before she hangs
    // up.
    std::this_thread::sleep_for(300ms);
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// With CALL_E_PROTOCOL_AUTO the caller leaves the choice open. The fixture sets up nothing for
// SIP, so the call reaches Bob over H.323. He leaves as soon as he is connected, and nobody waits
// for a proper end.
TEST_F(H323Calls, AreTriedWhenSipLeadsNowhere) {
    bob_lives([&](H323Client& bob) { return accepts(bob) == CALL_D_INVALID_ID ? 1 : 0; });
    alice_->calls("1002", CALL_E_CALL_TYPE_AUDIO, CALL_E_PROTOCOL_AUTO);
    EXPECT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    EXPECT_EQ(bob_->ends(), 0);
}

// Goes through four calls: one that Bob ends, one refused while he is busy, one that Alice gives
// up while it rings, and one from Bob to Alice. The last one also shows that the earlier ends left
// nothing behind.
TEST_F(H323Calls, CanBeEndedByEitherSideAtAnyTime) {
    bob_lives([&](H323Client& bob) {
        const uint32_t call = accepts(bob);
        // Bob keeps the first call until Alice has seen the second refused; had he hung up
        // earlier, he would be free for it.
        if (!appears("bob is busy") || zan_call_end_call(call) != 0) return 1;
        // The next one ends before he answers.
        if (!bob.next(CALL_E_EVT_CALL_INCOMING, 30s) || !bob.next(CALL_E_EVT_CALL_ENDED, 30s)) return 2;
        bob.calls("1001");
        if (!bob.next(CALL_E_EVT_CALL_CONNECTED, 30s)) return 3;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 4;
    });
    alice_->set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1u);
    // Gives the call that ended together with its reason, so that the end of one call can't pass
    // for that of another. If nothing comes, both are 0.
    const auto ended = [this] {
        const auto told = alice_->next(CALL_E_EVT_CALL_ENDED, 10s);
        return told ? std::pair(told->p1, told->as<CALL_S_CALL_INFO>().stCallStateInfo.ulReasonCode)
                    : std::pair(0u, 0u);
    };
    const uint32_t first = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    const uint32_t second = alice_->calls("1002");
    // 486 is the SIP code for busy, used here for H.323 too. The first call isn't touched by it.
    EXPECT_EQ(ended(), std::pair(second, 486u));
    folder_.write("bob is busy", "");
    // Reason 0 is an ordinary end by the other side.
    EXPECT_EQ(ended(), std::pair(first, 0u));

    const uint32_t third = alice_->calls("1002");
    // Once it rings, the call has reached Bob, who waits for its arrival and its end. Ended
    // sooner, it might never show up there.
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_RINGBACK, 10s));
    EXPECT_EQ(zan_call_end_call(third), 0u);
    // Now the roles change: Alice answers and Bob is the caller.
    const uint32_t last = accepts(*alice_);
    EXPECT_TRUE(hears("alice.wav", bobs_tone));
    EXPECT_TRUE(hears("bob.wav", alices_tone));
    EXPECT_EQ(zan_call_end_call(last), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

TEST_F(H323Calls, CarryPressedKeys) {
    bob_lives([&](H323Client& bob) {
        return accepts(bob) != CALL_D_INVALID_ID && bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 1;
    });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    // Static so that the lambda needs no capture and can become the function pointer that the
    // stack's table takes.
    static std::string pressed;
    // Stands in for the stack's function and notes the characters it is given. Returning 0 reports
    // success.
    h323::stack.H323C_SendDTMFNumber.bind(reinterpret_cast<void*>(+[](uint32_t, uint32_t key) -> uint32_t {
        pressed += static_cast<char>(key);
        return 0;
    }));
    // The interface takes numbers, the stack takes characters: 5 becomes '5', 10 '*', 11 '#' and
    // 15 'D'.
    for (const uint32_t key : {5, 10, 11, 15}) EXPECT_EQ(zan_call_send_DTMF(call, key), 0u);
    EXPECT_EQ(pressed, "5*#D");
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Bob hangs up without answering, which Alice sees as 486. The second number isn't known to the
// gatekeeper, and that gives 404, without Bob having any part in it.
TEST_F(H323Calls, EndWithTheReasonOfTheOtherSide) {
    bob_lives([&](H323Client& bob) {
        const auto call = bob.next(CALL_E_EVT_CALL_INCOMING, 30s);
        return call && zan_call_end_call(call->p1) == 0 ? 0 : 1;
    });
    const auto reason_of_end = [this] {
        const auto ended = alice_->next(CALL_E_EVT_CALL_ENDED, 10s);
        // 0 means here that no end came, which neither of the expectations below accepts.
        return ended ? ended->as<CALL_S_CALL_INFO>().stCallStateInfo.ulReasonCode : 0;
    };
    alice_->calls("1002");
    EXPECT_EQ(reason_of_end(), 486u);
    alice_->calls("nobody");
    EXPECT_EQ(reason_of_end(), 404u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Tests in which Bob's side sends back what it receives. Alice asks for it, and Bob has to agree
// first.
class H323Loops : public H323Calls {
protected:
    // The values go into the type field of the requests and answers as they are.
    enum Loop : uint32_t { sound_at_far_end = 1, picture_at_far_end = 3 };

    // Agrees when he is asked.
    int leads_back(H323Client& bob, Loop loop, uint32_t with_picture) const {
        constexpr uint32_t agreed = 0;
        const uint32_t call = accepts(bob, with_picture);
        const auto asked = bob.next(CALL_E_EVT_LOOPBACK_REQUEST, 60s);
        // The kind that was asked for has to arrive unchanged, because the answer below names it
        // again.
        if (!asked || asked->as<CALL_S_LOOPBACK_INFO>().type != loop) return 1;
        const CALL_S_LOOPBACK_ANSWER yes{call, loop, agreed};
        if (zan_call_loopback_answer(&yes) != 0) return 2;
        if (!bob.next(CALL_E_EVT_LOOPBACK_OFF, 60s)) return 3;
        return bob.next(CALL_E_EVT_CALL_ENDED, 60s) ? 0 : 4;
    }

    // Switches the loop on or off and waits for the news of it, so what a test hears or sees next
    // belongs to the new state.
    void tests(uint32_t call, Loop loop, bool on) {
        const CALL_S_LOOPBACK_REQUEST request{call, loop, on};
        EXPECT_EQ(zan_call_loopback_request(&request), 0u);
        EXPECT_TRUE(alice_->next(on ? CALL_E_EVT_LOOPBACK_ON : CALL_E_EVT_LOOPBACK_OFF));
    }
};

// While the loop is on, Alice's recording has her own 440 in it instead of Bob's 660. Switched
// off, her tone has to disappear again.
TEST_F(H323Loops, BringTheOwnVoiceBack) {
    bob_lives([&](H323Client& bob) { return leads_back(bob, sound_at_far_end, 0); });
    const uint32_t call = alice_->calls("1002");
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    tests(call, sound_at_far_end, true);
    EXPECT_TRUE(hears("alice.wav", alices_tone));
    tests(call, sound_at_far_end, false);
    EXPECT_TRUE(hears("alice.wav", alices_tone, false));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

TEST_F(H323Loops, BringTheOwnPictureBack) {
    // Both colours are the same red, so Bob's picture is one even area that can't be mistaken for
    // the moving test picture of Alice.
    media::write_bmp(folder_.path("red.bmp"), 640, 360, 0xff0000, 0xff0000);
    // Bob reads this when he starts, so it has to be set before bob_lives.
    bobs_camera_ = "file:" + folder_.path("red.bmp");
    bob_lives([&](H323Client& bob) { return leads_back(bob, picture_at_far_end, with_picture); });
    looks_at_screen();
    const uint32_t call = alice_->calls("1002", CALL_E_CALL_TYPE_VIDEO);
    ASSERT_TRUE(alice_->next(CALL_E_EVT_CALL_CONNECTED, 10s));
    const auto shows_bob = [](const Shown& shown) { return is_all(shown, red); };
    // Bob's red has to be seen before the loop starts, so that the change to the test picture
    // comes from the loop.
    ASSERT_TRUE(sees(shows_bob));
    tests(call, picture_at_far_end, true);
    std::pair<int, int> first;
    // The comma stores the place of the mark for each picture looked at and then gives the
    // verdict. When sees returns true, first belongs to the picture that was accepted.
    ASSERT_TRUE(sees([&](const Shown& shown) { return first = shown.mark(), is_test_picture(shown); }));
    // The mark has to move, or a single picture that was sent back and then froze would pass. A
    // step of 20 across and 25 down is a distance of about 32, which is enough; 20 and 20 make
    // about 28, which is not.
    EXPECT_TRUE(sees([&](const Shown& later) {
        const auto [x, y] = later.mark();
        return is_test_picture(later) && std::hypot(x - first.first, y - first.second) > 30;
    })) << "it stands still";
    tests(call, picture_at_far_end, false);
    EXPECT_TRUE(sees(shows_bob));
    EXPECT_EQ(zan_call_end_call(call), 0u);
    EXPECT_EQ(bob_->ends(), 0);
}

// Asking returns 0 even with the wrong password, because that just says that the request went out.
// The verdict comes later as an event, here 403.
TEST(H323Registration, NeedsTheRightPassword) {
    const H323Gatekeeper gatekeeper(own_address(3), {{"1001", "secret"}});
    install_h323_stack();
    H323Client alice;
    ASSERT_EQ(alice.starts_stack(gatekeeper.address), 0u);
    EXPECT_EQ(alice.asks_to_register("1001", "guessed"), 0u);
    EXPECT_EQ(alice.gatekeeper_says(), (Client::Registration{CALL_E_REG_STATE_UNREGISTER, 403}));
    EXPECT_EQ(alice.asks_to_register("1001", "secret"), 0u);
    EXPECT_EQ(alice.gatekeeper_says(), (Client::Registration{CALL_E_REG_STATE_REGISTERED, 0}));
    EXPECT_EQ(zan_call_deregister_with_protocol(over_h323), 0u);
    // Leaving takes two steps: first the news that it is under way, then that it is done.
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_DEREGISTERING});
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_UNREGISTER});
}

TEST(H323Registration, IsRenewedWhenTheMachineHasSlept) {
    const H323Gatekeeper gatekeeper(own_address(3), {{"1001", "secret"}});
    install_h323_stack();
    H323Client alice;
    ASSERT_TRUE(alice.registers(gatekeeper.address, "1001", "secret"));
    // Nobody asks for a registration after this, so the next report can only come from the
    // renewal.
    machine_sleeps(60s);
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_REGISTERED});
}

// First both tries fail with 408, as nobody answers, then the third succeeds. The account asks
// once and the library does the rest.
TEST(H323Registration, IsTriedAgainUntilTheGatekeeperIsBack) {
    const H323Gatekeeper gatekeeper(own_address(3), {{"1001", "secret"}});
    H323ModuleControl& stack = install_h323_stack();
    stack.lacks_gatekeeper = true;
    H323Client alice;
    ASSERT_EQ(alice.starts_stack(gatekeeper.address), 0u);
    EXPECT_EQ(alice.asks_to_register("1001", "secret"), 0u);
    for (int tries = 0; tries < 2; ++tries) {
        EXPECT_EQ(alice.gatekeeper_says(), (Client::Registration{CALL_E_REG_STATE_UNREGISTER, 408}));
        // The first round leaves the gatekeeper away, so the next try fails as well; the second
        // round brings it back. It is changed on the call thread, where it can't get in the way of
        // a running try.
        on_call_thread([&] { stack.lacks_gatekeeper = tries == 0; });  // which waits for the next try by then
        // Moves the timers on instead of waiting five real minutes.
        timers::advance(5min);
    }
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_REGISTERED});
}

// Logs out and in again at once. The login must wait for the logout to finish, so the states come
// in order: leaving, gone, registered.
TEST(H323Registration, FollowsADeregistrationThatStillRuns) {
    const H323Gatekeeper gatekeeper(own_address(3), {{"1001", "secret"}});
    install_h323_stack();
    H323Client alice;
    ASSERT_TRUE(alice.registers(gatekeeper.address, "1001", "secret"));
    // Together, so that no answer comes in between.
    call_thread::post([] {
        EXPECT_EQ(log_account_out(0, Protocol::h323), 0u);
        EXPECT_EQ(log_account_in(0, Protocol::h323), 0u);
    });
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_DEREGISTERING});
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_UNREGISTER});
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_REGISTERED});
}

// The gatekeeper lets this account in but keeps silent when it leaves. The new registration must
// not hang on that answer: the old one is given up as gone, and then the new one goes through.
TEST(H323Registration, FollowsADeregistrationThatNobodyAnswers) {
    const H323Gatekeeper gatekeeper(own_address(3), {{hears_no_answer, "secret"}});
    install_h323_stack();
    H323Client alice;
    ASSERT_TRUE(alice.registers(gatekeeper.address, hears_no_answer, "secret"));
    EXPECT_EQ(zan_call_deregister_with_protocol(over_h323), 0u);
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_DEREGISTERING});
    EXPECT_EQ(alice.asks_to_register(hears_no_answer, "secret"), 0u);
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_UNREGISTER});
    EXPECT_EQ(alice.gatekeeper_says().state, uint32_t{CALL_E_REG_STATE_REGISTERED});
}

TEST(H323Diagnosis, ShowsWhatTheStackSends) {
    const Folder folder;
    const std::string file = folder.path("signals.log");
    install_h323_stack();
    H323Client alice;
    // No gatekeeper runs at this address. That doesn't matter here, because the log is about what
    // is sent, not about an answer.
    ASSERT_EQ(alice.starts_stack(own_address(3)), 0u);
    constexpr uint32_t h323_signals = 1;
    EXPECT_EQ(zan_call_start_signal_diag(h323_signals, 1000, 1, file.c_str()), 0u);
    alice.asks_to_register("1001", "secret");
    // Stopped before the file is read, so nothing is still being written to it.
    zan_call_stop_signal_diag(h323_signals);
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    EXPECT_NE(text.str().find("registers as 1001"), std::string::npos);
    // The log is something people pass on, so the password must not appear in it.
    EXPECT_EQ(text.str().find("secret"), std::string::npos);
}

// The answer comes as an event with plain text in it. No call has been made, so the stack counts
// 0.
TEST(H323Diagnosis, AsksTheStackItself) {
    install_h323_stack();
    H323Client alice;
    const CALL_S_DEBUG_COMMAND nothing_more{};
    EXPECT_EQ(zan_call_debug_command(1, &nothing_more), 0u);
    const auto answer = alice.next(CALL_E_EVT_DEBUG_SEND_TO_CLIENT);
    ASSERT_TRUE(answer);
    EXPECT_STREQ(reinterpret_cast<const char*>(answer->data.data()), "0 calls");
}

}  // namespace
}  // namespace zan::test
