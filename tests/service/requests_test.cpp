// Whatever a client sends, it gets an answer in time, and the service lives on.
#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <vector>

#include "messages/message_names.h"
#include "messages/message_sending.h"
#include "support/client.h"
#include "zan_call/config.h"
#include "zan_call/event_ids.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// The client stops and starts the service with these; they have tests of their own.
bool ends_the_client(uint32_t id) { return id == CALL_E_MSG_SET_CLIENT_NAME; }

std::chrono::milliseconds time_of(uint32_t id, Parameters parameters, std::span<const std::byte> body) {
    const auto begin = std::chrono::steady_clock::now();
    CallMessage answer;
    const uint32_t sent = send_and_wait(CallMessage(id, parameters, body), {"stranger"}, {call_module}, 3s, answer);
    EXPECT_EQ(sent, 0u) << CALLMPROC_MSG_GetString(id);
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - begin);
}

}  // namespace

TEST(Requests, EveryOneIsAnsweredWhateverItHolds) {
    Client client;
    std::mt19937 random(1);
    const std::vector<std::byte> letters(600, std::byte{'7'});
    std::vector<std::byte> noise(4200);
    for (std::byte& byte : noise) byte = static_cast<std::byte>(random());

    for (uint32_t id = CALL_E_MSG_BEGIN; id <= CALL_E_MSG_BUTT; ++id) {
        if (ends_the_client(id)) continue;
        for (const auto& body : {std::vector<std::byte>(), letters, noise})
            for (const uint32_t p : {0u, 1u, 24u, 0xFFFFFFFFu})
                EXPECT_LT(time_of(id, {p, p, p}, body), 1s) << CALLMPROC_MSG_GetString(id) << ' ' << p;
    }
    uint32_t port = 0;
    EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port), 0u);
}

}  // namespace zan::test
