/*
 * Sends messages to a module that is open under a name and checks what the sender gets: an answer,
 * a timeout, a missing receiver or a refusal for length. Module stores each message and leaves the
 * answer to the test, which may give it late or from a second thread. The other tests check where
 * a message keeps its headers and body, and the texts for message ids.
 */
#include "messages/message_sending.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "common/bytes_of.h"
#include "messages/message_names.h"
#include "zan_call/event_ids.h"

using namespace zan;
using namespace std::chrono_literals;

namespace {

// Keeps what it gets and answers nobody by itself.
struct Module {
    explicit Module(std::string name) : name(std::move(name)) {
        // The handler holds this, so a Module has to stay where it was built. Its destructor
        // closes the name before the members that the handler uses are gone.
        messaging::open(this->name, [this](CallMessage message) {
            received.emplace_back(std::move(message));
            // Counted after the message is stored, so a thread that sees the new count finds the
            // message in received.
            ++count;
            return true;
        });
    }
    ~Module() { messaging::close(name); }
    std::string name;
    std::vector<CallMessage> received;
    std::atomic<size_t> count = 0;
};

}  // namespace

TEST(Messaging, ALateAnswerDoesNotReachTheNextRequest) {
    Module call("call");
    call.received.reserve(2);
    CallMessage answer;
    EXPECT_EQ(send_and_wait(CallMessage(340, {}), {"P1"}, {"call"}, 20ms, answer), messaging::timed_out);
    // This answer comes after its sender has given up. The next request must wait for its own,
    // with 7 as the result and 1, 2, 3 as the parameters.
    answer_message(call.received[0], 1);

    std::thread service([&] {
        while (call.count < 2) std::this_thread::sleep_for(1ms);
        answer_message(call.received[1], 7, {1, 2, 3}, bytes_of_text("text"));
    });
    EXPECT_EQ(send_and_wait(CallMessage(341, {}), {"P1"}, {"call"}, 5s, answer), 0u);
    service.join();
    EXPECT_EQ(answer.result(), 7u);
    EXPECT_EQ(answer.p3(), 3u);
    EXPECT_STREQ(reinterpret_cast<const char*>(answer.body().data()), "text");
}

TEST(Messaging, AModuleThatGoesWakesItsSenders) {
    auto call = std::make_unique<Module>("call");
    std::thread stop([&] {
        std::this_thread::sleep_for(20ms);
        // ~Module closes the same name again at the end of the test, so closing it twice has to do
        // no harm.
        messaging::close("call");
    });
    CallMessage answer;
    // A sender that wasn't woken would wait out its ten seconds and get timed_out instead.
    EXPECT_EQ(send_and_wait(CallMessage(340, {}), {"P1"}, {"call"}, 10s, answer), messaging::no_receiver);
    stop.join();
    EXPECT_EQ(send_message(CallMessage(340, {}), {"P1"}, {"call"}), messaging::no_receiver);
}

TEST(Messaging, ABodyIsAlignedAndFoundBehindItsHeaders) {
    const uint64_t value = 5;
    const CallMessage message(1, {10, 20, 30}, bytes_of(value));
    const auto body = reinterpret_cast<uintptr_t>(message.body().data());
    EXPECT_EQ(body % 16, 0u);
    // Offsets count from the start of the headers: byte 40 holds the id 1, byte 88 the third
    // parameter 30, and byte 96 the length of the body, 8 for a uint64_t.
    const auto* words = reinterpret_cast<const uint32_t*>(body - bytes_before_body);
    EXPECT_EQ(words[40 / 4], 1u);
    EXPECT_EQ(words[88 / 4], 30u);
    EXPECT_EQ(words[96 / 4], sizeof value);
}

TEST(Messaging, TheLongestBodyTravelsAndOneByteMoreIsRefused) {
    Module call("call");
    const std::vector<std::byte> body(longest_body + 1);
    EXPECT_EQ(send_message(CallMessage(340, {}, std::span(body).first(longest_body)), {"P1"}, {"call"}), 0u);
    EXPECT_EQ(send_message(CallMessage(340, {}, body), {"P1"}, {"call"}), message_too_large);
}

TEST(MessageNames, EveryIdHasAText) {
    EXPECT_STREQ(CALLMPROC_MSG_GetString(335), "CALL_E_MSG_BEGIN");
    EXPECT_STREQ(CALLMPROC_MSG_GetString(0x10100003), "PA_E_INTMSG_ID_VCOM_EXIT");
    // An unknown id is shown in its parts: 683 is 2 * 256 + 171, hence sub-mod 2 and No. 171,
    // while 246 is below 256 and leaves sub-mod at 0.
    EXPECT_STREQ(CALLMPROC_MSG_GetString(683), "<unknown_msg>: mod=0, sub-mod=2, No.=171");
    EXPECT_STREQ(CALLMPROC_MSG_GetString(246), "<unknown_msg>: mod=0, sub-mod=0, No.=246");
}
