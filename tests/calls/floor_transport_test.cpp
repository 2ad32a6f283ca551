// How the two sides pass the right to present may be left open: what the far end refuses is offered another way.

#include "calls/exchange_test.h"

namespace zan::test {
namespace {

// Meanwhile she only looks on, as she wants.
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
    uint32_t id = 0;
    ASSERT_EQ(zan_call_create_callid(0, 0, 0, &id), 0U);
    constexpr uint32_t directions = 9, receives = 2, both = 4;
    const CALL_S_DIRECTION_SETTING looks_on{both, receives, both};
    ASSERT_EQ(zan_call_set_call_capability(id, CALL_E_PROTOCOL_SIP, directions, &looks_on), 0U);
    ASSERT_EQ(zan_call_start_call_bycallid(id, CALL_E_CALL_TYPE_VIDEO, "2001"), 0U);
    SipLeg call = bob.takes_call();
    EXPECT_NE(call.last_invite.body.find(" UDP/BFCP *"), std::string::npos) << call.last_invite.body;
    EXPECT_NE(call.is_asked().body.find(" TCP/TLS/BFCP *"), std::string::npos) << call.last_invite.body;
    EXPECT_NE(call.is_asked().body.find(" TCP/BFCP *"), std::string::npos) << call.last_invite.body;
    EXPECT_NE(call.last_invite.body.find("a=recvonly"), std::string::npos) << call.last_invite.body;
    EXPECT_TRUE(bob.hears_nothing_of("INVITE", 1s));
}

}  // namespace
}  // namespace zan::test
