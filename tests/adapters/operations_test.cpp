// An operation goes to the stack of its call; without an H.323 stack H.323 calls are refused.

#include <gtest/gtest.h>

#include "adapters/protocol/protocol_adapter.h"
#include "platform/crypto/http_digest.h"

namespace zan {
namespace {

// Checks what the signalling functions return when no stack stands behind a protocol, how a failed
// negotiation becomes the reason for a call's end, and that the digest functions give known
// values. No server or client takes part: the functions are called directly and their results and
// output arguments compared.
constexpr Protocol unknown_protocol{2};

TEST(Operations, AreRefusedWithoutTheirStack) {
    uint32_t connection = 0;
    EXPECT_EQ(signalling::create_connection(1, 0, Protocol::h323, &connection), 1u);
    EXPECT_EQ(signalling::register_line(0, Protocol::h323, 1), 1u);
    EXPECT_EQ(signalling::answer_connection(2, Protocol::h323, 1), 1u);
    EXPECT_EQ(signalling::accept_transfer(1, Protocol::h323), 1u);
    EXPECT_EQ(signalling::set_max_bandwidth(1920), 1u);

    EXPECT_EQ(signalling::register_line(0, unknown_protocol, 1), 1u);
    EXPECT_EQ(signalling::modify_connection(1, unknown_protocol, CallChange::hold), 1u);
    EXPECT_EQ(signalling::end_connection(1, unknown_protocol), 1u);
    // These three return 0 for a protocol without a stack, unlike the operations above, which
    // return 1.
    EXPECT_EQ(signalling::alert_connection(1, unknown_protocol, 1, 0, nullptr), 0u);
    EXPECT_EQ(signalling::open_channels(1, unknown_protocol), 0u);
    EXPECT_EQ(signalling::tell_sound_channel_active(1, unknown_protocol, true), 0u);

    // Starts at 1 so that the 0 below proves that the count is written even when the function
    // fails.
    uint32_t count = 1;
    IpAddress addresses[10];
    EXPECT_EQ(signalling::get_addresses(0, unknown_protocol, addresses, &count), 1u);
    EXPECT_EQ(count, 0u);
}

TEST(Operations, H323KnowsOnlyItsFirstAccount) {
    RegistrationState state{};
    // Any account but 0 would do the same only if it is treated like 3, which succeeds with the
    // state unknown. Account 0 goes on to the absent stack and gets 1.
    EXPECT_EQ(signalling::get_registration_state(3, Protocol::h323, &state, nullptr), 0u);
    EXPECT_EQ(state, RegistrationState::unknown);
    EXPECT_EQ(signalling::get_registration_state(0, Protocol::h323, &state, nullptr), 1u);
}

TEST(Operations, AFailedNegotiationHasAReasonOfItsOwn) {
    CallEndInfo end;
    signalling::get_failed_negotiation_reason(sip::no_common_media, &end);
    EXPECT_EQ(end.reason, 823u);
    EXPECT_EQ(end.detail, 5u);
    // The same record is used again, so the detail 5 from before must be overwritten with 0.
    signalling::get_failed_negotiation_reason(sip::wrong_state, &end);
    EXPECT_EQ(end.reason, 488u);
    EXPECT_EQ(end.detail, 0u);
}

// The example of RFC 2617, 3.5, and the same without a quality of protection.
TEST(Digest, ProvesAPassword) {
    const char* nonce = "dcd98b7102dd2f0e8b11d0f600bfb0c093";
    // An MD5 digest takes 32 hexadecimal digits, and one more place is needed for the closing
    // zero.
    char ha1[33], response[33];
    digest_ha1("MD5", "Mufasa", "testrealm@host.com", "Circle Of Life", nonce, "0a4f113b", ha1);
    EXPECT_STREQ(ha1, "939e7578ed9e3c518a452acee763bce9");
    digest_response(ha1, nonce, "00000001", "0a4f113b", "auth", "GET", "/dir/index.html", "", response);
    EXPECT_STREQ(response, "6629fae49393a05397450978507c4ef1");
    // Without a quality of protection the counter and the client's nonce stay out of the hash, so
    // null is passed for them and the response differs.
    digest_response(ha1, nonce, nullptr, nullptr, nullptr, "GET", "/dir/index.html", nullptr, response);
    EXPECT_STREQ(response, "670fd8c2df070c60b045671b8b24ff02");
}

}  // namespace
}  // namespace zan
