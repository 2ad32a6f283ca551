// An operation goes to the stack of its call; without an H.323 stack H.323 calls are refused.

#include <gtest/gtest.h>

#include "adapters/protocol/protocol_adapter.h"
#include "platform/crypto/http_digest.h"

namespace zan {
namespace {

constexpr uint32_t unknown_protocol = 2;

TEST(Operations, AreRefusedWithoutTheirStack) {
    uint32_t connection = 0;
    EXPECT_EQ(PA_CallCreate(1, 0, protocol_h323, &connection), 1u);
    EXPECT_EQ(PA_Register(0, protocol_h323, 1), 1u);
    EXPECT_EQ(PA_CallAccept(1, 2, protocol_h323), 1u);
    EXPECT_EQ(PA_CallTransferAccept(1, protocol_h323), 1u);
    EXPECT_EQ(PA_SetMaxBandWidth(1920), 1u);

    EXPECT_EQ(PA_Register(0, unknown_protocol, 1), 1u);
    EXPECT_EQ(PA_CallModify(1, unknown_protocol, modify_hold), 1u);
    EXPECT_EQ(PA_CallEnd(1, unknown_protocol), 1u);
    EXPECT_EQ(PA_CallAlert(1, unknown_protocol, 1, 0, nullptr), 0u);
    EXPECT_EQ(PA_OpenLogicChannel(1, unknown_protocol), 0u);
    EXPECT_EQ(PA_SendAudioChanActiveInd(1, unknown_protocol, 1), 0u);

    uint32_t count = 1;
    PA_S_IP_ADDR addresses[10];
    EXPECT_EQ(PA_GetIpAddrsByProtocolType(0, unknown_protocol, addresses, &count), 1u);
    EXPECT_EQ(count, 0u);
}

TEST(Operations, H323KnowsOnlyItsFirstAccount) {
    uint32_t state = 0;
    EXPECT_EQ(PA_GetLineRegState(3, protocol_h323, &state, nullptr), 0u);
    EXPECT_EQ(state, line_unknown);
    EXPECT_EQ(PA_GetLineRegState(0, protocol_h323, &state, nullptr), 1u);
}

TEST(Operations, AFailedNegotiationHasAReasonOfItsOwn) {
    PA_S_CALL_END_INFO end;
    PA_GetSipNegoFailedReason(sip::no_common_media, &end);
    EXPECT_EQ(end.ulReasonCode, 823u);
    EXPECT_EQ(end.ulDetailCode, 5u);
    PA_GetSipNegoFailedReason(sip::wrong_state, &end);
    EXPECT_EQ(end.ulReasonCode, 488u);
    EXPECT_EQ(end.ulDetailCode, 0u);
}

// The example of RFC 2617, 3.5, and the same without a quality of protection.
TEST(Digest, ProvesAPassword) {
    const char* nonce = "dcd98b7102dd2f0e8b11d0f600bfb0c093";
    char ha1[33], response[33];
    DigestCalcHA1("MD5", "Mufasa", "testrealm@host.com", "Circle Of Life", nonce, "0a4f113b", ha1);
    EXPECT_STREQ(ha1, "939e7578ed9e3c518a452acee763bce9");
    DigestCalcResponse(ha1, nonce, "00000001", "0a4f113b", "auth", "GET", "/dir/index.html", "", response);
    EXPECT_STREQ(response, "6629fae49393a05397450978507c4ef1");
    DigestCalcResponse(ha1, nonce, nullptr, nullptr, nullptr, "GET", "/dir/index.html", nullptr, response);
    EXPECT_STREQ(response, "670fd8c2df070c60b045671b8b24ff02");
}

}  // namespace
}  // namespace zan
