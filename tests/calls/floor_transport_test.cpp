// How the two sides pass the right to present may be left open: what the far end refuses is offered another way.

#include "calls/exchange_test.h"

namespace zan::test {
namespace {

TEST_F(Exchange, OtherWaysToPassTheRightToPresentAreTried) {
    alice.set(CALL_D_CFG_MEDIA_ENABLE_BFCP, 1u);
    alice.set(CALL_D_CFG_MEDIA_ENABLE_DATA, 1u);
    constexpr uint32_t automatic = 0, usual_versions = 6;
    alice.set(CALL_D_CFG_BFCP_TLS_PARAMS,
              CALL_S_CFG_BFCP_TLS{automatic, usual_versions, 0, {}, {}, {}, {}, {}, {}, {}});

    const std::string camera =
        "m=video 4002 RTP/AVP 106\r\na=rtpmap:106 H264/90000\r\n"
        "a=fmtp:106 profile-level-id=42c01f\r\n";
    bob.picture = camera + camera + "a=content:slides\r\nm=application 0 UDP/BFCP *\r\n";
    alice_calls("2001", CALL_E_CALL_TYPE_VIDEO);
    SipLeg call = bob.takes_call();
    EXPECT_NE(call.last_invite.body.find(" UDP/BFCP *"), std::string::npos) << call.last_invite.body;
    EXPECT_NE(call.is_asked().body.find(" TCP/TLS/BFCP *"), std::string::npos) << call.last_invite.body;
    EXPECT_NE(call.is_asked().body.find(" TCP/BFCP *"), std::string::npos) << call.last_invite.body;
    EXPECT_TRUE(bob.hears_nothing_of("INVITE", 1s));
}

}  // namespace
}  // namespace zan::test
