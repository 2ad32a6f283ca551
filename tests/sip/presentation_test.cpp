// Slides beside the picture, and the right to show them, with somebody else's telephone.
#include <gtest/gtest.h>

#include "support/foreign_floor.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

namespace zan::test {

using namespace std::chrono_literals;

namespace {

constexpr const char* h264 = "profile-level-id=42c01f;packetization-mode=1";

// A stream of pictures as Bob writes it.
std::string pictures(int port, const std::string& more = "") {
    return "m=video " + std::to_string(port) + " RTP/AVP 106\r\na=rtpmap:106 H264/90000\r\na=fmtp:106 " + h264 +
           "\r\n" + more;
}
const std::string slides = "a=content:slides\r\na=label:10\r\n";

bool contains(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

}  // namespace

struct Presentation : testing::Test {
    Telephone alice;
    SipPhone bob;
    ForeignFloor bobs_floor{bob.host};

    void SetUp() override {
        for (const media::MediaType kind : {media::main_video, media::presentation})
            alice.offer.streams.push_back({.kind = kind, .formats = {{&codec_named("H264"), 106, h264}}});
        alice.offer.floor = FloorOffer{};
    }

    // Alice offers; Bob answers with his role, or refuses that line.
    SipLeg alice_calls_bob(const std::string& role) {
        bob.picture = pictures(4002) + pictures(4004, slides) +
                      (role.empty() ? "m=application 0 UDP/BFCP *\r\n" : bobs_floor.line(role));
        alice.call(bob.host, aim_ip_address);
        SipLeg call = bob.takes_call();
        EXPECT_TRUE(alice.hears("7 7001"));
        bobs_floor.reads(call.last_invite.body);
        return call;
    }

    void bob_presents(const std::string& has_priority) {
        bobs_floor.asks();
        EXPECT_TRUE(bobs_floor.hears("Granted"));
        EXPECT_TRUE(alice.hears("134 7001 " + has_priority));
        EXPECT_TRUE(alice.hears("100 2 0"));
    }
};

TEST_F(Presentation, IsOfferedWithTheRightToIt) {
    const std::string offer = alice_calls_bob("c-s").last_invite.body;
    EXPECT_TRUE(contains(offer, "a=content:slides\r\na=label:11\r\n")) << offer;
    EXPECT_TRUE(contains(offer, " UDP/BFCP *\r\na=floorctrl:c-s\r\na=confid:")) << offer;
    EXPECT_TRUE(contains(offer, "a=floorid:1 mstrm:11\r\n")) << offer;
    EXPECT_EQ(std::ranges::count(alice.channels, media::presentation, &media::ChannelRecord::media_type), 0);
}

TEST_F(Presentation, ChangesSidesWhenEachDecidesForTheOther) {
    SipLeg call = alice_calls_bob("c-s");
    for (int i = 0; i < 3; ++i) {
        ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
        ASSERT_TRUE(alice.hears("135 7001 0"));
        EXPECT_EQ(sip::open_presentation_channel(alice.connection, 300), 0u);
        EXPECT_TRUE(alice.hears("100 2 1"));
        EXPECT_EQ(alice.channels.back().bandwidth, 300u);
        EXPECT_EQ(alice.channels.back().video_parameters.remote_address.rtp_port, 4004);

        bob_presents("0");
        EXPECT_TRUE(bobs_floor.hears("FloorRelease"));  // what she had is his again
        EXPECT_EQ(sip::close_presentation_channel(alice.connection), 0u);
        EXPECT_TRUE(alice.hears("101 2 1"));
        bobs_floor.gives_back();
        EXPECT_TRUE(alice.hears("101 2 0"));
        EXPECT_TRUE(alice.hears("133 7001 0"));
    }
    call.hangs_up();
    EXPECT_TRUE(alice.hears("8 7001 0"));
}

TEST_F(Presentation, IsRefusedByAFarEndThatDecides) {
    alice_calls_bob("s-only");
    bobs_floor.lets_present = false;
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(alice.hears("135 7001 1"));
}

TEST_F(Presentation, IsDecidedHereWhereTheFarEndOnlyAsks) {
    alice_calls_bob("c-only");
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(alice.hears("135 7001 0"));
    bob_presents("0");
    ASSERT_EQ(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_TRUE(bobs_floor.hears("Revoked"));
    EXPECT_TRUE(alice.hears("101 2 0"));
    EXPECT_TRUE(alice.hears("135 7001 0"));
}

// Whoever sends slides without asking is seen; nobody can ask for what isn't passed.
TEST_F(Presentation, NeedsAFarEndThatPassesTheRight) {
    alice_calls_bob("");
    EXPECT_NE(sip::request_presentation_token(alice.connection), 0u);
    EXPECT_EQ(std::ranges::count(alice.channels, media::presentation, &media::ChannelRecord::media_type), 1);
}

TEST_F(Presentation, OfTheFarEndIsAnswered) {
    const struct {
        std::string offered, answered;
    } cases[] = {
        {"a=floorctrl:c-s\r\n", "a=floorctrl:c-s\r\na=confid:"},
        {"a=floorctrl:s-only\r\n", "a=floorctrl:c-only\r\n"},
        {"a=floorctrl:c-only s-only\r\n", "a=floorctrl:c-s\r\na=confid:"},
        {"", "a=floorctrl:s-only\r\na=confid:"},
    };
    const SipAccount account = alice.account("1001", {});
    sip::set_account(0, &account, 0);
    for (const auto& one : cases) {
        std::string line = bobs_floor.line("s-only");
        line.replace(line.find("a=floorctrl:s-only\r\n"), 20, one.offered);
        bob.picture = pictures(4002) + line + pictures(4004, slides);
        SipLeg call = bob.begins_call("sip:1001@" + alice.address, alice.address);
        const std::string number = std::to_string(alice.last_call + 1);
        ASSERT_TRUE(alice.hears("4 " + number));
        ASSERT_EQ(sip::accept_connection(alice.last_call, alice.connection), 0u);
        const SipText answer = bob.expect("200");
        EXPECT_TRUE(contains(answer.body, " UDP/BFCP *\r\n" + one.answered)) << answer.body;
        EXPECT_TRUE(contains(answer.body, "a=content:slides\r\na=label:10\r\n")) << answer.body;
        call.remote = answer.header("To");
        call.confirms(answer);
        EXPECT_TRUE(alice.hears("7 " + number));
        sip::hang_up(alice.connection, 486);
        call.is_hung_up_on();
    }
}

TEST_F(Presentation, ComesAndGoesWhileTheCallRuns) {
    alice.offer.floor.reset();
    SipLeg call = alice_calls_bob("");
    EXPECT_FALSE(contains(call.last_invite.body, "BFCP"));

    alice.offer.floor = FloorOffer{};
    sip::set_offered_capabilities(alice.connection, alice.offer, 0);
    bob.picture = pictures(4002) + pictures(4004, slides) + bobs_floor.line("c-s");
    ASSERT_EQ(sip::modify_connection(alice.connection, modify_general), 0u);
    bobs_floor.reads(call.is_asked().body);
    ASSERT_TRUE(alice.hears("9 7001 0 1"));
    bob_presents("0");

    // A hold keeps the line as it is, and who has the right.
    bobs_floor.heard("Hello");
    ASSERT_EQ(call.holds().status(), 200);
    ASSERT_EQ(call.resumes().status(), 200);
    EXPECT_FALSE(bobs_floor.heard("Hello"));

    bob.picture = pictures(4002);
    ASSERT_EQ(call.asks_for(bob.description()).status(), 200);
    EXPECT_TRUE(alice.hears("101 2 0"));
    EXPECT_NE(sip::request_presentation_token(alice.connection), 0u);
}

}  // namespace zan::test
